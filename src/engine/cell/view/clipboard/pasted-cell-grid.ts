/** Collects cells that are pasted from a source other than a sheet: their texts, formatting and pictures. */
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { objectRegistry } from '../../../common/base/object-registry'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { nonVisualFields, shapeFields } from '../../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { CellAlignment } from '../../format/cell-alignment'
import { BorderSide, BorderStyle } from '../../format/cell-border'
import { RgbColor } from '../../format/cell-colors'
import type { CellFont } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import { CellRectangle } from '../../model/cell-rectangle'
import type { TextRun } from '../../model/cells/cell-access'
import { commonFont, isPlainIn, sliceRuns } from '../../model/cells/cell-text-runs'
import { CellValue, MaxCellTextLength, textOfRuns } from '../../model/cells/cell-value'
import { DrawingAnchor } from '../../model/drawings/drawing-anchor'
import { insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { standardRowHeight } from '../../model/sheet-format'
import { SheetHyperlink } from '../../model/sheet-hyperlink'
import { Workbook } from '../../model/workbook'
import { Worksheet } from '../../model/worksheet'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'

class PastedCell {
  runs: readonly TextRun[] = []
  format: Readonly<CellFormat> | undefined = undefined
  /** The number that the text represents. */
  number: number | undefined = undefined
  /** Whether the text remains text if it looks like a number or a date, such as the list item "1. May". */
  isOnlyText = false
  rowSpan = 1
  columnSpan = 1
  /** Address outside the document. */
  link: string | undefined = undefined
}

interface PastedPicture {
  readonly row: number
  readonly column: number
  /** A new drawing with its size, which isn't on a sheet yet. */
  readonly drawing: GraphicObjectBase
}

/** A grid of cells to paste. Rows and columns are counted from 0. */
export class PastedCellGrid {
  rowCount = 0
  columnCount = 0
  readonly pictures: PastedPicture[] = []
  private readonly rows: PastedCell[][] = []
  private readonly rowHeight: number

  /** `rowHeight` is the usual row height where the cells are pasted, in points. */
  constructor(rowHeight = standardRowHeight) {
    // The usual height is 0 on a sheet whose rows are hidden.
    this.rowHeight = rowHeight >= 1 ? rowHeight : standardRowHeight
  }

  /** Returns the cell, which is created if it doesn't exist yet. */
  cellAt(row: number, column: number): PastedCell {
    this.rowCount = Math.max(this.rowCount, row + 1)
    this.columnCount = Math.max(this.columnCount, column + 1)
    return ((this.rows[row] ??= [])[column] ??= new PastedCell())
  }

  /** Adds a picture. It needs its own rows so that it doesn't cover any text. Returns the number of these rows. */
  addPicture(row: number, column: number, drawing: GraphicObjectBase): number {
    const height = this.rowsOfPicture(drawing)
    this.pictures.push({ row, column, drawing })
    this.rowCount = Math.max(this.rowCount, row + height)
    this.columnCount = Math.max(this.columnCount, column + 1)
    return height
  }

  /** Returns the number of rows that a picture needs. */
  rowsOfPicture({ props }: GraphicObjectBase): number {
    return this.rowsFor(props.spPr.xfrm.extY ?? 0)
  }

  /** Returns the number of rows that a height in mm needs. */
  rowsFor(height: number): number {
    return Math.max(1, Math.ceil(height / millimetresPerPoint / this.rowHeight - 0.1))
  }

  /** Returns the distance, in mm, between the top of the grid and a row. */
  topOf(row: number): number {
    return row * this.rowHeight * millimetresPerPoint
  }

  *cells(): Generator<readonly [cell: PastedCell, row: number, column: number]> {
    for (const row of this.rows.keys()) {
      for (const [column, cell] of this.rows[row]?.entries() ?? []) if (cell) yield [cell, row, column]
    }
  }
}

/**
 * Continues a text that is too long for one cell in the cells below. Returns the last row used, or undefined if the
 * text fits into its cell.
 */
export function splitLongCellText(grid: PastedCellGrid, row: number, column: number): number | undefined {
  const { runs, format } = grid.cellAt(row, column)
  const { length } = textOfRuns(runs)
  if (length <= MaxCellTextLength) return undefined
  const last = row + Math.ceil(length / MaxCellTextLength) - 1
  for (let part = row; part <= last; part++) {
    const partRuns = sliceRuns(runs, (part - row) * MaxCellTextLength, MaxCellTextLength)
    Object.assign(grid.cellAt(part, column), { runs: partRuns, format })
  }
  return last
}

/**
 * Creates a sheet from the grid that `fill` returns, in a workbook that is never shown. Returns undefined if the grid
 * contains no text, cell formats or charts.
 */
export function buildSheet(fill: () => PastedCellGrid): PastedSheet | undefined {
  return runWithoutHistory(() => {
    const grid = objectRegistry.withoutRegistration(fill)
    return objectRegistry.whileLoading(() => {
      const workbook = new Workbook()
      const sheet = new Worksheet(workbook, 0)
      workbook.sheets.push(sheet)
      workbook.sheetsById.set(sheet.id, sheet)
      workbook.dependencyGraph.addSheet(sheet.id)
      workbook.history.withoutRecording(() => {
        for (const [cell, row, column] of grid.cells()) putCell(sheet, cell, row, column)
      })
      if (sheet.cellRowCount === 0 && grid.pictures.every(({ drawing }) => drawing.kind !== 'chart')) return undefined
      grid.pictures.forEach((picture, i) => putPicture(sheet, picture, grid.topOf(picture.row), `Picture ${i + 1}`))
      const range = new CellRectangle(0, 0, grid.columnCount - 1, grid.rowCount - 1)
      return { sheet, range, isTyped: true }
    })
  })
}

function putCell(sheet: Worksheet, cell: PastedCell, row: number, column: number): void {
  const { runs, format, number, isOnlyText, rowSpan, columnSpan, link } = cell
  const text = textOfRuns(runs)
  if (text !== '' || format) {
    const font = runs.length > 1 ? commonFont(runs, format?.font ?? DefaultStyles.font) : runs[0]?.font
    const hasFonts = runs.length > 1 && font !== undefined && !isPlainIn(font, runs)
    const hasScript = runs.some(run => run.font?.vertAlign)
    const whole = formatWith(format, font, text.includes('\n'))
    sheet.changeCell(row, column, changed => {
      if (whole) changed.format = styleCache.internFormat(whole)
      if (number !== undefined) changed.value = CellValue.number(number)
      // A number can only have a single font, but "10²" is not 102.
      else if (isOnlyText || (hasFonts && (hasScript || !TypedNumberParser.parse(text))))
        changed.value = CellValue.runs(runs)
      else if (text !== '') changed.value = CellValue.text(text)
    })
  }
  if (rowSpan * columnSpan > 1) {
    sheet.merges.add(new CellRectangle(column, row, column + columnSpan - 1, row + rowSpan - 1), undefined)
  }
  if (link !== undefined) {
    sheet.hyperlinks.add(new CellRectangle(column, row), new SheetHyperlink({ hyperlink: link }).share())
  }
}

function formatWith(
  format: Readonly<CellFormat> | undefined,
  font: Readonly<CellFont> | undefined,
  hasLines: boolean,
): Readonly<CellFormat> | undefined {
  if (!hasLines && (!font || font === format?.font)) return format
  const changed = format?.copy() ?? new CellFormat()
  if (font) changed.font = font
  if (hasLines) changed.align = Object.assign(changed.align?.copy() ?? new CellAlignment(), { wrapText: true })
  return changed
}

function putPicture(sheet: Worksheet, { row, column, drawing }: PastedPicture, top: number, name: string): void {
  const { cNvPr } = drawing.props.nonVisual
  if (!cNvPr.name) nonVisualFields.cNvPr.put(drawing, Object.assign(cNvPr.copy(), { name }))
  // The position only counts if there are no cells. Then all pictures are in the first column.
  const frame = Object.assign(drawing.props.spPr.xfrm.copy(), { offX: 0, offY: top }).share()
  shapeFields.xfrm.put(drawing, frame)
  const { extX, extY } = frame
  const coords = new CAnchorCoords({ fromCol: column, fromRow: row, extX, extY })
  drawing.drawingBase = new DrawingAnchor(drawing, { kind: AnchorKind.OneCell, coords: coords.share() })
  insertDrawingIntoSheet(sheet, drawing)
}

// Borders

/** Smallest width of a medium line, in mm. */
const mediumLine = 0.45
/** Smallest width of a thick line, in mm. */
const thickLine = 0.7
const black = new RgbColor({ rgb: 0 }).share()

/** Returns a border with a width in mm, or undefined if the width is 0. */
export function borderOfWidth(width: number, color = black, style?: BorderStyle): BorderSide | undefined {
  if (width <= 0) return undefined
  const byWidth = width < mediumLine ? BorderStyle.thin : width < thickLine ? BorderStyle.medium : BorderStyle.thick
  return new BorderSide({ style: style ?? byWidth, color })
}
