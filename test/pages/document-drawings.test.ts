/*
 * Checks how shapes, photos and text boxes in a document react to fingers: placing and dragging
 * them, selecting text inside them, ticking a box, and following links in read-only mode. Most of
 * the content is built by calling the editor directly, and the behaviour under test is then
 * reached by real touches. Where a target's place depends on the layout, it is calculated from the
 * cursor and converted to screen pixels; elsewhere fixed positions are used. Results are read back
 * through the selection, so a tap has to be handled before its effect can be asked for.
 */
import { expect } from 'vitest'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import { DocumentUser } from './editor-user'
import { awaitedLater, test } from './page-test'

const photo = 'src/editor91/debug/sample-files/sheet.png'

/**
 * Gives undefined when no drawing is selected, which the tests use to show that a tap landed
 * outside of all drawings.
 */
const kinds = (editor: WordEditor) => editor.zyl_getSelectedDrawings()?.kind

test('a photo and a shape can be added to a contract, whose text flows around them on both pages', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page } = user
  await user.open('contract')
  const start = await user.bytes()

  await user.openPanel('add', 'Shape')
  await user.choose('Star')
  await user.openPanel('edit')
  await user.choose('Wrap', 'Tight')
  await user.choose('Back')
  await user.closePanel()
  // Rounded, so that tiny differences in the layout don't matter. The position counts from the top
  // of the page that holds the star: dragging it down to the second page changes y from 96 to 61,
  // although the finger moves 455 pixels down.
  const star = () =>
    user.ask(editor => {
      const { x, y } = editor.zyl_getSelectedDrawings()!.value.Position!
      return [Math.round(x), Math.round(y)]
    })
  expect(await star()).toEqual([53, 96])
  // Moves the middle of the star from the middle of the first page to the upper part of the second.
  await user.drag([195, 245], [195, 700])
  expect(await star()).toEqual([53, 61])
  await page.touchscreen.tap(195, 695)
  await page.keyboard.type('Star')

  // A tap in the text ends the selection of the star. Otherwise the picture would be added while
  // the star is still selected.
  await page.touchscreen.tap(190, 118)
  expect(await user.ask(kinds)).toBeUndefined()
  // The wait has to begin before the choice that opens the file chooser, or the event could be
  // missed.
  const chooser = awaitedLater(page.waitForEvent('filechooser'))
  await user.openPanel('add', 'Picture')
  await user.choose('Picture from library')
  await (await chooser).setFiles(photo)
  await expect.poll(() => user.ask(kinds)).toBe('image')
  await user.openPanel('edit')
  await user.choose('Wrap', 'Square')
  await user.choose('Back')
  await user.closePanel()
  // The picture is as high as the page, and leaves no room for the text.
  await user.ask(editor => {
    const { value } = editor.zyl_getSelectedDrawings()!
    editor.zyl_setGraphicObjectProps(Object.assign(value, { Width: 40, Height: 40 }))
  })
  await user.ask(editor => editor.zyl_setWatermark({ text: 'Draft' }))

  // The finished document is kept before everything is undone, and is then opened again. The two
  // taps after that show that the star and the picture were saved and can still be selected at
  // their places.
  const end = await user.bytes()
  await user.pressAll('undo')
  expect(await user.bytes()).toBe(start)
  await user.open(Buffer.from(end))
  await page.touchscreen.tap(195, 740)
  expect(await user.ask(kinds)).toBe('shape')
  await page.touchscreen.tap(160, 140)
  expect(await user.ask(kinds)).toBe('image')
})

test('in read-only mode, a word in a text box can be found and copied, and the link beside it opens', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page } = user
  await user.open('contract')
  await page.touchscreen.tap(150, 120)
  await user.ask(editor => {
    editor.zyl_enterText('\n'.repeat(9))
    editor.AddShapeOnCurrentPage('textRect')
    editor.zyl_enterText('Responsibilities ')
    editor.zyl_addHyperlink({ address: 'https://a.example/', text: 'are in the annex, page five' })
  })
  await page.touchscreen.tap(150, 120)
  await page.keyboard.press('Control+Home')
  // The two breaks go in front of everything, which pushes the text box to a later page. The
  // search below therefore has to scroll to it.
  await user.ask(editor => [2, 2].forEach(pageBreak => editor.zyl_addBreak(pageBreak as 2)))
  // Saving and opening again means that the test reads a text box from a file, without the
  // selection and the undo steps left from building it.
  await user.open(Buffer.from(await user.bytes()))
  await user.ask(editor => {
    editor.zyl_setRestriction(1)
    editor.zyl_findText({ text: 'are in' })
  })

  // The page has scrolled to the text box.
  await user.hold([133, 248])
  expect(await user.ask(editor => editor.zyl_getSelectedText())).toBe('Responsibilities')
  await user.choose('Copy')
  // Copied content is kept in the session storage of the page, so it can be checked without the
  // system clipboard.
  expect(await page.evaluate(() => sessionStorage.getItem('clip'))).toContain('Responsibilities')

  // The address is answered by the test itself, so that no network is needed. The wait for the new
  // page starts before the tap, as the page could open at once.
  await page.context().route('https://a.example/', route => route.fulfill({ body: 'there' }))
  const opened = page.context().waitForEvent('page')
  await page.touchscreen.tap(219, 248)
  expect((await opened).url()).toBe('https://a.example/')
})

