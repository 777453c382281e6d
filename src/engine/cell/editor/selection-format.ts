/** Finds out the common formatting of the selected cells, for the screens that change it. */
import type { ThemeColors } from '../../common/drawing/format/colors'
import { HorizontalAlign, VerticalAlign } from '../format/cell-alignment'
import type { CellColor } from '../format/cell-colors'
import { type CellFont, CellUnderline } from '../format/cell-font'
import type { CellFormat } from '../format/cell-format'
import { generalCode } from '../format/numbers/format-tokens'
import { NumberFormatCache, type NumberFormatKind } from '../format/numbers/number-format'
import { DefaultStyles, styleCache } from '../format/style-cache'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../model/cell-rectangle'
import { formatIdAt } from '../model/cells/cell'
import type { CellColumnStore } from '../model/cells/cell-column-store'
import { partsToChange } from '../model/lines/filtered-rows'
import type { Worksheet } from '../model/worksheet'

/** Common formatting of several cells. Properties are undefined if they differ. */
export interface SelectionFormat {
  readonly fontName: string | undefined
  readonly fontSize: number | undefined
  readonly bold: boolean | undefined
  readonly italic: boolean | undefined
  readonly underline: boolean | undefined
  readonly strikeout: boolean | undefined
  /** Colour as six hex digits. */
  readonly textColor: string | undefined
  /** Colour as six hex digits, or "transparent" for cells without a fill. */
  readonly fill: string | undefined
  readonly horizontalAlign: HorizontalAlign | undefined
  readonly verticalAlign: VerticalAlign | undefined
  readonly wrap: boolean | undefined
  readonly angle: number | undefined
  readonly indent: number | undefined
  readonly numberFormat: string | undefined
  readonly numberKind: NumberFormatKind | undefined
  readonly style: string | undefined
}

/** Returns the common formatting of the selected cells. Cells that are covered by a merged area don't count. */
export function selectionFormat(sheet: Worksheet): SelectionFormat {
  const { workbook } = sheet
  let common: Partial<SelectionFormat> | undefined
  for (const format of formatsOfCells(sheet, sheet.selection.ranges, { skipsCovered: true })) {
    const described = describeFormat(format, workbook.theme, workbook.cellStyles.getStyleName(format))
    common = common ? keepEqual(common, described) : described
  }
  return common as SelectionFormat
}

/**
 * Returns the formatting while the text of a cell is edited. `fonts` are those of the selected text or at the caret.
 */
export function editedTextFormat(sheet: Worksheet, fonts: readonly Readonly<CellFont>[]): SelectionFormat {
  const described = fonts.map((font): Partial<SelectionFormat> => describeFont(font, sheet.workbook.theme))
  return { ...selectionFormat(sheet), ...described.reduce(keepEqual) }
}

function keepEqual(one: Partial<SelectionFormat>, other: Partial<SelectionFormat>): Partial<SelectionFormat> {
  const names = Object.keys(other) as (keyof SelectionFormat)[]
  return Object.fromEntries(names.map(name => [name, one[name] === other[name] ? one[name] : undefined]))
}

function describeFormat(format: Readonly<CellFormat>, theme: ThemeColors, style: string | undefined): SelectionFormat {
  const { font = DefaultStyles.font, fill, align = DefaultStyles.align, num } = format
  const numberFormat = num?.code ?? generalCode
  const { center, storedCenter, general } = HorizontalAlign
  return {
    ...describeFont(font, theme),
    fill: (fill?.hasVisibleFill() ? hexOf(fill.fgColor ?? fill.bgColor, theme) : undefined) ?? 'transparent',
    horizontalAlign: align.horizontal === storedCenter ? center : (align.horizontal ?? general),
    verticalAlign: align.vertical ?? VerticalAlign.bottom,
    wrap: align.wrapText ?? false,
    angle: align.textRotation ?? 0,
    indent: align.indent ?? 0,
    numberFormat,
    numberKind: NumberFormatCache.get(numberFormat).kind,
    style,
  }
}

function describeFont(font: Readonly<CellFont>, theme: ThemeColors) {
  const { underline = CellUnderline.none } = font
  return {
    fontName: font.name ?? DefaultStyles.font.name,
    fontSize: font.size ?? DefaultStyles.font.size,
    bold: font.bold ?? false,
    italic: font.italic ?? false,
    underline: underline !== CellUnderline.none,
    strikeout: font.strike ?? false,
    textColor: hexOf(font.color, theme) ?? '000000',
  }
}

function hexOf(color: Readonly<CellColor> | undefined, theme: ThemeColors): string | undefined {
  return color?.getRgb(theme).toString(16).padStart(6, '0')
}

