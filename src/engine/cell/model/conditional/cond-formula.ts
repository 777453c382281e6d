import { variant } from '../../../common/drawing/format/field-kinds'
import { string } from '../../../common/base/records/records'
import { CondFormatType } from '../../format/format-names'
import { mergeMissing } from './merge-missing'

/** A formula of a rule, without "=", as the first of the rule's cells reads it. */
export class CondFormulaElement extends variant(CondFormatType.expression, { Text: string }) {
  override merge(other: this): this {
    return mergeMissing(CondFormulaElement, this, other)
  }
}
