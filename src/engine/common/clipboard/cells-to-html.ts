/** Copied cells as a table for other programs: their shown texts, and what they look like. */
import { millimetresPerPixel } from '../base/constants/units'
import { externalAddress } from '../base/links'
import { BorderStyle, type BorderSide } from '../../cell/format/cell-border'
import type { CellFormat } from '../../cell/format/cell-format'
import { CellUnderline, type CellFont } from '../../cell/format/cell-font'
import { FillPattern } from '../../cell/format/cell-fill'
import { HorizontalAlign, VerticalAlign } from '../../cell/format/cell-alignment'
import { generalCode } from '../../cell/format/format-tokens'
import { DefaultStyles } from '../../cell/format/style-cache'
import { CellValueType } from '../../cell/model/cells/cell-access'
import type { Cell } from '../../cell/model/cells/cell'
import { displayedText } from '../../cell/model/cells/displayed-text'
import { resolveCellFormat } from '../../cell/model/formatting-layers/layers'
import { pixelsOfWidth } from '../../cell/model/sheet-format'
import type { Worksheet } from '../../cell/model/worksheet'
import { type CopiedGrid, rowPieces } from './copied-grid'
import { cssText, escapeHtml } from './copy-html-element'
import { points } from './border-css'

/** So many cells go out with their texts alone. */
const mostFormattedCells = 100_000

/**
 * What is longer than `longest` nobody can take: then the cells go out without their formats, and the answer is undefined when that is
 * too long as well.
 */
export function cellsToHtml(grid: CopiedGrid, longest = Infinity): string | undefined {
  const isFormatted = grid.rows.length * grid.columns.length <= mostFormattedCells
  return (isFormatted ? writeCells(grid, longest, true) : undefined) ?? writeCells(grid, longest, false)
}

function writeCells(grid: CopiedGrid, longest: number, hasFormats: boolean): string | undefined {
  const { sheet, rows, columns } = grid
  const writer = new CellHtmlWriter(sheet, hasFormats)
  const parts = ['<table style="border-collapse:collapse" cellspacing="0">']
  for (const column of columns) parts.push(`<col style="width:${points(columnWidth(sheet, column))}">`)
  const places = new Map(columns.map((column, i) => [column, i]))
  let length = 0
  for (const row of rows) {
    const cells: (string | undefined)[] = columns.map(() => undefined)
    for (const piece of rowPieces(grid, row)) {
      sheet.visitExistingCells(piece, (cell, _row, column) => {
        cells[places.get(column)!] = writer.cell(cell)
      })
    }
    let line = '<tr>'
    for (const [i, column] of columns.entries()) {
      const span = writer.spansAt(grid, row, column)
      if (span !== undefined) line += `<td${span}${cells[i] ?? '></td>'}`
    }
    line += '</tr>'
    length += line.length
    if (length > longest) return undefined
    parts.push(line)
  }
  parts.push('</table>')
  return parts.join('')
}

/** In mm. */
function columnWidth({ columns, allColumns, format, workbook }: Worksheet, column: number): number {
  const width = (columns[column] ?? allColumns).width ?? format.defaultColumnWidth
  return pixelsOfWidth(width, workbook.maxDigitWidth) * millimetresPerPixel
}

class CellHtmlWriter {
  private readonly sheet: Worksheet
  private readonly hasFormats: boolean
  private readonly styles = new Map<CellFormat | undefined, string>()
  private readonly hasMerges: boolean
  private readonly hasLinks: boolean

  constructor(sheet: Worksheet, hasFormats: boolean) {
    this.sheet = sheet
    this.hasFormats = hasFormats
    this.hasMerges = sheet.merges.all().length > 0
    this.hasLinks = sheet.hyperlinks.all().length > 0
    sheet.prepareFormatting()
  }

  /** Attributes of the cell; undefined when it is covered by a merged area. */
  spansAt({ rows, columns }: CopiedGrid, row: number, column: number): string | undefined {
    const area = this.hasMerges ? this.sheet.getMergedArea(row, column) : undefined
    if (!area) return ''
    const height = rows.filter(line => area.r1 <= line && line <= area.r2)
    const width = columns.filter(line => area.c1 <= line && line <= area.c2)
    if (height[0] !== row || width[0] !== column) return undefined
    return `${width.length > 1 ? ` colspan="${width.length}"` : ''}${height.length > 1 ? ` rowspan="${height.length}"` : ''}`
  }

