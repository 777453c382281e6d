/*
 * Checks how panels, menus, the on-screen keyboard and the toolbar work together while a document
 * is edited on a phone. Much of this depends on time, so the tests wait for a state, such as a
 * panel that has stopped moving, before the next touch, and use fixed pauses where nothing should
 * happen or where two taps must not count as one gesture. The keyboard can't be seen by the test;
 * it is judged by the input mode and the focus of the editor's text area. Each test opens its own
 * page, sets up its state and leaves nothing for the next one.
 */
import { expect } from 'vitest'
import { DocumentUser } from './editor-user'
import { timedTaps } from './fingers'
import { stableBox, test } from './page-test'

test('a held button repeats until the finger is lifted or its panel closes, as one undo step', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const { frame, page } = user
  const size = () => user.ask(editor => editor.zyl_getSelectionFormat().text.FontSize ?? 0)
  await page.touchscreen.tap(200, 236)
  await page.keyboard.press('Shift+End')
  const atStart = await size()
  await user.openPanel('edit')
  await user.choose('Larger')
  const afterTap = await size()
  expect(afterTap).toBeGreaterThan(atStart)

  // A tap lifts the finger at once. Separate events are needed to keep it down for as long as the
  // test wants.
  const finger = await page.context().newCDPSession(page)
  // Puts the finger on the middle of the button and returns with it still down, once the size has
  // grown by more than 3. The caller has to end the touch.
  const hold = async () => {
    const { x, y, width, height } = await stableBox(frame.getByLabel('Larger', { exact: true }))
    const touchPoints = [{ x: x + width / 2, y: y + height / 2 }]
    const before = await size()
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
    await expect.poll(size).toBeGreaterThan(before + 3)
  }
  // A repeat that is still running would change the size during the pause.
  const staysSame = async () => {
    const reached = await size()
    await page.waitForTimeout(300)
    expect(await size()).toBe(reached)
  }
  await hold()
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await staysSame()
  const afterHold = await size()
  await hold()
  // The app calls this function for the phone's back key.
  await page.evaluate('JS_tryClosePopup()')
  await user.panelIsClosed()
  await staysSame()
  // The button is gone by now, but the finger is still down and has to be released.
  await finger.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] })

  const undone: number[] = []
  // Each undo takes back a whole gesture: the second hold, the first hold, and then the single
  // tap. The many sizes passed in between must not show up.
  for (let i = 0; i < 3; i++) {
    await user.ask(editor => editor.zyl_undo())
    undone.push(await size())
  }
  expect(undone).toEqual([afterHold, afterTap, atStart])
})

test('the right indent of text from right to left moves its right side', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  // In text from right to left, the indent stored as Left is at the start of the line, which is
  // the right side. It therefore has to grow when the right indent is raised.
  const start = () => user.ask(editor => editor.zyl_getSelectionFormat().paragraph.Ind.Left ?? 0)
  await user.ask(editor => editor.zyl_setParagraphProperty('rightToLeft', true))
  const before = await start()
  await user.openPanel('edit', 'Paragraph')
  // Several buttons have this label, and the last one belongs to the right indent.
  await user.frame.getByLabel('More', { exact: true }).last().tap()
  await expect.poll(start).toBeGreaterThan(before)
})

test('a protected letter is read-only until its password is entered', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  const { frame, page } = user
  const openProtection = async () => {
    await user.openPanel('settings')
    await user.choose('Protection')
  }
  const head = () => user.ask(editor => editor.zyl_getDocumentHead(200))
  const atStart = await head()

  await openProtection()
  await frame.getByLabel('Password', { exact: true }).fill('secret')
  await frame.getByLabel('Repeat password', { exact: true }).fill('secret')
  await user.choose('Protect')
  await frame.locator('#btn-edit:disabled').waitFor()
  await user.panelIsClosed()
  await page.touchscreen.tap(200, 200)
  await page.keyboard.type('x')
  // The typed letter must leave no trace while the document is protected.
  expect(await head()).toBe(atStart)

  await openProtection()
  await frame.getByLabel('Password', { exact: true }).fill('wrong')
  await user.choose('Stop protection')
  await frame.getByRole('alertdialog').getByText('OK').tap()
  // A wrong password shows a message and leaves the protection in place. The panel stays open, so
  // the right one can be entered next.
  expect(await user.ask(editor => editor.permits('edit'))).toBe(false)
  await frame.getByLabel('Password', { exact: true }).fill('secret')
  await user.choose('Stop protection')
  await frame.locator('#btn-edit:not(:disabled)').waitFor()
  await user.panelIsClosed()
  await page.touchscreen.tap(200, 200)
  await page.keyboard.type('x')
  expect(await head()).not.toBe(atStart)

  // Undo removes the typed letter first, and then restores the protection.
  const undo = frame.locator('#btn-undo:not(:disabled)')
  // The locator matches only an enabled button, so a tap waits until there is something to undo.
  // The third undo takes back the protection itself, and the document can be edited again.
  await undo.tap()
  await undo.tap()
  await frame.locator('#btn-edit:disabled').waitFor()
  await undo.tap()
  await frame.locator('#btn-edit:not(:disabled)').waitFor()
})

