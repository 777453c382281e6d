/** Converts copied cells to an HTML table for other programs, with their displayed text and formatting. */
import { millimetresPerPixel } from '../base/constants/units'
import { codePointsOf } from '../base/code-points'
import { externalAddress } from '../base/links'
import { firstDirection } from '../libfont/bidi-queue'
import { BorderStyle, CellBorder, type BorderSide } from '../../cell/format/cell-border'
import type { CellFormat } from '../../cell/format/cell-format'
import { FillPattern } from '../../cell/format/cell-fill'
import { HorizontalAlign, VerticalAlign } from '../../cell/format/cell-alignment'
import { hyperlinkOfFormula } from '../../cell/formula/functions/hyperlink'
import { generalCode } from '../../cell/format/numbers/format-tokens'
import { DefaultStyles } from '../../cell/format/style-cache'
import { CellValueType } from '../../cell/model/cells/cell-access'
import { textOfRuns } from '../../cell/model/cells/cell-value'
import type { Cell } from '../../cell/model/cells/cell'
import { displayedText } from '../../cell/model/cells/displayed-text'
import { isTextFormat, readTypedText } from '../../cell/model/cells/typed-value'
import { resolveCellFormat } from '../../cell/model/formatting-layers/layers'
import { pixelsOfWidth } from '../../cell/model/sheet-format'
import type { CellPosition } from '../../cell/model/sheet-selection'
import type { Worksheet } from '../../cell/model/worksheet'
import { cellTextToHtml, fontCss, lineHtml } from './cell-text-html'
import { type CopiedGrid, readRow } from './copied-grid'
import { escapeHtml } from './copy-html-element'
import { cssText, points, rgbToCss } from './css-text'

/** Largest number of cells that are copied with their formatting. */
const mostFormattedCells = 100_000

/**
 * Returns the HTML of copied cells. The formatting is left out if there are very many cells, or if the HTML would be
 * longer than `longest` characters. Returns undefined if the HTML is still too long.
 */
export function cellsToHtml(grid: CopiedGrid, longest = Infinity): string | undefined {
  const isFormatted = grid.rows.length * grid.columns.length <= mostFormattedCells
  const write = (hasFormats: boolean): string | undefined => new CellHtmlWriter(grid, hasFormats).write(longest)
  return (isFormatted ? write(true) : undefined) ?? write(false)
}

class CellHtmlWriter {
  private readonly grid: CopiedGrid
  private readonly hasFormats: boolean
  private readonly isRightToLeft: boolean
  private readonly styles = new Map<CellFormat | undefined, string>()
  private readonly stylesAroundRuns = new Map<CellFormat | undefined, string>()
  private readonly hasMerges: boolean
  private readonly hasLinks: boolean

  constructor(grid: CopiedGrid, hasFormats: boolean) {
    const { sheet } = grid
    this.grid = grid
    this.hasFormats = hasFormats
    this.isRightToLeft = sheet.view.rightToLeft ?? false
    this.hasMerges = sheet.merges.all().length > 0
    this.hasLinks = sheet.hyperlinks.all().length > 0
    sheet.prepareFormatting()
  }

  write(longest: number): string | undefined {
    const { sheet, rows, columns } = this.grid
    const direction = this.isRightToLeft ? ' dir="rtl"' : ''
    const parts = [`<table${direction} style="border-collapse:collapse" cellspacing="0">`]
    for (const column of columns) parts.push(`<col style="width:${points(columnWidth(sheet, column))}">`)
    let length = 0
    for (const row of rows) {
      const html = this.row(row)
      length += html.length
      if (length > longest) return undefined
      parts.push(html)
    }
    parts.push('</table>')
    return parts.join('')
  }

  private row(row: number): string {
    const cells = readRow(this.grid, row, undefined, (cell): string | undefined => this.cell(cell))
    let html = '<tr>'
    for (const [i, column] of this.grid.columns.entries()) {
      const spans = this.spansAt(row, column)
      if (spans !== undefined) html += `<td${spans}${cells[i] ?? this.blank({ row, column })}`
    }
    return `${html}</tr>`
  }

