/*
 * Fills a text document with generated chapters, for trying out layout and measuring its speed.
 * All paragraphs are first collected in a list and then replace the whole content of the document
 * in one step. Sections are ended by properties on single paragraphs of the first chapter, and a
 * chart joins them when the report is short. The text depends only on the chapter and paragraph
 * numbers, so equal page counts give equal reports.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { registerCharts } from '../../../engine/common/binary/charts/frame-content'
import { ChartType } from '../../../engine/common/charts/model/types/chart-type'
import type { Document } from '../../../engine/word/document/document'
import { CSectionProps } from '../../../engine/word/sections/section-props'
import { CSectionColumns, CSectionSettings } from '../../../engine/word/sections/section-settings'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { CDrawingExtent, CParagraphDrawing } from '../../../engine/word/text/floating/paragraph-drawing'
import type { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import { CParagraphSpacing } from '../../../engine/word/text/props/indent-spacing'
import { CParagraphProps, Jc } from '../../../engine/word/text/props/paragraph-props'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { CTextRun } from '../../../engine/word/text/run/text-run'
import { createHarvestChart } from './charts'

registerCharts()

const sentences = [
  'The harbour was quiet in the morning, and the boats lay side by side.',
  'Nobody had asked for a report, but here it was, with all its chapters.',
  'Prices rose a little in the spring and fell again before the summer.',
  'A letter came from the council, which wanted to know more about the plans.',
  'Every table was checked twice, once by day and once by lamplight.',
  'The bridge holds forty tons, or so the sign beside it says.',
]

/** Largest number of pages for a report with a chart. Longer reports are used for measurements with text only. */
const mostPagesWithChart = 10

/** Fills a new document with a report of about `pages` pages. A part of its first chapter has two columns. */
export function fillReport(document: Document, pages: number): void {
  // The whole build runs without history, so that it leaves no steps to undo.
  runWithoutHistory(() => {
    const paragraphs: CParagraph[] = []
    const add = (
      text: string,
      props: ConstructorParameters<typeof CParagraphProps>[0],
      isHeading = false,
    ): CParagraph => {
      const paragraph = document.createParagraph()
      // The heading's size follows 11 in the literal and therefore replaces it. For body text the
      // spread of false adds nothing.
      const look = { RFonts: allFonts('Arial'), FontSize: 11, ...(isHeading && { FontSize: 16, Bold: true }) }
      const runProps = new CRunProps(look).share()
      paragraph.pr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 2 }), ...props }).share()
      paragraph.markPr = runProps
      paragraph.fill([createTextRun(text, runProps)])
      paragraphs.push(paragraph)
      return paragraph
    }
    const body = (number: number): CParagraph => {
      // Takes 3 to 7 sentences in steps of two. Number 7 gives five sentences with the indexes 1,
      // 3, 5, 1, 3, so a paragraph has at most three different ones.
      const text = Array.from({ length: 3 + (number % 5) }, (_, i) => sentences[(number + i * 2) % sentences.length])
      return add(text.join(' '), { Jc: number % 4 === 0 ? Jc.Justify : Jc.Left })
    }
    // Two pages are reckoned for a chapter, rounded up: 5 pages give 3 chapters, each with a
    // heading and 27 body paragraphs.
    for (let chapter = 1; chapter <= Math.ceil(pages / 2); chapter++) {
      add(`Chapter ${chapter}`, { KeepNext: true }, true)
      for (let i = 0; i < 5; i++) body(chapter + i)
      // The heading and five paragraphs form the first section with one column. The next five, up
      // to i = 9, form the section with two columns.
      if (chapter === 1) endSection(document, paragraphs.at(-1)!, 1)
      for (let i = 5; i < 27; i++) {
        const paragraph = body(chapter + i)
        if (chapter === 1 && i === 9) endSection(document, paragraph, 2)
        if (chapter === 1 && i === 12 && pages <= mostPagesWithChart) add('', { Jc: Jc.Center }).fill([chartRun()])
      }
    }
    // The old content goes first, so that nothing of it remains before or after the report.
    document.takeOut(0, document.content.length)
    document.putIn(0, paragraphs)
    // A section's type says how that section itself begins. The last one must be continuous too,
    // or the text after the two columns would start on a new page.
    document.lastSection.settings = new CSectionSettings({ type: 'continuous' }).share()
  })
}

function chartRun(): CTextRun {
  // The same size goes to the chart and to the extent of its drawing, so that the two agree.
  const size = { width: 130, height: 75 }
  const drawing = new CParagraphDrawing()
  drawing.graphic = createHarvestChart(ChartType.columnClustered, 'Harvest', size)
  drawing.extent = new CDrawingExtent({ Width: size.width, Height: size.height }).share()
  const run = new CTextRun()
  run.fill([drawing])
  return run
}

/**
 * Makes `paragraph` the last one of a section with `num` columns. Paragraphs after it belong to
 * the next section.
 */
function endSection(document: Document, paragraph: CParagraph, num: number): void {
  const section = new CSectionProps(document)
  section.settings = new CSectionSettings({ type: 'continuous', cols: new CSectionColumns({ num, space: 8 }) }).share()
  paragraph.sectPr = section
}