test('the menu opens at the cursor, for all text and for a picture, and closes when words are typed or the phone is turned', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('invitation')
  const { frame, page } = user
  // The class modal-in limits this to an open menu, so waiting for it to be detached also covers a
  // menu that is just closing.
  const menu = frame.locator('.pop-menu.modal-in')
  // The input mode tells the phone which keyboard to show: "text" for the usual one, "none" for no
  // keyboard at all.
  const keyboard = () => frame.locator('#area_id').evaluate(({ inputMode }: HTMLElement) => inputMode)
  await page.touchscreen.tap(195, 113)
  // Sooner, the taps would be a double tap.
  await page.waitForTimeout(600)
  await page.touchscreen.tap(195, 113)
  await menu.getByText('Paste').waitFor()
  // Nothing is selected yet, so the menu has no Cut, and the keyboard stays available for typing.
  expect([await menu.getByText('Cut').count(), await keyboard()]).toEqual([0, 'text'])
  // Keyboards insert suggested and dictated words without a key.
  await page.keyboard.insertText('word')
  await menu.waitFor({ state: 'detached' })
  await page.waitForTimeout(600)
  // These taps carry their own times, 100 milliseconds apart, so they count as a double tap
  // however slow the machine is. It selects a word, and the menu then offers Cut.
  const tapAt = await timedTaps(page)
  const now = Date.now()
  for (const time of [now, now + 100]) await tapAt([195, 113], time)
  await menu.getByText('Cut').waitFor()
  // When everything is selected, the menu opens again for copying.
  await menu.getByText('More').tap()
  await frame.getByText('Select all').tap()
  await menu.getByText('Copy').waitFor()
  await page.touchscreen.tap(195, 160)
  await menu.getByText('Cut').waitFor()
  expect([await user.ask(editor => editor.zyl_getSelectedDrawings()?.kind), await keyboard()]).toEqual([
    'image',
    'none',
  ])
  await page.setViewportSize({ width: 844, height: 390 })
  await menu.waitFor({ state: 'detached' })
})

test('a tap on the handle of a table selects all of its cells and opens the menu', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('invitation')
  await user.page.touchscreen.tap(195, 113)
  await user.ask(editor => editor.zyl_addTable(2, 1))
  await user.page.touchscreen.tap(44, 102)
  await user.choose('More', 'Merge cells')
  // Merging needs more than one selected cell, so the new number of paragraphs shows that the
  // handle selected the table and not just the cell with the cursor.
  await expect.poll(() => user.ask(editor => editor.document.paragraphs.length)).toBe(8)
})

test('a tap on text beside an open panel moves the cursor, but the keyboard only returns when the panel closes', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  const { frame, page } = user
  const area = frame.locator('#area_id')
  // Both values matter: the text area has to keep the focus beside the panel, while the input mode
  // decides whether a keyboard appears.
  const keyboard = () => area.evaluate(({ inputMode }: HTMLElement) => [inputMode, document.activeElement?.id])
  const caret = () => user.ask(editor => editor.page!.view.caretOnPage?.y)
  await page.touchscreen.tap(200, 236)
  expect(await keyboard()).toEqual(['text', 'area_id'])
  await user.openPanel('edit')
  // The panel has to stop moving first, or the tap could hit it instead of the text.
  await stableBox(frame.locator('.sheet-modal'))
  const before = await caret()
  await page.touchscreen.tap(200, 136)
  await expect.poll(caret).not.toBe(before)
  expect(await keyboard()).toEqual(['none', 'area_id'])
  await user.closePanel()
  await expect.poll(keyboard).toEqual(['text', 'area_id'])
})

test('in landscape format, the cursor is visible beside a panel, and the text returns to its place when the panel closes', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  const { frame, page } = user
  await page.setViewportSize({ width: 844, height: 390 })
  const caret = () => user.ask(({ page }) => page!.view.toScreen(page!.view.caretOnPage!).x)
  // The editor adapts to the new size a little later. A tap before that would be placed by the old
  // layout.
  await expect.poll(() => user.ask(({ page }) => page!.view.size.width)).toBe(844)
  // This is the date, at the right.
  await page.touchscreen.tap(700, 259)
  await expect.poll(caret).toBeGreaterThan(484)
  const before = await caret()
  await user.openPanel('edit')
  // In this format the panel stands at the right side, so the cursor has to be left of the panel's
  // left edge.
  await expect.poll(caret).toBeLessThan((await stableBox(frame.locator('.sheet-modal'))).x)
  await user.closePanel()
  await expect.poll(caret).toBe(before)
})