  /** Returns the span attributes of a cell, or undefined if the cell is covered by a merged area. */
  private spansAt(row: number, column: number): string | undefined {
    const { sheet, rows, columns } = this.grid
    const area = this.hasMerges ? sheet.getMergedArea(row, column) : undefined
    if (!area) return ''
    const height = rows.filter(line => area.r1 <= line && line <= area.r2)
    const width = columns.filter(line => area.c1 <= line && line <= area.c2)
    if (height[0] !== row || width[0] !== column) return undefined
    return `${width.length > 1 ? ` colspan="${width.length}"` : ''}${height.length > 1 ? ` rowspan="${height.length}"` : ''}`
  }

  /** Returns the HTML of a cell after the name of its element and the span attributes. */
  private cell(cell: Cell): string {
    const shown = displayedText(cell)
    const shownText = withKeptBlanks(shown)
    if (!this.hasFormats) return `>${lineHtml(shownText)}</td>`
    const { sheet } = this.grid
    const { row, column, valueType, number, runs } = cell
    const format = this.withOuterLines(resolveCellFormat(sheet.formattingLayers, sheet, row, column, { cell }), cell)
    // Number formats can add to the text, or hide it.
    const shownRuns = runs && textOfRuns(runs) === shown ? runs : undefined
    const { theme } = sheet.workbook
    const text = cellTextToHtml(shownText, shownRuns, { font: format?.font, theme, isFilled: isFilled(format) })
    const isNumber = valueType === CellValueType.Number
    const value = isNumber && number !== undefined ? ` x:num="${number}"` : ''
    const link =
      (this.hasLinks ? sheet.hyperlinks.at(row, column)?.data.hyperlink : undefined) ??
      (cell.formula && hyperlinkOfFormula(sheet, row, column))
    const address = link === undefined ? undefined : externalAddress(link)
    const content = address === undefined ? text : `<a href="${escapeHtml(address)}" style="color:inherit">${text}</a>`
    const isRight = isNumber && format?.align?.horizontal === undefined
    // Other programs would read the text as a number or a formula.
    const isText = valueType === CellValueType.String && !isTextFormat(cell.format) && !staysText(shown)
    const isTextRightToLeft = firstDirection(codePointsOf(shown)) === 'rtl'
    const isTurned = shown !== '' && isTextRightToLeft !== this.isRightToLeft
    const direction = isTurned ? `;direction:${this.isRightToLeft ? 'ltr' : 'rtl'}` : ''
    const indent = format ? this.indentOf(format, isNumber || isTextRightToLeft ? 'right' : 'left') : ''
    const style = `${this.styleOf(format, shownRuns !== undefined)}${isRight ? ';text-align:right' : ''}${direction}${indent}${isText ? `;${textFormat}` : ''}`
    return `${value} style="${style}">${content}</td>`
  }

  /** Returns the same as `cell` for an empty cell without a format. A merged area can have lines nevertheless. */
  private blank(position: CellPosition): string {
    const format = this.hasFormats ? this.withOuterLines(undefined, position) : undefined
    return format ? ` style="${this.styleOf(format, false)}"></td>` : '></td>'
  }

  /** Adds the right and bottom lines of a merged area to the format of its first cell. They belong to other cells. */
  private withOuterLines(format: CellFormat | undefined, { row, column }: CellPosition): CellFormat | undefined {
    const { sheet } = this.grid
    const area = this.hasMerges ? sheet.getMergedArea(row, column) : undefined
    if (!area) return format
    const borderAt = (r: number, c: number): Readonly<CellBorder> | undefined =>
      sheet.visitCell(r, c, cell => resolveCellFormat(sheet.formattingLayers, sheet, r, c, { cell }))?.border
    const [end, bottom] = [borderAt(area.r1, area.c2)?.end, borderAt(area.r2, area.c1)?.bottom]
    const complete = (format ?? DefaultStyles.format).copy()
    complete.border = Object.assign(complete.border?.copy() ?? new CellBorder(), { end, bottom })
    return complete
  }

