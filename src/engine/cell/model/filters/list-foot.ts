/** Finds the foot of a list: the sums, taxes and totals below its data, with the notes among and below them. */
import { isCellReference } from '../../formula/changes/reference-shift'
import { OperandType } from '../../formula/operand-types'
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { copyCellFormula } from '../cells/cell-formula'
import { formulaAt } from '../cells/formula-cells'
import { isSumFunction } from '../cells/formula-format'
import { stackFrom } from '../cells/formula-results'
import type { Worksheet } from '../worksheet'
import { currentRegion } from './current-region'
import { withoutTitle } from './list-title'

/** Largest number of rows without totals, such as notes, in the foot of a list. */
const mostNotes = 20

type ListFinder = (sheet: Worksheet, cell: CellRectangle) => CellRectangle | undefined

const listFinders: ListFinder[] = []

/**
 * Registers a function for lists with known boundaries, such as pivot tables. `find` returns the list around a cell,
 * with names in its first row and column and without a foot. It returns undefined if the cell isn't in such a list.
 */
export function registerLists(find: ListFinder): void {
  listFinders.push(find)
}

export function knownListAt(sheet: Worksheet, cell: CellRectangle): CellRectangle | undefined {
  for (const find of listFinders) {
    const list = find(sheet, cell)
    if (list) return list
  }
  return undefined
}

/** Returns the data around a cell, including the names above and beside them, without sums. */
export function listAround(sheet: Worksheet, cell: CellRectangle): CellRectangle {
  return knownListAt(sheet, cell) ?? withoutRowSums(sheet, filledListAround(sheet, cell))
}

/** Returns the connected block of filled cells around `cells`, without a title above it and sums below it. */
export function filledListAround(sheet: Worksheet, cells: CellRectangle): CellRectangle {
  return withoutTitle(sheet, withoutFoot(sheet, currentRegion(sheet, cells)))
}

/** Returns the list without columns at its end that only add up other columns. */
function withoutRowSums(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): CellRectangle {
  let last = c2
  while (last > c1 + 1 && addsRowsUp(sheet, new CellRectangle(c1, r1, last, r2))) last--
  return new CellRectangle(c1, r1, last, r2)
}

/**
 * Whether all numbers in the last column are sums of their rows. Differences, averages and sums of only some columns
 * count as data.
 */
function addsRowsUp(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): boolean {
  let [hasSums, hasOthers] = [false, false]
  sheet.visitExistingCells(new CellRectangle(c2, r1, c2, r2), (cell, row) => {
    if (hasOthers || (!cell.formula && cell.valueType !== CellValueType.Number)) return
    const [summed, ...others] = isPlainSum(cell) ? referencesOf(cell) : []
    const isOfRow = summed?.r1 === row && summed.r2 === row && summed.width > 1 && others.length === 0
    // The first column can contain names that are numbers, such as years.
    const isSum = isOfRow && !hasNumbers(sheet, row, c1 + 1, summed.c1 - 1)
    hasSums ||= isSum
    hasOthers ||= !isSum
  })
  return hasSums && !hasOthers
}

const isPlainSum = ({ formula }: CellAccess): boolean =>
  formula?.stack.every(entry => {
    const type = typeof entry === 'number' ? undefined : entry.type
    return isSumFunction(entry) || (type !== OperandType.Function && type !== OperandType.Operator)
  }) === true

function hasNumbers(sheet: Worksheet, row: number, first: number, last: number): boolean {
  if (first > last) return false
  let found = false
  sheet.visitExistingCells(new CellRectangle(first, row, last, row), ({ valueType }) => {
    found ||= valueType === CellValueType.Number
  })
  return found
}

/**
 * Returns the list without its foot. Used to suggest the list around a cell and to sort it. A sum with several numbers
 * in one column below it is a subtotal and belongs to the data. A single number, such as that of an account, is a note.
 * If `noteLimit` is 0, the foot can't contain notes.
 */
export function withoutFoot(sheet: Worksheet, list: CellRectangle, noteLimit = mostNotes): CellRectangle {
  const { c1, r1, c2, r2 } = list
  const columnsWithNumber = new Set<number>()
  let lastRow = r2
  for (let [row, notes] = [Math.min(r2, sheet.cellRowCount - 1), 0]; row > r1; row--) {
    let mostRead = 0
    const numbers: number[] = []
    sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), cell => {
      mostRead = Math.max(mostRead, countReadAbove(cell, r1))
      if (cell.valueType === CellValueType.Number) numbers.push(cell.column)
    })
    if (mostRead > 1) lastRow = row - 1
    if (mostRead > 0) continue
    if (++notes > noteLimit || numbers.some(column => columnsWithNumber.has(column))) break
    for (const column of numbers) columnsWithNumber.add(column)
  }
  return lastRow === r2 ? list : new CellRectangle(c1, r1, c2, lastRow)
}

/**
 * Returns the first row in which one of the cells adds up several cells above it, beginning with `firstRow`. Undefined
 * if there is none.
 */
export function findTotalRow(sheet: Worksheet, cells: CellRectangle, firstRow: number): number | undefined {
  return sheet.visitExistingCells(cells, cell => (countReadAbove(cell, firstRow) > 1 ? cell.row : undefined))
}

/**
 * Returns how many cells above itself a formula reads in its own column, beginning with `firstRow`. A formula that is
 * repeated in the next row belongs to the data, for example in a running balance, and counts as 0.
 */
function countReadAbove(cell: CellAccess, firstRow: number): number {
  const { row, column } = cell
  if (row <= firstRow) return 0
  const above = new CellRectangle(column, firstRow, column, row - 1)
  const count = referencesOf(cell).reduce((sum, range) => sum + (range.intersection(above)?.height ?? 0), 0)
  return count > 0 && (isCopyOfCell(cell, row - 1) || isCopyOfCell(cell, row + 1)) ? 0 : count
}

/** Returns the cells on the same sheet that the formula of a cell reads. */
function referencesOf({ formula, sheet, row, column }: CellAccess): readonly CellRectangle[] {
  if (!formula) return []
  return stackFrom(formula, row, column).flatMap(entry => {
    const isName = typeof entry === 'object' && 'resolveToArea' in entry
    const found = isName ? entry.resolveToArea(new CellRectangle(column, row)) : entry
    return isCellReference(found) && found.sheet === sheet ? found.range : []
  })
}

/** Whether the cell has the same formula as the one in another row of its column, as if one had been copied. */
export function isCopyOfCell({ formula, sheet, row, column }: CellAccess, otherRow: number): boolean {
  const other = formulaAt(sheet, otherRow, column)
  if (!other || !formula) return false
  if (other === formula) return true
  const copy = copyCellFormula({ formula: other, row: otherRow, column }, { sheet, row, column })
  const ownFormula = copyCellFormula({ formula, row, column }, { sheet, row, column })
  return copy?.text === ownFormula?.text
}
