/*
 * Checks that textOfSegments also sets the separate size and bold properties for complex scripts,
 * which Hebrew and Arabic letters use.
 */
import { expect, test } from 'vitest'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { compiledRunProps } from '../../word/text/paragraph/compiled-props'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { PdfRichTextSegment } from './annotation-props'
import { textOfSegments } from './rich-contents'

test('Hebrew and Arabic text has the size and the bold letters that the file gives it', () => {
  // The segment below has no size, so 14 must come from here, while bold comes from the segment
  // itself.
  const usual = new PdfRichTextSegment({ size: 14 }).share()
  const text = textOfSegments([new PdfRichTextSegment({ text: 'שלום', bold: true }).share()], usual)
  const [run] = paragraphsOf(text).flatMap(paragraph => [...runsOf(paragraph)])
  expect(compiledRunProps(run!)).toMatchObject({ FontSizeCS: 14, BoldCS: true, ItalicCS: false })
})
