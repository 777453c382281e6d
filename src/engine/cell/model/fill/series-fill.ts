/** Fills cells with a series of numbers or dates that has its own step and, optionally, a limit. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellFormat } from '../../format/cell-format'
import { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import { replaceFormat } from '../cells/cell-changes'
import { CellValue, CellValueData } from '../cells/cell-value'
import { setValueData } from '../cells/cell-values'
import { isRowFiltered } from '../lines/filtered-rows'
import { formatAsProtected } from '../protection/sheet-protection'
import { reportRefusedContents } from '../range/refused-contents'
import type { Range } from '../range/range'
import { FillDateUnit, stepDate } from './date-steps'
import { getPromotedRange, getPromoteTarget, promote } from './promote'

export const SeriesType = { Linear: 0, Growth: 1, Date: 2, AutoFill: 3 } as const
export type SeriesType = (typeof SeriesType)[keyof typeof SeriesType]

/**
 * 'series' is the command with its own step and limit. 'fill' continues a series as far as the fill handle was dragged.
 */
export type FillMode = 'fill' | 'series'

export interface SeriesSettings {
  /** Whether each column contains a series that runs down. Otherwise each row contains one. */
  readonly byColumns: boolean
  readonly type: SeriesType
  readonly mode?: FillMode
  readonly step?: number
  /** Limit of the series. It ends before a value that would be beyond the limit. */
  readonly stop?: number | undefined
  readonly dateUnit?: FillDateUnit
  /**
   * Whether a series continues the existing values of its line, wherever they are. Otherwise it begins with the first
   * cell of the line.
   */
  readonly isDriven?: boolean
  /** Cells that a series without a limit may fill. By default, these are the cells of the source. */
  readonly reference?: CellRectangle
  /**
   * Distance from the first row or column of the source to the last one to be filled. Negative towards the start of the
   * sheet.
   */
  readonly count?: number
}

/** Number with which a series begins. */
interface NumericSource {
  readonly value: number
  readonly format: CellFormat | undefined
  readonly line: CellRectangle
  readonly part: CellRectangle
  readonly filled: CellRectangle
}

export class SeriesFill {
  readonly source: Range
  readonly settings: SeriesSettings
  /** Last value of the series so far. */
  value = 0

  constructor(source: Range, settings: SeriesSettings) {
    this.source = source
    this.settings = settings
  }

  /**
   * Fills the cells with the series. Returns false if the cells can't be overwritten or there is no value to continue.
   */
  run(): boolean {
    const { sheet, rectangle } = this.source
    const { byColumns, type } = this.settings
    const { history } = sheet.workbook
    if (reportRefusedContents(this.source)) return false
    return history.runAction(ActionDescription.Unnamed, () => {
      history.setPointSelection(rectangle)
      history.setPointSelectionRedo(getPromotedRange(rectangle, byColumns, this.count))
      if (type === SeriesType.AutoFill) return this.fillAutomatically()
      const sources = this.numericSources()
      for (const source of sources) this.fillFrom(source)
      return sources.length > 0
    })
  }

  private get count(): number {
    const { rectangle } = this.source
    const { count, byColumns } = this.settings
    return count ?? (byColumns ? rectangle.height : rectangle.width) - 1
  }

  private get isBackwards(): boolean {
    return this.count < 0
  }

  /** Rows or columns of the source, each for one series. Filtered rows are left out. */
  private get lines(): readonly CellRectangle[] {
    const { r1, c1, r2, c2, width, height } = this.source.rectangle
    if (this.settings.byColumns) {
      return Array.from({ length: width }, (_, i) => new CellRectangle(c1 + i, r1, c1 + i, r2))
    }
    const rows = Array.from({ length: height }, (_, i) => new CellRectangle(c1, r1 + i, c2, r1 + i))
    return rows.filter(row => !isRowFiltered(this.source.sheet, row.r1))
  }

  /** Returns the cells with which the series of a line begins, or undefined if the line has no values. */
  sourcePart(line: CellRectangle): CellRectangle | undefined {
    const { sheet } = this.source
    const { isDriven = false, mode, type } = this.settings
    const cells: CellRectangle[] = []
    sheet.visitExistingCells(line, (cell, row, column) => {
      if (!cell.isEmpty()) cells.push(new CellRectangle(column, row))
    })
    const [first] = cells
    const last = isDriven || type === SeriesType.AutoFill ? cells.at(-1) : first
    if (!first || !last) return undefined
    const start = isDriven ? first : line
    const part = new CellRectangle(start.c1, start.r1, last.c2, last.r2)
    const merges = isDriven && mode === 'series' ? [] : sheet.merges.meeting(part)
    const merge = isDriven ? merges.at(-1) : merges[0]
    return merge ? new CellRectangle(part.c1, part.r1, merge.range.c2, merge.range.r2) : part
  }

