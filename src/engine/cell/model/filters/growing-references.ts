/** Extends totals to numbers that are entered at the end of their list. */
import { replaceReferences } from '../../formula/changes/new-rows'
import { readReference } from '../../formula/changes/reference-shift'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { functionNameOf } from '../cells/formula-format'
import { quantityOf } from '../cells/typed-value'
import type { Worksheet } from '../worksheet'
import { referencesOf } from './column-totals'
import { type Rewrite, rewriteFormulas } from './rewritten-formulas'

/** Number of rows in which the totals of a list are extended, beginning with the first one. */
const mostTotals = 10

/**
 * Calls `write`, which fills `cells`, and returns its result. New numbers between a list and its totals are then included
 * in the totals, if their cells had none before. Totals of neighbouring columns are extended together, so that they remain
 * copies of each other. Those on the right get new columns in the same way.
 */
export function writeWithSums<Result>(sheet: Worksheet, cells: readonly CellRectangle[], write: () => Result): Result {
  const lists = sheet.isForbidden() ? [] : [new TotalledLists(sheet, false), new TotalledLists(sheet, true)]
  const gaps = lists.map(list => cells.flatMap(range => list.gapsIn(range)))
  const result = write()
  lists.forEach((list, i) => list.extendTotals(gaps[i]!))
  return result
}

/**
 * Lists of a sheet with totals below them. If the totals are on the right, `isTurned` is true, and all rectangles, rows
 * and columns in this class are swapped.
 */
class TotalledLists {
  private readonly sheet: Worksheet
  private readonly isTurned: boolean

  constructor(sheet: Worksheet, isTurned: boolean) {
    this.sheet = sheet
    this.isTurned = isTurned
  }

  /** Returns the gaps with which the columns of a range of the sheet end. These are cells without numbers and formulas. */
  gapsIn(cells: CellRectangle): readonly CellRectangle[] {
    const { c1, r1, c2, r2 } = this.turn(cells)
    const columnCount = this.isTurned ? this.sheet.cellRowCount : this.sheet.cellColumns.length
    const found: CellRectangle[] = []
    for (let column = c1; column <= Math.min(c2, columnCount - 1); column++) {
      let first = r1
      this.visitFilled(new CellRectangle(column, r1, column, r2), ({ formula, number }, { r1: row }) => {
        if (formula || number !== undefined) first = row + 1
      })
      if (first <= r2) found.push(new CellRectangle(column, first, column, r2))
    }
    return found
  }

  /** Extends the totals below gaps that were filled. */
  extendTotals(gaps: readonly CellRectangle[]): void {
    const newColumns = new Set(gaps.map(({ c1 }) => c1))
    let finished: CellRectangle | undefined
    for (const gap of gaps) {
      const below = new CellRectangle(gap.c1, gap.r2 + 1, gap.c1, lastSheetRow)
      const totalRow = this.visitFilled(below, (_cell, { r1: row }) => row) ?? lastSheetRow
      const list = this.listsAbove(totalRow, gap.c1).toSorted((a, b) => b.r2 - a.r2 || a.r1 - b.r1)[0]
      if (!list || list.height === 1) continue
      const last = this.lastNumber(list, gap)
      // Neighbouring columns are extended together, or none of them.
      if (last === list.r2 || finished?.containsCell(last, gap.c1)) continue
      const [c1, c2] = this.columnsWith(list, totalRow)
      const added = new CellRectangle(c1, list.r2 + 1, c2, last)
      const leavesOutNumber = this.visitFilled(
        added,
        (cell, { c1: column }) => (!newColumns.has(column) && this.kindOf(cell) !== undefined) || undefined,
      )
      const totals = new CellRectangle(c1, totalRow, c2, totalRow + mostTotals - 1)
      if (!leavesOutNumber) rewriteFormulas(this.sheet, this.turn(totals), this.growth(added))
      finished = added
    }
  }

  /**
   * Returns the cells of a column that its totals read above them. These are the formulas directly below each other from
   * `totalRow` on.
   */
  private listsAbove(totalRow: number, column: number): readonly CellRectangle[] {
    const lists: CellRectangle[] = []
    let next = totalRow
    this.visitFilled(new CellRectangle(column, next, column, next + mostTotals - 1), (cell, { r1: row }) => {
      if (!cell.formula || row !== next++) return true
      lists.push(...this.readInColumn(cell).filter(({ r2 }) => r2 < totalRow))
      return undefined
    })
    return lists
  }

