/** Reads and writes equations. Importing this module also loads everything that they can contain. */
import '../../../word/math/all-math'
import { CEquation, createEquation } from '../../../word/math/equation'
import { equationFrom } from '../../../word/math/text-forms/equation-conversions'
import type { MarkupNode } from '../../../word/math/text-forms/markup-node'
import { readMathML } from '../../../word/math/text-forms/mathml-reader'
import { MathInputFormat } from '../../../word/math/text-forms/math-input-format'
import { readOfficeMath } from '../../../word/math/text-forms/office-math-reader'
import { createSlotOf } from '../../../word/math/text-forms/syntax-to-objects'
import type { ParagraphItem } from '../../../word/text/item-contract'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { EquationReadForms, EquationWriteForms, MathMarkup } from './equation-forms'
import { DocyMathReader } from './equation-reader'
import { DocyMathWriter } from './equation-writer'

/**
 * `loadEquations` fetches this object with a dynamic import and keeps it, so its members have to
 * match what `EquationCodec` declares.
 */
export const equationCodec = {
  write(forms: EquationWriteForms, item: ParagraphItem): void {
    // An item of another class writes nothing and raises no error.
    if (item instanceof CEquation) new DocyMathWriter(forms).writeEquation(item)
  },
  // A new reader is made per call, so no state passes from one paragraph to the next. An undefined
  // result makes `readMathPara` in the forms module move the stream back to its start.
  read: (forms: EquationReadForms, length: number) => new DocyMathReader(forms).readMathPara(length),
  // The markup becomes a slot first, which then becomes the content of a new equation.
  readMarkup: (node: MarkupNode, language: MathMarkup) =>
    createEquation(createSlotOf(language === 'mathml' ? readMathML(node) : readOfficeMath(node))),
  readText: (text: string, look: Readonly<CRunProps>) => equationFrom(text, MathInputFormat.Unicode, look),
}
