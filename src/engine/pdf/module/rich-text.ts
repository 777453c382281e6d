/** Reads and writes the formatted texts of annotations, which are XHTML with a few styles (ISO 32000-1, 12.7.3.4). */
import { firstDirection } from '../../common/libfont/bidi-queue'
import { XmlItem, XmlPullReader } from '../../common/base/package/xml-pull-reader'
import { decodeXmlText } from '../../common/base/package/xml-sax-parser'
import { PdfRichTextSegment } from '../annotations/annotation-props'
import { PdfAlignment } from './pdf-codes'

/**
 * Both lists must keep the same order, because reading finds a name here and takes the code at the
 * same index. Writing uses the code itself as an index into the names, so the order must also
 * follow the numbers of the codes.
 */
const alignments = ['left', 'center', 'right', 'justify'] as const
const alignmentCodes = [PdfAlignment.Left, PdfAlignment.Center, PdfAlignment.Right, PdfAlignment.Justify]

/**
 * Formatting that applies inside an element. It is spread into the constructor of a segment
 * together with the text.
 */
type Look = Partial<ConstructorParameters<typeof PdfRichTextSegment>[0]>

/** Largest depth of nested elements. Deeper ones don't occur in practice. */
const deepest = 100

/**
 * Matches whitespace with line breaks between elements. Such breaks have no meaning, because only paragraphs and `br`
 * begin a new line.
 */
const betweenElements = /^\s*\n\s*$/
/**
 * Turns a line break in the markup, with the whitespace around it, into one space: `one`, a break
 * and two spaces become `one `.
 */
const markupBreaks = /\s*\n\s*/g

/**
 * Reads formatted text. Returns undefined if there is no text. Scripts in the markup aren't run, and nothing is
 * fetched.
 */
export function readRichText(markup: string): readonly Readonly<PdfRichTextSegment>[] | undefined {
  const reader = new XmlPullReader(markup)
  // Stack with one look for each open element, the innermost last. The empty look at the bottom
  // applies to text outside of all elements.
  const looks: Look[] = [{}]
  const segments: PdfRichTextSegment[] = []
  /** Whether nothing has been read since the last paragraph began. */
  let isEmpty = false
  // Ends the previous paragraph by adding a break to the last segment, since segments have no
  // other mark for paragraphs.
  const beginParagraph = (): void => {
    const last = segments.at(-1)
    // A `br` at the end of a paragraph already ended the line, so no second break is added. After
    // an empty paragraph the break is needed although the text ends with one, or the empty line
    // would be lost.
    if (last?.text && (isEmpty || !last.text.endsWith('\r'))) last.text += '\r'
    else if (isEmpty && !last) segments.push(new PdfRichTextSegment({ text: '\r' }))
    isEmpty = true
  }
  for (let item = reader.next(); item !== XmlItem.Finished; item = reader.next()) {
    if (item === XmlItem.ElementStart) {
      const name = localName(reader.name)
      if (name === 'p') beginParagraph()
      if (name === 'br' && segments.length > 0) {
        // The break joins the segment before it, so it never needs a segment of its own.
        segments.at(-1)!.text += '\r'
        isEmpty = false
      }
      // Decoding must come before the style is split at semicolons, because character references
      // such as `&#34;` contain one themselves.
      const style = decodeXmlText(reader.readAttributes().get('style') ?? '')
      looks.push(lookOf(name, style, looks.at(-1)!))
      // The bottom entry counts too, so reading stops at the 100th nested element. Segments read
      // until then are still returned.
      if (looks.length > deepest) break
    } else if (item === XmlItem.ElementEnd) looks.pop()
    else if (!betweenElements.test(reader.text)) {
      // Breaks are replaced before decoding, so a carriage return written as `&#13;` survives as a
      // real line break.
      const text = decodeXmlText(reader.text.replaceAll(markupBreaks, ' '))
      segments.push(new PdfRichTextSegment({ ...looks.at(-1), text }))
      isEmpty = false
    }
  }
  return segments.length > 0 ? segments.map(segment => segment.share()) : undefined
}

/**
 * Removes a namespace prefix. Without a colon, `indexOf` returns -1 and the whole name is kept.
 */
const localName = (name: string): string => name.slice(name.indexOf(':') + 1)

/**
 * Starts from a copy of the outer look, so that children inherit it and siblings don't affect each
 * other. The style is applied after the element name and wins: `<b style="font-weight:normal">`
 * isn't bold.
 */
