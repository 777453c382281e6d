/** Finds the numbers that a function is meant for when it is inserted without arguments. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { FunctionRegistry } from '../../formula/function-registry'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { functionNameOf } from '../../model/cells/formula-format'
import { formulaCellAt, hasNumbers, isTotal, readAbove, referencesOf } from '../../model/filters/column-totals'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import { filledLinesOfSelection, numericLinesOfSelection } from './filled-lines'
import { type FormulaStart, sumFormula } from './sum-formula'

const functionsOfLists: ReadonlySet<string> = new Set(['SUM', 'AVERAGE', 'COUNT', 'MIN', 'MAX'])

/** Whether a function takes a list of numbers. The name is in the user's language. */
function takesList(functionName: string): boolean {
  return functionsOfLists.has(FunctionRegistry.findLocal(functionName)?.name ?? '')
}

const findNumbers = (sheet: Worksheet, cell: CellPosition, functionName: string): CellRectangle | undefined =>
  numbersLikeAbove(sheet, cell, functionName) ??
  numbersAlong(sheet, cell, { rows: -1, columns: 0 }) ??
  numbersAlong(sheet, cell, { rows: 0, columns: -1 })

/**
 * If the cell above applies the function only to cells of its own row, returns those below them. Undefined if they have
 * no numbers.
 */
function numbersLikeAbove(
  sheet: Worksheet,
  { row, column }: CellPosition,
  functionName: string,
): CellRectangle | undefined {
  const above = formulaCellAt(sheet, row - 1, column)
  const functions = above.formula?.stack.flatMap(entry => functionNameOf(entry) ?? [])
  const [read, ...others] = referencesOf(above)
  if (functions?.join() !== FunctionRegistry.findLocal(functionName)?.name || others.length > 0) return undefined
  if (read?.r1 !== row - 1 || read.r2 !== row - 1) return undefined
  const numbers = new CellRectangle(read.c1, row, read.c2, row)
  return hasNumbers(sheet, numbers) ? numbers : undefined
}

/**
 * Returns the numbers that are nearest to the cell in a direction, up to the first blank cell or text. Totals between
 * them and the cell, such as an average, are left out. One above the numbers ends them and is included, because shipping
 * costs, for example, are added to it.
 */
function numbersAlong(
  sheet: Worksheet,
  cell: CellPosition,
  step: { readonly rows: number; readonly columns: number },
): CellRectangle | undefined {
  let numbers: CellRectangle | undefined
  let { row, column } = cell
  while ((row += step.rows) >= 0 && (column += step.columns) >= 0) {
    // A merged area has its contents in the first cell.
    const { r1 = row, c1 = column } = sheet.getMergedArea(row, column) ?? {}
    const type = sheet.visitCell(r1, c1, found => found?.valueType ?? CellValueType.Empty)
    if (type === CellValueType.String || (type === CellValueType.Empty && numbers)) break
    if (type !== CellValueType.Number || r1 !== row || c1 !== column) continue
    const isTotalOfColumn =
      step.rows < 0 && sheet.visitCell(row, column, found => found && isTotal(found, readAbove(found, 0)))
    if (isTotalOfColumn && !numbers) continue
    numbers = new CellRectangle(column, row, numbers?.c2 ?? column, numbers?.r2 ?? row)
    if (isTotalOfColumn) break
  }
  return numbers
}

/** Returns the text that the cell editor begins with after the user has chosen a function. */
export function formulaForCell(sheet: Worksheet, cell: CellPosition, functionName: string): FormulaStart {
  const numbers = takesList(functionName) ? findNumbers(sheet, cell, functionName) : undefined
  return numbers ? sumFormula(sheet, cell, functionName, numbers) : { text: `=${functionName}()`, reference: undefined }
}

export interface CellFormulaText {
  readonly cell: CellPosition
  readonly text: string
}

/**
 * Returns formulas that apply a function to the selected numbers. Each column gets its result in the last selected row
 * or, if that is filled, in the row below. For a single row, the only result comes after it. Filled cells get no
 * result; if all of them are filled, the next row or column is used. Returns undefined if the selection has no numbers
 * or several ranges, or if the function doesn't take a list of numbers.
 */
export function formulasForSelection(sheet: Worksheet, functionName: string): readonly CellFormulaText[] | undefined {
  const { selection } = sheet
  const lines = selection.isSingleRange() && takesList(functionName) ? numericLinesOfSelection(sheet) : null
  if (!lines) return undefined
  const range = withoutEmptyEnd(sheet, selection.activeRange)
  const formulaFor = (cell: CellPosition, numbers: CellRectangle): CellFormulaText | [] =>
    isFree(sheet, cell) ? { cell, text: sumFormula(sheet, cell, functionName, numbers).text } : []
  const { r1, r2, c2 } = range
  const isRow = r1 === r2
  const resultsIn = (line: number): readonly CellFormulaText[] =>
    isRow
      ? [formulaFor({ row: r1, column: line }, range)].flat()
      : lines.nonText.columns.flatMap(column =>
          formulaFor({ row: line, column }, new CellRectangle(column, r1, column, Math.min(line - 1, r2))),
        )
  const isLastFree = !lines.all.rows.includes(r2)
  const last = isRow ? lastSheetColumn : lastSheetRow
  for (let line = isRow ? c2 + 1 : isLastFree ? r2 : r2 + 1; line <= last; line++) {
    const results = resultsIn(line)
    if (results.length > 0) return results
  }
  return []
}

/** Whether a result in the cell replaces nothing, and can be seen. */
function isFree(sheet: Worksheet, { row, column }: CellPosition): boolean {
  if (sheet.isColumnHidden(column) || sheet.isRowHidden(row)) return false
  const { r1 = row, c1 = column } = sheet.getMergedArea(row, column) ?? {}
  return r1 === row && c1 === column && sheet.visitCell(row, column, cell => cell === undefined || cell.isEmpty())
}

/** Shortens whole columns or rows so that they end with their last filled cell. */
function withoutEmptyEnd(sheet: Worksheet, range: CellRectangle): CellRectangle {
  const { RangeCol, RangeRow } = c_oZylSelectionType
  const type = range.getType()
  const filled = type === RangeCol || type === RangeRow ? filledLinesOfSelection(sheet) : null
  if (!filled) return range
  const { r1, c1, r2, c2 } = range
  return type === RangeCol
    ? new CellRectangle(c1, r1, c2, filled.rows.at(-1)!)
    : new CellRectangle(c1, r1, filled.columns.at(-1)!, r2)
}
