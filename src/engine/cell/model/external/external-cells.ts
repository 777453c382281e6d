import { enumeration, int32, list, nested, record, string } from '../../../common/base/records/records'

export const ExternalValueType = { boolean: 0, date: 1, error: 2, number: 3, text: 4 } as const
export type ExternalValueType = (typeof ExternalValueType)[keyof typeof ExternalValueType]

/** A copy of a cell in another workbook. */
export class ExternalCell extends record({
  /** In A1 style. */
  reference: string,
  value: string,
  valueType: enumeration(ExternalValueType),
}) {}

/** `rowNumber`: from 1. */
export class ExternalRow extends record({ rowNumber: int32, cells: list(nested(ExternalCell)) }) {}

/** Copies of the cells that formulas read on one sheet of another workbook. */
export class ExternalSheetData extends record({ rows: list(nested(ExternalRow)) }) {}

/** A name that the other workbook defines. */
export class ExternalDefinedName extends record({
  name: string,
  /** The place of its sheet among those that are linked; unset for a name of the workbook. */
  sheetIndex: int32,
  reference: string,
}) {}