  /** From behind the name of the element. */
  cell(cell: Cell): string {
    const text = escapeHtml(displayedText(cell)).replaceAll('\n', '<br>')
    if (!this.hasFormats) return `>${text}</td>`
    const { sheet } = this
    const { row, column, valueType, number } = cell
    const format = resolveCellFormat(sheet.formattingLayers, sheet, row, column, { cell })
    const isNumber = valueType === CellValueType.Number
    const value = isNumber && number !== undefined ? ` x:num="${number}"` : ''
    const link = this.hasLinks ? sheet.hyperlinks.at(row, column)?.data.hyperlink : undefined
    const address = link === undefined ? undefined : externalAddress(link)
    const shown = address === undefined ? text : `<a href="${escapeHtml(address)}">${text}</a>`
    const right = isNumber && format?.align?.horizontal === undefined ? 'text-align:right;' : ''
    return `${value} style="${right}${this.styleOf(format)}">${shown}</td>`
  }

  private styleOf(format: CellFormat | undefined): string {
    let style = this.styles.get(format)
    if (style === undefined)
      this.styles.set(format, (style = escapeHtml(this.describe(format ?? DefaultStyles.format))))
    return style
  }

  private describe({ font, fill, border, align, num }: Readonly<CellFormat>): string {
    const { theme } = this.sheet.workbook
    const color = fill?.patternType === FillPattern.solid ? fill.fgColor : undefined
    const code = num?.code
    const line = (side: Readonly<BorderSide> | undefined): string | undefined =>
      side?.hasLine()
        ? `${borderShapes[side.style ?? BorderStyle.thin]} ${hex(side.color?.getRgb(theme) ?? 0)}`
        : undefined
    return cssText({
      ...fontCss(font ?? DefaultStyles.font, this.sheet),
      'background-color': color && hex(color.getRgb(theme)),
      'text-align': align?.horizontal === undefined ? undefined : horizontal[align.horizontal],
      'vertical-align': vertical[align?.vertical ?? VerticalAlign.bottom],
      'white-space': align?.wrapText ? 'normal' : 'nowrap',
      'border-left': line(border?.start),
      'border-top': line(border?.top),
      'border-right': line(border?.end),
      'border-bottom': line(border?.bottom),
      'mso-number-format':
        code === undefined || code === generalCode ? undefined : `"${code.replace(/["\\;]/g, sign => `\\${sign}`)}"`,
    })
  }
}

function fontCss(font: Readonly<CellFont>, { workbook }: Worksheet): Readonly<Record<string, string | undefined>> {
  const { name, size, bold, italic, underline = CellUnderline.none, strike, color } = font
  const lines = [underline !== CellUnderline.none && 'underline', strike && 'line-through'].filter(Boolean)
  return {
    'font-family': name && `'${name.replace(/['\\]/g, '')}'`,
    'font-size': size ? `${size}pt` : undefined,
    'font-weight': bold ? 'bold' : undefined,
    'font-style': italic ? 'italic' : undefined,
    'text-decoration': lines.join(' '),
    color: color && hex(color.getRgb(workbook.theme)),
  }
}

const hex = (color: number): string => `#${color.toString(16).padStart(6, '0')}`

const horizontal: Readonly<Record<HorizontalAlign, string | undefined>> = {
  [HorizontalAlign.general]: undefined,
  [HorizontalAlign.left]: 'left',
  [HorizontalAlign.right]: 'right',
  [HorizontalAlign.center]: 'center',
  [HorizontalAlign.centerAcross]: 'center',
  [HorizontalAlign.justify]: 'justify',
}

const vertical: Readonly<Record<VerticalAlign, string>> = {
  [VerticalAlign.top]: 'top',
  [VerticalAlign.center]: 'middle',
  [VerticalAlign.bottom]: 'bottom',
  [VerticalAlign.justify]: 'top',
  [VerticalAlign.distributed]: 'middle',
}

const borderShapes: Readonly<Record<BorderStyle, string>> = {
  [BorderStyle.none]: 'none',
  [BorderStyle.hair]: '.5pt dotted',
  [BorderStyle.dotted]: '.5pt dotted',
  [BorderStyle.dashed]: '.5pt dashed',
  [BorderStyle.dashDot]: '.5pt dashed',
  [BorderStyle.dashDotDot]: '.5pt dashed',
  [BorderStyle.thin]: '.5pt solid',
  [BorderStyle.medium]: '1pt solid',
  [BorderStyle.mediumDashed]: '1pt dashed',
  [BorderStyle.mediumDashDot]: '1pt dashed',
  [BorderStyle.mediumDashDotDot]: '1pt dashed',
  [BorderStyle.slantDashDot]: '1pt dashed',
  [BorderStyle.thick]: '1.5pt solid',
  [BorderStyle.double]: '2pt double',
}
