/** The rows below a list that count its values up, such as a sum, a tax and a total. They are none of its data. */
import { isCellReference } from '../../formula/changes/reference-shift'
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { copyCellFormula } from '../cells/cell-formula'
import { formulaAt } from '../cells/formula-cells'
import { stackFrom } from '../cells/formula-results'
import type { Worksheet } from '../worksheet'
import { currentRegion } from './current-region'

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

/** The data around a cell, with the names above them and beside them, and without what counts them up. */
export function listAround(sheet: Worksheet, cell: CellRectangle): CellRectangle {
  return knownListAt(sheet, cell) ?? withoutRowSums(sheet, withoutFoot(sheet, currentRegion(sheet, cell)))
}

/** The list up to its last column that does more than count the others up. */
function withoutRowSums(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): CellRectangle {
  let last = c2
  while (last > c1 + 1 && countsRowsUp(sheet, new CellRectangle(last, r1, last, r2))) last--
  return new CellRectangle(c1, r1, last, r2)
}

/** A difference of two columns is a value of its own: sums read cells that stand side by side. */
function countsRowsUp(sheet: Worksheet, column: CellRectangle): boolean {
  let [hasSums, hasOthers] = [false, false]
  sheet.visitExistingCells(column, (cell, row) => {
    const isSum = referencesOf(cell).some(range => range.r1 === row && range.r2 === row && range.width > 1)
    hasSums ||= isSum
    hasOthers ||= !isSum && cell.valueType === CellValueType.Number
  })
  return hasSums && !hasOthers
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
function isCopyOfCellAbove({ formula, sheet, row, column }: CellAccess): boolean {
  const above = formulaAt(sheet, row - 1, column)
  if (!above || !formula) return false
  if (above === formula) return true
  const copy = copyCellFormula({ formula: above, row: row - 1, column }, { sheet, row, column })
  const own = copyCellFormula({ formula, row, column }, { sheet, row, column })
  return copy?.text === own?.text
}
