/** What styles of pasted HTML mean for text and paragraphs of a document. */
import { mirrored } from '../../../word/text/paragraph/compile-formatting'
import { LineRule, CParagraphIndent, CParagraphSpacing } from '../../../word/text/props/indent-spacing'
import { CDocColor } from '../../../word/text/props/doc-color'
import { CParagraphBorders, CParagraphProps, Jc } from '../../../word/text/props/paragraph-props'
import { allFonts } from '../../../word/text/props/run-fonts'
import { CRunProps, VertAlign } from '../../../word/text/props/run-props'
import { BorderValue, CBorder, CShading, ShdClear } from '../../../word/text/props/shading-border-measure'
import { parseCssColour, readFontSize, readLength } from './css-values'
import type { HtmlNode } from './html-node'
import type { StyleCascade } from './style-cascade'

function docColorOf(value: string | undefined): CDocColor | undefined {
  const color = parseCssColour(value)
  if (color === undefined) return undefined
  return new CDocColor({ r: color >> 16, g: (color >> 8) & 0xff, b: color & 0xff, Auto: false })
}

export function shadingOf(value: string | undefined): CShading | undefined {
  const Fill = docColorOf(value)
  return Fill && new CShading({ Value: ShdClear, Color: Fill, Fill })
}

const genericFonts = /^(?:serif|sans-serif|monospace|cursive|fantasy|system-ui|ui-.*|-apple-system|inherit|initial)$/i

