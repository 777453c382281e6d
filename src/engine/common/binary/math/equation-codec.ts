/** Reads and writes equations, and brings all that they can hold. */
import '../../../word/math/all-math'
import { CEquation } from '../../../word/math/equation'
import type { ParagraphItem } from '../../../word/text/item-contract'
import type { EquationReadForms, EquationWriteForms } from './equation-forms'
import { DocyMathReader } from './equation-reader'
import { DocyMathWriter } from './equation-writer'

export const equationCodec = {
  write(forms: EquationWriteForms, item: ParagraphItem): void {
    if (item instanceof CEquation) new DocyMathWriter(forms).writeEquation(item)
  },
  read: (forms: EquationReadForms, length: number) => new DocyMathReader(forms).readMathPara(length),
}
