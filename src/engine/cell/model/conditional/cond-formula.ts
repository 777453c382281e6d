import { variant } from '../../../common/drawing/format/field-kinds'
import { string } from '../../../common/base/records/records'
import { CondFormatType } from '../../format/format-names'
import { mergeMissing } from './merge-missing'

/** Formula of a rule, without "=", as the first cell of the rule reads it. */
export class CondFormulaElement extends variant(CondFormatType.expression, { Text: string }) {
  override merge(other: this): this {
    return mergeMissing(CondFormulaElement, this, other)
  }
}