  /** Returns the cells that continue a series which begins with `part`, or undefined if there is no room. */
  filledRange(part: CellRectangle): { readonly range: CellRectangle; readonly count: number } | undefined {
    const { sheet, rectangle } = this.source
    const { byColumns, isDriven = false, reference = rectangle, stop } = this.settings
    if (this.isBackwards && !isDriven) return undefined
    const passed = byColumns ? part.r1 - reference.r1 : part.c1 - reference.c1
    const count = this.isBackwards ? this.count : this.count - passed || 1
    // With a smaller count, the fill handle would shorten the part.
    if (!this.isBackwards && count < (byColumns ? part.height : part.width)) return undefined
    const { r1, c1, r2, c2 } = part
    const range = getPromoteTarget(sheet.getRangeByIndexes(r1, c1, r2, c2), byColumns, count)?.target
    return range && (reference.contains(range) || stop !== undefined) ? { range, count } : undefined
  }

  /** Returns the number at the start of each line. If the series runs backwards, it is the number at the end. */
  numericSources(): readonly NumericSource[] {
    return this.lines.flatMap(line => {
      const part = this.sourcePart(line)
      const filled = part && this.filledRange(part)?.range
      if (!filled) return []
      const [row, column] = this.isBackwards ? [part.r2, part.c2] : [part.r1, part.c1]
      return this.source.sheet.visitCell(row, column, cell => {
        if (cell?.valueType !== CellValueType.Number) return []
        const { number: value = 0, format } = cell
        return [{ value, format, line, part, filled }]
      })
    })
  }

  private fillFrom(source: NumericSource): void {
    const { sheet } = this.source
    const { byColumns } = this.settings
    const { value, format, line } = source
    this.value = value
    const { start, end, direction } = this.boundsOf(source)
    for (let index = start; index !== end; index += direction) {
      if (byColumns && isRowFiltered(sheet, index)) continue
      const next = this.nextValue()
      if (this.isPastStop(next)) return
      sheet.changeCell(byColumns ? index : line.r1, byColumns ? line.c1 : index, cell => {
        setValueData(cell, new CellValueData(CellValue.number(next)))
        replaceFormat(cell, formatAsProtected(sheet, cell.format, format))
      })
    }
  }

  /**
   * Returns the rows or columns that get a value, without `end` itself. If `isDriven` is set, the series also replaces
   * existing values.
   */
  private boundsOf({ part, filled }: NumericSource): {
    readonly start: number
    readonly end: number
    readonly direction: 1 | -1
  } {
    const { byColumns, isDriven = false } = this.settings
    const [partFirst, partLast, first, last] = byColumns
      ? [part.r1, part.r2, filled.r1, filled.r2]
      : [part.c1, part.c2, filled.c1, filled.c2]
    if (this.isBackwards) return { start: isDriven ? partLast - 1 : last, end: first - 1, direction: -1 }
    return { start: isDriven ? partFirst + 1 : first, end: last + 1, direction: 1 }
  }

  /** Advances the series by one step and returns the new value. */
  nextValue(): number {
    const { type, step = 1, dateUnit = FillDateUnit.Day } = this.settings
    if (type === SeriesType.Date) this.value = stepDate(this.value, dateUnit, step)
    else this.value = tidy(type === SeriesType.Growth ? this.value * step : this.value + step)
    return this.value
  }

  private isPastStop(next: number): boolean {
    const { type, step = 1, stop } = this.settings
    if (!Number.isFinite(next)) return true
    if (stop === undefined) return false
    // If the factor is negative, the sign changes with every step. So only absolute values are compared.
    if (type === SeriesType.Growth)
      return Math.abs(step) < 1 ? Math.abs(next) < Math.abs(stop) : Math.abs(next) > Math.abs(stop)
    return step < 0 ? next < stop : next > stop
  }

  private fillAutomatically(): boolean {
    const { sheet } = this.source
    const { byColumns } = this.settings
    let isFilled = false
    for (const line of this.lines) {
      const part = this.sourcePart(line)
      const filled = part && this.filledRange(part)
      if (!filled) continue
      const { r1, c1, r2, c2 } = part
      isFilled = promote(sheet.getRangeByIndexes(r1, c1, r2, c2), byColumns, filled.count) || isFilled
    }
    return isFilled
  }
}

/** Removes the rounding errors that would add up over many steps. */
function tidy(value: number): number {
  return Number(value.toPrecision(15))
}