test('a phone that is turned and turned back shows the same part of a magnified page', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  // The left edge of the first page in pixels of the view. It changes with both scrolling and
  // zooming, so an equal value means that the same part is shown.
  const left = () => user.ask(({ page }) => page!.view.toScreen({ x: 0, y: 0, page: 0 }).x)
  const turn = async (width: number, height: number) => {
    await user.page.setViewportSize({ width, height })
    await expect.poll(() => user.ask(({ page }) => page!.view.size.width)).toBe(width)
  }
  await user.ask(editor => editor.zyl_setZoom(0.9))
  await user.drag([100, 400], [300, 400])
  // The page can go on moving after the finger is lifted, so the position is read only when it has
  // come to rest.
  await user.settle()
  const before = await left()
  await turn(844, 390)
  await turn(390, 844)
  expect(await left()).toBe(before)
})

test('deleting a long text brings back the hidden toolbar', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const bar = user.frame.locator('#editor-navbar')
  await user.drag([200, 600], [200, 300])
  // Both locators must match the same element, so this waits until the toolbar itself has the
  // class.
  await bar.and(user.frame.locator('.is-hidden')).waitFor()
  // With all text gone, there is nothing left to scroll, and a finger couldn't bring the toolbar
  // back by scrolling.
  await user.ask(editor => {
    editor.zyl_selectAll()
    editor.zyl_removeSelected()
  })
  await bar.and(user.frame.locator(':not(.is-hidden)')).waitFor()
  // The tap works only if the button can really be reached again.
  await user.frame.locator('#btn-undo').tap()
})

test('closing one panel after another opens no keyboard if the text was never tapped', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  for (const panel of ['settings', 'edit'] as const) {
    await user.openPanel(panel)
    // The panel must have opened before it is closed, and must be gone before the next one opens.
    // Otherwise the two would overlap.
    await user.frame.getByRole('dialog').waitFor()
    await user.closePanel()
    await user.panelIsClosed()
  }
  const area = user.frame.getByLabel('Document', { exact: true })
  // The text area may have the focus, so that keys reach it, but its input mode must keep the
  // on-screen keyboard away.
  const focus = () => area.evaluate(element => [element === document.activeElement, element.getAttribute('inputmode')])
  await expect.poll(focus).toEqual([true, 'none'])
})

test('typing with a hardware keyboard continues beside a panel, and after it has closed', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page } = user
  await user.open('contract')
  // This flag tells the page that the on-screen keyboard is closed, although the text area keeps
  // the focus.
  await page.evaluate(() => Object.assign(window, { isKeyboardAway: true }))
  await page.touchscreen.tap(190, 118)
  await page.keyboard.press('Control+Home')
  // The second visit starts from the state that the first one left, so a mode restored wrongly
  // would show.
  for (let visit = 0; visit < 2; visit++) {
    await user.openPanel('settings')
    await user.closePanel()
  }
  // The on-screen keyboard was closed, and stays closed.
  expect(await user.frame.getByLabel('Document').getAttribute('inputmode')).toBe('none')
  await page.keyboard.type('Our ')
  await user.openPanel('edit')
  await user.frame.getByRole('dialog').waitFor()
  await page.keyboard.type('very ')
  // The Escape key closes the panel, and the words typed after it must continue at the same place.
  await page.keyboard.press('Escape')
  await user.panelIsClosed()
  await page.keyboard.type('own ')
  // The three pieces, typed before, beside and after the panel, make exactly 13 characters: "Our
  // very own ".
  expect(await user.ask(editor => editor.zyl_getDocumentHead(13))).toBe('Our very own ')
})

test('the list of headings opens at the heading that contains the cursor', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  await user.ask(editor => {
    editor.zyl_selectAll()
    editor.zyl_enterText(Array.from({ length: 60 }, (_, i) => `Chapter ${i + 1}`).join('\n'))
    // Entering text ends the selection, so everything is selected again to turn all 60 lines into
    // headings. The cursor then goes to the last one, far down in the list.
    editor.zyl_selectAll()
    editor.zyl_setParagraphStyle('heading 1')
    editor.zyl_goToHeading(editor.zyl_getOutline().at(-1)!.id)
  })
  await user.openPanel('settings')
  await user.choose('Headings')
  await user.frame.getByRole('button', { name: 'Chapter 60', pressed: true }).waitFor()
})

test('a panel that fails is closed, and the document can still be edited', async ({ openPage, pageErrors }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  const { frame, page } = user
  // The function is replaced within the frame, where the panels run. The frame has its own Number,
  // so changing that of the outer page would have no effect.
  const breakNumbers = () => {
    Number.prototype.toLocaleString = () => {
      throw new Error('broken on purpose')
    }
  }
  await frame.locator('body').evaluate(breakNumbers)
  await user.openPanel('settings')
  await user.choose('Information')
  await user.panelIsClosed()
  // Taking the errors out of the list checks the expected one and leaves the list empty.
  expect(pageErrors.splice(0).join()).toContain('broken on purpose')
  // The panel must open again after the failure, and typing and saving have to work as before.
  await user.openPanel('settings')
  await frame.getByText('Information').waitFor()
  await user.closePanel()
  await page.touchscreen.tap(200, 236)
  await page.keyboard.type('Typed')
  expect(await user.ask(editor => editor.zyl_getDocumentHead(10_000))).toContain('Typed')
  expect((await user.saveToQuit()).length).toBeGreaterThan(1000)
})
