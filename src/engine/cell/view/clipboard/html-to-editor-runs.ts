import { lettersOf } from '../../../common/clipboard/html/html-letters'
import type { HtmlNode } from '../../../common/clipboard/html/html-node'
import { StyleCascade } from '../../../common/clipboard/html/style-cascade'
import { type CellFont, CellUnderline } from '../../format/cell-font'
import { type StyledRun, styledRun } from '../cell-editor/editor-runs'
import { scripts } from './html-cell-format'
import { readHtmlText } from './html-text'

interface EditorRuns {
  readonly runs: readonly StyledRun[]
  /** Names of the fonts that the text specifies. */
  readonly fonts: readonly string[]
}

/**
 * Converts HTML to text for the cell editor. Size and colour are those of `font`, the font of the surrounding text.
 * Returns undefined if there is no text.
 */
export function htmlToEditorRuns(element: HtmlNode, font: Readonly<CellFont>): EditorRuns | undefined {
  const styles = new StyleCascade(element)
  const fonts = new Set<string>()
  const runs = readHtmlText(element.find('body') ?? element, styles).pieces.map(({ text, node }) => {
    const { font: name, isBold, isItalic, isUnderlined, isStruck, script } = lettersOf(node, styles)
    const runFont = font.copy()
    if (name !== undefined) {
      fonts.add(name)
      runFont.name = name
      runFont.scheme = undefined
    }
    if (isBold) runFont.bold = true
    if (isItalic) runFont.italic = true
    if (isUnderlined) runFont.underline = CellUnderline.single
    if (isStruck) runFont.strike = true
    if (script) runFont.vertAlign = scripts[script]
    return styledRun(text, runFont.share())
  })
  return runs.length > 0 ? { runs, fonts: [...fonts] } : undefined
}