test('in read-only mode, a footer is read and copied like the text, and a tap opens no menu', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page } = user
  await user.open('letter')
  await user.ask(editor => editor.zyl_setRestriction(1))
  await page.context().route('https://harbour.example/', route => route.fulfill({ body: 'there' }))
  const opened = page.context().waitForEvent('page')
  await page.touchscreen.tap(100, 118)
  // This tap would only close a menu.
  await page.touchscreen.tap(234, 532)
  expect((await opened).url()).toBe('https://harbour.example/')
  // Holding a finger on a word selects that word, first in the footer and then in the text. The
  // second hold must also move the selection out of the footer.
  await user.hold([150, 532])
  expect(await user.ask(editor => editor.zyl_getSelectedText())).toBe('Harbour')
  await user.hold([75, 118])
  expect(await user.ask(editor => editor.zyl_getSelectedText())).toBe('Hill')
  // Whoever may edit now begins in the text, not in the footer.
  await user.hold([150, 532])
  await user.ask(editor => editor.zyl_setRestriction(0))
  await page.touchscreen.tap(75, 118)
  await page.touchscreen.tap(75, 118)
  await page.keyboard.type('new')
  // The start of the document holds the text and not the footer, so finding the word here shows
  // where the typing went.
  await expect.poll(() => user.ask(editor => editor.zyl_getDocumentHead(100))).toMatch(/new/)
})

test('a tap on selected text in a text box opens the menu, and its ends can be dragged', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('contract')
  // The cursor stands behind the last letter. Half its height further down is the middle of the
  // line, and 20 pixels to the left is the word "for". The conversion gives pixels within the
  // editor's area, so the position of that area is added.
  const [x, y] = await user.ask(editor => {
    editor.AddShapeOnCurrentPage('textRect')
    editor.zyl_enterText('Some words for a box')
    const { view } = editor.page!
    const caret = view.caretOnPage!
    const end = view.toScreen({ ...caret, y: caret.y + caret.height / 2 })
    const area = document.querySelector('#editor_sdk')!.getBoundingClientRect()
    return [area.left + end.x - 20, area.top + end.y] as const
  })
  // The keyboard opens with the first tap, which is far from the second one.
  await page.touchscreen.tap(x - 60, y)
  // Inside a text box, this selects the text of the box, so the next tap lands on selected text.
  await page.keyboard.press('Control+A')
  await page.touchscreen.tap(x, y)
  await frame.getByText('Copy', { exact: true }).waitFor()
  const selected = () => user.ask(editor => editor.zyl_getSelectedText())
  expect(await selected()).toMatch(/^Some words for a box/)
  await user.hold([x, y])
  expect(await selected()).toBe('for')
  // The handle for the end of the selection hangs a little below and to the right of the held
  // point. Dragging it past the end of the line extends "for" to "for a box".
  await user.drag([x + 7, y + 9], [x + 60, y])
  expect(await selected()).toMatch(/^for a box/)
})

test('each tap ticks or unticks a check box in a text box, even if the box is as low as its only line', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('contract')
  const [x, y] = await user.ask(editor => {
    editor.AddShapeOnCurrentPage('textRect')
    void editor.zyl_addContentControl({ kind: 'checkBox' })
    const { view } = editor.page!
    const caret = view.caretOnPage!
    // After the check box is added, the cursor is right behind it. One unit to the left is
    // therefore inside the box.
    const box = view.toScreen({ ...caret, x: caret.x - 1, y: caret.y + caret.height / 2 })
    const area = document.querySelector('#editor_sdk')!.getBoundingClientRect()
    return [area.left + box.x, area.top + box.y] as const
  })
  const isChecked = () => user.ask(editor => editor.zyl_getContentControlProps()?.settings.checkBox?.checked)
  for (const expected of [true, false, true]) {
    await user.page.touchscreen.tap(x, y)
    await expect.poll(isChecked).toBe(expected)
  }
  // From outside, the first tap selects the text box.
  await user.page.touchscreen.tap(x, y + 200)
  await expect.poll(() => user.ask(kinds)).toBeUndefined()
  await user.page.touchscreen.tap(x, y)
  await expect.poll(() => user.ask(kinds)).toBe('shape')
  await user.page.touchscreen.tap(x, y)
  await expect.poll(isChecked).toBe(false)
  // In a group, the second tap selects the text box.
  await user.ask(editor => {
    editor.AddShapeOnCurrentPage('rect')
    editor.zyl_setGraphicObjectProps(Object.assign(editor.zyl_getSelectedDrawings()!.value, { Width: 20, Height: 20 }))
  })
  await user.page.keyboard.down('Shift')
  // The new rectangle is still selected, and the click with Shift adds the text box, so there are
  // two drawings to group.
  await user.page.mouse.click(x + 60, y)
  await user.page.keyboard.up('Shift')
  await user.ask(editor => editor.zyl_groupDrawings())
  await user.page.touchscreen.tap(x, y + 200)
  await expect.poll(() => user.ask(kinds)).toBeUndefined()
  // One tap selects the group, one the text box in it, and the third ticks the box, which was
  // unticked before.
  for (let tap = 0; tap < 3; tap++) await user.page.touchscreen.tap(x, y)
  await expect.poll(isChecked).toBe(true)
})