interface CellChoice {
  /** Whether to leave out cells that are covered by a merged area, which has only the borders from them. */
  readonly skipsCovered?: boolean
}

/**
 * Returns the different formats of the cells. If a filter hides some of them, hidden rows don't count, because changes
 * leave them out. Otherwise, a switch such as bold could not be turned off again.
 */
export function formatsOfCells(
  sheet: Worksheet,
  ranges: readonly CellRectangle[],
  choice: CellChoice = {},
): ReadonlySet<Readonly<CellFormat>> {
  const formats = new Set<Readonly<CellFormat>>()
  const parts = ranges.flatMap(range => partsToChange(sheet, range))
  for (const range of parts.length > 0 ? parts : ranges) {
    const found = countCells(sheet, range, choice, format => formats.add(format))
    if (found < range.width * range.height) {
      for (const format of formatsOfBlankCells(sheet, range, choice)) formats.add(format)
    }
  }
  return formats
}

/**
 * Calls `add` for each different format and returns the number of cells that are stored or left out. Only the ids of
 * formats are compared, so that long columns are fast.
 */
function countCells(
  sheet: Worksheet,
  range: CellRectangle,
  { skipsCovered = false }: CellChoice,
  add: (format: Readonly<CellFormat>) => void = () => {},
): number {
  const merged = skipsCovered ? sheet.merges.meeting(range) : []
  const seen = new Set<number>()
  let count = 0
  visitStored(sheet, range, (store, row, column) => {
    count++
    const formatId = formatIdAt(store, row)
    if (seen.has(formatId) || (merged.length > 0 && isCovered(sheet, row, column))) return
    seen.add(formatId)
    add(styleCache.getFormat(formatId) ?? DefaultStyles.format)
  })
  for (const { range: area } of merged) {
    const part = area.intersection(range)!
    const isFirstBlank = part.containsCell(area.r1, area.c1) && !sheet.cellColumns[area.c1]?.hasRecord(area.r1)
    count += part.width * part.height - Number(isFirstBlank)
    visitStored(sheet, part, () => {
      count--
    })
  }
  return count
}

function visitStored(
  sheet: Worksheet,
  { c1, r1, c2, r2 }: CellRectangle,
  visit: (store: CellColumnStore, row: number, column: number) => void,
): void {
  for (let column = c1; column <= Math.min(c2, sheet.cellColumns.length - 1); column++) {
    const store = sheet.cellColumns[column]
    if (!store) continue
    for (let row = Math.max(r1, store.firstRow); row <= Math.min(r2, store.lastRow); row++) {
      if (store.hasRecord(row)) visit(store, row, column)
    }
  }
}

function isCovered(sheet: Worksheet, row: number, column: number): boolean {
  const area = sheet.merges.at(row, column)?.range
  return area !== undefined && (area.r1 !== row || area.c1 !== column)
}

/**
 * Returns the formats of cells that are not stored. They have the format of their row or, if it has none, that of their
 * column.
 */
function formatsOfBlankCells(
  sheet: Worksheet,
  range: CellRectangle,
  choice: CellChoice,
): ReadonlySet<Readonly<CellFormat>> {
  const { rows, columns, allRows, allColumns } = sheet
  const formats = new Set<Readonly<CellFormat>>()
  let unformattedRows = range.height
  for (let row = Math.max(range.r1, 0); row <= Math.min(range.r2, rows.lastRow); row++) {
    const format = rows.records.hasRecord(row) ? rows.getFormat(row) : undefined
    if (!format || isFull(sheet, new CellRectangle(range.c1, row, range.c2, row), choice)) continue
    formats.add(format)
    unformattedRows--
  }
  if (unformattedRows === 0) return formats
  if (allRows.format) return formats.add(allRows.format)
  const lastColumn = Math.min(range.c2, columns.length - 1)
  for (let column = range.c1; column <= lastColumn; column++) {
    const cells = new CellRectangle(column, range.r1, column, range.r2)
    if (!isFull(sheet, cells, choice)) formats.add(columns[column]?.format ?? allColumns.format ?? DefaultStyles.format)
  }
  if (range.c2 > lastColumn) {
    const beyond = new CellRectangle(Math.max(range.c1, lastColumn + 1), range.r1, range.c2, range.r2)
    if (!isFull(sheet, beyond, choice)) formats.add(allColumns.format ?? DefaultStyles.format)
  }
  return formats
}

function isFull(sheet: Worksheet, range: CellRectangle, choice: CellChoice): boolean {
  const size = range.width * range.height
  if (range.width > lastSheetColumn || range.height > lastSheetRow) return false
  return countCells(sheet, range, choice) === size
}
