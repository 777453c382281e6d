import { readEquation } from '../../common/clipboard/html/html-equations'
import { readHtml } from '../../common/clipboard/html/read-html'
import type { CBlockContainer } from '../blocks/block-container'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { removeSelection } from '../blocks/container-selection'
import { getDirectTextProps } from '../blocks/property-queries'
import '../math/all-math'
import { equationFrom } from '../math/text-forms/equation-conversions'
import { MathInputFormat } from '../math/text-forms/math-input-format'
import type { ParagraphItem } from '../text/item-contract'
import { isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import type { CRunProps } from '../text/props/run-props'
import { changedRunProps } from '../text/run/run-formatting'
import { addAtCursor } from '../text/typing/typing'
import { textOr } from './api-object'

/**
 * Inserts an equation at the cursor or after the selection, with the formatting of the text there. `format` is
 * "unicode" for the linear format, which is the default, or "mathml" for MathML. Any other text means LaTeX. Returns
 * false if there is no cursor or if MathML can't be read. In the latter case, `findText` isn't called.
 */
export function insertEquation(findText: () => CBlockContainer | undefined, text: unknown, format: unknown): boolean {
  const isMathML = format === 'mathml'
  const markup = isMathML ? readHtml(textOr(text, ''))?.find('math') : undefined
  const mathMLEquation = markup && readEquation(markup)
  if (isMathML && !mathMLEquation) return false
  const content = findText()
  const paragraph = content && getCurrentParagraph(content, { inSelection: 'last' })
  if (!paragraph) return false
  const looks = getDirectTextProps(content)
  const inputFormat = textOr(format, 'unicode') === 'unicode' ? MathInputFormat.Unicode : MathInputFormat.LaTeX
  const equation = mathMLEquation
    ? formatted(mathMLEquation, looks)
    : equationFrom(textOr(text, ''), inputFormat, looks)
  removeSelection(content)
  addAtCursor(paragraph, equation)
  return true
}

/** Gives a new equation the formatting of the text. The equation keeps its own fonts. */
function formatted(equation: ParagraphItem, looks: Readonly<CRunProps> | undefined): ParagraphItem {
  if (!looks || !isItemParent(equation)) return equation
  for (const run of runsOf(equation)) run.pr = changedRunProps(looks, { RFonts: run.pr.RFonts }).share()
  return equation
}
