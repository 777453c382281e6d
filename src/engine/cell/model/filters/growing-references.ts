/** Extends the totals of a list when rows or columns are filled at its end. */
import type { ParsedFormula } from '../../formula/parsed-formula'
import { replaceReferences } from '../../formula/changes/new-rows'
import { isCellReference } from '../../formula/changes/reference-shift'
import { type AreaOperand, OperandType, type RefOperand, type StackEntry } from '../../formula/operand-types'
import { StructuredReference } from '../../formula/text/structured-reference'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { runsOfFormula } from '../cells/formula-cells'
import { functionNameOf } from '../cells/formula-format'
import { stackFrom } from '../cells/formula-results'
import { codeOf, meaningOf } from '../cells/typed-value'
import type { Worksheet } from '../worksheet'
import { findTotalRow, type FormulaCell, formulaCellAt, isTotal } from './column-totals'
import { type Rewrite, rewriteCell, rewriteCopies } from './rewritten-formulas'

type Stack = readonly StackEntry[]

/** Largest number of formulas directly after each other, such as a sum and an average, that are extended. */
const mostTotals = 10

/** Functions that summarise any number of values, and those that are applied to their results. */
const summarisingFunctions: ReadonlySet<string | undefined> = new Set([
  'SUM',
  'SUBTOTAL',
  'AVERAGE',
  'MEDIAN',
  'MIN',
  'MAX',
  'COUNT',
  'COUNTA',
  'COUNTIF',
  'IF',
  'IFERROR',
  'ROUND',
  'ROUNDUP',
  'ROUNDDOWN',
])

/** Whether a formula has no other functions than summarising ones and those in `more`. */
const onlySummarises = (stack: Stack, more?: string): boolean =>
  stack.map(functionNameOf).every(name => name === undefined || name === more || summarisingFunctions.has(name))

/** Whether a formula divides by a number or compares with it, as in SUM(B2:D2)/3 or COUNT(B2:D2)=3. */
const hasNumber = (stack: Stack, number: number): boolean =>
  stack.some((entry, i) => {
    const next = stack[i + 1]
    const isOperand = typeof next === 'object' && next.type === OperandType.Operator && /[/=<>]/.test(next.name)
    return isOperand && typeof entry === 'object' && entry.type === OperandType.Number && entry.value === number
  })

/** Blank cells that a column has above a formula, after the last filled cell. */
interface Gap {
  readonly range: CellRectangle
  readonly formulaRow: number
}

/**
 * Calls `write`, which fills `cells`, and returns its result. If the last cells of a column were blank before, and the
 * next filled cell below has a formula that reads a range of several cells up to there, that formula is extended to read
 * them, too. So are the formulas directly below it, and what they read of the same rows in other columns, because
 * functions such as SUMPRODUCT need ranges of the same size.
 *
 * Totals of neighbouring columns are extended together, so that they remain copies of each other. If one of them leaves
 * out a number in the new rows, these rows don't belong to the list.
 *
 * Totals on the right get new columns in the same way, but only if they just summarise their row, and if the new columns
 * contain the same kind of values as the others.
 */
export function writeWithSums<Result>(sheet: Worksheet, cells: readonly CellRectangle[], write: () => Result): Result {
  const lists = sheet.isForbidden() ? [] : [new TotalledList(sheet, false), new TotalledList(sheet, true)]
  const gaps = lists.map(list => cells.flatMap(range => list.gapsIn(range)))
  const result = write()
  lists.forEach((list, i) => list.extendTotals(gaps[i]!))
  return result
}

/**
 * Cells of a sheet with totals below them. If the totals are on the right, `isTurned` is true, and all rectangles in
 * this class have their rows and columns swapped.
 */
class TotalledList {
  private readonly sheet: Worksheet
  private readonly isTurned: boolean

  constructor(sheet: Worksheet, isTurned: boolean) {
    this.sheet = sheet
    this.isTurned = isTurned
  }

  /** Returns the gaps at the end of some cells of the sheet. */
  gapsIn(cells: CellRectangle): readonly Gap[] {
    const { sheet, isTurned } = this
    const { c1, r1, c2, r2 } = this.turn(cells)
    const found: Gap[] = []
    const columnCount = isTurned ? sheet.cellRowCount : sheet.cellColumns.length
    for (let column = c1; column <= Math.min(c2, columnCount - 1); column++) {
      let first = r1
      const next = this.visitFilled(new CellRectangle(column, r1, column, lastSheetRow), (cell, { r1: row }) => {
        if (row > r2) return { row, hasFormula: cell.formula !== undefined }
        first = row + 1
        return undefined
      })
      if (next?.hasFormula && first <= r2) {
        found.push({ range: new CellRectangle(column, first, column, r2), formulaRow: next.row })
      }
    }
    return found
  }

