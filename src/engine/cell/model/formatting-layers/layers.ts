import { RangeIndex2D } from '../../../common/base/trees/range-index-2d'
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import type { CellRectangle } from '../cell-rectangle'
import { overCell, overlay, underCell } from './format-merge'
import { TableStyleEntry, type HiddenLines, type TableBand } from './table-bands'

type Format = Readonly<CellFormat>

/** Properties of a worksheet that are needed to resolve formats. */
export interface FormattedSheet extends HiddenLines {
  /**
   * Updates the formatting layers of the sheet if necessary. Called for every cell, so it has to be fast if nothing has
   * changed.
   */
  prepareFormatting(): void
  getRowFormat(row: number): Format | undefined
  getColumnFormat(column: number): Format | undefined
}

/** Conditional formatting rule and its cells. */
export interface ConditionalItem {
  readonly ranges: readonly CellRectangle[]
  /** Rank of the rule. The rule with the lowest number takes precedence. */
  readonly priority: number
  /** Format that the rule sets. Undefined for colour scales, data bars and icon sets. */
  readonly dxf: Format | undefined
  /** Returns the format for a cell, or undefined if the rule doesn't apply to it. */
  getFormat(row: number, column: number): Format | undefined
}

/** Formats below and above the format of a cell. In each list, later formats take precedence. */
interface CellLayers {
  readonly table: readonly Format[]
  readonly conditional: readonly Format[]
}

interface LayerChoice {
  /** Whether only layers with a number format are included. These are sufficient for the text of a cell. */
  readonly numberFormatsOnly?: boolean
}

interface Layer<Source> {
  /** Rank of the layer. Higher numbers take precedence. */
  readonly order: number
  readonly source: Source
}

/** Table styles and conditional formats of a worksheet, which can be found by cell. */
export class SheetFormattingLayers {
  private tables = new RangeIndex2D<Layer<TableStyleEntry>>()
  private tableCount = 0
  private conditions = new RangeIndex2D<Layer<ConditionalItem>>()

  /** Adds a table style. Later styles take precedence over earlier ones. */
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

/** Returns the sources that apply to a cell in their order, each only once. */
function sourcesAt<Source>(index: RangeIndex2D<Layer<Source>>, row: number, column: number): Source[] {
  const found = index.searchRecords({ r1: row, r2: row, c1: column, c2: column })
  const layers = new Set(found.map(({ data }) => data))
  return [...layers].sort((a, b) => a.order - b.order).map(({ source }) => source)
}

interface ResolveOptions extends LayerChoice {
  /**
   * The cell, if it exists. Its format is then used instead of the format of its row or column, even if it is
   * undefined.
   */
  readonly cell?: { readonly format: Format | undefined } | undefined
  /** Result of `collect` for this cell. */
  readonly layers?: CellLayers
}

/** Returns the displayed format of a cell, or undefined if it has the default format. */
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
