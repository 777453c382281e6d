/** The rows below a list that count its values up, such as a sum, a tax and a total. They are none of its data. */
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

type ListFinder = (sheet: Worksheet, cell: CellRectangle) => CellRectangle | undefined

const listFinders: ListFinder[] = []

/**
 * For lists that know where their data stand, such as pivot tables: with names in the first row and column, and without a foot. `find`
 * answers undefined for cells of others.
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

/** The data around a cell, with the names above them and beside them, and without what adds them up. */
export function listAround(sheet: Worksheet, cell: CellRectangle): CellRectangle {
  return knownListAt(sheet, cell) ?? withoutRowSums(sheet, filledListAround(sheet, cell))
}

/** All that stands together with these cells, without a title above it and sums below it. */
export function filledListAround(sheet: Worksheet, cells: CellRectangle): CellRectangle {
  return withoutTitle(sheet, withoutFoot(sheet, currentRegion(sheet, cells)))
}

/** The list up to its last column that does more than add the others up. */
function withoutRowSums(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): CellRectangle {
  let last = c2
  while (last > c1 + 1 && addsRowsUp(sheet, new CellRectangle(c1, r1, last, r2))) last--
  return new CellRectangle(c1, r1, last, r2)
}

/** Whether all numbers in the last column are sums of their rows. A difference, a mean or a sum of some columns is a value of its own. */
function addsRowsUp(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): boolean {
  let [hasSums, hasOthers] = [false, false]
  sheet.visitExistingCells(new CellRectangle(c2, r1, c2, r2), (cell, row) => {
    if (hasOthers || (!cell.formula && cell.valueType !== CellValueType.Number)) return
    const [summed, ...others] = isPlainSum(cell) ? referencesOf(cell) : []
    const isOfRow = summed?.r1 === row && summed.r2 === row && summed.width > 1 && others.length === 0
    // The first column can have names that are numbers, such as years.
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

/** The list up to its last row of data. Who proposes a list around a cell, or sorts one, leaves its foot alone. */
export function withoutFoot(sheet: Worksheet, list: CellRectangle): CellRectangle {
  const { c1, r1, c2, r2 } = list
  let lastRow = r2
  for (let row = r2; row > r1; row--) {
    const count = countReadAbove(sheet, list, row)
    if (count === 0) break
    if (count > 1) lastRow = row - 1
  }
  return lastRow === r2 ? list : new CellRectangle(c1, r1, c2, lastRow)
}

/** How many cells of the list above it a formula of the row reads in its own column. Copies of the formula above don't count. */
function countReadAbove(sheet: Worksheet, { c1, r1, c2 }: CellRectangle, row: number): number {
  let most = 0
  sheet.visitExistingCells(new CellRectangle(c1, row, c2, row), (cell, _row, column) => {
    const above = new CellRectangle(column, r1, column, row - 1)
    const count = referencesOf(cell).reduce((sum, range) => sum + (range.intersection(above)?.height ?? 0), 0)
    if (count > most && !isCopyOfCellAbove(cell)) most = count
  })
  return most
}

/** The cells of its own sheet that the formula of a cell reads. */
function referencesOf({ formula, sheet, row, column }: CellAccess): readonly CellRectangle[] {
  if (!formula) return []
  return stackFrom(formula, row, column).flatMap(entry => {
    const isName = typeof entry === 'object' && 'resolveToArea' in entry
    const found = isName ? entry.resolveToArea(new CellRectangle(column, row)) : entry
    return isCellReference(found) && found.sheet === sheet ? found.range : []
  })
}

/** A running balance goes on from row to row: it belongs to the data. */
export function isCopyOfCellAbove({ formula, sheet, row, column }: CellAccess): boolean {
  const above = formulaAt(sheet, row - 1, column)
  if (!above || !formula) return false
  if (above === formula) return true
  const copy = copyCellFormula({ formula: above, row: row - 1, column }, { sheet, row, column })
  const own = copyCellFormula({ formula, row, column }, { sheet, row, column })
  return copy?.text === own?.text
}
