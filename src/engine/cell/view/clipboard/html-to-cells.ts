/**
 * Converts pasted HTML to cells. Tables are converted cell by cell, and each paragraph outside of them becomes a row.
 */
import { CommentNode, type HtmlNode, TextNode } from '../../../common/clipboard/html/html-node'
import { linkAround } from '../../../common/clipboard/html/html-links'
import { ListMarkers } from '../../../common/clipboard/html/list-markers'
import { getPictureSize, type PictureIds } from '../../../common/clipboard/html/html-pictures'
import { isBlock, shownChildren } from '../../../common/clipboard/html/shown-content'
import { StyleCascade } from '../../../common/clipboard/html/style-cascade'
import { type HtmlGrid, readGrid } from '../../../common/clipboard/html/table-grid'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { createPicture } from '../../../common/drawing/control/commands/drawing-builders'
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { TextRun } from '../../model/cells/cell-access'
import { readFont, readFormat } from './html-cell-format'
import { type HtmlPiece, HtmlText, readHtmlText } from './html-text'
import { buildSheet, PastedCellGrid, splitLongCellText } from './pasted-cell-grid'

/** Smallest width and height of a pasted picture, in mm. Smaller ones are only placeholders. */
const smallestPicture = 1
/** Largest merged cell whose border is complete, in cells. Web pages can merge more cells than they show. */
const mostFramedCells = 10_000
/** Largest width of a pasted picture, in mm. Wider ones are reduced, because they would not fit on a page. */
const widestPicture = 160

interface HtmlToCellsOptions {
  /** Pictures to paste with the text. */
  readonly pictures?: PictureIds
  /** Usual height, in points, of the rows into which the pictures are pasted. */
  readonly rowHeight?: number | undefined
  /** Whether texts keep their font sizes, which is the default. Otherwise, they have the usual size of cells. */
  readonly hasSizes?: boolean
}

/** Converts HTML to cells, or returns undefined if it contains no text or cell formats. */
export function htmlToCells(root: HtmlNode, options: HtmlToCellsOptions = {}): PastedSheet | undefined {
  const builder = new CellBuilder(new StyleCascade(root), options)
  return buildSheet(() => builder.read(root.find('body') ?? root))
}

class CellBuilder {
  private readonly grid: PastedCellGrid
  private readonly styles: StyleCascade
  private readonly pictures: PictureIds
  private readonly hasSizes: boolean
  private readonly markers: ListMarkers
  /** Number or bullet of the list item whose text comes next, otherwise "". */
  private marker = ''
  private readonly formats = new Map<number, CellFormat | undefined>()
  private row = 0
  /** Texts of the current line. Each tab begins the text of another cell. */
  private texts = [new HtmlText()]

  constructor(styles: StyleCascade, { pictures = new Map(), rowHeight, hasSizes = true }: HtmlToCellsOptions) {
    this.grid = new PastedCellGrid(rowHeight)
    this.styles = styles
    this.pictures = pictures
    this.hasSizes = hasSizes
    this.markers = new ListMarkers(styles)
  }

  read(body: HtmlNode): PastedCellGrid {
    this.walk(body)
    this.endLine()
    return this.grid
  }

  private walk(node: HtmlNode): void {
    for (const child of shownChildren(node, this.styles)) {
      if (this.row > lastSheetRow) return
      if (child.name === TextNode) this.appendText(child.text, node)
      else if (child.name === 'table') this.addTable(child)
      else if (child.name === 'br') this.endLine(true)
      else if (child.name === 'img') this.text.pictures.push(child)
      else if (this.styles.ownOf(child).has('mso-tab-count')) this.texts.push(new HtmlText())
      else if (isBlock(child)) this.walkBlock(child)
      else this.walk(child)
    }
  }

  private get text(): HtmlText {
    return this.texts.at(-1)!
  }

  private walkBlock(node: HtmlNode): void {
    this.endLine()
    const { row } = this
    const isItem = node.name === 'li'
    if (isItem) this.marker = this.markers.next(node)
    this.walk(node)
    // An empty `p` is an empty line. The last line break of a block is not visible.
    this.endLine(node.name === 'p' && this.row === row)
    if (isItem) this.marker = ''
  }

  private appendText(text: string, node: HtmlNode): void {
    if (!this.styles.get(node, 'white-space')?.startsWith('pre')) return this.text.add(text, node)
    for (const part of text.split(/(\r\n?|[\n\t])/)) {
      if (part === '\t') this.texts.push(new HtmlText())
      else if (/^[\r\n]/.test(part)) this.endLine(true)
      else this.text.add(part, node)
    }
  }

  /** Writes the current line. If `isOwn` is true, an empty line takes a row too. */
  private endLine(isOwn = false): void {
    const { texts } = this
    this.texts = [new HtmlText()]
    const heights = texts.map((text, column) => {
      text.trimEnd()
      const [first] = text.pieces
      if (!first) return 0
      const { marker } = this
      if (marker !== '') {
        first.text = `${marker} ${first.text}`
        this.grid.cellAt(this.row, column).isOnlyText = true
        this.marker = ''
      }
      return this.put(this.row, column, first.node, text)
    })
    const hasPictures = texts.some(({ pictures }) => pictures.length > 0)
    this.row += Math.max(isOwn && !hasPictures ? 1 : 0, ...heights)
    texts.forEach((text, column) => this.putPictures(column, text))
  }

  // Tables

