/** Converts the styles of pasted HTML to cell formats. */
import { parseCssColour, readLength } from '../../../common/clipboard/html/css-values'
import { lettersOf } from '../../../common/clipboard/html/html-letters'
import { linkAround } from '../../../common/clipboard/html/html-links'
import type { HtmlNode } from '../../../common/clipboard/html/html-node'
import type { StyleCascade } from '../../../common/clipboard/html/style-cascade'
import { CellAlignment, HorizontalAlign, VerticalAlign } from '../../format/cell-alignment'
import { type BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { CellThemeSlot, RgbColor, ThemeColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFont, CellUnderline, CellVertAlign } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { borderOfWidth } from './pasted-cell-grid'

/**
 * Returns the cell format for the styles of `node`, the element that contains all of the text. Undefined if there are
 * no such styles. Without `hasSize`, the text has the usual size of cells.
 */
export function readFormat(node: HtmlNode, styles: StyleCascade, hasSize: boolean): CellFormat | undefined {
  // Background, vertical alignment, borders and number format come from the table cell around the
  // text, while font and horizontal alignment are read at `node` itself, which can lie deeper,
  // such as a `b` that contains all of the text.
  const cell = cellAround(node)
  const format = new CellFormat()
  const font = readFont(node, styles, hasSize)
  // Fonts of cells must have all properties.
  if (!font.isEmpty()) format.font = font.over(DefaultStyles.font).share()
  // A cell without a background of its own takes that of its parent, usually the row. The search
  // ends there, so a colour set further out has no effect. A value that is present but not
  // readable as a colour also ends it, because only a missing one leads to the parent.
  const ground = colorOf(
    styles.get(cell, 'background-color') ?? (cell.parent && styles.get(cell.parent, 'background-color')),
  )
  if (ground) format.fill = new CellFill({ patternType: FillPattern.solid, fgColor: ground })
  const align = new CellAlignment()
  const side = alignmentOf(node, styles)
  // Values that the map lacks, such as `bottom`, leave the alignment unset, so it doesn't count as
  // a format.
  const height = vertical.get(styles.get(cell, 'vertical-align'))
  if (side !== undefined) align.horizontal = side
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
  // Callers rely on undefined here: a cell with neither text nor format is not written at all.
  return format.isEmpty() ? undefined : format
}

/**
 * Starts at `node` itself and goes outwards to the nearest table cell. Outside of tables it
 * returns `node`, so a paragraph's own background and borders count instead.
 */
function cellAround(node: HtmlNode): HtmlNode {
  for (let at: HtmlNode | undefined = node; at; at = at.parent) if (at.name === 'td' || at.name === 'th') return at
  return node
}

/**
 * Sets only what the styles specify, for a whole cell or for one run of its text. Callers fill the
 * rest with `over(DefaultStyles.font)`.
 */
export function readFont(node: HtmlNode, styles: StyleCascade, hasSize: boolean): CellFont {
  const { font: name, size, color, isBold, isItalic, isUnderlined, isStruck, script } = lettersOf(node, styles)
  const font = new CellFont()
  if (name !== undefined) font.name = name
  // Larger sizes are reduced, so 500 becomes 409. Without `hasSize` the size stays unset and the
  // default font supplies it.
  if (size !== undefined && hasSize) font.size = Math.min(409, size)
  if (isBold) font.bold = true
  if (isItalic) font.italic = true
  if (isUnderlined) font.underline = CellUnderline.single
  if (isStruck) font.strike = true
  if (script) font.vertAlign = scripts[script]
  if (color !== undefined) font.color = new RgbColor({ rgb: color })
  else if (linkAround(node) !== undefined) {
    // Reached only if the letters have no colour. A link with a colour keeps it, and is then
    // underlined only if its styles say so.
    font.color = new ThemeColor({ theme: CellThemeSlot.hlink })
    font.underline = CellUnderline.single
  }
  return font
}

/** Raised and lowered text in cells, by its CSS value. */
export const scripts = { super: CellVertAlign.superscript, sub: CellVertAlign.subscript } as const

function colorOf(value: string | undefined): RgbColor | undefined {
  // The comparison with undefined matters, because black is 0 and would be lost in a test for
  // truth.
  const rgb = parseCssColour(value)
  return rgb === undefined ? undefined : new RgbColor({ rgb })
}

function alignmentOf(node: HtmlNode, styles: StyleCascade): HorizontalAlign | undefined {
  const side = styles.get(node, 'text-align')
  // In text from right to left, left is not the default and must be stated. With `ltr`, `left`
  // gives undefined.
  const isTurned = side === 'left' && styles.get(node, 'direction') === 'rtl'
  return isTurned ? HorizontalAlign.left : horizontal.get(side)
}

/** Alignments by their CSS value. Left is missing, because it is the default for texts that begin there. */
const horizontal: ReadonlyMap<string | undefined, HorizontalAlign> = new Map([
  ['right', HorizontalAlign.right],
  ['center', HorizontalAlign.center],
  ['justify', HorizontalAlign.justify],
])
const vertical: ReadonlyMap<string | undefined, VerticalAlign> = new Map([
  ['top', VerticalAlign.top],
  ['middle', VerticalAlign.center],
])

/**
 * Each pair is a property of `CellBorder` and the CSS side that fills it. CSS `left` goes to
 * `start` whatever the direction of the text.
 */
const sides = [
  ['start', 'left'],
  ['top', 'top'],
  ['end', 'right'],
  ['bottom', 'bottom'],
] as const

const borderStyles: ReadonlyMap<string, BorderStyle> = new Map([
  ['dotted', BorderStyle.dotted],
  ['dashed', BorderStyle.dashed],
  ['double', BorderStyle.double],
])

/**
 * As in CSS, a side without a style has no line, even if a width or colour is given.
 */
function readBorder(cell: HtmlNode, styles: StyleCascade, side: string): BorderSide | undefined {
  const style = styles.get(cell, `border-${side}-style`)
  if (style === undefined || style === 'none' || style === 'hidden') return undefined
  // A missing width counts as `thin`, an unreadable one as 0. Styles that `borderStyles` lacks,
  // such as `solid`, are passed on as undefined, which leaves only width and colour to describe
  // the line.
  const width = readLength(styles.get(cell, `border-${side}-width`) ?? 'thin') ?? 0
  return borderOfWidth(width, colorOf(styles.get(cell, `border-${side}-color`)), borderStyles.get(style))
}

/** Format codes by the names that office programs write for some formats. */
const namedCodes: ReadonlyMap<string, string> = new Map([
  ['general', 'General'],
  ['fixed', '0.00'],
  ['standard', '#,##0.00'],
  ['percent', '0.00%'],
  ['scientific', '0.00E+00'],
  ['short date', 'm/d/yyyy'],
  ['short time', 'h:mm'],
])

/**
 * Strips the quotes around the value before it resolves escapes, so that an escaped quote at the
 * end survives. Four hexadecimal digits after a backslash are a character code, and any other
 * escaped character stands for itself: `"0\.00\0022"` becomes `0.00"`. The digits must come first
 * in the pattern, or `\0022` would become `0022`.
 */
function readFormatCode(value: string): string {
  const text = value
    .replace(/^["']|["']$/g, '')
    .replace(/\\([\da-f]{4}|.)/gi, (_, sign: string) =>
      sign.length === 4 ? String.fromCharCode(parseInt(sign, 16)) : sign,
    )
  // Names match in any case, so `Short Date` gives `m/d/yyyy`. Other text is taken as a format
  // code and keeps its case.
  return namedCodes.get(text.toLowerCase()) ?? text
}