  /** Returns the style of a cell. `hasRuns`: whether its text has a font of its own, so that the cell needs none. */
  private styleOf(format: CellFormat | undefined, hasRuns: boolean): string {
    const styles = hasRuns ? this.stylesAroundRuns : this.styles
    let style = styles.get(format)
    if (style === undefined)
      styles.set(format, (style = escapeHtml(this.describe(format ?? DefaultStyles.format, hasRuns))))
    return style
  }

  private describe(format: Readonly<CellFormat>, hasRuns: boolean): string {
    const { font = DefaultStyles.font, fill, border, align, num } = format
    const { theme } = this.grid.sheet.workbook
    const color = isFilled(format) ? fill?.fgColor : undefined
    const code = num?.code
    const line = (side: Readonly<BorderSide> | undefined): string | undefined =>
      side?.hasLine()
        ? `${borderShapes[side.style ?? BorderStyle.thin]} ${rgbToCss(side.color?.getRgb(theme) ?? 0)}`
        : undefined
    return cssText({
      ...(!hasRuns && fontCss(font, theme, isFilled(format))),
      'background-color': color && rgbToCss(color.getRgb(theme)),
      'text-align': align?.horizontal === undefined ? undefined : horizontal[align.horizontal],
      'vertical-align': vertical[align?.vertical ?? VerticalAlign.bottom],
      'white-space': align?.wrapText ? 'normal' : 'nowrap',
      'border-left': line(this.isRightToLeft ? border?.end : border?.start),
      'border-top': line(border?.top),
      'border-right': line(this.isRightToLeft ? border?.start : border?.end),
      'border-bottom': line(border?.bottom),
      'mso-number-format': code === undefined || code === generalCode ? undefined : formatCodeCss(code),
    })
  }

  /** Returns the indent of a text as the padding of its cell. `general` is the side of texts without an alignment. */
  private indentOf({ align }: Readonly<CellFormat>, general: 'left' | 'right'): string {
    const { indent = 0, horizontal: alignment = HorizontalAlign.general } = align ?? {}
    const side = horizontal[alignment] ?? general
    if (indent === 0 || side === 'center') return ''
    const width = indent * digitsPerIndent * this.grid.sheet.workbook.maxDigitWidth * millimetresPerPixel
    return `;padding-${side === 'right' ? side : 'left'}:${points(width)};mso-char-indent-count:${indent}`
  }
}

/** Width of an indent step in digits: three spaces, which are about half as wide as digits. */
const digitsPerIndent = 1.5

const isFilled = (format: Readonly<CellFormat> | undefined): boolean => format?.fill?.patternType === FillPattern.solid

/** Returns the width of a column, in mm. */
function columnWidth({ columns, allColumns, format, workbook }: Worksheet, column: number): number {
  const width = (columns[column] ?? allColumns).width ?? format.defaultColumnWidth
  return pixelsOfWidth(width, workbook.maxDigitWidth) * millimetresPerPixel
}

/** Replaces spaces with non-breaking ones where HTML would merge them, or remove them at the start or end of a line. */
function withKeptBlanks(text: string): string {
  return text.replace(/^ | (?= )| $/gm, '\u00a0')
}

function staysText(text: string): boolean {
  return !/^[=']|\d/.test(text) || (!text.startsWith('=') && readTypedText(text, undefined).value.text === text)
}

function formatCodeCss(code: string): string {
  return `"${code.replace(/["\\;@]/g, sign => `\\${sign}`)}"`
}

const textFormat = escapeHtml(cssText({ 'mso-number-format': formatCodeCss('@') }))

const horizontal: Readonly<Record<HorizontalAlign, string | undefined>> = {
  [HorizontalAlign.general]: undefined,
  [HorizontalAlign.left]: 'left',
  [HorizontalAlign.right]: 'right',
  [HorizontalAlign.center]: 'center',
  [HorizontalAlign.storedCenter]: 'center',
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
