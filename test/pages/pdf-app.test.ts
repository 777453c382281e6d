/*
 * Reads, searches, zooms and rearranges PDF files the way a user would, and checks the state of
 * the viewer and the document through `ask`. The model counts pages from 0 while the thumbnails
 * are labelled from 1, so label 3 belongs to page 2. Where pages are moved or deleted, the tests
 * compare `originIndex`, which stays with a page when its position changes. Most checks poll,
 * because the editor reacts after the gesture has ended.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import { expect } from 'vitest'
import { DocumentUser, type Point } from './editor-user'
import { fingersOf } from './fingers'
import { awaitedLater, stableBox, test } from './page-test'
import { PdfUser } from './pdf-user'

test('a file can be read with its contents, links, search and zoom, and a copied word pasted into a letter', async ({
  openPage,
}) => {
  const user = new PdfUser(await openPage('about:blank'))
  await user.open('guide')
  const { frame, page } = user
  const currentPage = () => user.ask(editor => editor.viewer.currentPage)

  await page.touchscreen.tap(...(await user.placeOf('Go to the small card')))
  await expect.poll(currentPage).toBe(2)
  await user.openPanel('settings')
  await user.choose('Contents')
  await frame.getByRole('dialog').getByText('Turned by a quarter').tap()
  await expect.poll(currentPage).toBe(3)
  // The panel has to be gone before the page beneath it is touched.
  await user.panelIsClosed()

  // Selects a word on a rotated page.
  await user.hold(await user.placeOf('letters'))
  await expect.poll(() => user.ask(editor => editor.viewer.file!.selectedText.text)).toBe('letters')
  await frame.getByText('Copy', { exact: true }).tap()
  // Session storage belongs to the tab, so the word is still there when `writer` opens a letter in
  // the same page. Waiting here makes sure that it was stored before the file is left.
  await expect.poll(() => page.evaluate(() => sessionStorage.getItem('clip'))).toContain('letters')

  await frame.locator('#btn-search').tap()
  await frame.getByRole('textbox', { name: 'Search' }).fill('30. who reads')
  await expect.poll(currentPage).toBe(6)
  await expect.poll(() => frame.locator('.search-results').textContent()).toBe('1')

  const zoom = () => user.ask(editor => editor.viewer.places.zoom)
  const before = await zoom()
  const { x, y, width, height } = await stableBox(frame.locator('#id_main_view'))
  const [middle, line] = [x + width / 2, y + height / 2]
  const move = await fingersOf(page)
  // Places two fingers at equal distances from the middle. Moving from 40 to 120 widens the gap
  // from 80 to 240 pixels, a factor of 3, which leaves room above the required factor of 2.
  const fingers = (distance: number) => [[middle - distance, line] as const, [middle + distance, line] as const]
  await move(fingers(40), fingers(120))
  await expect.poll(zoom).toBeGreaterThan(before * 2)
  // The word that was found can be enlarged without ending the search.
  await frame.getByLabel('Close search').tap()

  const writer = new DocumentUser(page)
  await writer.open('letter')
  await page.touchscreen.tap(200, 200)
  await writer.ask(editor => editor.zyl_Paste())
  await expect.poll(() => writer.ask(editor => editor.zyl_getDocumentHead(5000))).toContain('letters')
})

test('a protected file opens with its password, and asks again after a wrong one', async ({ openPage }) => {
  const user = new PdfUser(await openPage('about:blank'))
  // Opening ends only after the password was accepted, so awaiting it here would block the answers
  // below.
  const opening = awaitedLater(user.open('protected'))
  const { frame } = user
  // The text box is found by its question, so the second call succeeds only if the first password
  // was rejected with the other wording.
  const answer = async (question: string, password: string) => {
    await frame.getByRole('textbox', { name: question }).fill(password)
    // Right after the first question, the tap would be ignored as the second one of a double tap.
    await user.page.waitForTimeout(400)
    await frame.locator('.dialog.modal-in').getByText('OK').tap()
  }
  await answer('This file is protected by a password', 'closed')
  await answer('The password is wrong. Try again', 'open')
  await opening
  // The title has exactly 10 characters, the number that is asked for.
  expect(await user.ask(editor => editor.zyl_getDocumentHead(10))).toBe('Between us')
})

test('a large screen shows thumbnails, which open their pages and can be copied or cut into another file', async ({
  openPage,
}) => {
  // Only the viewport is replaced. The other phone settings, such as touch, still apply.
  const user = new PdfUser(await openPage('about:blank', { viewport: { width: 1024, height: 768 } }))
  await user.open('guide')
  await user.frame.locator('#id_panel_thumbnails').getByText('3', { exact: true }).tap()
  await expect.poll(() => user.ask(editor => editor.viewer.currentPage)).toBe(2)
  const selected = () => user.ask(editor => editor.page!.thumbnails!.selectedPages)
  const small = (page: string) => user.frame.locator('#id_panel_thumbnails').getByText(page, { exact: true })
  // Shift extends the selection from page 2 to pages 2, 3 and 4. The next click takes page 3 out
  // again, which leaves [2, 4].
  await small('5').click({ modifiers: ['Shift'] })
  await small('4').click({ modifiers: ['ControlOrMeta'] })
  await expect.poll(selected).toEqual([2, 4])
  await user.page.keyboard.press('ControlOrMeta+c')
  await expect.poll(() => user.page.evaluate(() => sessionStorage.getItem('clip'))).toContain('pdfData')
  await user.page.keyboard.press('ControlOrMeta+x')
  // Cutting two of the seven pages leaves 5.
  await expect.poll(() => user.ask(({ document }) => document.pages.length)).toBe(5)
  await user.open('form')
  await user.ask(editor => void editor.zyl_Paste())
  // The form has one page of its own, and the two pages from the clipboard make 3.
  await expect.poll(() => user.ask(({ document }) => document.pages.length)).toBe(3)
})

test('the thumbnail of the current page is still visible after a tablet was turned', async ({ openPage }) => {
  const user = new PdfUser(await openPage('about:blank', { viewport: { width: 800, height: 1280 } }))
  await user.open('guide')
  const number = user.frame.locator('#id_panel_thumbnails').getByText('6', { exact: true })
  await number.tap()
  // The height shrinks from 1280 to 800, so a list that kept its scroll position could leave the
  // label below the screen.
  await user.page.setViewportSize({ width: 1280, height: 800 })
  const lowerEdge = async () => {
    const { y, height } = await stableBox(number)
    return y + height
  }
  await expect.poll(lowerEdge).toBeLessThanOrEqual(800)
})

test('if several whole pages are visible, the one that was used last is marked and can be deleted', async ({
  openPage,
}) => {
  const file = await PDFDocument.create()
  // The pages are wide and low, so that several fit into the tall window at once.
  for (let count = 0; count < 5; count++) file.addPage([842, 300])
  const user = new PdfUser(await openPage('about:blank', { viewport: { width: 1024, height: 1300 } }))
  await user.open(Buffer.from(await file.save()))
  const order = () => user.ask(({ document }) => document.pages.map(({ entry }) => entry.originIndex))
  const marked = () => user.ask(editor => editor.page!.thumbnails!.selectedPages)
  const deletePage = async () => {
    await user.openPanel('add')
    await user.choose('Delete this page')
  }
  expect(await marked()).toEqual([0])
  // Label 4 is the page with `originIndex` 3, the one missing from the next order.
  await user.frame.locator('#id_panel_thumbnails').getByText('4', { exact: true }).tap()
  await deletePage()
  await expect.poll(order).toEqual([0, 1, 2, 4])
  const { x, y, width } = await stableBox(user.frame.locator('#id_main_view'))
  // The view has room for several pages, and this point lies on the second one. The tap has to
  // move the mark there, or the next deletion would remove another page.
  await user.page.touchscreen.tap(x + width / 2, y + 500)
  await expect.poll(marked).toEqual([1])
  await deletePage()
  await expect.poll(order).toEqual([0, 2, 4])
})

test('thumbnails can be dragged to another place by finger and by mouse', async ({ openPage }) => {
  const user = new PdfUser(await openPage('about:blank', { viewport: { width: 1024, height: 768 } }))
  await user.open('guide')
  const { page, frame } = user
  const order = () => user.ask(({ document }) => document.pages.map(({ entry }) => entry.originIndex))
  // Returns a point 40 pixels below the upper edge of a label. Labels number the places, not the
  // pages, so it has to be asked again after each move.
  const placeOf = async (number: string): Promise<Point> => {
    const { x, y, width } = await stableBox(frame.locator('#id_panel_thumbnails').getByText(number, { exact: true }))
    return [x + width / 2, y + 40]
  }

  // With a second point, the held finger drags the thumbnail there. Page 0 lands in the third
  // place, and the current page becomes 2 because it follows the moved page.
  await user.hold(await placeOf('1'), await placeOf('3'))
  await expect.poll(order).toEqual([1, 2, 0, 3, 4, 5, 6])
  await expect.poll(() => user.ask(({ viewer }) => viewer.currentPage)).toBe(2)

  // Label 3 now stands for page 0, which goes back one place, from [1, 2, 0] to [1, 0, 2].
  await page.mouse.move(...(await placeOf('3')))
  await page.mouse.down()
  await page.mouse.move(...(await placeOf('2')), { steps: 3 })
  await page.mouse.up()
  await expect.poll(order).toEqual([1, 0, 2, 3, 4, 5, 6])
  expect(await user.pressAll('undo')).toBe(2)
  expect(await order()).toEqual([0, 1, 2, 3, 4, 5, 6])
})

test('repeated flings reach the end of a file, and all its pages are read', async ({ openPage }) => {
  const user = new PdfUser(await openPage('about:blank'))
  await user.open('guide')
  // Swipes up once and then returns the current page. The poll below calls it repeatedly, so the
  // polling itself does the scrolling until the last page, 6, is reached.
  const fling = async () => {
    await user.drag([195, 700], [195, 200])
    return user.ask(editor => editor.viewer.currentPage)
  }
  await expect.poll(fling).toBe(6)
  // Reading the pages goes on after the scrolling. While there is no extraction yet, the value is
  // undefined and the poll continues.
  await expect.poll(() => user.ask(editor => editor.viewer.extraction?.isAllRead)).toBe(true)
})
