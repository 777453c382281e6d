/*
 * Drives text, presentation, form and sheet editors in a tablet-sized window with mouse and
 * keyboard, and checks that keys reach the right place after menus, panels, dialogs and search
 * bars close. The tests run in one order: a user object wraps the page and opens a document, real
 * input events go through the page, and the result is read back from the editor or its frame.
 * Steps within a test build on each other, since text, selection and focus carry over, so a step
 * that is moved or removed changes what later expectations mean.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { DocumentUser, type EditorUser, type Point, SheetUser, PresentationUser } from './editor-user'
import { test as pageTest } from './page-test'
import { PdfUser } from './pdf-user'

/** Gives each test the empty page of a tablet. */
const test = pageTest.extend<{ page: Page }>({
  page: async ({ openPage }, use) => {
    const page = await openPage('about:blank', { viewport: { width: 820, height: 1180 } })
    // An init script runs only in documents loaded after it was added. The flag therefore has to
    // be registered before a test opens its document, and it is set before that document's own
    // scripts run.
    await page.addInitScript(() => Object.assign(window, { isTablet: true }))
    await use(page)
  },
})

/** Opens a panel twice, and closes it with Escape and with a click beside it. */
async function usePanels({ page, frame }: EditorUser<unknown>): Promise<void> {
  const panel = frame.getByRole('dialog', { name: 'Settings', exact: true })
  // The function runs inside the editor's frame, so the active element is that of the frame and
  // not of the host page.
  const hasFocus = () => panel.evaluate(element => element.contains(document.activeElement))
  // The click has to land beside the panel but inside the window of 820 by 1180. The second round
  // also shows that the panel can be opened again after Escape.
  for (const close of [() => page.keyboard.press('Escape'), () => page.mouse.click(300, 900)]) {
    await frame.locator('#btn-settings').click()
    await panel.waitFor()
    // From the panel to its last row, and on to the first.
    for (const key of ['Shift+Tab', 'Tab']) {
      // Focus has to wrap around within the panel. If it left at either end, the next keys would
      // go to the document behind.
      await page.keyboard.press(key)
      expect(await hasFocus()).toBe(true)
    }
    await close()
    await panel.waitFor({ state: 'detached' })
  }
}

/**
 * The part of the editor that the shared test reads. The user classes have different editor types,
 * so the test casts them to this one.
 */
interface TextEditor {
  readonly input: { textAroundCaret(length: number): { readonly before: string; readonly after: string } }
}

test.for([
  ['text', DocumentUser, 'letter', [400, 616]],
  ['presentation', PresentationUser, 'talk', [710, 557]],
  ['form', PdfUser, 'form', [560, 150]],
] as const)('a %s can be edited with a mouse and a keyboard', async ([_kind, User, file, point], { page }) => {
  const user = new User(page) as unknown as EditorUser<TextEditor>
  const { frame } = user
  const { keyboard, mouse } = page
  // Joining both sides makes the result independent of where the caret stands, as long as the text
  // around it is within reach of the 100 characters.
  const text = () =>
    user.ask(({ input }) => {
      const { before, after } = input.textAroundCaret(100)
      return before + after
    })
  const writeAtEnd = async () => {
    await mouse.click(...(point as Point))
    // Several quick clicks select the text.
    await keyboard.press('End')
  }
  await user.open(file)
  await writeAtEnd()
  const atStart = await text()
  // A single undo has to take back the whole word, not just its last letter, and a single redo has
  // to bring it back.
  await keyboard.type('one')
  await keyboard.press('Control+z')
  await writeAtEnd()
  expect(await text()).toBe(atStart)
  await keyboard.press('Control+Shift+z')
  await writeAtEnd()
  expect(await text()).toBe(`${atStart}one`)

  // One key press for each letter selects "one" backwards from the end. After copying, End drops
  // the selection, so that the paste adds a second "one" instead of replacing the first.
  for (const _letter of 'one') await keyboard.press('Shift+ArrowLeft')
  await keyboard.press('Control+c')
  await keyboard.press('End')
  await mouse.click(...(point as Point), { button: 'right' })
  await frame.getByLabel('Paste', { exact: true }).click()
  await expect.poll(text).toBe(`${atStart}oneone`)
  // Each mark shows that typing reaches the end of the text again after something was closed: "!"
  // after pasting from the menu, "?" after a menu left with Escape, "." after the panels and ","
  // after the search bar. A lost focus would leave out its mark.
  await keyboard.type('!')
  await mouse.click(...(point as Point), { button: 'right' })
  await frame.locator('.pop-menu').waitFor()
  await keyboard.press('Escape')
  await keyboard.type('?')
  expect(await text()).toBe(`${atStart}oneone!?`)

  await usePanels(user)
  await keyboard.type('.')
  await frame.locator('#btn-settings').click()
  await frame.getByText(/^Find/).first().click()
  await frame.getByRole('search').getByLabel('Close').click()
  await keyboard.type(',')
  expect(await text()).toBe(`${atStart}oneone!?.,`)
})

