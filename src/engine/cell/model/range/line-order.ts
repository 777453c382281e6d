/** Reordering of the rows or columns of a range, for sorting and its undo. */
import { copySingleFormula } from '../cells/cell-formula'
import { type CellValue, emptyValue } from '../cells/cell-value'
import { CellColumnStore } from '../cells/cell-column-store'
import { formulaAt, visitFormulaCells } from '../cells/formula-cells'
import { stackFrom } from '../cells/formula-results'
import { referencedCells } from '../../formula/changes/reference-shift'
import { releaseFormulas } from '../../formula/changes/structure-changes'
import { isOnOtherSheet } from '../../formula/changes/sheet-references'
import type { StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { CellRectangle, type CellOffset } from '../cell-rectangle'
import { isRunning } from '../filters/running-columns'
import type { ReorderData } from '../history/undo-data'
import type { SheetHyperlink } from '../sheet-hyperlink'
import type { SheetArea } from '../sheet-range-set'
import type { CellPosition } from '../sheet-selection'
import { restoreAreas } from '../structure/area-followers'
import { CellBlock } from '../structure/cell-block'
import { replaceCells, withdrawSpills } from '../structure/move-block'
import { callFollowers } from '../structure/structure-followers'
import { ChangeDocumentKind } from '../book/workbook-events'
import type { Worksheet } from '../worksheet'

const unmoved: CellOffset = { rows: 0, columns: 0 }

/**
 * A new order of the rows or columns of a range. The row or column `from[i]` moves to position `to[i]`. Both lists
 * contain the same indexes.
 */
export class LineOrder {
  readonly range: CellRectangle
  readonly byColumns: boolean
  private readonly targets = new Map<number, number>()
  readonly from: readonly number[]
  readonly to: readonly number[]

  constructor(range: CellRectangle, from: readonly number[], to: readonly number[], byColumns: boolean) {
    this.range = range
    this.from = from
    this.to = to
    this.byColumns = byColumns
    from.forEach((line, i) => this.targets.set(line, to[i]!))
  }

  /**
   * Creates an order from recorded data. Returns undefined if the data are not a valid order, because they may come
   * from another user.
   */
  static of({ range, from = [], to = [], byColumns = false }: ReorderData): LineOrder | undefined {
    if (!range || from.length !== to.length) return undefined
    const [first, last] = byColumns ? [range.c1, range.c2] : [range.r1, range.r2]
    const sources = new Set(from)
    const isSound =
      sources.size === from.length && new Set(to).size === to.length && to.every(line => sources.has(line))
    if (!isSound || from.some(line => line < first || line > last)) return undefined
    return new LineOrder(range, from, to, byColumns)
  }

  lineOf({ row, column }: CellPosition): number {
    return this.byColumns ? column : row
  }

  /** Returns the position of the cell after the reordering. */
  follow({ row, column }: CellPosition): CellPosition {
    const line = this.lineOf({ row, column })
    const target = this.targets.get(line) ?? line
    return this.byColumns ? { row, column: target } : { row: target, column }
  }

  /**
   * Returns the distance by which cells move, or undefined if they move apart. Cells that only change places with each
   * other count as unmoved.
   */
  distanceOf(cells: CellRectangle): CellOffset | undefined {
    const { range, byColumns } = this
    if (!cells.intersects(range)) return unmoved
    const [first, last] = byColumns ? [cells.c1, cells.c2] : [cells.r1, cells.r2]
    const [firstSorted, lastSorted] = byColumns ? [range.c1, range.c2] : [range.r1, range.r2]
    if (first <= firstSorted && last >= lastSorted) return unmoved
    const targetOf = (line: number): number => this.targets.get(line) ?? line
    const distance = targetOf(first) - first
    let [staysTogether, staysInPlace] = [true, true]
    // The cells can extend to the end of the sheet. Lines outside of the range don't move, so one on each side is enough.
    const [start, end] = [Math.max(first, firstSorted - 1), Math.min(last, lastSorted + 1)]
    for (let line = start; line <= end && (staysTogether || staysInPlace); line++) {
      const target = targetOf(line)
      staysTogether &&= target - line === distance
      staysInPlace &&= first <= target && target <= last
    }
    if (staysInPlace) return unmoved
    if (!staysTogether) return undefined
    return byColumns ? { rows: 0, columns: distance } : { rows: distance, columns: 0 }
  }
}

/**
 * Reorders the values, formats, links and comments of a range. Formulas are copied to their new positions. Returns the
 * old cells if the reverse order alone would not restore them, because a copied formula can lose references.
 */
export function reorderLines(sheet: Worksheet, order: LineOrder): CellBlock | undefined {
  const { range } = order
  const { dependencyGraph, eventBus } = sheet.workbook
  dependencyGraph.flushReparseQueues()
  withdrawSpills(sheet, range)
  const formulas = formulasInOrder(sheet, order)
  const before = formulas.length > 0 ? new CellBlock(sheet, range) : undefined
  if (before) releaseFormulas(dependencyGraph, sheet, range)
  moveRecords(sheet, order)
  for (const { row, column, formula, value } of formulas) {
    sheet.changeCell(row, column, cell => {
      cell.formula = formula
      if (value) cell.value = value
    })
  }
  if (before) dependencyGraph.registerFormulas(sheet.id, range)
  dependencyGraph.markRangeDirty(sheet.id, range)
  followOrder(sheet, order)
  eventBus.trigger('changeDocument', ChangeDocumentKind.CellsShifted, sheet, undefined, sheet.id)
  return before
}

/**
 * Undoes a reordering for which `reorderLines` returned the old cells. `reverse` is the opposite order. It is applied
 * to links, comments and other objects on the cells.
 */
export function restoreLines(sheet: Worksheet, reverse: LineOrder, before: CellBlock): void {
  replaceCells(sheet, reverse.range, () => before.putBack(sheet))
  followOrder(sheet, reverse)
  sheet.workbook.eventBus.trigger('changeDocument', ChangeDocumentKind.CellsShifted, sheet, undefined, sheet.id)
}

function followOrder(sheet: Worksheet, order: LineOrder): void {
  moveLinks(sheet, order)
  callFollowers(sheet, false, follower => follower.reorder?.(sheet, order))
}

/** A formula in its new cell, or the value of a cell that gets none. */
interface PlacedFormula extends CellPosition {
  readonly formula: ParsedFormula | undefined
  readonly value?: CellValue
}

/**
 * Returns the formulas at their new positions. References to reordered cells follow these, and all others stay the same,
 * such as those to a tax rate above the range. So each row (or column) keeps its values. Running columns, such as that of
 * a balance, stay in place instead, together with the cells above their formulas.
 */
function formulasInOrder(sheet: Worksheet, order: LineOrder): readonly PlacedFormula[] {
  const { range, byColumns } = order
  const placed: PlacedFormula[] = []
  const runningColumns = new Set<number>()
  for (let column = range.c1; column <= range.c2 && !byColumns; column++) {
    if (!isRunning(sheet, range, column)) continue
    runningColumns.add(column)
    for (let row = range.r1; row < range.r2; row++) {
      if (formulaAt(sheet, row, column)) continue
      const value = sheet.visitCell(row, column, cell => cell?.value ?? emptyValue)
      placed.push({ row, column, formula: undefined, value })
    }
  }
  visitFormulaCells(sheet, range, (formula, row, column) => {
    placed.push(
      runningColumns.has(column) ? { row, column, formula } : movedFormula(order, { formula, sheet, row, column }),
    )
  })
  return placed
}

/** Returns a formula at its new position. A shared formula is only copied if it would read wrong cells there. */
function movedFormula(
  order: LineOrder,
  cell: CellPosition & { readonly sheet: Worksheet; readonly formula: ParsedFormula },
): PlacedFormula {
  const { formula, sheet, row, column } = cell
  const target = order.follow(cell)
  const offset = { rows: target.row - row, columns: target.column - column }
  const distanceOf = (entry: StackEntry): CellOffset => {
    const cells = isOnOtherSheet(entry, sheet) ? undefined : referencedCells(entry)
    return cells ? (order.distanceOf(cells) ?? (cells.move(offset) ? offset : unmoved)) : unmoved
  }
  const isWrong = (entry: StackEntry): boolean => {
    const cells = referencedCells(entry)
    const read = cells?.move(offset)
    return cells !== undefined && !(read && cells.move(distanceOf(entry))?.isEqual(read))
  }
  const isInPlace = target.row === row && target.column === column
  const canStay = isInPlace || formula.shared?.range.containsCell(target.row, target.column)
  if (canStay && !stackFrom(formula, row, column).some(isWrong)) return { ...target, formula }
  return { ...target, formula: copySingleFormula(cell, { sheet, ...target }, { offset, distanceOf }) }
}

function moveRecords(sheet: Worksheet, { range, from, to, byColumns }: LineOrder): void {
  const { r1, r2, c1, c2, height } = range
  if (!byColumns) {
    for (const store of sheet.cellColumns.slice(c1, c2 + 1)) store?.reorderRows(from, to)
    return
  }
  const moved = from.map(column => {
    const copy = new CellColumnStore()
    const store = sheet.cellColumns[column]
    if (store) copy.copyRows(store, r1, 0, height)
    return copy
  })
  moved.forEach((store, i) => {
    const column = to[i]!
    sheet.cellColumns[column]?.clearRows(r1, r2 + 1)
    if (store.lastRow >= 0) sheet.getCellColumn(column).copyRows(store, 0, r1, store.lastRow + 1)
  })
}

/**
 * Moves links with their cells. A link on several rows (or columns) is split into one link for each of them, unless it
 * covers all rows (or columns) of the range.
 */
function moveLinks(sheet: Worksheet, order: LineOrder): void {
  const { range, byColumns } = order
  const { hyperlinks } = sheet
  const cut: SheetArea<Readonly<SheetHyperlink>>[] = []
  const moved: SheetArea<Readonly<SheetHyperlink>>[] = []
  for (const area of hyperlinks.meeting(range)) {
    const inside = area.range.intersection(range)!
    if (byColumns ? inside.width === range.width : inside.height === range.height) continue
    hyperlinks.remove(area)
    for (const rest of area.range.difference(range)) moved.push({ range: rest, data: area.data })
    const lines = byColumns ? inside.width : inside.height
    for (let i = 0; i < lines; i++) {
      const { r1, c1, r2, c2 } = inside
      const first = order.follow(byColumns ? { row: r1, column: c1 + i } : { row: r1 + i, column: c1 })
      const piece = byColumns
        ? new CellRectangle(first.column, r1, first.column, r2)
        : new CellRectangle(c1, first.row, c2, first.row)
      moved.push({ range: piece, data: area.data })
    }
    if (lines > 1 || !range.contains(area.range)) cut.push(area)
  }
  for (const area of moved) hyperlinks.put(area)
  restoreAreas(sheet, hyperlinks, cut)
}
