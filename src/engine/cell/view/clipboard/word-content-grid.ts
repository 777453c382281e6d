/** Converts copied text of a document to cells. Tables keep their cells, and every other paragraph becomes a row. */
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { readForPaste } from '../../../common/binary/word/paste-reader'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { getBorder, Side } from '../../../word/tables/cell-edges'
import { Table } from '../../../word/tables/table'
import { CDocTableCell } from '../../../word/tables/table-cell'
import { getCellProps } from '../../../word/tables/table-formatting'
import { paragraphsOf } from '../../../word/blocks/container-selection'
import { borderColor, shadingColor } from '../../../word/text/drawing/text-colors'
import { surroundingsOf } from '../../../word/text/paragraph/compiled-props'
import { VAlign } from '../../../word/text/props/cell-props'
import { CellAlignment, type HorizontalAlign, VerticalAlign } from '../../format/cell-alignment'
import { type BorderSide, CellBorder } from '../../format/cell-border'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFormat } from '../../format/cell-format'
import { ParagraphCells, rgbColor } from './paragraph-cells'
import { borderOfWidth, buildSheet, PastedCellGrid, splitLongCellText } from './pasted-cell-grid'
import { type TableLayoutNode, WordTableLayout } from './word-table-layout'

/**
 * Reads copied text from a payload without its prefix, and converts it to cells. Returns undefined if the payload is
 * damaged or contains no text, tables or charts. `rowHeight` is the usual row height where the cells are pasted, in
 * points.
 */
export function readWordPayload(payload: string, rowHeight?: number): PastedSheet | undefined {
  const text = readForPaste(payload)
  if (!text) return undefined
  const pasted = buildSheet(() => {
    const grid = new PastedCellGrid(rowHeight)
    new WordContentGridBuilder(grid).placeNodesInGrid(new WordTableLayout(grid).layoutContent(text.content))
    return grid
  })
  return pasted && { ...pasted, isFromDocument: true }
}

interface GridPlace {
  readonly row: number
  readonly column: number
}

class WordContentGridBuilder {
  private readonly grid: PastedCellGrid

  constructor(grid: PastedCellGrid) {
    this.grid = grid
  }

  /** Adds the cells of `node`, which begins at `place`. */
  placeNodesInGrid(node: TableLayoutNode, place: GridPlace = { row: 0, column: 0 }): void {
    for (const child of node.children) {
      const inner = { row: place.row + child.top, column: place.column + child.left }
      const { source } = child
      if (source instanceof CDocTableCell) this.placeCell(child, source, inner)
      if (source instanceof ParagraphCells) this.writeContent(source, inner)
      else if (source instanceof GraphicObjectBase) this.grid.addPicture(inner.row, inner.column, source)
      else this.placeNodesInGrid(child, inner)
    }
  }

  private placeCell(
    { width, height, children }: TableLayoutNode,
    cell: CDocTableCell,
    { row, column }: GridPlace,
  ): void {
    const { grid } = this
    // A continuing cell is formatted together with the cell where it begins.
    if (cell.start) return
    const fill = cellBackground(cell)
    const align = new CellAlignment({ vertical: verticals[getCellProps(cell).VAlign ?? VAlign.Top] })
    const [top, right, bottom, left] = [Side.Top, Side.Right, Side.Bottom, Side.Left].map(side => lineOf(cell, side))
    const [lastRow, lastColumn] = [row + height - 1, column + width - 1]
    for (let r = row; r <= lastRow; r++) {
      for (let c = column; c <= lastColumn; c++) {
        const covered = grid.cellAt(r, c)
        // Where this table has no fill or border, those of the table around it are visible.
        const { fill: outerFill, border: outer } = covered.format ?? {}
        const border = new CellBorder({
          top: (r === row ? top : undefined) ?? outer?.top,
          end: (c === lastColumn ? right : undefined) ?? outer?.end,
          bottom: (r === lastRow ? bottom : undefined) ?? outer?.bottom,
          start: (c === column ? left : undefined) ?? outer?.start,
        })
        covered.format = new CellFormat({
          fill: fill ?? outerFill,
          align,
          border: border.isEmpty() ? undefined : border,
        })
        covered.rowSpan = covered.columnSpan = 1
      }
    }
    const [content] = children
    const isNested = content?.children.some(({ source }) => source instanceof Table) === true
    // Content above and below the inner table extends across the full width of the cell.
    if (isNested) for (let r = row; r < row + height; r++) grid.cellAt(r, column).columnSpan = width
    else if (content?.children.length === 1 && content.width === 1) {
      Object.assign(grid.cellAt(row, column), { rowSpan: height, columnSpan: width })
    }
  }

  private writeContent(paragraph: ParagraphCells, { row, column }: GridPlace): void {
    const { grid } = this
    const { texts, hasMarker, link, alignment } = paragraph
    grid.rowCount = Math.max(grid.rowCount, row + paragraph.rowCount)
    // Each text after a tab gets its own cell.
    if (texts.length > 1) grid.cellAt(row, column).columnSpan = 1
    texts.forEach((runs, i) => {
      if (runs.length === 0) return
      const isFirst = i === 0
      const cell = grid.cellAt(row, column + i)
      Object.assign(cell, { runs, link: isFirst ? link : undefined, isOnlyText: isFirst && hasMarker })
      if (alignment !== undefined) cell.format = alignedTo(cell.format, alignment)
      splitLongCellText(grid, row, column + i)
    })
  }
}

function alignedTo(format: Readonly<CellFormat> | undefined, horizontal: HorizontalAlign): CellFormat {
  const aligned = format?.copy() ?? new CellFormat()
  aligned.align = Object.assign(aligned.align?.copy() ?? new CellAlignment(), { horizontal })
  return aligned
}

const verticals = {
  [VAlign.Top]: VerticalAlign.top,
  [VAlign.Center]: VerticalAlign.center,
  [VAlign.Bottom]: VerticalAlign.bottom,
}

export function cellBackground(cell: CDocTableCell): CellFill | undefined {
  const color = shadingColor(getCellProps(cell).Shd, contextOf(cell))
  return color && new CellFill({ patternType: FillPattern.solid, fgColor: rgbColor(color) })
}

function lineOf(cell: CDocTableCell, side: Side): BorderSide | undefined {
  const border = getBorder(cell, side)
  return border.hasLine ? borderOfWidth(border.Size ?? 0, rgbColor(borderColor(border, contextOf(cell)))) : undefined
}

function contextOf(cell: CDocTableCell): ReturnType<typeof surroundingsOf> {
  return surroundingsOf(paragraphsOf(cell.content)[0])
}
