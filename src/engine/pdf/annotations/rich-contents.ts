/** Converts the formatted text of an annotation to a text that can be edited, and back. */
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { createShapeText } from '../../common/drawing/objects/shape/shape-copy'
import type { CShapeTextContent } from '../../common/drawing/shape-text/shape-text-content'
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { visitRuns } from '../../word/text/containers/container-walks'
import { createTextRun } from '../../word/text/fields/field-result'
import { black, letterColor } from '../../word/text/drawing/text-colors'
import { compiledProps, compiledRunProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { CParagraphProps, Jc } from '../../word/text/props/paragraph-props'
import { allFonts } from '../../word/text/props/run-fonts'
import { CRunProps, VertAlign } from '../../word/text/props/run-props'
import type { TextRequest } from '../../word/text/run/run-text'
import type { CTextRun } from '../../word/text/run/text-run'
import { directedAs } from '../../word/text/typing/typed-direction'
import { PdfAlignment } from '../module/pdf-codes'
import { PdfRichTextSegment } from './annotation-props'

const alignments = new Map<PdfAlignment | undefined, Jc>([
  [PdfAlignment.Left, Jc.Left],
  [PdfAlignment.Center, Jc.Center],
  [PdfAlignment.Right, Jc.Right],
  [PdfAlignment.Justify, Jc.Justify],
])

/**
 * Returns the properties of a paragraph. Its direction is that of its letters. It is aligned to the side where its text
 * begins, unless a different alignment is set.
 */
function paragraphPropsOf(
  parts: readonly Readonly<PdfRichTextSegment>[],
  { alignment: usual }: Readonly<PdfRichTextSegment>,
): Readonly<CParagraphProps> {
  const text = parts.map(part => part.text ?? '').join('')
  const props = directedAs(new CParagraphProps(), text).copy()
  const alignment = parts.find(part => part.alignment !== undefined)?.alignment
  const side = alignment ?? (usual === PdfAlignment.Left ? undefined : usual)
  props.Jc = side === undefined ? (props.Bidi ? Jc.Right : Jc.Left) : alignments.get(side)
  return props.share()
}

/**
 * Creates a text from segments, which follow each other paragraph by paragraph. `usual` has the formatting for unset
 * fields.
 */
export function textOfSegments(
  segments: readonly Readonly<PdfRichTextSegment>[],
  usual: Readonly<PdfRichTextSegment>,
): CShapeTextContent {
  const paragraphs: Readonly<PdfRichTextSegment>[][] = [[]]
  for (const segment of segments) {
    const lines = (segment.text ?? '').split('\r')
    lines.forEach((text, index) => {
      if (index > 0) paragraphs.push([])
      const part = segment.copy()
      part.text = text
      if (text !== '' || lines.length === 1) paragraphs.at(-1)!.push(part)
    })
  }
  // The last paragraph can also end with "\r", which doesn't begin another one.
  if (paragraphs.length > 1 && paragraphs.at(-1)!.length === 0) paragraphs.pop()
  return createShapeText(text =>
    paragraphs.map(parts => {
      const paragraph = new CParagraph(text, { isInDocument: false })
      paragraph.pr = paragraphPropsOf(parts, usual)
      paragraph.fill(parts.map(part => createTextRun(part.text ?? '', runPropsOf(part, usual))))
      paragraph.markPr = runPropsOf(parts.at(-1) ?? usual, usual)
      return paragraph
    }),
  )
}

function runPropsOf(segment: Readonly<PdfRichTextSegment>, usual: Readonly<PdfRichTextSegment>): Readonly<CRunProps> {
  const { size = usual.size, color = usual.color, vertical, actual = segment.name ?? usual.actual } = segment
  const [red = 0, green = 0, blue = 0] = (color ?? []).map(part => Math.round(part * 255))
  return new CRunProps({
    Bold: segment.bold,
    BoldCS: segment.bold,
    Italic: segment.italic,
    ItalicCS: segment.italic,
    Strikeout: segment.strikethrough,
    Underline: segment.underlined,
    FontSize: size,
    FontSizeCS: size,
    Unifill: solidFillFromRgb(red, green, blue),
    VertAlign: vertical === undefined ? undefined : vertical < 0 ? VertAlign.SubScript : VertAlign.SuperScript,
    ...(actual && { RFonts: allFonts(actual) }),
  }).share()
}

const embedded = 'Embedded: '
const subscript = -0.01

/** Returns the whole text with its formatting. */
export function segmentsOfText(text: CBlockContainer): readonly Readonly<PdfRichTextSegment>[] {
  return paragraphsOf(text).flatMap(paragraph => {
    const { ParaPr } = compiledProps(paragraph)
    const alignment = [...alignments].find(([, side]) => side === ParaPr.Jc)?.[0] ?? PdfAlignment.Left
    const segments: PdfRichTextSegment[] = []
    // Files keep only the words of a link.
    visitRuns(paragraph, run => {
      // The mark at the end of the paragraph has a run of its own, which gives no text here.
      // A line break becomes "\r", because files have no other line breaks.
      const request: TextRequest = { text: '', paragraphSeparator: '', lineBreakText: '\r', tabText: '\t' }
      run.collectText(request)
      if (request.text) segments.push(segmentOf(run, request.text, alignment))
      return false
    })
    const last = segments.at(-1) ?? new PdfRichTextSegment({ alignment, text: '' })
    last.text += '\r'
    return (segments.length > 0 ? segments : [last]).map(segment => segment.share())
  })
}

function segmentOf(run: CTextRun, text: string, alignment: PdfAlignment): PdfRichTextSegment {
  const props = compiledRunProps(run)
  const { R, G, B } = letterColor(props, { theme: surroundingsOf(run.paragraph).theme }) ?? black
  const font = props.RFonts.Latin?.Name ?? props.FontFamily?.Name
  const isEmbedded = font?.startsWith(embedded) === true
  return new PdfRichTextSegment({
    alignment,
    text,
    size: props.FontSize,
    color: [R / 255, G / 255, B / 255],
    bold: props.Bold,
    italic: props.Italic,
    strikethrough: props.Strikeout,
    underlined: props.Underline,
    ...(isEmbedded ? { name: font.slice(embedded.length) } : { actual: font }),
    vertical:
      props.VertAlign === VertAlign.SuperScript ? 0 : props.VertAlign === VertAlign.SubScript ? subscript : undefined,
  })
}

/** Returns the text without its formatting. Paragraphs are separated by "\r". */
export function plainTextOf(segments: readonly Readonly<PdfRichTextSegment>[]): string {
  return segments
    .map(({ text = '' }) => text)
    .join('')
    .replace(/\r$/, '')
}
