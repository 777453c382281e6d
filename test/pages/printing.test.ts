/*
 * Checks what the editors give the browser to print when no app surrounds them, and which button a
 * tap in a printed document's frame reaches. The first test runs once per row of its table: `open`
 * answers the document's address with a sample, loads the editor for that kind and waits until it
 * is ready, and the test then measures the pictures in the print frame. The second test has its
 * own debug page and does not use `open`.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import { stableBox, test } from './page-test'

/**
 * Each entry holds the name used in the document's address, the file type told to the editor, and
 * a selector that must match before a test goes on.
 */
const kinds = {
  word: ['sample.docy', 'docx', '#btn-edit:not(:disabled)'],
  cell: ['sample.xlsy', 'xlsx', '.sheet-tab'],
  slide: ['sample.ppty', 'pptx', '#btn-edit:not(:disabled)'],
  pdf: ['sample.pdf', 'pdf', '#btn-settings:not(:disabled)'],
} as const

/** Opens a document in a browser that has no app around it. */
async function open(page: Page, kind: keyof typeof kinds, sample: string): Promise<FrameLocator> {
  const [name, filetype, ready] = kinds[kind]
  // The route is set before the editor loads, because the site itself need not have a file of this
  // name.
  await page.route(`**/${name}`, route => route.fulfill({ path: `src/editor91/debug/samples/${sample}` }))
  const fileuri = new URL(name, inject('siteAddress')).href
  const parameters = new URLSearchParams({ env: 'web', documentType: kind, filetype, fileuri })
  await page.goto(new URL(`editor91/editor_inapp.html?${parameters}`, inject('siteAddress')).href)
  const frame = page.frameLocator('iframe[name=frameEditor]')
  await frame.locator(ready).first().waitFor()
  return frame
}

test.for([
  // The schedule in the contract is in landscape format.
  ['word', 'texts/contract.docy', ['210 × 297', '210 × 297', '297 × 210', '297 × 210', '297 × 210']],
  ['cell', 'budget.xlsy', ['210 × 297']],
  ['slide', 'talks/album.ppty', Array.from({ length: 13 }, () => '339 × 191')],
  [
    ...(['pdf', 'pdfs/guide.pdf'] as const),
    ['210 × 297', '297 × 210', '106 × 71', '297 × 210', '210 × 297', '297 × 210', '420 × 297'],
  ],
] as const)(
  'without the app, the %s editor lets the browser print the pages of %s as pictures, and offers no sharing',
  async ([kind, sample, papers], { openPage }) => {
    const frame = await open(await openPage('about:blank'), kind, sample)
    await frame.getByLabel('Settings').tap()
    await frame.getByText('Print', { exact: true }).waitFor()
    expect(await frame.getByText('Share', { exact: true }).count()).toBe(0)
    await frame.getByText('Print', { exact: true }).tap()
    const printed = frame.frameLocator('#id-print-frame')
    await expect.poll(() => printed.locator('img').count()).toBe(papers.length)
    // Pictures are decoded first, since `naturalWidth` is 0 until a picture has loaded. Styles
    // give the paper in mm: a picture 1654 pixels wide on 210 mm has 1654 / 210 × 25.4 = 200.06
    // dots per inch, rounded to 200.
    const pages = await printed.locator('body').evaluate(async ({ ownerDocument }) => {
      const pictures = [...ownerDocument.images]
      await Promise.all(pictures.map(picture => picture.decode()))
      return pictures.map(({ style, naturalWidth }) => {
        const paper = [style.width, style.height].map(length => Math.round(Number.parseFloat(length)))
        return {
          paper: paper.join(' × '),
          dotsPerInch: Math.round((naturalWidth / Number.parseFloat(style.width)) * 25.4),
        }
      })
    })
    expect(pages).toEqual(papers.map(paper => ({ paper, dotsPerInch: 200 })))
  },
)

test('a tap on a button in an empty frame presses the button, and does not reach the text below it', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/printed_document.html')
  await page.locator('body[data-ready]').waitFor()
  const area = await stableBox(page.locator('#place'))
  // The buttons are around the middle of their frame, with three in the first row.
  const middle = await page.evaluate(() => {
    const { editor } = window as unknown as { editor: WordEditor }
    return editor.page!.view.toScreen({ x: 105, y: 170, page: 0 })
  })
  // `toScreen` gives a place within the view, so the position of the view is added. Going 30
  // pixels up from the middle reaches the first row of buttons.
  await page.touchscreen.tap(area.x + middle.x, area.y + middle.y - 30)
  await expect.poll(() => page.locator('#pressed').textContent()).toBe('table')
})
