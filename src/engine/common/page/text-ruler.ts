/** Converts the properties of the text with the cursor for the rulers and back. */
import type { CBlockContainer } from '../../word/blocks/block-container'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { changeParagraphTab, setHangingIndent, setParagraphIndent } from '../../word/blocks/format-commands'
import { getSelectionParagraphProps } from '../../word/blocks/property-queries'
import { transformOf } from '../../word/blocks/text-transform'
import type { TableMarkup } from '../../word/tables/table-markup'
import { containerOf } from '../../word/text/paragraph/paragraph-commands'
import { CTabStop, TabLeader } from '../../word/text/props/tab-stops'
import { RulerTabKind, type IndentChange, type RulerState, type RulerTab } from '../rulers/ruler-target'

/**
 * Returns the ruler state of the current paragraph. `x` and `xLimit` are the edges of the text around it, in mm on the
 * page.
 */
export function readTextRuler(
  text: CBlockContainer,
  { x, xLimit }: { readonly x: number; readonly xLimit: number },
): Pick<RulerState, 'text' | 'indents' | 'tabs'> {
  const paragraph = getCurrentParagraph(text, { ignoresSelection: true })
  const toPage = transformOf(paragraph && containerOf(paragraph.parent))
  // Lines of turned text don't run along the ruler.
  const isTurned = toPage !== undefined && (toPage.b !== 0 || toPage.c !== 0)
  const props = isTurned ? undefined : getSelectionParagraphProps(text)
  const placement = isTurned ? undefined : paragraph?.placement
  const left = placement ? placement.x + (toPage?.e ?? 0) : x
  const right = placement ? placement.xLimit + (toPage?.e ?? 0) : xLimit
  const { Left = 0, Right = 0, FirstLine = 0 } = props?.Ind ?? {}
  return {
    text: { left, right, isRightToLeft: props?.Bidi === true },
    indents: props && { left: Left, right: Right, firstLine: FirstLine },
    tabs: (props?.Tabs ?? []).flatMap(tabOf),
  }
}

function tabOf({ Pos, Value = RulerTabKind.Left, Leader }: Readonly<CTabStop>): readonly RulerTab[] {
  const kind = Object.values(RulerTabKind).find(known => known === Value)
  return Pos === undefined || kind === undefined ? [] : [{ position: Pos, kind, leader: Leader }]
}

/** Sets those indents of the selected paragraphs that are given. */
export function applyIndents(text: CBlockContainer, indents: IndentChange): void {
  const { left, right, firstLine, keepsFirstLines = false } = indents
  if (keepsFirstLines && left !== undefined) setHangingIndent(text, left)
  else setParagraphIndent(text, { Left: left, Right: right, FirstLine: firstLine })
}

/** Replaces a tab of the selected paragraphs. A new tab has no `before`, and a removed one no `after`. */
export function applyTab(text: CBlockContainer, before: RulerTab | undefined, after: RulerTab | undefined): void {
  const { position, kind, leader = TabLeader.None } = after ?? {}
  const Leader = Object.values(TabLeader).find(value => value === leader)
  changeParagraphTab(text, before?.position, after && new CTabStop({ Pos: position, Value: kind, Leader }))
}

/**
 * Converts the position of a table in a drawing to the page (`direction` 1) or back (-1), because rulers only know
 * positions on pages.
 */
export function shiftedTable(markup: TableMarkup, direction: 1 | -1): TableMarkup {
  const { e = 0, f = 0 } = transformOf(containerOf(markup.table.parent)) ?? {}
  if (e === 0 && f === 0) return markup
  const rows = markup.rows.map(({ top, height }) => ({ top: top + direction * f, height }))
  return { ...markup, x: markup.x + direction * e, rows }
}
