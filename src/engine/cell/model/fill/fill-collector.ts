import type { CellFormat } from '../../format/cell-format'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import type { CellValue } from '../cells/cell-value'
import type { FillDateUnit } from './date-steps'
import { isSameKind, readSeriesValue, Series, type SeriesValue } from './series-fit'

/** Cell of the source as it was before the fill. */
export interface SourceCell {
  readonly row: number
  readonly column: number
  readonly value: CellValue
  /** Format of the cell, or that of its row or column if the cell doesn't exist. */
  readonly format: CellFormat | undefined
  readonly formula: ParsedFormula | undefined
}

interface FillItem {
  readonly cell: SourceCell
  /** Undefined for empty cells, and for cells that can't be part of a series. */
  value: SeriesValue | undefined
  series?: Series
}

export interface NextItem {
  readonly cell: SourceCell
  /** Next value of the series, or undefined if the cell is only repeated. */
  readonly value: CellValue | undefined
}

/**
 * Source cells of a fill, grouped into lines that continue as series. A line is a column if the fill runs down or up,
 * otherwise a row.
 */
export class FillCollector {
  readonly lineCount: number
  readonly lineLength: number
  dateUnit: FillDateUnit | undefined
  private readonly isVertical: boolean
  private readonly isReverse: boolean
  private readonly lines = new Map<number, FillItem[]>()
  private line: readonly FillItem[] = []
  private position = 0

  /**
   * Creates a collector for a source of this size. If `isReverse` is true, positions in a line are counted from its
   * end.
   */
  constructor(isVertical: boolean, isReverse: boolean, { width, height }: Pick<CellRectangle, 'width' | 'height'>) {
    this.isVertical = isVertical
    this.isReverse = isReverse
    this.lineCount = isVertical ? width : height
    this.lineLength = isVertical ? height : width
  }

  /** Adds a source cell. `row` and `column` are counted from the first cell of the source. */
  addItem(row: number, column: number, cell: SourceCell, { usesNumberFormat = true } = {}): void {
    const [line, index] = this.isVertical ? [column, row] : [row, column]
    const position = this.isReverse ? this.lineLength - 1 - index : index
    const { type: valueType, number, text } = cell.value
    const { formula, format } = cell
    const value = readSeriesValue({ valueType, number, text, formula, format }, { usesNumberFormat })
    let items = this.lines.get(line)
    if (!items) this.lines.set(line, (items = []))
    items[position] = { cell, value }
  }

  /** Finds the series in all lines. Without this call, `nextItem` repeats the cells. */
  buildSeries(): void {
    for (const items of this.lines.values()) {
      settleDates(items)
      let group: FillItem[] = []
      for (const item of items) {
        const isEmpty = item.cell.value.type === CellValueType.Empty && !item.cell.formula
        if (isEmpty) continue
        const last = group.at(-1)?.value
        if (!item.value || (last && !isSameKind(last, item.value))) {
          this.closeGroup(group)
          group = []
        }
        if (item.value) group.push(item)
      }
      this.closeGroup(group)
    }
  }

  private closeGroup(group: readonly FillItem[]): void {
    const { isReverse, dateUnit } = this
    const values = group.flatMap(({ value }) => value ?? [])
    const [first] = values
    if (!first || (values.length === 1 && first.kind === 'number')) return
    const series = new Series(values, { isReverse, dateUnit })
    for (const item of group) item.series = series
  }

  /** Starts a line of the source, which `nextItem` then continues. */
  startLine(line: number): void {
    this.line = this.lines.get(line) ?? []
    this.position = 0
  }

  /** Returns the next cell of the current line. After the last cell it begins again with the first. */
  nextItem(): NextItem | undefined {
    const item = this.line[this.position]
    this.position = (this.position + 1) % Math.max(1, this.line.length)
    return item && { cell: item.cell, value: item.series?.next() }
  }
}

/**
 * Prevents a series of dates if a date with a time is next to one without. The second of them and the first item of the
 * line become numbers.
 */
function settleDates(items: readonly FillItem[]): void {
  items.forEach(({ value }, position) => {
    const next = items[position + 1]
    if (value?.kind !== 'date' || next?.value?.kind !== 'date' || value.showsTime === next.value.showsTime) return
    for (const item of [items[0]!, next]) {
      if (item.value?.kind === 'date') item.value = { kind: 'number', number: item.value.number }
    }
  })
}
