/** Pasted HTML as cells: tables cell for cell, and a row for each paragraph around them. */
import { externalAddress } from '../../../common/base/links'
import { parseCssColour, readLength } from '../../../common/clipboard/html/css-values'
import { fontNameOf, fontSizeOf, isBold, linesOf } from '../../../common/clipboard/html/html-look'
import { CommentNode, type HtmlNode, TextNode } from '../../../common/clipboard/html/html-node'
import { getPictureSize, type PictureIds } from '../../../common/clipboard/html/html-pictures'
import { readGrid } from '../../../common/clipboard/html/table-grid'
import { StyleCascade } from '../../../common/clipboard/html/style-cascade'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { createPicture } from '../../../common/drawing/control/drawing-builders'
import { CellAlignment, HorizontalAlign, VerticalAlign } from '../../format/cell-alignment'
import { type BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFont, CellUnderline } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { TextRun } from '../../model/cells/cell-access'
import { hasText, type HtmlPiece, HtmlText, isBlock, readHtmlText } from './html-text'
import { borderOfWidth, PastedCellGrid, buildSheet, splitLongCellText } from './pasted-cell-grid'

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
  return buildSheet(() => {
    builder.walk(root.find('body') ?? root)
    return builder.end()
  })
}

class CellBuilder {
  private readonly grid: PastedCellGrid
  private readonly styles: StyleCascade
  private readonly pictures: PictureIds
  private readonly formats = new Map<number, CellFormat | undefined>()
  private row = 0
  /** The paragraph that is being read. */
  private line = new HtmlText()

  constructor(styles: StyleCascade, pictures: PictureIds, rowHeight: number | undefined) {
    this.grid = new PastedCellGrid(rowHeight)
    this.styles = styles
    this.pictures = pictures
  }

  end(): PastedCellGrid {
    this.endLine()
    return this.grid
  }

  walk(node: HtmlNode): void {
    for (const child of node.children) {
      if (this.row > lastSheetRow) return
      if (child.name === TextNode) {
        this.addText(child.text, node)
      } else if (child.name === 'table') {
        this.endLine()
        this.addTable(child)
      } else if (child.name === 'br') {
        this.endLine(true)
      } else if (child.name === 'img') {
        this.line.pictures.push(child)
      } else if (isBlock(child)) {
        this.endLine()
        this.walk(child)
        this.endLine(child.name === 'p')
      } else if (hasText(child)) {
        this.walk(child)
      }
    }
  }

  private addText(text: string, node: HtmlNode): void {
    const isKept = this.styles.get(node, 'white-space')?.startsWith('pre') === true
    const lines = isKept ? text.split(/\r\n?|\n/) : [text]
    lines.forEach((line, i) => {
      if (i > 0) this.endLine(true)
      this.line.add(line, node)
    })
  }

  /** `isOwn`: an empty line is meant. */
  private endLine(isOwn = false): void {
    const { line } = this
    line.trimEnd()
    this.line = new HtmlText()
    const [first] = line.pieces
    if (first) this.row += this.put(this.row, 0, first.node, line)
    else if (isOwn && line.pictures.length === 0) this.row++
    this.putPictures(0, line)
  }

  private addTable(table: HtmlNode): void {
    const { grid } = this
    const { rows, columnCount } = readGrid(table, lastSheetColumn + 1)
    // A table around others is there for their places alone.
    if (columnCount === 1 && rows.some(([cell]) => cell?.node?.find('table'))) {
      for (const [cell] of rows) {
        if (cell?.node) this.walk(cell.node)
        this.endLine()
      }
      return
    }
    /** Where the rows of the table begin: long texts and pictures take several. */
    const places: number[] = []
    for (const cells of rows) {
      if (this.row > lastSheetRow) break
      places.push(this.row)
      let height = 1
      const texts = cells.flatMap(({ node, column, isContinued }) =>
        node && !isContinued ? { node, column, text: readHtmlText(node) } : [],
      )
      for (const { node, column, text } of texts) height = Math.max(height, this.put(this.row, column, node, text))
      this.row += height
      for (const { column, text } of texts) this.putPictures(column, text)
    }
    places.push(this.row)
    for (const { node, row, column, rowSpan, columnSpan, isContinued } of rows.flat()) {
      const [first, end] = [places[row], places[row + rowSpan] ?? this.row]
      if (!node || isContinued || first === undefined || rowSpan * columnSpan === 1) continue
      Object.assign(grid.cellAt(first, column), { rowSpan: rowSpan === 1 ? 1 : end - first, columnSpan })
    }
    grid.columnCount = Math.max(grid.columnCount, columnCount)
  }

