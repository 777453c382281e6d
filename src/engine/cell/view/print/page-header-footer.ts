/** The texts above and below the cells of a page. */
import type { CellFont } from '../../format/cell-font'
import { DefaultStyles } from '../../format/style-cache'
import { TextRun } from '../../model/cells/cell-access'
import type { HeaderFooterRecord } from '../../model/page/header-footer-record'
import { type HeaderFooterSections, parseHeaderFooter, type SectionPlace } from '../../model/page/header-footer-text'
import { CellTextLayout } from '../text/cell-text-layout'
import { validFontSize } from '../text/shown-font'
import { drawText } from '../text/text-painter'
import { fieldValue, type PageFacts } from './header-footer-fields'
import { type PageContext, pixelsPerMillimetre } from './page-context'
import { paperRoom, type PrintPage } from './print-layout'

type TextName = 'oddHeader' | 'evenHeader' | 'firstHeader' | 'oddFooter' | 'evenFooter' | 'firstFooter'

/** Each text is parsed once. */
const parsed = new Map<string, HeaderFooterSections>()
const mostTexts = 100

export function sectionsOf(text: string): HeaderFooterSections {
  let sections = parsed.get(text)
  if (!sections) {
    if (parsed.size === mostTexts) parsed.clear()
    parsed.set(text, (sections = parseHeaderFooter(text)))
  }
  return sections
}

/** The first page is that of the sheet; odd and even ones are counted through all that is printed. */
export function textOfPage(
  record: Readonly<HeaderFooterRecord>,
  kind: 'Header' | 'Footer',
  { pageIndex, sheetPageIndex }: Pick<PageFacts, 'pageIndex' | 'sheetPageIndex'>,
): string {
  const { differentFirst, differentOddEven } = record
  const side =
    differentFirst && sheetPageIndex === 0 ? 'first' : differentOddEven && pageIndex % 2 === 1 ? 'even' : 'odd'
  const name: TextName = `${side}${kind}`
  return record[name] ?? ''
}

/** From the side of the paper when the text does not keep to the margins, in millimetres. */
const sideMargin = 17.78

export function drawPageHeaderFooter(
  context: PageContext,
  page: PrintPage,
  facts: PageFacts,
  record: Readonly<HeaderFooterRecord> = facts.sheet.headerFooter,
): void {
  const { pageOptions, workbook } = facts.sheet
  const { alignWithMargins = true, scaleWithDoc = true } = record
  const { width, height } = page.paper
  const { left, roomWidth } = paperRoom(pageOptions)
  const { header = 0, footer = 0 } = pageOptions.pageMargins
  const [start, end] = alignWithMargins ? [left, left + roomWidth] : [sideMargin, width - sideMargin]
  for (const kind of ['Header', 'Footer'] as const) {
    const text = textOfPage(record, kind, facts)
    if (text === '') continue
    const sections = sectionsOf(text)
    for (const place of ['left', 'center', 'right'] as const) {
      const runs = runsOfSection(sections, place, facts, scaleWithDoc ? page.scale : 1)
      if (runs.length === 0) continue
      const layout = new CellTextLayout(context, () => workbook.theme)
      const metrics = layout.measureText(runs, { align: place })
      const x = start * pixelsPerMillimetre
      const y =
        kind === 'Header' ? header * pixelsPerMillimetre : (height - footer) * pixelsPerMillimetre - metrics.height
      drawText(layout, x, y, (end - start) * pixelsPerMillimetre)
    }
  }
}

function runsOfSection(
  sections: HeaderFooterSections,
  place: SectionPlace,
  facts: PageFacts,
  scale: number,
): readonly TextRun[] {
  return sections[place].portions.flatMap(portion => {
    const text = fieldValue(portion, facts)
    return text === '' ? [] : new TextRun(text, fontOf(portion.font, scale))
  })
}

function fontOf(font: Readonly<CellFont>, scale: number): Readonly<CellFont> {
  const whole = font.over(DefaultStyles.font)
  whole.size = validFontSize(whole.size) * scale
  return whole.share()
}
