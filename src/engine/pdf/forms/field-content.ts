/** Editable text of a form field. Lengths are in mm. */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { CBlockContainer } from '../../word/blocks/block-container'
import { recalculateColumn } from '../../word/blocks/container-layout'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { paragraphsOf, selectedRange } from '../../word/blocks/container-selection'
import { getMinMaxContentWidth } from '../../word/blocks/content-widths'
import { getContentPos } from '../../word/text/cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../../word/text/cursor/text-walk'
import { createTextRun } from '../../word/text/fields/field-result'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { CParagraphProps, Jc } from '../../word/text/props/paragraph-props'
import { allFonts } from '../../word/text/props/run-fonts'
import { CRunProps } from '../../word/text/props/run-props'
import { directedAs } from '../../word/text/typing/typed-direction'
import { pdfColorToRgb } from '../annotations/pdf-colors'
import { PdfAlignment } from '../module/pdf-codes'
import type { CPdfField } from './field'
import type { CPdfWidgetProps } from './field-props'

/** Editable text of a field. Its changes are not recorded, because the history contains the values of fields. */
export class CPdfFieldContent extends CBlockContainer {
  constructor(owner: CPdfField) {
    super(
      {
        id: owner.id,
        containerKind: 'field',
        pageOfColumn: () => owner.page?.index ?? 0,
        get document() {
          return owner.page?.document
        },
        get textForm() {
          return owner.textForm
        },
        onContentChanged: () => owner.onTextChanged(),
      },
      { frame: { x: 0, y: 0, xLimit: 0, yLimit: 0 } },
    )
  }
}

export function createContent(owner: CPdfField): CPdfFieldContent {
  return runWithoutHistory(() => objectRegistry.withoutRegistration(() => new CPdfFieldContent(owner)))
}

export const lineEnd = '\r'
/** Returns an asterisk for each character of a password. The screen and the keyboard get only these. */
export const maskOf = (text: string): string => '*'.repeat(Array.from(text).length)
export const withPlainLineEnds = (text: string): string => text.replaceAll(/\r\n|[\n\u2028\u2029]/g, lineEnd)

const alignments: Readonly<Record<PdfAlignment, Jc>> = {
  [PdfAlignment.Left]: Jc.Left,
  [PdfAlignment.Center]: Jc.Center,
  [PdfAlignment.Right]: Jc.Right,
  [PdfAlignment.Justify]: Jc.Justify,
}

export interface TextLook {
  readonly run: Readonly<CRunProps>
  readonly alignment: PdfAlignment
}

/** Returns the formatting of a field's text. `fontSize` is in points. */
export function textLookOf(
  { textColor = black, fontName, isBold, isItalic, alignment = PdfAlignment.Left }: Readonly<CPdfWidgetProps>,
  fontSize: number,
  color = textColor,
): TextLook {
  const { r, g, b } = pdfColorToRgb(color)
  const run = new CRunProps({
    Bold: isBold,
    BoldCS: isBold,
    Italic: isItalic,
    ItalicCS: isItalic,
    FontSize: fontSize,
    FontSizeCS: fontSize,
    Unifill: solidFillFromRgb(r, g, b),
    RFonts: allFonts(fontName ?? usualFont),
  }).share()
  return { run, alignment }
}

const usualFont = 'Arial'
const black = [0]

/** Replaces the content with a text. Each line becomes a paragraph. */
export function fillContent(content: CPdfFieldContent, text: string, { run, alignment }: TextLook): void {
  runWithoutHistory(() =>
    objectRegistry.withoutRegistration(() => {
      const paragraphs = text.split(lineEnd).map(line => {
        const paragraph = content.createParagraph()
        paragraph.pr = directedAs(new CParagraphProps({ Jc: alignments[alignment] }).share(), line)
        paragraph.markPr = run
        const end = [...runsOf(paragraph)].at(-1)
        if (end) end.pr = run
        paragraph.fill([createTextRun(line, run)])
        return paragraph
      })
      content.takeOut(0, content.content.length)
      content.putIn(0, paragraphs)
      content.cursor.index = 0
      content.markChanged(0, paragraphs.length)
    }),
  )
}

/** Changes the formatting of the text. The cursor stays at its position. */
export function restyleContent(content: CPdfFieldContent, { run }: TextLook): void {
  runWithoutHistory(() => {
    for (const paragraph of paragraphsOf(content)) {
      paragraph.markPr = run
      for (const item of runsOf(paragraph)) {
        item.pr = run
        item.onFormattingChanged()
      }
    }
  })
}

export function textOfContent(content: Pick<CBlockContainer, 'content'>): string {
  return Array.from(paragraphsOf(content), paragraph => textOfParagraph(paragraph)).join(lineEnd)
}

/** Returns the text of a paragraph up to `end`, or all of it. */
function textOfParagraph(paragraph: CParagraph, end?: TextPlace): string {
  let text = ''
  for (const run of runsOf(paragraph)) {
    const isLast = run === end?.run
    for (const { codePoint } of isLast ? run.elements.slice(0, end.position) : run.elements)
      if (codePoint !== undefined) text += String.fromCodePoint(codePoint)
    if (isLast) break
  }
  return text
}

/**
 * Returns the start and end of the selection, in UTF-16 units. Without a selection, both are the position of the
 * cursor.
 */
export function selectedPart(content: CBlockContainer): readonly [start: number, end: number] {
  const paragraphs = paragraphsOf(content)
  const before = (paragraph: CParagraph, which: 'cursor' | 'selectionStart' | 'selectionEnd'): number => {
    const position = placeAt(paragraph, getContentPos(paragraph, which))
    const above = paragraphs.slice(0, paragraphs.indexOf(paragraph))
    const lengths = above.reduce((sum, other) => sum + textOfParagraph(other).length + 1, 0)
    return lengths + (position ? textOfParagraph(paragraph, position).length : 0)
  }
  if (!content.selection.isUsed) {
    const paragraph = getCurrentParagraph(content)
    const at = paragraph ? before(paragraph, 'cursor') : 0
    return [at, at]
  }
  const [first, last] = selectedRange(content).map(index => paragraphs[index]!) as [CParagraph, CParagraph]
  const ends = [first, last].flatMap(paragraph => [
    before(paragraph, 'selectionStart'),
    before(paragraph, 'selectionEnd'),
  ])
  return [Math.min(...ends), Math.max(...ends)]
}

interface TextSize {
  readonly width: number
  readonly height: number
}

const endless = 20_000

/** Lays out the text and returns its size. Lines are as wide as `width`, and are not wrapped if it is missing. */
export function layOutContent(content: CPdfFieldContent, width?: number): TextSize {
  return runWithoutHistory(() => {
    const wide = width ?? Math.max(getMinMaxContentWidth(content).maximum, 0) + lineReserve
    const page = content.pageOfColumn(0)
    recalculateColumn(content, 0, { x: 0, y: 0, xLimit: wide, yLimit: endless, page, column: 0 })
    return { width: wide, height: content.columns[0]?.bounds.bottom ?? 0 }
  })
}

/** Extra width, in mm, so that rounding doesn't move a letter to the next line. */
const lineReserve = 0.05

/** Places the text in its field. (x, y) is the upper left corner of the text in the upright box of the field. */
export function placeContent(content: CPdfFieldContent, x: number, y: number, toPage: Readonly<Matrix2D>): void {
  content.transform = new Matrix2D(1, 0, 0, 1, x, y).multiply(toPage)
}
