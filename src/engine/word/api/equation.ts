import { readEquation } from '../../common/clipboard/html/html-equations'
import { readHtml } from '../../common/clipboard/html/read-html'
import { createEquation } from '../math/all-math'
import { readAs } from '../math/text-forms/equation-conversions'
import { MathInputFormat } from '../math/text-forms/math-input-format'
import { createSlotOf } from '../math/text-forms/syntax-to-objects'
import type { ParagraphItem } from '../text/item-contract'
import { textOr } from './api-object'

/** "unicode" is the linear format, "mathml" MathML, any other name LaTeX. Undefined for what can't be read. */
export function equationOf(text: unknown, format: unknown): ParagraphItem | undefined {
  const [given, name] = [textOr(text, ''), textOr(format, 'unicode')]
  if (name === 'mathml') {
    const node = readHtml(given)?.find('math')
    return node && readEquation(node)
  }
  const read = name === 'unicode' ? MathInputFormat.Unicode : MathInputFormat.LaTeX
  return createEquation(createSlotOf(readAs(read, [{ text: given }])))
}