test('a sheet can be filled in with a mouse and a keyboard', async ({ page }) => {
  const user = new SheetUser(page)
  const { frame, grid } = user
  const { keyboard } = page
  await user.open('budget')
  // Until the first click, keys go to the host page. It must not select the whole editor.
  await keyboard.press('Control+a')
  expect(await page.evaluate(() => getSelection()?.type)).toBe('None')
  // Clicks 10 pixels inside the corner of the cell, because a point on the border could belong to
  // a neighbour.
  const click = async (cell: string, button: 'left' | 'right') => {
    const { x, y } = await user.boxOf(cell)
    await grid.click({ position: { x: x + 10, y: y + 10 }, button })
  }
  await click('F2', 'left')
  await keyboard.type('one')
  await keyboard.press('Enter')
  await keyboard.press('Control+z')
  expect(await user.contentOf('F2')).toBe('')
  // Another cell is selected before the redo, which still has to fill F2, where the undone text
  // was.
  await click('F8', 'left')
  await keyboard.press('Control+Shift+z')
  expect(await user.contentOf('F2')).toBe('one')
  await click('F2', 'left')

  await keyboard.press('Control+c')
  await click('F4', 'right')
  await frame.getByLabel('Paste', { exact: true }).click()
  await expect.poll(() => user.content()).toBe('one')
  // From here on the test fills column F downwards, and Enter moves one row on: the paste is in
  // F4, "two" goes to F5, "three" to F6 and "four" to F7. A key that went elsewhere would shift or
  // lose an entry in the final list.
  await keyboard.press('Enter')
  await keyboard.type('two')
  await keyboard.press('Enter')
  await click('F6', 'right')
  await frame.locator('.pop-menu').waitFor()
  await keyboard.press('Escape')
  await keyboard.type('three')
  await keyboard.press('Enter')
  await usePanels(user)
  await keyboard.type('four')
  await keyboard.press('Enter')

  // The unfinished formula in F8 is refused with a message. Closing it has to lead back to the
  // open cell, where Backspace removes the "+" and leaves "=1".
  await keyboard.type('=1+')
  await keyboard.press('Enter')
  const message = frame.getByRole('alertdialog')
  // Enter is pressed only once the button has the focus, as the key would otherwise not reach the
  // message.
  await expect.poll(() => message.locator('.dialog-button:focus').count()).toBe(1)
  await keyboard.press('Enter')
  await message.waitFor({ state: 'detached' })
  await keyboard.press('Backspace')
  await keyboard.press('Enter')

  // "five" is typed into the bar for F9. Confirming it with the button keeps F9 selected, unlike
  // Enter in the grid, so ArrowDown is needed to reach F10.
  await frame.getByLabel('Cell content').click()
  await keyboard.type('five')
  // A key can also press the button, which disappears then.
  await frame.getByLabel('Enter', { exact: true }).press('Enter')
  await keyboard.press('ArrowDown')
  await keyboard.type('six')
  // "six" is still being typed when the click moves to the cell name. The text must be kept in
  // F10, and the Escape that follows must not discard it.
  await frame.getByLabel('Cell name').click()
  await keyboard.press('Escape')
  await frame.locator('#btn-search').click()
  await keyboard.type('a')
  // The second press would undo a step of the document.
  await keyboard.press('Control+z')
  await keyboard.press('Control+z')
  await keyboard.press('Escape')
  await keyboard.press('ArrowDown')
  await keyboard.type('seven')
  await keyboard.press('Enter')

  // The selection grows from F12 up to F10. F10 and F11 both have contents, so merging would lose
  // one of them and the editor asks first.
  await keyboard.press('Shift+ArrowUp')
  await keyboard.press('Shift+ArrowUp')
  await frame.locator('#btn-edit').click()
  await frame.getByText('Cell', { exact: true }).click()
  await frame.getByText('Merge cells').click()
  await message.waitFor()
  // Undoing would change the cells that the question is about.
  await keyboard.press('Control+z')
  await message.getByText('Cancel').click()

  const contents = []
  // Row 8 is expected to hold the corrected formula. The complete list also proves that neither
  // the undo keys in the search bar and the message nor the cancelled merge changed a cell.
  for (const row of [4, 5, 6, 7, 8, 9, 10, 11]) contents.push(await user.contentOf(`F${row}`))
  expect(contents).toEqual(['one', 'two', 'three', 'four', '=1', 'five', 'six', 'seven'])
})

