import { list, nested } from '../../../common/base/records/records'
import { variant } from '../../../common/drawing/format/field-kinds'
import { cellColor } from '../../format/cell-colors'
import { CondFormatType } from '../../format/format-names'
import { CondValueObject } from './cond-value-object'
import { mergeMissing } from './merge-missing'

/** Colours cells by their numbers, with a gradient between the colours of the thresholds. */
export class CondColorScale extends variant(CondFormatType.colorScale, {
  valueObjects: list(nested(CondValueObject)),
  /** Colours, one for each threshold. */
  colors: list(cellColor),
}) {
  override merge(other: this): this {
    return mergeMissing(CondColorScale, this, other)
  }
}