  /** Returns the first and last of the neighbouring columns whose totals read lists that end in the same row. */
  private columnsWith({ c1, r2: end, c2 }: CellRectangle, totalRow: number): [number, number] {
    const endsHere = (column: number): boolean =>
      this.listsAbove(totalRow, column).some(({ r2, height }) => r2 === end && height > 1)
    while (endsHere(c1 - 1)) c1--
    while (endsHere(c2 + 1)) c2++
    return [c1, c2]
  }

  /**
   * Returns the last row of a list with the numbers in the gap. They must be of the same kind as the last number before.
   * Rows between them can lack a number if they have other contents, such as the name of something whose price is not
   * known yet.
   */
  private lastNumber({ c1: column, r1, r2: end }: CellRectangle, gap: CellRectangle): number {
    let kind: string | undefined
    for (let row = end; row >= r1 && !kind; row--) kind = this.kindAt(row, column)
    let last = end
    for (let row = end + 1; row <= gap.r2; row++) {
      const newKind = this.kindAt(row, column)
      if (newKind ? row < gap.r1 || newKind !== kind : !this.isNamed(row)) break
      if (newKind) last = row
    }
    return last
  }

  private isNamed(row: number): boolean {
    return !this.isTurned && this.visitFilled(new CellRectangle(0, row, lastSheetColumn, row), () => true) === true
  }

  /**
   * Returns how formulas change that read a list up to the `added` rows. Products stay as they are, and so do formulas that
   * also need as many cells elsewhere, such as weights.
   */
  private growth(added: CellRectangle): Rewrite {
    const isList = ({ r2, height }: CellRectangle): boolean => r2 === added.r1 - 1 && height > 1
    const grow = (reference: CellRectangle): CellRectangle => {
      const range = this.turn(reference)
      const newRows = new CellRectangle(range.c1, added.r1, range.c2, added.r2)
      if (!isList(range) || this.visitFilled(newRows, cell => this.isTotal(cell) || undefined)) return reference
      return this.turn(new CellRectangle(range.c1, range.r1, range.c2, added.r2, range.absolute))
    }
    return (stack, cell) => {
      const read = stack.flatMap(entry => {
        const found = readReference(entry, cell)
        return found ? [{ sheet: found.sheet, range: this.turn(found.range) }] : []
      })
      const lists = read.filter(({ sheet, range }) => sheet === this.sheet && isList(range))
      const needsAsMany = read.some(other =>
        lists.some(({ sheet, range: { c1, r2, height } }) => {
          const isElsewhere = other.sheet !== sheet || (other.range.c1 !== c1 && other.range.r2 !== r2)
          return isElsewhere && other.range.height === height
        }),
      )
      if (needsAsMany || stack.some(entry => functionNameOf(entry) === 'PRODUCT')) return stack
      return replaceReferences(stack, this.sheet, grow, cell)
    }
  }

  /** Returns the cells that a formula reads in its own column. */
  private readInColumn(cell: CellAccess): readonly CellRectangle[] {
    const { c1: column } = this.turn(new CellRectangle(cell.column, cell.row))
    return referencesOf(cell)
      .map(range => this.turn(range))
      .filter(({ c1, c2 }) => c1 === column && c2 === column)
  }

  private isTotal(cell: CellAccess): boolean {
    return this.readInColumn(cell).some(({ height }) => height > 1)
  }

  private kindAt(row: number, column: number): string | undefined {
    const { r1, c1 } = this.turn(new CellRectangle(column, row))
    return this.sheet.visitCell(r1, c1, cell => cell && this.kindOf(cell))
  }

  /** Returns the kind of quantity that a cell adds to a list. Undefined for texts and totals. */
  private kindOf(cell: CellAccess): string | undefined {
    const { valueType, formula, format } = cell
    // The result of a new formula is not known yet.
    const isNumber = valueType === CellValueType.Number || (valueType === CellValueType.Empty && formula !== undefined)
    return isNumber && !this.isTotal(cell) ? quantityOf(format) : undefined
  }

  private visitFilled<Result>(
    range: CellRectangle,
    visit: (cell: CellAccess, place: CellRectangle) => Result | undefined,
  ): Result | undefined {
    return this.sheet.visitExistingByColumn(this.turn(range), cell =>
      cell.isEmpty() ? undefined : visit(cell, this.turn(new CellRectangle(cell.column, cell.row))),
    )
  }

  private turn(range: CellRectangle): CellRectangle {
    return this.isTurned ? range.transposed() : range
  }
}