test('keys undo what was replaced, not what was typed into the search bar, and the next search needs no clearing', async ({
  page,
}) => {
  const user = new DocumentUser(page)
  const { frame } = user
  await user.open('letter')
  await frame.locator('#btn-search').click()
  await frame.getByLabel('Search settings').click()
  await frame.getByText('Find and replace all').click()
  await page.keyboard.press('Escape')
  const bar = frame.getByRole('search')
  const [searched, replacement] = ['Search', 'Replace'].map(name => bar.getByRole('textbox', { name }))
  // Waits until the status shows exactly this number. Without the exact match, 1 would also be
  // found in 10.
  const found = (count: number) => bar.getByRole('status').getByText(String(count), { exact: true }).waitFor()
  await searched!.fill('Dear')
  await found(1)
  await replacement!.fill('Hello')
  await bar.getByText('Replace all').click()
  await found(0)
  // The bar still searches for "Dear", so its count tells the state of the document: 1 before
  // replacing, 0 after it, 1 after undo and 0 after redo. The word in the replacement field must
  // survive these keys.
  await page.keyboard.press('Control+z')
  await found(1)
  await page.keyboard.press('Control+y')
  await found(0)
  expect(await replacement!.inputValue()).toBe('Hello')

  await page.keyboard.press('Escape')
  await frame.locator('#btn-search').click()
  // The bar opens with the old word selected, so typing replaces it. If the letters were added to
  // "Dear" instead, nothing would be found.
  await page.keyboard.type('Hello')
  await found(1)

  await frame.locator('#btn-edit').click()
  const italic = frame.getByRole('button', { name: 'Italic' })
  const isItalic = () => italic.getAttribute('aria-pressed')
  await italic.click()
  await expect.poll(isItalic).toBe('true')
  // The focus was last on a button of the panel, and the key still has to undo the formatting in
  // the document.
  await page.keyboard.press('Control+z')
  await expect.poll(isItalic).toBe('false')
})

test('a right click selects what the menu is for, and keys work after a slide show and the notes', async ({ page }) => {
  const user = new PresentationUser(page)
  const { keyboard, mouse } = page
  // Returns the index of the current slide and the number of its drawings, so a key that changes
  // the drawings instead of the slide is noticed too.
  const onSlide = () =>
    user.ask(({ presentation: { currentIndex, currentPage } }) => [currentIndex, currentPage!.drawings.length])
  await user.open('talk')
  await user.openPanel('settings')
  await user.choose('Start the show')
  await user.frame.locator('#slide_show canvas').first().waitFor()
  await keyboard.press('Escape')
  await keyboard.press('PageDown')
  expect(await onSlide()).toEqual([1, 2])
  // Escape has to leave the notes, or PageUp would not turn back to the first slide.
  await user.frame.locator('#notes_touch_area').click({ position: { x: 60, y: 20 } })
  await keyboard.type('Smile')
  await keyboard.press('Escape')
  await keyboard.press('PageUp')
  expect(await onSlide()).toEqual([0, 2])
  await keyboard.press('PageDown')
  // Nothing is selected yet.
  await keyboard.press('Control+a')
  expect(await user.ask(editor => editor.drawings!.selectedDrawings.length)).toBe(2)
  const [title, content] = [await user.placeOf(0, [0.5, 0]), await user.placeOf(1, [0.5, 0])]
  // The title is selected first, so that the right click has to move the selection to the content.
  // If it did not, Delete would remove the title, and the drawing that is left would not be called
  // "Title".
  await mouse.click(...title)
  await mouse.click(...content, { button: 'right' })
  await user.frame.getByLabel('Delete', { exact: true }).click()
  expect(await user.ask(({ presentation }) => presentation.currentPage!.drawings[0]!.props.nonVisual.cNvPr.name)).toBe(
    'Title',
  )

  // With Ctrl, all selected slides are copied, whichever of them is dragged.
  const titles = await user.titles()
  const [first, second, third] = await user.ask(({ page: view }) => {
    // The thumbnails are measured in device pixels and the mouse in CSS pixels. With a ratio of 2,
    // a thumbnail from 20 to 220 has its middle at 120 device pixels, which is 60 for the mouse.
    // The 5 pixels added put the point into the lower half, and a drop there inserts after the
    // slide.
    const { places, scroll, canvas } = view!.thumbnails
    const { left, top } = canvas.getBoundingClientRect()
    return [0, 1, 2].map((index): Point => {
      const thumbnail = places.rectOf(index, scroll)!
      const [x, y] = [thumbnail.left + thumbnail.right, thumbnail.top + thumbnail.bottom]
      return [left + x / 2 / devicePixelRatio, top + y / 2 / devicePixelRatio + 5]
    })
  })
  await mouse.click(...first!)
  await keyboard.down('Control')
  await mouse.click(...second!)
  await mouse.move(...first!)
  await mouse.down()
  await mouse.move(...third!, { steps: 4 })
  await mouse.up()
  await keyboard.up('Control')
  // Slides A, B, C, D become A, B, C, A, B, D: the copies of the first two follow the third, in
  // their old order.
  expect(await user.titles()).toEqual([...titles.slice(0, 3), ...titles.slice(0, 2), ...titles.slice(3)])
})

