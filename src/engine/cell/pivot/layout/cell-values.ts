/** Determines the values that the cells of a laid-out pivot table show. */
import { CellValueType } from '../../model/cells/cell-access'
import { CellValue, emptyValue } from '../../model/cells/cell-value'
import type { PivotDraft } from '../pivot-draft'
import { DataConsolidateFunction, ShowDataAs } from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'
import type { AxisLine } from './axis-items'
import { plainValue } from './plain-value'
import type { PivotLayout } from './update-layout'
import { displayOf } from './value-display'

const isBlank = ({ type }: AxisLine): boolean => type === DataConsolidateFunction.blank

/** Returns the data field that a cell shows, or undefined in blank lines and if there is none. */
export function dataFieldOfCell(
  { dataFields = [] }: Readonly<PivotTable>,
  row: AxisLine,
  column: AxisLine,
): number | undefined {
  const dataField = Math.max(row.dataField, column.dataField)
  return isBlank(row) || isBlank(column) || !dataFields[dataField] ? undefined : dataField
}

/** Returns a function that gives the value of a cell by the indexes of its line and column. */
export function cellValues({ table }: PivotDraft, layout: PivotLayout): (row: number, column: number) => CellValue {
  const { rows, columns } = layout
  const { dataFields = [], showMissing, missingCaption, showError, errorCaption } = table
  const displays = dataFields.map((field, index) =>
    (field.showDataAs ?? ShowDataAs.normal) === ShowDataAs.normal ? undefined : displayOf(table, layout, index),
  )
  const missing = showMissing !== false && missingCaption ? CellValue.text(missingCaption) : emptyValue
  const error = showError ? CellValue.text(errorCaption ?? '') : undefined
  return (r, c) => {
    const [row, column] = [rows[r]!, columns[c]!]
    const dataField = dataFieldOfCell(table, row, column)
    if (dataField === undefined || row.isHeading || column.isHeading) return emptyValue
    const display = displays[dataField]
    const value = display ? display(r, c) : plainValue(layout, dataField, row, column)
    if (!value || value.type === CellValueType.Empty) return missing
    return value.type === CellValueType.Error && error ? error : value
  }
}
