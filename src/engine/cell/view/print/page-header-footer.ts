/** Draws the header and footer of a page. */
import type { CellFont } from '../../format/cell-font'
import { DefaultStyles } from '../../format/style-cache'
import { TextRun } from '../../model/cells/cell-access'
import type { HeaderFooterRecord } from '../../model/page/header-footer-record'
import { findHeaderFooterPicture, type HeaderFooterPicture } from '../../model/page/header-footer-pictures'
import {
  type HeaderFooterPortion,
  type HeaderFooterSections,
  parseHeaderFooter,
} from '../../model/page/header-footer-text'
import { CellTextLayout } from '../text/cell-text-layout'
import { validFontSize } from '../text/shown-font'
import { drawText } from '../text/text-painter'
import { fieldValue, type PageFacts } from './header-footer-fields'
import { type PageContext, pixelsPerMillimetre } from './page-context'
import { paperRoom, type PrintPage } from './print-layout'

type TextName = 'oddHeader' | 'evenHeader' | 'firstHeader' | 'oddFooter' | 'evenFooter' | 'firstFooter'

/** Sections of texts that were parsed before, by text. */
const parsed = new Map<string, HeaderFooterSections>()
const mostTexts = 100

export function sectionsOf(text: string): HeaderFooterSections {
  let sections = parsed.get(text)
  if (!sections) {
    // The whole cache is emptied when a new text would exceed the limit, so it can't grow without
    // bound when many different texts are printed. Callers share the cached sections and mustn't
    // change them.
    if (parsed.size === mostTexts) parsed.clear()
    parsed.set(text, (sections = parseHeaderFooter(text)))
  }
  return sections
}

/**
 * Returns the name of the text for a page. "First" is the first page of the sheet, but odd and even pages are counted
 * through everything that is printed.
 */
function nameOfPage(
  record: Readonly<HeaderFooterRecord>,
  kind: 'Header' | 'Footer',
  { pageIndex, sheetPageIndex }: Pick<PageFacts, 'pageIndex' | 'sheetPageIndex'>,
): TextName {
  const { differentFirst, differentOddEven } = record
  // The first page takes precedence over odd and even. Page indexes start at 0, so index 1 is the
  // second page and counts as even. If a sheet begins at `pageIndex` 3, its first page uses
  // "first" with `differentFirst`, and otherwise "even" with `differentOddEven`.
  const side =
    differentFirst && sheetPageIndex === 0 ? 'first' : differentOddEven && pageIndex % 2 === 1 ? 'even' : 'odd'
  return `${side}${kind}`
}

export function textOfPage(...[record, kind, page]: Parameters<typeof nameOfPage>): string {
  return record[nameOfPage(record, kind, page)] ?? ''
}

/** Distance from the side of the paper if the text isn't aligned with the page margins, in millimetres. */
const sideMargin = 17.78

/**
 * Positions are converted to pixels without dividing by the page's scale, so the context must have
 * its paper set at scale 1, unlike for drawPageCells. The document's scale only reaches the text
 * through its font sizes.
 */
export function drawPageHeaderFooter(
  context: PageContext,
  page: PrintPage,
  facts: PageFacts,
  record: Readonly<HeaderFooterRecord> = facts.sheet.headerFooter,
): void {
  const { pageOptions } = facts.sheet
  const { alignWithMargins = true, scaleWithDoc = true } = record
  const { width, height } = page.paper
  const { left, roomWidth } = paperRoom(pageOptions)
  const { header = 0, footer = 0 } = pageOptions.pageMargins
  // On paper 210 mm wide, unaligned text extends from 17.78 to 192.22 mm.
  const [start, end] = alignWithMargins ? [left, left + roomWidth] : [sideMargin, width - sideMargin]
  for (const kind of ['Header', 'Footer'] as const) {
    const text = textOfPage(record, kind, facts)
    if (text === '') continue
    const sections = sectionsOf(text)
    for (const section of ['left', 'center', 'right'] as const) {
      const { portions } = sections[section]
      const lines = linesOf(context, portions, facts, {
        picture: findHeaderFooterPicture(facts.sheet, `${nameOfPage(record, kind, facts)} ${section}`),
        scale: scaleWithDoc ? page.scale : 1,
      })
      const textHeight = lines.reduce((sum, line) => sum + line.height, 0)
      // A header grows downwards from its margin. A footer ends at its margin, so its height must
      // be known before the first line is placed, and more lines move its beginning up.
      let y = kind === 'Header' ? header * pixelsPerMillimetre : (height - footer) * pixelsPerMillimetre - textHeight
      for (const line of lines) {
        // For a room of 600 pixels and a line of 400, 200 are free: the center section begins at
        // 100 and the right one at 200. A line wider than the room gives a negative number and
        // sticks out on both sides or on the left.
        const free = (end - start) * pixelsPerMillimetre - line.width
        let x = start * pixelsPerMillimetre + (section === 'left' ? 0 : section === 'right' ? free : free / 2)
        // Pieces are drawn from their bottom edge, so `y` moves to the end of the line first.
        y += line.height
        for (const piece of line.pieces) {
          piece.draw(x, y)
          x += piece.width
        }
      }
    }
  }
}

