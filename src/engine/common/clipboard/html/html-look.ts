/** Converts the CSS styles of pasted HTML to text and paragraph properties. */
import { mirrored } from '../../../word/text/paragraph/compile-formatting'
import { LineRule, CParagraphIndent, CParagraphSpacing } from '../../../word/text/props/indent-spacing'
import { CDocColor } from '../../../word/text/props/doc-color'
import { CParagraphBorders, CParagraphProps, Jc } from '../../../word/text/props/paragraph-props'
import { allFonts } from '../../../word/text/props/run-fonts'
import { CRunProps, VertAlign } from '../../../word/text/props/run-props'
import { BorderValue, CBorder, CShading, ShdClear } from '../../../word/text/props/shading-border-measure'
import { parseCssColour, readLength } from './css-values'
import { lettersOf } from './html-letters'
import type { HtmlNode } from './html-node'
import type { StyleCascade } from './style-cascade'

function docColorOf(color: number | undefined): CDocColor | undefined {
  if (color === undefined) return undefined
  return new CDocColor({ r: color >> 16, g: (color >> 8) & 0xff, b: color & 0xff, Auto: false })
}

export function shadingOf(value: string | undefined): CShading | undefined {
  const Fill = docColorOf(parseCssColour(value))
  return Fill && new CShading({ Value: ShdClear, Color: Fill, Fill })
}

/**
 * Returns the text properties of an element. `block` is the element that becomes the paragraph; its background belongs
 * to the paragraph and not to the text.
 */
export function runPropsOf(node: HtmlNode, styles: StyleCascade, block: HtmlNode | undefined): CRunProps {
  const { font, size, color, isBold, isItalic, isUnderlined, isStruck, script } = lettersOf(node, styles)
  const props = new CRunProps()
  if (font !== undefined) props.RFonts = allFonts(font)
  if (size !== undefined) props.FontSize = props.FontSizeCS = size
  // Headings are bold in browsers, but here their paragraph style decides that. Only a difference is set.
  const isHeading = /^h\d$/.test(block?.name ?? '')
  if (isBold !== isHeading) props.Bold = props.BoldCS = isBold
  if (isItalic) props.Italic = props.ItalicCS = true
  if (isUnderlined) props.Underline = true
  if (isStruck) props.Strikeout = true
  if (color !== undefined) props.Color = docColorOf(color)
  const spacing = readLength(styles.get(node, 'letter-spacing'))
  if (spacing) props.Spacing = spacing
  if (styles.get(node, 'font-variant') === 'small-caps') props.SmallCaps = true
  if (styles.get(node, 'text-transform') === 'uppercase') props.Caps = true
  if (script) props.VertAlign = script === 'super' ? VertAlign.SuperScript : VertAlign.SubScript
  for (let at: HtmlNode | undefined = node; at && at !== block; at = at.parent) {
    props.Shd ??= shadingOf(styles.ownOf(at).get('background-color'))
  }
  return props
}

const noDeclarations: ReadonlyMap<string, string> = new Map()

/**
 * Returns the paragraph properties of an element. Indents and spacing are taken only from the element itself, because
 * web pages have wide margins.
 */
export function paragraphPropsOf(node: HtmlNode, styles: StyleCascade): CParagraphProps {
  const props = new CParagraphProps()
  const isRightToLeft = styles.get(node, 'direction') === 'rtl'
  if (isRightToLeft) props.Bidi = true
  const alignment = alignmentOf(styles.get(node, 'text-align'), isRightToLeft)
  if (alignment !== undefined && alignment !== Jc.Left) props.Jc = alignment
  // The background, borders and spacing of a table cell belong to the cell, not to its paragraph.
  const isCell = node.name === 'td' || node.name === 'th'
  const ownStyle = isCell ? noDeclarations : styles.ownOf(node)
  // Sheets write the indent of a text as the padding of its cell.
  const isIndentedCell = isCell && styles.get(node, 'mso-char-indent-count') !== undefined
  const indent = isIndentedCell
    ? indentOf(styles.ownOf(node), isRightToLeft, 'padding')
    : indentOf(ownStyle, isRightToLeft)
  if (indent.hasAny()) props.Ind = indent
  const spacing = spacingOf(ownStyle)
  if (spacing.hasAny()) props.Spacing = spacing
  const ground = shadingOf(ownStyle.get('background-color'))
  if (ground) props.Shd = ground
  if (['top', 'left', 'bottom', 'right'].some(side => ownStyle.has(`border-${side}-style`))) {
    props.Brd = new CParagraphBorders(bordersOf(node, styles))
  }
  return props
}

