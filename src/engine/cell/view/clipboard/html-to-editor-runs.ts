import { fontNameOf, isBold, linesOf } from '../../../common/clipboard/html/html-look'
import type { HtmlNode } from '../../../common/clipboard/html/html-node'
import { StyleCascade } from '../../../common/clipboard/html/style-cascade'
import { type CellFont, CellUnderline } from '../../format/cell-font'
import { type StyledRun, styledRun } from '../cell-editor/editor-runs'
import { readHtmlText } from './html-text'

interface EditorRuns {
  readonly runs: readonly StyledRun[]
  /** The names of fonts that the text brings along. */
  readonly fonts: readonly string[]
}

/** Text for the cell editor. Size and colour are those of the text around it, `font`. Undefined when there is no text. */
export function htmlToEditorRuns(element: HtmlNode, font: Readonly<CellFont>): EditorRuns | undefined {
  const styles = new StyleCascade(element)
  const fonts = new Set<string>()
  const runs = readHtmlText(element.find('body') ?? element).pieces.map(({ text, node }) => {
    const own = font.copy()
    const name = fontNameOf(styles.get(node, 'font-family'))
    if (name !== undefined) {
      fonts.add(name)
      own.name = name
      own.scheme = undefined
    }
    if (isBold(styles.get(node, 'font-weight'))) own.bold = true
    if (/italic|oblique/.test(styles.get(node, 'font-style') ?? '')) own.italic = true
    const { under, through } = linesOf(node, styles)
    if (under) own.underline = CellUnderline.single
    if (through) own.strike = true
    return styledRun(text, own.share())
  })
  return runs.length > 0 ? { runs, fonts: [...fonts] } : undefined
}