  /** Extends the totals below the gaps that have been filled. */
  extendTotals(gaps: readonly Gap[]): void {
    const newColumns = new Set(gaps.map(({ range }) => range.c1))
    let closed: CellRectangle | undefined
    let unlikeList: CellRectangle | undefined
    for (const { range, formulaRow } of gaps) {
      const { c1: column, r2: lastRow } = range
      if (closed?.containsCell(lastRow, column)) continue
      const read = this.rangesUpTo(range, formulaRow)
      if (read.length === 0 || !this.isFilled(range)) continue
      const kinds = this.kindsIn(range)
      const ownKinds = this.kindsIn(read[0]!)
      // A row of the sheet may not have numbers yet. Then the others show what the list contains.
      const isKnown = !this.isTurned || (ownKinds.size > 0 && !ownKinds.has('text'))
      if (isKnown ? !this.belongsTo(ownKinds, kinds) : unlikeList?.containsCell(lastRow, column)) continue
      const [first, last] = this.columnsWith(read, column, formulaRow)
      const newRows = new CellRectangle(first, Math.min(...read.map(({ r2 }) => r2)) + 1, last, lastRow)
      const listKinds = isKnown ? ownKinds : this.kindsIn(new CellRectangle(first, read[0]!.r1, last, read[0]!.r2))
      const leavesOutValue = this.visitFilled(newRows, (cell, { c1 }) => {
        const isCounted = kindOf(cell) !== 'text' || kinds.has('text')
        return (isCounted && !newColumns.has(c1)) || undefined
      })
      if (leavesOutValue) closed = newRows
      // Other rows can still show that the new column belongs to the list.
      else if (!this.belongsTo(listKinds, kinds)) unlikeList = newRows
      else this.extend(new CellRectangle(first, formulaRow, last, formulaRow), read, lastRow)
    }
  }

  /**
   * Returns the ranges above a gap that the totals below it read. They can include some of the blank cells. Returns none
   * if a formula reads one of these cells by itself, such as a tax rate.
   */
  private rangesUpTo({ c1: column, r1, r2 }: CellRectangle, formulaRow: number): readonly CellRectangle[] {
    const isInGap = (range: CellRectangle): boolean =>
      range.c1 === column && range.c2 === column && range.height === 1 && range.r1 >= r1 && range.r2 <= r2
    if (this.totalsFrom(formulaRow, column).some(total => this.rangesIn(total).some(isInGap))) return []
    return this.growingRanges(formulaRow, column).filter(
      range =>
        range.height > 1 && range.r1 <= r1 && range.r2 < r2 && this.reaches(range, r1) && this.endsAboveData(range, r2),
    )
  }

  /** Returns what the extensible totals of a column read there. The totals begin in `formulaRow`. */
  private growingRanges(formulaRow: number, column: number): readonly CellRectangle[] {
    return this.totalsFrom(formulaRow, column)
      .filter(total => this.canGrow(total))
      .flatMap(total => this.rangesIn(total))
      .filter(({ c1, c2 }) => c1 === column && c2 === column)
  }

  /**
   * Whether a total can be extended. It doesn't get new columns if the others can have different meanings, as in PRODUCT
   * for a quantity and its price, or if it contains their number. Functions such as SUMPRODUCT can also read ranges of
   * the same size elsewhere, which don't grow.
   */
  private canGrow(total: FormulaCell): boolean {
    const { stack } = total.formula!
    const [first, ...others] = this.referencesIn(total)
      .map(({ sheet, range }) => ({ sheet, range: this.turn(range) }))
      .filter(({ range }) => range.height > 1)
    if (!first) return false
    if (this.isTurned && (!onlySummarises(stack, 'SUMPRODUCT') || hasNumber(stack, first.range.height))) return false
    const fits = ({ sheet, range }: typeof first): boolean =>
      range.height !== first.range.height || (sheet === first.sheet && hasSameRows(range, first.range))
    return onlySummarises(stack) || others.every(fits)
  }

  /**
   * Whether values of these kinds can belong to a list. Columns beside each other can have different meanings, so all
   * values must be of one kind. Below amounts, only rates, dates and times don't belong to the list.
   */
  private belongsTo(listKinds: ReadonlySet<string>, kinds: ReadonlySet<string>): boolean {
    const others = [...kinds].filter(kind => !listKinds.has(kind))
    if (this.isTurned) return kinds.size === 1 && listKinds.size === 1 && others.length === 0
    return others.every(kind => kind === 'text' || isAmount(kind)) || ![...listKinds].some(isAmount)
  }

  /**
   * Whether the values of a list that ends with the range can go on in a row. Rows between them can lack a value if they
   * have other contents, such as the name of something whose price is not known yet.
   */
  private reaches({ c1: column, r2 }: CellRectangle, row: number): boolean {
    for (let between = r2 + 1; between < row; between++) {
      const lacksValue = !this.isFilled(new CellRectangle(column, between))
      const isNamed = !this.isTurned && this.isFilled(new CellRectangle(0, between, lastSheetColumn, between))
      if (!lacksValue || !isNamed) return false
    }
    return true
  }