export function fontNameOf(value: string | undefined): string | undefined {
  for (const part of value?.split(',') ?? []) {
    const name = part.trim().replace(/^["']|["']$/g, '')
    if (name !== '' && !genericFonts.test(name)) return name
  }
  return undefined
}

export function isBold(value: string | undefined): boolean {
  return value === 'bold' || value === 'bolder' || Number(value) >= 600
}

/** Lines under and through text, and its ground, reach down to all that stands inside. */
export function linesOf(node: HtmlNode, styles: StyleCascade): { readonly under: boolean; readonly through: boolean } {
  let all = ''
  for (let at: HtmlNode | undefined = node; at; at = at.parent)
    all += ` ${styles.ownOf(at).get('text-decoration') ?? ''}`
  return { under: all.includes('underline'), through: all.includes('line-through') }
}

/** In points. Relative sizes count from that of the text around. */
export function fontSizeOf(node: HtmlNode | undefined, styles: StyleCascade): number | undefined {
  for (let at = node; at; at = at.parent) {
    const value = styles.ownOf(at).get('font-size')
    if (value === undefined || value === 'inherit') continue
    return readFontSize(value, /%|\dem/.test(value) ? fontSizeOf(at.parent, styles) : undefined)
  }
  return undefined
}

/** `block`: the element that the paragraph stands for, whose ground is that of the paragraph. */
export function runPropsOf(node: HtmlNode, styles: StyleCascade, block: HtmlNode | undefined): CRunProps {
  const get = (property: string): string | undefined => styles.get(node, property)
  const props = new CRunProps()
  const font = fontNameOf(get('font-family'))
  if (font !== undefined) props.RFonts = allFonts(font)
  const size = fontSizeOf(node, styles)
  if (size !== undefined) props.FontSize = props.FontSizeCS = size
  const weight = get('font-weight')
  // Browsers show headings bold; here their styles say whether they are.
  const isHeading = /^h\d$/.test(block?.name ?? '')
  if (isBold(weight) !== isHeading) props.Bold = props.BoldCS = !isHeading
  if (/italic|oblique/.test(get('font-style') ?? '')) props.Italic = props.ItalicCS = true
  const { under, through } = linesOf(node, styles)
  if (under) props.Underline = true
  if (through) props.Strikeout = true
  const color = docColorOf(get('color'))
  if (color) props.Color = color
  const spacing = readLength(get('letter-spacing'))
  if (spacing) props.Spacing = spacing
  if (get('font-variant') === 'small-caps') props.SmallCaps = true
  if (get('text-transform') === 'uppercase') props.Caps = true
  for (let at: HtmlNode | undefined = node; at && at !== block; at = at.parent) {
    const own = styles.ownOf(at)
    const script = own.get('vertical-align')
    if (script === 'super') props.VertAlign ??= VertAlign.SuperScript
    if (script === 'sub') props.VertAlign ??= VertAlign.SubScript
    props.Shd ??= shadingOf(own.get('background-color'))
  }
  return props
}

/** The height of a single line, in sizes of its letters. */
const usualLine = 1.2

const alignments: Readonly<Record<string, Jc>> = {
  ...{ left: Jc.Left, right: Jc.Right, center: Jc.Center, justify: Jc.Justify, start: Jc.Left, end: Jc.Right },
}

/** Pages mean the sides of the screen, paragraphs the side where their lines begin. */
function alignmentOf(value = '', isRightToLeft: boolean): Jc | undefined {
  const alignment = alignments[value]
  return isRightToLeft && (value === 'left' || value === 'right') ? mirrored(alignment) : alignment
}

export function borderOf(node: HtmlNode, styles: StyleCascade, side: string): CBorder | undefined {
  const style = styles.get(node, `border-${side}-style`)
  if (style === undefined) return undefined
  if (style === 'none' || style === 'hidden' || style === '') return new CBorder({ Value: BorderValue.None })
  const Size = readLength(styles.get(node, `border-${side}-width`) ?? 'thin')
  const Color = docColorOf(styles.get(node, `border-${side}-color`))
  return new CBorder({ Value: BorderValue.Single, ...(Size && { Size }), ...(Color && { Color }) })
}

const noDeclarations: ReadonlyMap<string, string> = new Map()

/** Web pages have wide margins and no indents: only what stands at the paragraph itself counts. */
export function paragraphPropsOf(node: HtmlNode, styles: StyleCascade): CParagraphProps {
  // Ground, lines and distances of a cell are its own.
  const own = node.name === 'td' || node.name === 'th' ? noDeclarations : styles.ownOf(node)
  const props = new CParagraphProps()
  const isRightToLeft = styles.get(node, 'direction') === 'rtl'
  if (isRightToLeft) props.Bidi = true
  const alignment = alignmentOf(styles.get(node, 'text-align'), isRightToLeft)
  if (alignment !== undefined && alignment !== Jc.Left) props.Jc = alignment
  const length = (name: string): number | undefined => readLength(own.get(name))
  const indent = new CParagraphIndent()
  const [left, right, first] = [length('margin-left'), length('margin-right'), length('text-indent')]
  if (left) indent.Left = left
  if (right) indent.Right = right
  if (first) indent.FirstLine = first
  if (indent.hasAny()) props.Ind = indent
  const spacing = new CParagraphSpacing()
  const [before, after] = [length('margin-top'), length('margin-bottom')]
  if (before !== undefined) spacing.Before = Math.max(0, before)
  if (after !== undefined) spacing.After = Math.max(0, after)
  const line = own.get('line-height')
  const multiple = /^\s*([\d.]+)\s*(%?)\s*$/.exec(line ?? '')
  if (multiple) {
    // Numbers count from the size of the letters, per cents of office programs from a single line.
    const factor = Number(multiple[1]) / (multiple[2] ? 100 : usualLine)
    spacing.Line = Math.round(Math.min(10, Math.max(0.5, factor)) * 100) / 100
    spacing.LineRule = LineRule.Auto
  } else if (readLength(line)) {
    spacing.Line = readLength(line)
    spacing.LineRule = LineRule.AtLeast
  }
  if (spacing.hasAny()) props.Spacing = spacing
  const ground = shadingOf(own.get('background-color'))
  if (ground) props.Shd = ground
  if (own.has('border-top-style') || own.has('border-left-style') || own.has('border-bottom-style')) {
    const [Top, Left, Bottom, Right] = ['top', 'left', 'bottom', 'right'].map(side => borderOf(node, styles, side))
    props.Brd = new CParagraphBorders({ Top, Left, Bottom, Right })
  }
  return props
}