test('the focus stays in a panel when a page opens, and returns to its row', async ({ page }) => {
  const user = new DocumentUser(page)
  await user.open('letter')
  await page.mouse.click(400, 616)
  await user.frame.locator('#btn-settings').click()
  // The dialog is found without a name, because its name changes from the list of settings to the
  // page that opens.
  const panel = user.frame.getByRole('dialog')
  const focused = panel.locator(':focus')
  await panel.getByRole('button', { name: 'About' }).press('Enter')
  // Screen readers say the title of the page that has opened.
  await user.frame.getByRole('dialog', { name: 'About' }).waitFor()
  // The end of a touch can take the focus away from the panel.
  await panel.blur()
  // With the focus outside, the key has to bring it back into the panel rather than to the
  // document.
  await page.keyboard.press('Shift+Tab')
  expect(await focused.count()).toBe(1)
  await page.keyboard.press('Escape')
  await expect.poll(() => focused.textContent()).toBe('About')
})

test('a text fits into a narrower window, also with other pages, until the user has zoomed', async ({ page }) => {
  const user = new DocumentUser(page)
  await user.open('letter')
  // Resizes the window and lets the editor settle before it reads the zoom, which is a percentage
  // here.
  const zoomAt = async (width: number) => {
    await page.setViewportSize({ width, height: 820 })
    await user.settle()
    return user.ask(editor => editor.page!.view.places.zoom)
  }
  expect(await zoomAt(1180)).toBe(100)
  expect(await zoomAt(400)).toBeLessThan(50)
  expect(await zoomAt(1180)).toBe(100)
  // A wider page has to shrink even in the wide window that showed the first one at 100.
  await user.ask(editor => editor.zyl_setPageSetup({ width: 420, height: 297 }))
  expect(await zoomAt(1180)).toBeLessThan(75)
  // The zoom is set as a fraction but read as a percentage, so 0.8 is 80. It has to stay 80 in the
  // narrow window, where fitting gave less than 50.
  await user.ask(editor => editor.zyl_setZoom(0.8))
  expect(await zoomAt(400)).toBe(80)
})

test('the rulers of a slide are there from the start, and still after the tablet was turned', async ({ page }) => {
  const user = new PresentationUser(page)
  await user.open('talk')
  const areDrawn = async () => {
    await user.settle()
    return user.frame.locator('#id_hor_ruler').evaluate((ruler: HTMLCanvasElement) => {
      // Reads each pixel as one 32-bit number. An empty canvas has a single value throughout, so
      // more than one distinct value means that something is drawn.
      const { data } = ruler.getContext('2d')!.getImageData(0, 0, ruler.width, ruler.height)
      return new Set(new Uint32Array(data.buffer)).size > 1
    })
  }
  expect(await areDrawn()).toBe(true)
  await user.tapText(0)
  // A canvas loses its pixels when its size is set, so a ruler that is resized with the window
  // must be painted again.
  await page.setViewportSize({ width: 1180, height: 820 })
  expect(await areDrawn()).toBe(true)
})