  /** Returns the first and last of the neighbouring columns in which a total reads one of the ranges. */
  private columnsWith(read: readonly CellRectangle[], column: number, formulaRow: number): [number, number] {
    const readsSame = (other: number): boolean =>
      this.growingRanges(formulaRow, other).some(range => read.some(same => hasSameRows(range, same)))
    let [first, last] = [column, column]
    while (readsSame(first - 1)) first--
    while (readsSame(last + 1)) last++
    return [first, last]
  }

  /** Extends what the totals that begin in these cells read of the same rows as `read`. */
  private extend({ c1, r1, c2 }: CellRectangle, read: readonly CellRectangle[], lastRow: number): void {
    const extended = (reference: CellRectangle): CellRectangle => {
      const range = this.turn(reference)
      if (!read.some(same => hasSameRows(range, same)) || !this.endsAboveData(range, lastRow)) return reference
      return this.turn(new CellRectangle(range.c1, range.r1, range.c2, lastRow, range.absolute))
    }
    const rewrite: Rewrite = (stack, cell) => replaceReferences(stack, this.sheet, extended, cell)
    const totals = this.turn(new CellRectangle(c1, r1, c2, r1 + mostTotals - 1))
    const rewritten = new Set<ParsedFormula>()
    for (let at = c1; at <= c2; at++) {
      for (const total of this.totalsFrom(r1, at)) {
        const { formula, row, column } = total
        if (!this.canGrow(total)) continue
        if (!formula?.shared) rewriteCell(this.sheet, row, column, rewrite)
        else if (!rewritten.has(formula)) {
          rewritten.add(formula)
          for (const run of runsOfFormula(formula, totals)) rewriteCopies(this.sheet, run, rewrite)
        }
      }
    }
  }

  /** Whether there is no other total between the range and `lastRow`. Totals aren't data, so they aren't added up. */
  private endsAboveData({ c1, r1, c2, r2 }: CellRectangle, lastRow: number): boolean {
    const added = new CellRectangle(c1, r2 + 1, c2, lastRow)
    if (!this.isTurned) return findTotalRow(this.sheet, added, r1) === undefined
    return !this.visitFilled(added, (cell, { c1: column, r1: row }) => {
      const above = new CellRectangle(column, r1, column, row - 1)
      const read = this.rangesIn(cell).flatMap(range => range.intersection(above) ?? [])
      return isTotal(cell, read) || undefined
    })
  }

  /** Returns the formulas that are directly below each other, beginning with a row, up to the largest number of totals. */
  private totalsFrom(firstRow: number, column: number): readonly FormulaCell[] {
    const found: FormulaCell[] = []
    for (let row = firstRow; column >= 0 && found.length < mostTotals; row++) {
      const cell = this.turn(new CellRectangle(column, row))
      const total = formulaCellAt(this.sheet, cell.r1, cell.c1)
      if (!total.formula) break
      found.push(total)
    }
    return found
  }

  /** Returns the cells of the sheet that the formula of a cell reads directly, without those of names. */
  private rangesIn(total: FormulaCell): readonly CellRectangle[] {
    return this.referencesIn(total).flatMap(({ sheet, range }) => (sheet === this.sheet ? [this.turn(range)] : []))
  }

  private referencesIn({ formula, row, column }: FormulaCell): readonly (RefOperand | AreaOperand)[] {
    const cell = new CellRectangle(column, row)
    return (formula ? stackFrom(formula, row, column) : []).flatMap(entry => {
      const read = entry instanceof StructuredReference ? entry.resolveInRow(cell, this.sheet) : entry
      return read && isCellReference(read) ? [read] : []
    })
  }

  /**
   * Returns the kinds of the values in a range. Texts between numbers don't count, because they are remarks such as
   * "ill".
   */
  private kindsIn(range: CellRectangle): ReadonlySet<string> {
    const kinds = new Set<string>()
    this.visitFilled(range, cell => void kinds.add(kindOf(cell)))
    if (kinds.size > 1) kinds.delete('text')
    return kinds
  }

  private isFilled(range: CellRectangle): boolean {
    return this.visitFilled(range, () => true) === true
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

const hasSameRows = (one: CellRectangle, other: CellRectangle): boolean => one.r1 === other.r1 && one.r2 === other.r2

const isAmount = (kind: string): boolean => kind === 'number' || kind === 'money'

/** Returns the kind of quantity in a cell, "number" for plain numbers, or "text" for anything that isn't added up. */
function kindOf({ valueType, format }: CellAccess): string {
  // The result of a new formula is not known yet.
  const isNumber = valueType === CellValueType.Number || valueType === CellValueType.Empty
  return isNumber ? (meaningOf(codeOf(format)) ?? 'number') : 'text'
}
