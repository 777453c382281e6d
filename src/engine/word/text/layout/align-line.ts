import { isEastAsianCodePoint } from '../../../common/libfont/fallback-runs'
import { Jc } from '../props/paragraph-props'
import type { CRunElement } from '../run/run-element'
import { CharFlag, CTextChar } from '../run/text-char'
import { RunElementKind } from '../item-contract'
import { Stretch, type CParagraphLine, type CParagraphRange } from './layout-records'
import { TextWalker } from './layout-text'
import type { CParagraphRecalcState } from './recalc-state'
import { ItemLineRun, LinePiece } from './self-laid-item'

/** Aligns the content of each range in a line as its paragraph requires, and spreads justified text. */
export function alignLine({ props, text }: CParagraphRecalcState, line: CParagraphLine): void {
  const { Jc: alignment = Jc.Left } = props
  for (const range of line.ranges) {
    const free = range.xEnd - range.x - range.width
    range.stretch = Stretch.Nothing
    range.addition = 0
    range.visibleX = range.x
    const start = ownStart(text, range, free)
    if (start !== undefined) {
      range.visibleX += start
      continue
    }
    const isSpread = alignment === Jc.Distribute || (alignment === Jc.Justify && isSpreadWhenJustified(line))
    if (isSpread && free > 0) spread(text, range, alignment === Jc.Distribute, free)
    if (range.stretch !== Stretch.Nothing) continue
    const isRight = alignment === Jc.Right || (props.Bidi === true && isSpreadAlignment(alignment))
    // Text that is wider than its range begins at the side from which it is read. A wide drawing follows the
    // paragraph's alignment.
    if (free < 0 && !beginsWithWideDrawing(text, range)) range.visibleX += props.Bidi ? free : 0
    else if (alignment === Jc.Center) range.visibleX += free / 2
    else if (isRight) range.visibleX += free
  }
}

/**
 * Returns the distance from the left edge of the range to an item that determines its own lines, such as a displayed
 * equation. Undefined if the range begins with other content.
 */
function ownStart(text: CParagraphRecalcState['text'], range: CParagraphRange, free: number): number | undefined {
  if (!text.selfLaidItems) return undefined
  const walker = new TextWalker(text, { run: range.startRun, position: range.start })
  const piece = walker.next()
  const run = text.runs[walker.run]
  return piece instanceof LinePiece && run instanceof ItemLineRun ? run.item.startOf(piece, free) : undefined
}

function beginsWithWideDrawing(text: CParagraphRecalcState['text'], range: CParagraphRange): boolean {
  const first = new TextWalker(text, { run: range.startRun, position: range.start }).next()
  return first?.kind === RunElementKind.Drawing && first.isInline && first.width > range.xEnd - range.x
}

function isSpreadAlignment(alignment: Jc): boolean {
  return alignment === Jc.Justify || alignment === Jc.Distribute
}

/**
 * Whether a justified line is spread. The last line of a paragraph isn't, and neither is a line before a page or column
 * break.
 */
function isSpreadWhenJustified({ endsWith }: CParagraphLine): boolean {
  return endsWith === undefined || endsWith === 'line'
}

function spread(text: CParagraphRecalcState['text'], range: CParagraphRange, everything: boolean, free: number): void {
  let stretch: Stretch = everything ? Stretch.Everything : Stretch.Spaces
  let count = everything ? 0 : range.innerSpaces
  if (count === 0) {
    if (!everything) stretch = Stretch.EastAsian
    count = countStretched(text, range, stretch)
  }
  if (count === 0) return
  range.stretch = stretch
  range.addition = free / count
  range.width += free
}

function countStretched(text: CParagraphRecalcState['text'], range: CParagraphRange, stretch: Stretch): number {
  const walker = new TextWalker(text, { run: range.startRun, position: range.start })
  let count = 0
  let element = walker.next()
  for (let index = 0; element && index < range.stretchEnd - 1; index++) {
    const next = walker.next()
    if (index >= range.stretchStart && isStretched(stretch, element, next)) count++
    element = next
  }
  return count
}

/** Whether spreading adds space after an element. `next` is undefined at the end of the text that is spread. */
export function isStretched(stretch: Stretch, element: CRunElement, next: CRunElement | undefined): boolean {
  if (stretch === Stretch.Nothing || element.isHidden) return false
  if (stretch === Stretch.Spaces) return element.kind === RunElementKind.Space
  if (!next || next.isHidden || (next instanceof CTextChar && next.hasFlag(CharFlag.ClusterRest))) return false
  return stretch === Stretch.Everything || isEastAsian(element) || isEastAsian(next)
}

function isEastAsian({ codePoint }: CRunElement): boolean {
  return codePoint !== undefined && isEastAsianCodePoint(codePoint)
}
