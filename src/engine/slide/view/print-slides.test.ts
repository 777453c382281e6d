/*
 * Counts the pages that `buildPrintStream` begins on a real renderer while slides of one
 * presentation are hidden and selected step by step, so each expectation builds on the changes
 * before it.
 */
import { expect, test, vi } from 'vitest'
import { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import { editorWithSlides } from '../editor/slides.test-model'
import { selectPages } from '../model/current-page'
import { pageFields } from '../model/page-props'
import { buildPrintStream } from './print-slides'

test('hidden slides are not printed, and a presentation with only hidden slides prints one empty page', async () => {
  const { presentation } = await editorWithSlides(['One'], ['Two'], ['Three'])
  const pagesOf = (options?: Parameters<typeof buildPrintStream>[2]): number => {
    // A new renderer for each call lets the count start at zero.
    const renderer = new DocumentRenderer()
    const begin = vi.spyOn(renderer, 'beginPage')
    buildPrintStream(presentation, renderer, options)
    const { width, height } = presentation.size
    expect(begin.mock.calls.every(([wide, high]) => wide === width && high === height)).toBe(true)
    return begin.mock.calls.length
  }
  expect(pagesOf()).toBe(3)
  pageFields.show.set(presentation.slides[0]!, false)
  expect(pagesOf()).toBe(2)
  // Slide one is selected but still hidden, so of these two just slide two is printed.
  selectPages(presentation, presentation.slides.slice(0, 2))
  expect(pagesOf({ isOnlySelected: true })).toBe(1)
  for (const slide of presentation.slides) pageFields.show.set(slide, false)
  // The one page counted here is the empty fallback, which also has the slide size.
  expect(pagesOf()).toBe(1)
})
