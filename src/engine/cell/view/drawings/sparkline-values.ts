import { registerRecalculationFollower } from '../../formula/formula-seams'
import { CellRectangle } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import type { Sparkline, SparklineGroup } from '../../model/sparklines/sparkline-group'
import { readSparklineData } from '../../model/sparklines/sparkline-ranges'
import type { Workbook } from '../../model/workbook'

/** Values of a sparkline; undefined for a cell without a number. */
export type SparklineValues = readonly (number | undefined)[]

interface ValuesState {
  readonly edited: object | undefined
  /** Values that have been read in this state, by reference. */
  readonly values: Map<string, SparklineValues>
}

const states = new WeakMap<Workbook, ValuesState>()
// Formulas can have new results without an edit, for example at midnight.
registerRecalculationFollower(workbook => void states.delete(workbook))

/** Returns the state of the workbook's values. There is a new one after each edit and each recalculation. */
export function stateOfValues(workbook: Workbook): ValuesState {
  const edited = workbook.history.currentState
  let state = states.get(workbook)
  if (!state || state.edited !== edited) states.set(workbook, (state = { edited, values: new Map() }))
  return state
}

const none: SparklineValues = []

/**
 * Returns the numbers in a range, row by row. `formula` is the reference of a sparkline. Hidden cells are only included
 * if the group says so.
 */
export function readValues(
  workbook: Workbook,
  formula: string | undefined,
  { displayHidden }: Readonly<SparklineGroup>,
): SparklineValues {
  const known = stateOfValues(workbook).values
  const key = `${displayHidden ? '+' : '-'}${formula ?? ''}`
  let values = known.get(key)
  if (!values) known.set(key, (values = findValues(workbook, formula, displayHidden === true)))
  return values
}

function findValues(workbook: Workbook, formula: string | undefined, withHidden: boolean): SparklineValues {
  const { sheetName, range } = readSparklineData(formula) ?? {}
  const sheet = sheetName === undefined ? undefined : workbook.getWorksheetByName(sheetName)
  if (!sheet || !range) return none
  // Whole columns are only read up to the last used cell.
  const end = { row: Math.min(range.r2, sheet.cellRowCount - 1), column: Math.min(range.c2, sheet.cellColumnCount - 1) }
  const values: (number | undefined)[] = []
  for (let row = range.r1; row <= end.row; row++) {
    if (!withHidden && sheet.isRowHidden(row)) continue
    for (let column = range.c1; column <= end.column; column++) {
      if (withHidden || !sheet.isColumnHidden(column)) values.push(undefined)
    }
  }
  let index = -1
  const visitedRange = new CellRectangle(range.c1, range.r1, end.column, end.row)
  if (values.length === 0) return none
  sheet.visitPositions(visitedRange, (cell, row, column) => {
    if (!withHidden && (sheet.isRowHidden(row) || sheet.isColumnHidden(column))) return undefined
    index++
    if (cell?.valueType === CellValueType.Number) values[index] = cell.number
    return undefined
  })
  return values
}

export function valuesOf(workbook: Workbook, group: Readonly<SparklineGroup>, sparkline: Readonly<Sparkline>) {
  return readValues(workbook, sparkline.formula, group)
}

/** Returns the dates of the values, in the same order, or undefined if the group has no date axis. */
export function datesOf(workbook: Workbook, group: Readonly<SparklineGroup>): SparklineValues | undefined {
  return group.dateAxis ? readValues(workbook, group.dateRange, group) : undefined
}