function lookOf(element: string, style: string, outer: Look): Look {
  const look: Look = { ...outer }
  if (element === 'b') look.bold = true
  if (element === 'i') look.italic = true
  for (const rule of style.split(';')) {
    const [name = '', value = ''] = rule.split(':').map(part => part.trim())
    const size = Number.parseFloat(value)
    // Words such as `normal` parse to NaN, which fails the comparison. Numeric weights are bold
    // from 600.
    if (name === 'font-weight') look.bold = value === 'bold' || size >= 600
    else if (name === 'font-style') look.italic = value === 'italic'
    else if (name === 'text-decoration') {
      // Both flags are set by each rule, so `none` also switches off inherited lines.
      look.underlined = value.includes('underline')
      look.strikethrough = value.includes('line-through')
    } else if (name === 'font-size' && Number.isFinite(size)) look.size = size
    else if (name === 'font-family') look.actual = value.split(',')[0]?.replaceAll(/["']/g, '')
    else if (name === 'color') look.color = colorOf(value) ?? look.color
    else if (name === 'vertical-align') look.vertical = verticalOf(value, size)
    else if (name === 'text-align') look.alignment = alignmentCodes[alignments.findIndex(known => known === value)]
  }
  return look
}

/** Returns a negative number for subscript, 0 for superscript, and undefined for text on the baseline. */
function verticalOf(value: string, size: number): number | undefined {
  // Comparisons with NaN are false, so words other than `sub` and `super` end up on the baseline,
  // just like a size of 0.
  if (value === 'sub' || size < 0) return -0.01
  return value === 'super' || size > 0 ? 0 : undefined
}

/**
 * Understands only six hex digits: `#ff0000` gives [1, 0, 0]. For other notations the caller keeps
 * the inherited color.
 */
function colorOf(text: string): readonly number[] | undefined {
  const [, ...parts] = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(text) ?? []
  return parts.length === 3 ? parts.map(part => Number.parseInt(part, 16) / 255) : undefined
}

/**
 * Limits a color part to the range from 0 to 1 and returns two digits: 0.5 becomes 127.5, is
 * rounded to 128 and gives `80`. A missing part counts as 0.
 */
const hex = (part = 0): string =>
  Math.round(Math.max(0, Math.min(part, 1)) * 255)
    .toString(16)
    .padStart(2, '0')

/** Replaces special characters and everything outside of ASCII with character references. */
const escaped = (text: string): string =>
  text.replaceAll(/[&<>"]|[^\t -~]/gu, character => `&#${character.codePointAt(0)};`)

/** Returns the text as markup that contains only ASCII characters. */
export function writeRichText(segments: readonly Readonly<PdfRichTextSegment>[]): string {
  // Finished paragraphs, the markup of the current one, and its plain text. The plain text is
  // needed because the direction can't be found from markup.
  let [paragraphs, spans, words] = ['', '', '']
  let alignment: number | undefined
  const finish = (): void => {
    const align = alignment === undefined ? '' : ` style="text-align:${alignments[alignment] ?? 'left'}"`
    const direction = firstDirection(Array.from(words, letter => letter.codePointAt(0)!)) ?? 'ltr'
    paragraphs += `<p dir="${direction}"${align}>${spans}</p>`
    spans = words = ''
  }
  for (const segment of segments) {
    const { text = '' } = segment
    // The first segment of a paragraph decides its alignment. A segment that contains breaks
    // passes its alignment on to the paragraphs that begin inside it.
    if (spans === '') ({ alignment } = segment)
    text.split('\r').forEach((line, index) => {
      // Each break ends a paragraph: `one\r\rtwo` gives three, the middle one without a span.
      if (index > 0) finish()
      words += line
      if (line !== '') spans += `<span style="${escaped(styleOf(segment))}">${escaped(line)}</span>`
    })
  }
  // A text that ends with a break has already finished its last paragraph, so no empty one is
  // added.
  if (spans !== '') finish()
  return `<?xml version="1.0"?><body xmlns="http://www.w3.org/1999/xhtml">${paragraphs}</body>`
}

/**
 * Parts that are unset are left out. The vertical position is compared with undefined, because 0
 * is a valid value and means superscript.
 */
function styleOf(segment: Readonly<PdfRichTextSegment>): string {
  const { size, color, actual, name, bold, italic, underlined, strikethrough, vertical } = segment
  const decoration = [underlined && 'underline', strikethrough && 'line-through'].filter(Boolean).join(' ')
  return [
    size && `font-size:${size}pt`,
    color && `color:#${[0, 1, 2].map(part => hex(color[part])).join('')}`,
    (actual ?? name) && `font-family:'${(actual ?? name)!.replaceAll("'", '')}'`,
    bold && 'font-weight:bold',
    italic && 'font-style:italic',
    decoration && `text-decoration:${decoration}`,
    vertical !== undefined && `vertical-align:${vertical < 0 ? 'sub' : 'super'}`,
  ]
    .filter(Boolean)
    .join(';')
}
