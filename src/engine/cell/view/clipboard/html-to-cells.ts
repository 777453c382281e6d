/** Pasted HTML as cells: tables cell for cell, and a row for each paragraph around them. */
import { externalAddress } from '../../../common/base/links'
import { CommentNode, type HtmlNode, TextNode } from '../../../common/clipboard/html/html-node'
import { getPictureSize, type PictureIds } from '../../../common/clipboard/html/html-pictures'
import { isBlock, shownChildren } from '../../../common/clipboard/html/shown-content'
import { StyleCascade } from '../../../common/clipboard/html/style-cascade'
import { type HtmlGrid, readGrid } from '../../../common/clipboard/html/table-grid'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { createPicture } from '../../../common/drawing/control/drawing-builders'
import type { CellFormat } from '../../format/cell-format'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { TextRun } from '../../model/cells/cell-access'
import { readFont, readFormat } from './html-cell-format'
import { type HtmlPiece, HtmlText, readHtmlText } from './html-text'
import { buildSheet, PastedCellGrid, splitLongCellText } from './pasted-cell-grid'

/** In mm. Smaller ones only keep places free, and wider ones would not fit on a page. */
const smallestPicture = 1
const widestPicture = 160

/** Undefined when there is no text in it that cells could hold. `pictures` come along with it, over rows of this height in points. */
export function htmlToCells(
  root: HtmlNode,
  pictures: PictureIds = new Map(),
  rowHeight?: number,
): PastedSheet | undefined {
  const builder = new CellBuilder(new StyleCascade(root), pictures, rowHeight)
  return buildSheet(() => builder.read(root.find('body') ?? root))
}

class CellBuilder {
  private readonly grid: PastedCellGrid
  private readonly styles: StyleCascade
  private readonly pictures: PictureIds
  private readonly formats = new Map<number, CellFormat | undefined>()
  private row = 0
  /** The texts of the line that is being read: behind a tab stands another cell. */
  private texts = [new HtmlText()]

  constructor(styles: StyleCascade, pictures: PictureIds, rowHeight: number | undefined) {
    this.grid = new PastedCellGrid(rowHeight)
    this.styles = styles
    this.pictures = pictures
  }

  read(body: HtmlNode): PastedCellGrid {
    this.walk(body)
    this.endLine()
    return this.grid
  }

  private walk(node: HtmlNode): void {
    for (const child of shownChildren(node, this.styles)) {
      if (this.row > lastSheetRow) return
      if (child.name === TextNode) this.addText(child.text, node)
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
    this.walk(node)
    // An empty `p` is an empty line. The last line break of a block shows nothing.
    this.endLine(node.name === 'p' && this.row === row)
  }

  private addText(text: string, node: HtmlNode): void {
    if (!this.styles.get(node, 'white-space')?.startsWith('pre')) return this.text.add(text, node)
    for (const part of text.split(/(\r\n?|[\n\t])/)) {
      if (part === '\t') this.texts.push(new HtmlText())
      else if (/^[\r\n]/.test(part)) this.endLine(true)
      else this.text.add(part, node)
    }
  }

  /** `isOwn`: an empty line is meant. */
  private endLine(isOwn = false): void {
    const { texts } = this
    this.texts = [new HtmlText()]
    const heights = texts.map((text, column) => {
      text.trimEnd()
      const [first] = text.pieces
      return first ? this.put(this.row, column, first.node, text) : 0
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
    // A table around others is there for their places alone.
    if (columnCount === 1 && rows.some(([cell]) => cell?.node.find('table'))) {
      for (const [cell] of rows) if (cell && !cell.isContinued) this.walkBlock(cell.node)
      return
    }
    this.mergeCells(rows, this.addRows(rows))
    // Its empty cells count too: they take the place of what stands there.
    this.grid.columnCount = Math.max(this.grid.columnCount, columnCount)
    this.grid.rowCount = Math.max(this.grid.rowCount, this.row)
  }

  /** Answers where each row begins, and the end: long texts and pictures take several. */
  private addRows(rows: HtmlGrid['rows']): readonly number[] {
    const places: number[] = []
    for (const cells of rows) {
      if (this.row > lastSheetRow) break
      places.push(this.row)
      let height = 1
      const texts = cells
        .filter(({ isContinued }) => !isContinued)
        .map(({ node, column }) => ({ node, column, text: readHtmlText(node, this.styles) }))
      for (const { node, column, text } of texts) height = Math.max(height, this.put(this.row, column, node, text))
      this.row += height
      for (const { column, text } of texts) this.putPictures(column, text)
    }
    return [...places, this.row]
  }

  private mergeCells(rows: HtmlGrid['rows'], places: readonly number[]): void {
    for (const { row, column, rowSpan, columnSpan, isContinued } of rows.flat()) {
      const [first, end = this.row] = [places[row], places[row + rowSpan]]
      if (isContinued || first === undefined || rowSpan * columnSpan === 1) continue
      Object.assign(this.grid.cellAt(first, column), { rowSpan: rowSpan === 1 ? 1 : end - first, columnSpan })
    }
  }

  // Cells

  /** Answers how many rows it takes. */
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

  /** A text of one look has that of its cell. */
  private runsOf(pieces: readonly HtmlPiece[]): readonly TextRun[] {
    const [first] = pieces
    const isSame = pieces.every(({ node }) => this.styles.lookOf(node) === this.styles.lookOf(first!.node))
    if (isSame) return first ? [new TextRun(pieces.map(({ text }) => text).join(''))] : []
    return pieces.map(
      ({ text, node }) => new TextRun(text, readFont(node, this.styles).over(DefaultStyles.font).share()),
    )
  }

  private formatOf(node: HtmlNode): CellFormat | undefined {
    const key = this.styles.lookOf(node)
    if (!this.formats.has(key)) {
      const format = readFormat(node, this.styles)
      this.formats.set(key, format && styleCache.internFormat(format))
    }
    return this.formats.get(key)
  }

  /** Each in the next rows, where it hides no text. Signs that stand in a line of text are left out. */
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

/** What holds for all of the text. */
function innermost(node: HtmlNode): HtmlNode {
  const meant = node.children.filter(
    ({ name, text }) => name !== CommentNode && (name !== TextNode || text.trim() !== ''),
  )
  const [only] = meant
  return only && meant.length === 1 && only.isElement && only.name !== 'br' ? innermost(only) : node
}

/** A cell has one link: the first that leads out of the page. */
function linkOf(pieces: readonly HtmlPiece[]): string | undefined {
  for (const { node } of pieces) {
    for (let at: HtmlNode | undefined = node; at; at = at.parent) {
      const address = at.name === 'a' ? externalAddress(at.attribute('href') ?? '') : undefined
      if (address !== undefined) return address
    }
  }
  return undefined
}
