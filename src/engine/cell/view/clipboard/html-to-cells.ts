/** Pasted HTML as cells: tables cell for cell, and a row for each paragraph around them. */
import { parseCssColour, readFontSize, readLength } from '../../../common/clipboard/html/css-values'
import { fontNameOf, isBold, linesOf } from '../../../common/clipboard/html/html-look'
import { CommentNode, type HtmlNode, TextNode } from '../../../common/clipboard/html/html-node'
import { readGrid } from '../../../common/clipboard/html/table-grid'
import { StyleCascade } from '../../../common/clipboard/html/style-cascade'
import { objectRegistry } from '../../../common/base/object-registry'
import { externalAddress } from '../../../common/base/links'
import { CellAlignment, HorizontalAlign, VerticalAlign } from '../../format/cell-alignment'
import { BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFont, CellUnderline } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { styleCache } from '../../format/style-cache'
import { alignmentProperties } from '../../format/style-manager'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { CellValue, MaxCellTextLength } from '../../model/cells/cell-value'
import { setFormatPart } from '../../model/cells/cell-changes'
import { SheetHyperlink } from '../../model/sheet-hyperlink'
import { Workbook } from '../../model/workbook'
import { Worksheet } from '../../model/worksheet'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'

/** Undefined when there is nothing in it that cells could hold. */
export function htmlToCells(root: HtmlNode): PastedSheet | undefined {
  return objectRegistry.whileLoading(() => {
    const workbook = new Workbook()
    const sheet = new Worksheet(workbook, 0)
    workbook.sheets.push(sheet)
    workbook.sheetsById.set(sheet.id, sheet)
    workbook.dependencyGraph.addSheet(sheet.id)
    const builder = new CellBuilder(sheet, new StyleCascade(root))
    workbook.history.withoutRecording(() => builder.walk(root.find('body') ?? root))
    const { rowCount, columnCount } = builder.end()
    const range = new CellRectangle(0, 0, columnCount - 1, rowCount - 1)
    return sheet.cellRowCount === 0 ? undefined : { sheet, range, isTyped: true }
  })
}

const blocks =
  /^(?:address|article|aside|blockquote|body|center|dd|div|dl|dt|footer|form|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|ul|figure|figcaption|caption)$/
const withoutText = /^(?:head|style|script|title|meta|link|template|noscript|object|iframe|svg|select)$/

class CellBuilder {
  private readonly sheet: Worksheet
  private readonly styles: StyleCascade
  private readonly formats = new Map<number, CellFormat | undefined>()
  private row = 0
  private columnCount = 1
  /** Of the paragraph that is being read. */
  private text = ''
  private textNode: HtmlNode | undefined

  constructor(sheet: Worksheet, styles: StyleCascade) {
    this.sheet = sheet
    this.styles = styles
  }

  end(): { readonly rowCount: number; readonly columnCount: number } {
    this.endLine()
    return { rowCount: this.row, columnCount: this.columnCount }
  }

  walk(node: HtmlNode): void {
    for (const child of node.children) {
      if (this.row > lastSheetRow) return
      if (child.name === TextNode) {
        this.text += child.text.replace(/[ \t\r\n\f]+/g, ' ')
        if (this.text.trim() !== '') this.textNode ??= node
      } else if (child.name === 'table') {
        this.endLine()
        this.addTable(child)
      } else if (child.name === 'br') {
        this.endLine(true)
      } else if (blocks.test(child.name)) {
        this.endLine()
        this.walk(child)
        this.endLine(child.name === 'p')
      } else if (child.isElement && !withoutText.test(child.name)) {
        this.walk(child)
      }
    }
  }

  /** `isOwn`: an empty line is meant. */
  private endLine(isOwn = false): void {
    const text = this.text.trim()
    const { textNode } = this
    this.text = ''
    this.textNode = undefined
    if (text === '' && !isOwn) return
    this.row += text !== '' && textNode ? this.put(this.row, 0, textNode, text) : 1
  }