  private addTable(table: HtmlNode): void {
    this.endLine()
    for (const child of shownChildren(table, this.styles)) if (child.name === 'caption') this.walkBlock(child)
    const { rows, columnCount } = readGrid(table, this.styles, lastSheetColumn + 1)
    // A table around other tables is only used for their layout.
    if (columnCount === 1 && rows.some(([cell]) => cell?.node.find('table'))) {
      for (const [cell] of rows) if (cell && !cell.isContinued) this.walkBlock(cell.node)
      return
    }
    this.mergeCells(rows, this.addRows(rows))
    // Empty cells at the edges count too, because they replace existing cells.
    this.grid.columnCount = Math.max(this.grid.columnCount, columnCount)
    this.grid.rowCount = Math.max(this.grid.rowCount, this.row)
  }

  /**
   * Adds the rows of a table. Returns the index at which each of them begins, and the end, because long texts and
   * pictures take several rows.
   */
  private addRows(rows: HtmlGrid['rows']): readonly number[] {
    const rowStarts: number[] = []
    for (const cells of rows) {
      if (this.row > lastSheetRow) break
      rowStarts.push(this.row)
      let height = 1
      const texts = cells
        .filter(({ isContinued }) => !isContinued)
        .map(({ node, column }) => ({ node, column, text: readHtmlText(node, this.styles) }))
      for (const { node, column, text } of texts) height = Math.max(height, this.put(this.row, column, node, text))
      this.row += height
      for (const { column, text } of texts) this.putPictures(column, text)
    }
    return [...rowStarts, this.row]
  }

  private mergeCells(rows: HtmlGrid['rows'], rowStarts: readonly number[]): void {
    for (const { row, column, rowSpan, columnSpan, isContinued } of rows.flat()) {
      const [first, end = this.row] = [rowStarts[row], rowStarts[row + rowSpan]]
      if (isContinued || first === undefined || rowSpan * columnSpan === 1) continue
      const height = rowSpan === 1 ? 1 : end - first
      Object.assign(this.grid.cellAt(first, column), { rowSpan: height, columnSpan })
      this.frameMerged(new CellRectangle(column, first, column + columnSpan - 1, first + height - 1))
    }
  }

  /** Gives the cells at the edges of a merged cell their parts of its border, which only its first cell has. */
  private frameMerged({ c1, r1, c2, r2, width, height }: CellRectangle): void {
    const { grid } = this
    const { format } = grid.cellAt(r1, c1)
    const { border } = format ?? {}
    if (!format || !border || width * height > mostFramedCells) return
    for (let row = r1; row <= r2; row++) {
      const isEdge = row === r1 || row === r2
      for (let column = c1; column <= c2; column += isEdge ? 1 : Math.max(1, c2 - c1)) {
        const part = border.copy()
        if (row > r1) part.top = undefined
        if (row < r2) part.bottom = undefined
        if (column > c1) part.start = undefined
        if (column < c2) part.end = undefined
        grid.cellAt(row, column).format = Object.assign(format.copy(), { border: part.isEmpty() ? undefined : part })
      }
    }
  }

  // Cells

  /** Writes text and format of a cell. Returns the number of rows that the text takes. */
  private put(row: number, column: number, node: HtmlNode, { pieces }: HtmlText): number {
    const { grid } = this
    const format = this.formatOf(pieces.length > 1 ? node : innermost(node))
    if (pieces.length === 0 && !format) return 1
    const cell = grid.cellAt(row, column)
    cell.runs = this.runsOf(pieces)
    cell.format = format
    const number = Number(node.attribute('x:num') || NaN)
    if (Number.isFinite(number)) cell.number = number
    cell.link = linkOf(pieces)
    return (splitLongCellText(grid, row, column) ?? row) - row + 1
  }

  /**
   * Returns the text of a cell. If all of it has the same style, it has no fonts of its own, because the cell has that
   * style.
   */
  private runsOf(pieces: readonly HtmlPiece[]): readonly TextRun[] {
    const [first] = pieces
    const isSame = pieces.every(({ node }) => this.styles.lookOf(node) === this.styles.lookOf(first!.node))
    if (isSame) return first ? [new TextRun(pieces.map(({ text }) => text).join(''))] : []
    return pieces.map(
      ({ text, node }) =>
        new TextRun(text, readFont(node, this.styles, this.hasSizes).over(DefaultStyles.font).share()),
    )
  }

  private formatOf(node: HtmlNode): CellFormat | undefined {
    const key = this.styles.lookOf(node)
    if (!this.formats.has(key)) {
      const format = readFormat(node, this.styles, this.hasSizes)
      this.formats.set(key, format && styleCache.internFormat(format))
    }
    return this.formats.get(key)
  }

  /** Adds each picture below the text, where it doesn't cover any. Icons within a line of text are left out. */
  private putPictures(column: number, { pieces, pictures }: HtmlText): void {
    for (const img of pictures) {
      const id = this.pictures.get(img.attribute('src') ?? '')
      if (id === undefined) continue
      const { width, height } = getPictureSize(img, this.styles, id)
      if (Math.min(width, height) < smallestPicture || (pieces.length > 0 && this.grid.rowsFor(height) === 1)) continue
      const factor = Math.min(1, widestPicture / width)
      this.row += this.grid.addPicture(this.row, column, createPicture(id, width * factor, height * factor))
    }
  }
}

/** Returns the innermost element that contains all of the text. */
function innermost(node: HtmlNode): HtmlNode {
  const visibleNodes = node.children.filter(
    ({ name, text }) => name !== CommentNode && (name !== TextNode || text.trim() !== ''),
  )
  const [only] = visibleNodes
  return only && visibleNodes.length === 1 && only.isElement && only.name !== 'br' ? innermost(only) : node
}

/** Returns the first link that leads out of the page, because a cell can have only one. */
function linkOf(pieces: readonly HtmlPiece[]): string | undefined {
  for (const { node } of pieces) {
    const address = linkAround(node)
    if (address !== undefined) return address
  }
  return undefined
}