/** A text or picture, aligned with the bottom of its line. */
interface Piece {
  readonly width: number
  readonly height: number
  draw(x: number, bottom: number): void
}

interface Line {
  readonly pieces: readonly Piece[]
  readonly width: number
  readonly height: number
}

interface SectionLook {
  readonly picture: Readonly<HeaderFooterPicture> | undefined
  /**
   * Factor for the font sizes, or 1 if the text doesn't scale with the document.
   */
  readonly scale: number
}

/** Returns the lines of a section. They break only where the text has a line break. */
function linesOf(
  context: PageContext,
  portions: readonly HeaderFooterPortion[],
  facts: PageFacts,
  { picture, scale }: SectionLook,
): readonly Line[] {
  if (portions.length === 0) return []
  const lines: Line[] = []
  let pieces: Piece[] = []
  let runs: TextRun[] = []
  // Neighbouring texts with different fonts are collected and measured as one piece. Only a
  // picture or the end of a line closes it.
  const endText = (): void => {
    if (runs.length > 0) pieces.push(textPiece(context, runs, facts))
    runs = []
  }
  const endLine = (): void => {
    endText()
    const width = pieces.reduce((sum, piece) => sum + piece.width, 0)
    // There must be at least one piece, because the maximum of nothing is -Infinity. Both callers
    // ensure this, the line break by adding a space to an empty line.
    lines.push({ pieces, width, height: Math.max(...pieces.map(piece => piece.height)) })
    pieces = []
  }
  for (const portion of portions) {
    const font = fontOf(portion.font, scale)
    if (portion.kind === 'lineBreak') {
      // An empty line is as high as one with text.
      if (runs.length + pieces.length === 0) runs.push(new TextRun(' ', font))
      endLine()
    } else if (portion.kind === 'picture') {
      // Text before the picture has to become a piece first, or it would end up behind the
      // picture.
      endText()
      if (picture) pieces.push(picturePiece(context, picture))
    } else {
      // Fields get their value only here, for each page, which is why the parsed sections can be
      // reused for all pages.
      runs.push(new TextRun(fieldValue(portion, facts), font))
    }
  }
  // The last line usually has no line break after it. A text that ends with one doesn't get
  // another empty line.
  if (runs.length + pieces.length > 0) endLine()
  return lines
}

function textPiece(context: PageContext, runs: readonly TextRun[], { sheet }: PageFacts): Piece {
  const layout = new CellTextLayout(context, () => sheet.workbook.theme)
  const { width, height } = layout.measureText(runs)
  // The layout that was measured is also drawn, so `width` and `height` fit what appears. The text
  // is placed by its top edge, hence the subtraction.
  return { width, height, draw: (x, bottom) => drawText(layout, x, bottom - height, width) }
}

function picturePiece(
  context: PageContext,
  { image = '', width = 0, height = 0 }: Readonly<HeaderFooterPicture>,
): Piece {
  const size = { width: width * pixelsPerMillimetre, height: height * pixelsPerMillimetre }
  return { ...size, draw: (x, bottom) => context.drawPicture(image, x, bottom - size.height, size.width, size.height) }
}

function fontOf(font: Readonly<CellFont>, scale: number): Readonly<CellFont> {
  const whole = font.over(DefaultStyles.font)
  // The size is validated before it is scaled, so that a small scale can shrink the text further:
  // 10 at scale 0.1 becomes 1.
  whole.size = validFontSize(whole.size) * scale
  return whole.share()
}
