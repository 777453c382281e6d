import type { CellBorder } from '../../format/cell-border'
import type { CellFormat } from '../../format/cell-format'
import { formatProperties, StyleManager } from '../../format/style-manager'
import { CellRectangle, lastSheetColumn, lastSheetRow, type CellOffset } from '../cell-rectangle'
import { SheetRow } from '../lines/rows-columns'
import type { Worksheet } from '../worksheet'

/** Formats that new cells, rows and columns take over from the row or column before them. */
interface InsertedFormats {
  /** Applies the formats. Call it after the cells were inserted. */
  apply(): void
}

/**
 * Collects the formats for new cells. Call it before the insertion. Returns undefined at the edge of the sheet, where
 * no row or column comes before the new cells.
 */
export function formatsForInsertion(
  sheet: Worksheet,
  block: CellRectangle,
  { rows }: CellOffset,
): InsertedFormats | undefined {
  const isVertical = rows !== 0
  const { r1, c1, r2, c2 } = block
  if ((isVertical ? r1 : c1) === 0) return undefined
  const shared = sharedBorders(sheet, block, isVertical)
  const insertRecords = isVertical ? insertedRows(sheet, block) : insertedColumns(sheet, block)
  const lineInFront = isVertical ? new CellRectangle(c1, r1 - 1, c2, r1 - 1) : new CellRectangle(c1 - 1, r1, c1 - 1, r2)
  const formats: { readonly index: number; readonly format: CellFormat | undefined }[] = []
  sheet.visitExistingCells(lineInFront, ({ format }, row, column) => {
    const index = isVertical ? column : row
    formats.push({ index, format: withBorder(format, shared.get(index)) })
  })
  return {
    apply() {
      insertRecords?.()
      for (const { index, format } of formats) {
        const cells = isVertical ? new CellRectangle(index, r1, index, r2) : new CellRectangle(c1, index, c2, index)
        sheet.visitEveryCell(cells, cell => {
          if (cell.format !== format) cell.format = format
        })
      }
    },
  }
}

/**
 * Returns the borders that the block's first row has in common with the row above, by column. For columns, it compares
 * the first column with the one before and returns the borders by row.
 */
function sharedBorders(
  sheet: Worksheet,
  { r1, c1, r2, c2 }: CellRectangle,
  isVertical: boolean,
): ReadonlyMap<number, CellBorder> {
  const shared = new Map<number, CellBorder>()
  if ((isVertical ? r1 : c1) === 0) return shared
  const firstLine = isVertical ? new CellRectangle(c1, r1, c2, r1) : new CellRectangle(c1, r1, c1, r2)
  sheet.visitExistingCells(firstLine, ({ format }, row, column) => {
    const border = format?.border
    if (!border) return
    const other = sheet.visitCell(
      isVertical ? row - 1 : row,
      isVertical ? column : column - 1,
      cell => cell?.format?.border,
    )
    const common = sharedBorder(border, other)
    if (common) shared.set(isVertical ? column : row, common)
  })
  return shared
}

type Border = Readonly<CellBorder> | undefined

function sharedBorder(one: Border, other: Border): CellBorder | undefined {
  if (!one || !other) return undefined
  const shared: CellBorder = one.copy().intersect(other, { compareColors: true })
  const { start, top, end, bottom, diagonal } = shared
  return [start, top, end, bottom, diagonal].some(side => side?.hasLine()) ? shared : undefined
}

function withBorder(format: CellFormat | undefined, border: CellBorder | undefined): CellFormat | undefined {
  if (!format?.border) return format
  const holder = { format }
  StyleManager.setFormatProperty(holder, formatProperties.border, border)
  return holder.format
}

function insertedRows(sheet: Worksheet, { r1, r2, width }: CellRectangle): (() => void) | undefined {
  const inFront = width > lastSheetColumn ? sheet.rows.load(r1 - 1) : undefined
  if (!inFront) return undefined
  const row = new SheetRow(r1)
  row.format = withBorder(inFront.format, sharedBorder(inFront.format?.border, sheet.getRowFormat(r1)?.border))
  row.outlineLevel = inFront.outlineLevel
  const behind = sheet.rows.load(r1) ?? sheet.allRows
  row.customHeight = inFront.customHeight && behind.customHeight && inFront.height === behind.height
  if (row.customHeight) row.height = inFront.height
  // The view drops a height from the file unless it is lower than usual.
  else row.height = row.fileHeight = inFront.fileHeight
  if (!row.format && row.outlineLevel === 0 && row.height === undefined) return undefined
  return () => {
    for (row.index = r1; row.index <= r2; row.index++) sheet.rows.store(row)
  }
}

function insertedColumns(sheet: Worksheet, { c1, c2, height }: CellRectangle): (() => void) | undefined {
  const inFront = height > lastSheetRow ? sheet.columns[c1 - 1] : undefined
  if (!inFront) return undefined
  const { outlineLevel } = inFront
  const format = withBorder(inFront.format, sharedBorder(inFront.format?.border, sheet.getColumnFormat(c1)?.border))
  if (!format && outlineLevel === 0) return undefined
  return () => {
    for (let index = c1; index <= c2; index++) Object.assign(sheet.getColumn(index), { format, outlineLevel })
  }
}