const alignments: ReadonlyMap<string | undefined, Jc> = new Map([
  ['left', Jc.Left],
  ['right', Jc.Right],
  ['center', Jc.Center],
  ['justify', Jc.Justify],
  ['start', Jc.Left],
  ['end', Jc.Right],
])

/**
 * Converts a `text-align` value. In CSS "left" is the left side of the screen, but `Jc.Left` is the side where lines
 * begin.
 */
function alignmentOf(value: string | undefined, isRightToLeft: boolean): Jc | undefined {
  const alignment = alignments.get(value)
  return isRightToLeft && (value === 'left' || value === 'right') ? mirrored(alignment) : alignment
}

type Declarations = ReadonlyMap<string, string>

function indentOf(ownStyle: Declarations, isRightToLeft: boolean, edge = 'margin'): CParagraphIndent {
  const indent = new CParagraphIndent()
  const [left, right, first] = [`${edge}-left`, `${edge}-right`, 'text-indent'].map(name =>
    readLength(ownStyle.get(name)),
  )
  // `Left` is the side where lines begin.
  const [start, end] = isRightToLeft ? [right, left] : [left, right]
  if (start) indent.Left = start
  if (end) indent.Right = end
  if (first) indent.FirstLine = first
  return indent
}

/** Height of a single line, as a multiple of the font size. */
const usualLine = 1.2

function spacingOf(ownStyle: Declarations): CParagraphSpacing {
  const spacing = new CParagraphSpacing()
  const [before, after] = ['margin-top', 'margin-bottom'].map(name => readLength(ownStyle.get(name)))
  if (before !== undefined) spacing.Before = Math.max(0, before)
  if (after !== undefined) spacing.After = Math.max(0, after)
  const line = ownStyle.get('line-height')
  const [, multiple, percent] = /^\s*([\d.]+)\s*(%?)\s*$/.exec(line ?? '') ?? []
  const height = readLength(line)
  if (multiple !== undefined) {
    // A plain number is a multiple of the font size. A percentage is written by office programs and refers to a single
    // line.
    const factor = Number(multiple) / (percent ? 100 : usualLine)
    spacing.Line = Math.round(Math.min(10, Math.max(0.5, factor)) * 100) / 100
    spacing.LineRule = LineRule.Auto
  } else if (height) {
    spacing.Line = height
    spacing.LineRule = LineRule.AtLeast
  }
  return spacing
}

/** Returns the borders of an element. Sides without a border style are missing. */
export function bordersOf(
  node: HtmlNode,
  styles: StyleCascade,
): Partial<Record<'Top' | 'Left' | 'Bottom' | 'Right', CBorder>> {
  const [Top, Left, Bottom, Right] = ['top', 'left', 'bottom', 'right'].map(side => borderOf(node, styles, side))
  return { ...(Top && { Top }), ...(Left && { Left }), ...(Bottom && { Bottom }), ...(Right && { Right }) }
}

function borderOf(node: HtmlNode, styles: StyleCascade, side: string): CBorder | undefined {
  const style = styles.get(node, `border-${side}-style`)
  if (style === undefined) return undefined
  if (style === 'none' || style === 'hidden' || style === '') return new CBorder({ Value: BorderValue.None })
  const Size = readLength(styles.get(node, `border-${side}-width`) ?? 'thin')
  const Color = docColorOf(parseCssColour(styles.get(node, `border-${side}-color`)))
  return new CBorder({ Value: BorderValue.Single, ...(Size && { Size }), ...(Color && { Color }) })
}