  private addTable(table: HtmlNode): void {
    const { rows, columnCount } = readGrid(table, lastSheetColumn + 1)
    // A table around others is there for their places alone.
    if (columnCount === 1 && rows.some(([cell]) => cell?.node?.find('table'))) {
      for (const [cell] of rows) {
        if (cell?.node) this.walk(cell.node)
        this.endLine()
      }
      return
    }
    const first = this.row
    for (const cells of rows) {
      if (this.row > lastSheetRow) break
      let height = 1
      for (const { node, column, columnSpan, rowSpan, isContinued } of cells) {
        if (!node || isContinued) continue
        height = Math.max(height, this.put(this.row, column, node, textOfHtml(node)))
        if (columnSpan * rowSpan > 1) {
          const last = Math.min(this.row + rowSpan - 1, first + rows.length - 1)
          this.sheet.merges.add(new CellRectangle(column, this.row, column + columnSpan - 1, last), undefined)
        }
      }
      this.row += height
    }
    this.columnCount = Math.max(this.columnCount, columnCount)
  }

  /** What one cell can't hold goes on below it. Answers how many rows it takes. */
  private put(row: number, column: number, node: HtmlNode, text: string): number {
    const { sheet } = this
    const format = this.formatOf(innermost(node))
    const number = Number(node.attribute('x:num') || NaN)
    if (text === '' && !format) return 1
    const height = Math.max(1, Math.ceil(text.length / MaxCellTextLength))
    for (let part = 0; part < height; part++) {
      const held = text.slice(part * MaxCellTextLength, (part + 1) * MaxCellTextLength)
      sheet.changeCell(row + part, column, cell => {
        if (format) cell.format = format
        if (held.includes('\n')) setFormatPart(cell, alignmentProperties.wrapText, true)
        if (Number.isFinite(number)) cell.value = CellValue.number(number)
        else if (held !== '') cell.value = CellValue.text(held)
      })
    }
    const link = node.find('a')?.attribute('href')
    const address = link === undefined ? undefined : externalAddress(link)
    if (address !== undefined) {
      sheet.hyperlinks.add(new CellRectangle(column, row), new SheetHyperlink({ hyperlink: address }).share())
    }
    return height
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

/** As one cell has it: line breaks, paragraphs and rows of tables are lines. */
export function textOfHtml(node: HtmlNode): string {
  let text = ''
  const endLine = (): void => {
    if (text !== '' && !text.endsWith('\n')) text = `${text.trimEnd()}\n`
  }
  const read = (parent: HtmlNode): void => {
    for (const child of parent.children) {
      if (child.name === TextNode) {
        const part = child.text.replace(/[ \t\r\n\f]+/g, ' ')
        text += text === '' || /[\s]$/.test(text) ? part.trimStart() : part
      } else if (child.name === 'br') {
        text += '\n'
      } else if (child.isElement && !withoutText.test(child.name)) {
        const isBlock = blocks.test(child.name) || child.name === 'tr'
        if (isBlock) endLine()
        read(child)
        if (isBlock) endLine()
        else if (child.name === 'td' || child.name === 'th') text += ' '
      }
    }
  }
  read(node)
  return text.replaceAll('\u00a0', ' ').trimEnd()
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

function readFont(node: HtmlNode, styles: StyleCascade): CellFont {
  const font = new CellFont()
  const name = fontNameOf(styles.get(node, 'font-family'))
  const size = readFontSize(styles.get(node, 'font-size'))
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
/** In mm. */
const mediumLine = 0.45
const thickLine = 0.7

function readBorder(cell: HtmlNode, styles: StyleCascade, side: string): BorderSide | undefined {
  const style = styles.get(cell, `border-${side}-style`)
  if (style === undefined || style === 'none' || style === 'hidden') return undefined
  const width = readLength(styles.get(cell, `border-${side}-width`) ?? 'thin') ?? 0
  if (width === 0) return undefined
  const byWidth = width < mediumLine ? BorderStyle.thin : width < thickLine ? BorderStyle.medium : BorderStyle.thick
  const color = colorOf(styles.get(cell, `border-${side}-color`)) ?? new RgbColor({ rgb: 0 })
  return new BorderSide({ style: borderStyles[style] ?? byWidth, color })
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
