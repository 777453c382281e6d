/*
 * Fills in forms by touch: text fields, lists, check boxes, options, a photo, and a text range
 * that may be edited in a protected document. The sample form is used once without a restriction,
 * to check undo, and once restricted, to check that input goes only where it is allowed and ends
 * up in the saved file. The last test builds its own small document in the test process and opens
 * it in the page as a file. The text of the document is the main evidence, since ticks and options
 * are characters in it.
 */
import { expect } from 'vitest'
import { writeDocyFile } from '../../src/engine/common/binary/word/docy-file-writer'
import { CRangeMark, CRangePermission, EditorGroup } from '../../src/engine/word/document/range-marks'
import { editorWith } from '../../src/engine/word/editor/word-editor.test-model'
import { DocumentUser, type Point } from './editor-user'
import { awaitedLater, test } from './page-test'

// Positions of the content controls in the sample, in pixels of the page.
const name: Point = [96, 126]
const boat: Point = [94, 138]
const electricity: Point = [90, 173]
const season: Point = [127, 185]
const callSign: Point = [140, 209]
const photo: Point = [118, 258]
const remark: Point = [80, 335]
const copyBox: Point = [104, 88]
const agreedBox: Point = [87, 354]
const signed: Point = [124, 354]

/**
 * White space is collapsed, so that paragraphs and controls can be compared as one line. Only the
 * first 1000 characters are read.
 */
const textOf = async (user: DocumentUser) =>
  (await user.ask(editor => editor.zyl_getDocumentHead(1000))).replaceAll(/\s+/g, ' ')

test('a form can be typed into and chosen from, and undo restores the original file', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page } = user
  await user.open('form')
  const atStart = await user.bytes()
  await page.touchscreen.tap(...name)
  await page.keyboard.type('Ann')
  await page.touchscreen.tap(...electricity)
  await page.touchscreen.tap(...season)
  // The two options belong together: choosing the season clears "One night".
  await expect.poll(() => textOf(user)).toContain('Electricity ☒ One night ○ or the season ◉')
  const openBoats = async () => {
    await page.touchscreen.tap(...boat)
    // The button is next to the frame of the control.
    await page.touchscreen.tap(123, 132)
    await user.frame.locator('.panel-page').first().waitFor()
  }
  await openBoats()
  // The list of a control closes when the control is removed.
  await user.ask(editor => editor.zyl_removeContentControl())
  await user.panelIsClosed()
  // Undo brings the control back, so its list can be opened a second time and used.
  await user.ask(editor => editor.zyl_undo())
  await openBoats()
  await user.choose('Sloop')
  await user.panelIsClosed()
  await expect.poll(() => textOf(user)).toContain('Name: Ann Boat: Sloop Home harbour: Choose an item')
  await user.pressAll('undo')
  expect((await user.bytes()) === atStart).toBe(true)
})

test('filling in a form changes only its controls, and the saved file contains all values', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page } = user
  await user.open('form')
  // From here on, only the controls accept input. The tap below lands outside of them and must not
  // ask for a keyboard.
  await user.ask(editor => editor.zyl_addRestriction(4))
  const inputKind = () => user.ask(editor => editor.input.inputKind())
  await page.touchscreen.tap(100, 311)
  expect(await inputKind()).toBe('none')
  await page.touchscreen.tap(...name)
  await page.keyboard.type('Ann')
  // The list of the control opens, but no menu, even though the cursor was close to the control.
  await page.touchscreen.tap(...boat)
  await user.frame.locator('.panel-page').first().waitFor()
  expect(await user.frame.getByText('Select all').count()).toBe(0)
  await user.choose('Ketch')
  await user.panelIsClosed()
  await page.touchscreen.tap(...callSign)
  await expect.poll(inputKind).toBe('text')
  await page.keyboard.type('HARBOUR')
  await page.touchscreen.tap(...electricity)
  await expect.poll(() => textOf(user)).toContain('Electricity ☒')
  await page.touchscreen.tap(...remark)
  // The remark already contains "None so far.", and the new words have to follow it.
  await page.keyboard.press('End')
  await page.keyboard.type(' But thanks!')
  await expect.poll(() => textOf(user)).toContain('None so far. But thanks!')
  // A check box above the text or in a drawing needs only one tap, wherever the cursor was.
  const isChecked = (alias: string) =>
    user.ask((editor, name) => {
      const [control] = editor.page!.marks.controls.controlsAtCursor()
      return control?.settings.alias === name && control.settings.checkBox?.checked
    }, alias)
  await page.touchscreen.tap(...copyBox)
  await expect.poll(() => isChecked('Copy')).toBe(true)
  await page.touchscreen.tap(...agreedBox)
  await expect.poll(() => isChecked('Agreed')).toBe(true)
  await page.touchscreen.tap(...signed)
  await expect.poll(inputKind).toBe('text')
  await page.keyboard.type('Ann')
  // A small screenshot serves as the photo, so the test needs no picture file.
  const picture = await page.screenshot({ clip: { x: 60, y: 100, width: 100, height: 70 } })
  const chooser = awaitedLater(page.waitForEvent('filechooser'))
  await page.touchscreen.tap(...photo)
  await user.choose('Picture from library')
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: picture })
  await user.panelIsClosed()
  const isPhotoThere = () =>
    user.ask(
      editor => editor.document.drawings !== undefined && editor.history.canUndo() && editor.isDocumentModified(),
    )
  await expect.poll(isPhotoThere).toBe(true)

  // The bytes are opened by a second user in a new page, so the values can only come from the
  // file, not from the first editor.
  const saved = await user.saveToQuit()
  const reader = new DocumentUser(await openPage('about:blank'))
  await reader.open(saved)
  // No option was tapped in this test, so "One night" is still chosen, and the skipper still shows
  // the hint of an empty field.
  expect(await textOf(reader)).toContain(
    'Electricity ☒ One night ◉ or the season ○ Skipper Your text here Call sign HARBOU',
  )
})

test('a tap at either end of an editable range starts typing there, even if the cursor was outside', async ({
  openPage,
}) => {
  const { document } = editorWith('Name¶Ann|')
  const [, line] = document.paragraphs
  // The end mark goes before the last item of the line and the start mark before the first, so
  // "Ann" lies between them. Both have the id 1, which makes them a pair.
  line!.putIn(line!.content.length - 1, [new CRangeMark('1', false)])
  line!.putIn(0, [new CRangeMark('1', true, new CRangePermission({ group: EditorGroup.Everyone }))])
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open(Buffer.from(writeDocyFile(document)))
  await user.ask(editor => editor.zyl_addRestriction(4))
  const { page } = user
  await page.touchscreen.tap(200, 116)
  await page.keyboard.type('a')
  // This moves the cursor to "Name", outside the range, before the second tap. The first tap,
  // right of the text, made "Anna" out of "Ann", and the second one, at its left, makes "JoAnna".
  await page.keyboard.press('Control+Home')
  await page.touchscreen.tap(62, 116)
  await page.keyboard.type('Jo')
  await expect.poll(() => textOf(user)).toBe('Name JoAnna')
})