  /** Answers how many rows it takes. */
  private put(row: number, column: number, node: HtmlNode, text: HtmlText): number {
    const { grid } = this
    const { pieces } = text
    const format = this.formatOf(pieces.length > 1 ? node : innermost(node))
    if (pieces.length === 0 && !format) return 1
    const cell = grid.cellAt(row, column)
    cell.runs = this.runsOf(pieces)
    cell.format = format
    const number = Number(node.attribute('x:num') || NaN)
    if (Number.isFinite(number)) cell.number = number
    const link = node.find('a')?.attribute('href')
    cell.link = link === undefined ? undefined : externalAddress(link)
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

  private formatOf(node: HtmlNode): CellFormat | undefined {
    const { styles } = this
    const key = styles.lookOf(node)
    if (!this.formats.has(key)) {
      const format = readFormat(node, styles)
      this.formats.set(key, format && styleCache.internFormat(format))
    }
    return this.formats.get(key)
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

// Formats

const horizontal: Readonly<Record<string, HorizontalAlign>> = {
  left: HorizontalAlign.left,
  right: HorizontalAlign.right,
  center: HorizontalAlign.center,
  justify: HorizontalAlign.justify,
}
const vertical: Readonly<Record<string, VerticalAlign>> = {
  top: VerticalAlign.top,
  middle: VerticalAlign.center,
}

function colorOf(value: string | undefined): RgbColor | undefined {
  const rgb = parseCssColour(value)
  return rgb === undefined ? undefined : new RgbColor({ rgb })
}

function readFormat(node: HtmlNode, styles: StyleCascade): CellFormat | undefined {
  const cell = cellAround(node)
  const format = new CellFormat()
  const font = readFont(node, styles)
  if (!font.isEmpty()) format.font = font
  const ground = colorOf(
    styles.get(cell, 'background-color') ?? (cell.parent && styles.get(cell.parent, 'background-color')),
  )
  if (ground) format.fill = new CellFill({ patternType: FillPattern.solid, fgColor: ground })
  const align = new CellAlignment()
  const side = horizontal[styles.get(node, 'text-align') ?? '']
  if (side !== undefined && side !== HorizontalAlign.left) align.horizontal = side
  const height = vertical[styles.get(cell, 'vertical-align') ?? '']
  if (height !== undefined) align.vertical = height
  if (!align.isEmpty()) format.align = align
  const border = new CellBorder()
  for (const [name, css] of sides) {
    const line = readBorder(cell, styles, css)
    if (line) border[name] = line
  }
  if (!border.isEmpty()) format.border = border
  const code = styles.get(cell, 'mso-number-format')
  if (code) format.num = new CellNumberFormat({ code: readFormatCode(code) })
  return format.isEmpty() ? undefined : format
}

const sides = [
  ['start', 'left'],
  ['top', 'top'],
  ['end', 'right'],
  ['bottom', 'bottom'],
] as const

function cellAround(node: HtmlNode): HtmlNode {
  for (let at: HtmlNode | undefined = node; at; at = at.parent) if (at.name === 'td' || at.name === 'th') return at
  return node
}

export function readFont(node: HtmlNode, styles: StyleCascade): CellFont {
  const font = new CellFont()
  const name = fontNameOf(styles.get(node, 'font-family'))
  const size = fontSizeOf(node, styles)
  if (name !== undefined) font.name = name
  if (size !== undefined) font.size = Math.min(409, size)
  if (isBold(styles.get(node, 'font-weight'))) font.bold = true
  if (/italic|oblique/.test(styles.get(node, 'font-style') ?? '')) font.italic = true
  const { under, through } = linesOf(node, styles)
  if (under) font.underline = CellUnderline.single
  if (through) font.strike = true
  const color = colorOf(styles.get(node, 'color'))
  if (color) font.color = color
  return font
}

const borderStyles: Readonly<Record<string, BorderStyle>> = {
  ...{ dotted: BorderStyle.dotted, dashed: BorderStyle.dashed, double: BorderStyle.double },
}

function readBorder(cell: HtmlNode, styles: StyleCascade, side: string): BorderSide | undefined {
  const style = styles.get(cell, `border-${side}-style`)
  if (style === undefined || style === 'none' || style === 'hidden') return undefined
  const width = readLength(styles.get(cell, `border-${side}-width`) ?? 'thin') ?? 0
  return borderOfWidth(width, colorOf(styles.get(cell, `border-${side}-color`)), borderStyles[style])
}

/** The names that office programs write for some formats. */
const namedCodes: Readonly<Record<string, string>> = {
  ...{ general: 'General', fixed: '0.00', standard: '#,##0.00', percent: '0.00%', scientific: '0.00E+00' },
  ...{ 'short date': 'm/d/yyyy', 'short time': 'h:mm' },
}

function readFormatCode(value: string): string {
  const text = value
    .replace(/^["']|["']$/g, '')
    .replace(/\\([\da-f]{4}|.)/gi, (_, sign: string) =>
      sign.length === 4 ? String.fromCharCode(parseInt(sign, 16)) : sign,
    )
  return namedCodes[text.toLowerCase()] ?? text
}
