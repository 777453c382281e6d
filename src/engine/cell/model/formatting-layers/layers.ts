import { RangeIndex2D } from '../../../common/base/trees/range-index-2d'
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import type { CellRectangle } from '../cell-rectangle'
import { overCell, overlay, underCell } from './format-merge'
import { TableStyleEntry, type HiddenLines, type TableBand } from './table-bands'

type Format = Readonly<CellFormat>

/** What the layers ask of a worksheet. */
export interface FormattedSheet extends HiddenLines {
  /** Brings the sheet's layers up to date. It is called for every cell, and does nothing when nothing has changed. */
  prepareFormatting(): void
  getRowFormat(row: number): Format | undefined
  getColumnFormat(column: number): Format | undefined
}

/** A conditional formatting rule on its cells. */
export interface ConditionalItem {
  readonly ranges: readonly CellRectangle[]
  /** The rule with the smallest number wins. */
  readonly priority: number
  /** What the rule sets. Colour scales, data bars and icon sets have none. */
  readonly dxf: Format | undefined
  /** Undefined when the rule does not apply to the cell. */
  getFormat(row: number, column: number): Format | undefined
}

/** The formats that lie over and under those of a cell, each over the one before it. */
interface CellLayers {
  readonly table: readonly Format[]
  readonly conditional: readonly Format[]
}

interface LayerChoice {
  /** Only layers that bring a number format: enough for the cell's text. */
  readonly numberFormatsOnly?: boolean
}

interface Layer<Source> {
  /** Lies over those with smaller numbers. */
  readonly order: number
  readonly source: Source
}

/** The table styles and conditional formats of a worksheet, found by cell. */
export class SheetFormattingLayers {
  private tables = new RangeIndex2D<Layer<TableStyleEntry>>()
  private tableCount = 0
  private conditions = new RangeIndex2D<Layer<ConditionalItem>>()

  /** Later ones lie over earlier ones. */
  addTableStyle(range: CellRectangle, format: Format, band?: TableBand): void {
    this.tables.insert(range, { order: this.tableCount++, source: new TableStyleEntry(range, format, band) })
  }

  removeTableStyles(): void {
    this.tables = new RangeIndex2D()
  }

  setConditions(items: Iterable<ConditionalItem>): void {
    this.conditions = new RangeIndex2D()
    for (const source of items) {
      const layer = { order: -source.priority, source }
      for (const range of source.ranges) this.conditions.insert(range, layer)
    }
  }

  collect(sheet: FormattedSheet, row: number, column: number, { numberFormatsOnly }: LayerChoice = {}): CellLayers {
    sheet.prepareFormatting()
    const counts = (format: Format | undefined): boolean => !numberFormatsOnly || format?.num !== undefined
    const table: Format[] = []
    for (const entry of sourcesAt(this.tables, row, column)) {
      const format = counts(entry.format) ? entry.getFormat(sheet, row, column) : undefined
      if (format !== undefined) table.push(format)
    }
    const conditional: Format[] = []
    for (const item of sourcesAt(this.conditions, row, column)) {
      const format = counts(item.dxf) ? item.getFormat(row, column) : undefined
      if (format !== undefined) conditional.push(format)
    }
    return { table, conditional }
  }
}

/** Each source once, in their order. */
function sourcesAt<Source>(index: RangeIndex2D<Layer<Source>>, row: number, column: number): Source[] {
  const found = index.searchRecords({ r1: row, r2: row, c1: column, c2: column })
  const layers = new Set(found.map(({ data }) => data))
  return [...layers].sort((a, b) => a.order - b.order).map(({ source }) => source)
}

interface ResolveOptions extends LayerChoice {
  /** The cell when there is one. Its format, or that it has none, then hides the formats of row and column. */
  readonly cell?: { readonly format: Format | undefined } | undefined
  /** What `collect` answered for this cell. */
  readonly layers?: CellLayers
}

/** What the cell looks like; undefined when nothing says anything, and it has the default format. */
export function resolveCellFormat(
  sheetLayers: SheetFormattingLayers,
  sheet: FormattedSheet,
  row: number,
  column: number,
  { cell, layers, ...choice }: ResolveOptions = {},
): Format | undefined {
  const { table, conditional } = layers ?? sheetLayers.collect(sheet, row, column, choice)
  let format = cell ? cell.format : (sheet.getRowFormat(row) ?? sheet.getColumnFormat(column))
  if (table.length > 0) {
    format = underCell(
      table.reduce((lower, upper) => overlay(lower, upper)),
      format ?? DefaultStyles.format,
    )
  }
  for (const upper of conditional) format = overCell(format ?? DefaultStyles.format, upper)
  return format
}
