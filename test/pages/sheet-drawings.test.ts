/*
 * Inserts photos, stars, hand drawings and text boxes into a budget sheet, and checks them through
 * the editor's own answers and through screenshots. `User` adds questions about the selected
 * drawing to the common sheet user, and `photo` makes pictures in memory, so no image files are
 * needed. Most steps build on the selection that the step before left behind, so their order
 * matters. The last two tests prepare their text boxes by calling the editor directly, and then
 * type and tap like a user.
 */
import { crc32, deflateSync } from 'node:zlib'
import { expect, inject } from 'vitest'
import { SheetUser } from './editor-user'
import { awaitedLater, test, textIsStable } from './page-test'

class User extends SheetUser {
  /** Returns the common position and size of the selected drawings on the sheet, in mm. */
  selected(): Promise<{ x: number; y: number; width: number; height: number; name: string | undefined } | undefined> {
    return this.ask(editor => {
      // Without a selected drawing, the result is undefined. Tests use this to check that nothing
      // is selected. A missing position or size counts as 0.
      const { value } = editor.zyl_getSelectedDrawings() ?? {}
      if (!value) return undefined
      const { x = 0, y = 0 } = value.Position ?? {}
      return { x, y, width: value.Width ?? 0, height: value.Height ?? 0, name: value.Name }
    })
  }

  imageOfSelected(): Promise<string | undefined> {
    return this.ask(editor => editor.zyl_getSelectedDrawings()?.value.ImageUrl ?? undefined)
  }

  /** Returns a screenshot of the sheet after it has stopped changing. */
  async picture(): Promise<Buffer> {
    // Screenshots are compared byte by byte, so one taken during a late redraw would differ for no
    // good reason.
    await textIsStable(this.page)
    return this.grid.screenshot()
  }
}

/** Returns a PNG picture whose colours change from left to right and from top to bottom. */
function photo(width: number, height: number): Buffer {
  // A row starts with filter type 0, which means unchanged bytes, followed by red, green and blue
  // for each pixel. The pixel at x = 10, y = 100 gets 10, 200, 120. Values wrap at 256, so at y =
  // 128 green starts again at 0.
  const row = (y: number) => [0, ...Array.from({ length: width }, (_, x) => [x & 255, (y * 2) & 255, 120]).flat()]
  const chunk = (type: string, data: Buffer): Buffer => {
    // The checksum covers the type and the data, but the length counts the data alone.
    const body = Buffer.concat([Buffer.from(type), data])
    const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(data.length)
    check.writeUInt32BE(crc32(body))
    return Buffer.concat([length, body, check])
  }
  // The first eight bytes are filled with the width and height below. Then come 8 bits per
  // channel, colour type 2 for RGB without a palette, and zeros for the standard compression, the
  // standard filters and no interlacing.
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0])
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  const pixels = deflateSync(Buffer.from(Array.from({ length: height }, (_, y) => row(y)).flat()))
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([signature, chunk('IHDR', header), chunk('IDAT', pixels), chunk('IEND', Buffer.alloc(0))])
}

test('a star and a photo can be inserted, written in, coloured and dragged, and are unchanged in the saved file', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('budget')

  await user.select('B5')
  await user.openPanel('add', 'Shape')
  await frame.getByLabel('Star', { exact: true }).tap()
  await user.panelIsClosed()
  const inserted = (await user.selected())!
  expect(inserted.name).toBe('Shape 1')
  const text = frame.getByLabel('Cell content')
  await text.tap()
  // While the star is selected, the field for cells stays empty and a tap doesn't focus it, so
  // typing can't change a cell by accident.
  expect(await text.evaluate(field => [(field as HTMLTextAreaElement).value, field.matches(':focus')])).toEqual([
    '',
    false,
  ])

  // A tap on the selected star puts the cursor into its text.
  const middle = [157, 218] as const
  await user.tap(...middle)
  await page.keyboard.type('Hi')
  await user.openPanel('edit')
  await frame.getByText('Fill', { exact: true }).tap()
  await frame.locator('.palette-colors').nth(1).getByLabel('red', { exact: true }).tap()
  await user.closePanel()

  // The width can be 0 for a moment while a finger changes it, and the line must keep its colour.
  const lineColor = () =>
    user.ask(editor => {
      const { stroke } = editor.zyl_getSelectedDrawings()!.value.ShapeProperties!
      return stroke?.color && [stroke.color.r, stroke.color.g, stroke.color.b]
    })
  const lineBefore = await lineColor()
  await user.openPanel('edit')
  await frame.getByText('Line', { exact: true }).tap()
  for (const width of ['0', '3']) await frame.getByLabel('Line width').fill(width)
  expect(await lineColor()).toEqual(lineBefore)
  await user.closePanel()

  // Drags the star from cells that scroll to cells that are frozen.
  await user.select('A1')
  // Selecting the cell before has deselected the star. This tap therefore selects it again instead
  // of putting the cursor into its text, and the drag moves the whole star.
  await user.tap(...middle)
  await user.dragOnGrid([157, 240], [217, 140])
  const dragged = (await user.selected())!
  // The finger goes 60 pixels to the right and 100 up. The limits are in mm and well below that
  // way, so they don't depend on the exact scale.
  expect([dragged.x > inserted.x + 10, dragged.y < inserted.y - 20]).toEqual([true, true])

  await user.select('A6')
  await user.openPanel('add', 'Image')
  // The wait starts before the tap, because the event could otherwise pass before anyone listens.
  const chooser = awaitedLater(page.waitForEvent('filechooser'))
  await frame.getByText('Picture from library').tap()
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: photo(240, 160) })
  await expect.poll(async () => (await user.selected())?.name).toBe('Picture 1')
  const picture = (await user.selected())!

  await page.route('**/other.png', route => route.fulfill({ contentType: 'image/png', body: photo(60, 40) }))
  const address = new URL('other.png', inject('siteAddress')).href
  await user.openPanel('edit')
  await user.choose('Picture from address')
  await frame.getByLabel('Address of the image').fill(address)
  const shown = await user.imageOfSelected()
  await frame.getByRole('button', { name: 'Insert image' }).tap()
  // Only a change is expected here, because the editor may name the picture differently than the
  // address that was typed.
  await expect.poll(() => user.imageOfSelected()).not.toBe(shown)
  await user.closePanel()

  await user.select('A1')
  expect(await user.selected()).toBeUndefined()
  await user.openPanel('edit')
  await frame.getByText('Cell', { exact: true }).tap()
  // Moves the picture below down with its cells. The last checks rely on this: the reopened
  // picture must be more than 5 mm lower than `picture`.
  await frame.getByText('Insert rows above').tap()
  await user.closePanel()
  await user.select('D13')
  const before = await user.picture()

  await user.open(await user.saveToQuit())
  expect((await user.picture()).equals(before)).toBe(true)
  await user.tap(60, 300)
  const reopened = (await user.selected())!
  expect([reopened.name, reopened.y > picture.y + 5]).toEqual(['Picture 1', true])
  // With one digit, the widths may differ by less than 0.05 mm, which allows for rounding in the
  // file.
  expect(reopened.width).toBeCloseTo(picture.width, 1)
})

test('a finger can draw over cells, also on another sheet, and undo removes the drawing', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  const { frame } = user
  await user.open('budget')
  await user.openPanel('add')
  await frame.getByRole('tab').last().tap()
  await frame.getByText('Draw by hand').tap()
  const eraser = frame.getByLabel('Eraser', { exact: true })
  expect(await eraser.isDisabled()).toBe(true)
  await user.dragOnGrid([100, 240], [217, 300])
  await expect.poll(() => eraser.isEnabled()).toBe(true)
  // Counts the drawings of the sheet that is shown, so the number falls to 0 when another sheet is
  // opened.
  const drawings = () => user.ask(editor => editor.workbook.activeSheet!.drawings.list.length)
  await user.select('B2')
  await user.dragOnGrid([100, 300], [217, 360])
  // Drawing by hand stays on after a cell is selected, after text is typed and after the sheet
  // changes: each later drag must add one more drawing without a new tap on the button.
  await expect.poll(drawings).toBe(2)
  await frame.getByLabel('Cell content').fill('typed')
  await user.dragOnGrid([100, 360], [217, 420])
  await expect.poll(drawings).toBe(3)
  await frame.getByText('Monthly costs', { exact: true }).tap()
  await expect.poll(drawings).toBe(0)
  await user.dragOnGrid([100, 240], [217, 300])
  await expect.poll(drawings).toBe(1)
  await frame.locator('#btn-undo').tap()
  // The eraser is enabled only while the sheet has something to erase, so its state shows that
  // undo removed the only drawing of this sheet.
  await expect.poll(() => eraser.isDisabled()).toBe(true)
})

test('in a text box, a tap at the cursor offers its link, and a tap on selected text opens the menu', async ({
  openPage,
}) => {
  const user = new User(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('budget')
  await user.select('B8')
  await user.ask(editor => {
    editor.zyl_addShapeOnSheet('textRect')
    editor.zyl_editShapeText()
  })
  await page.keyboard.type('some words for a link')
  await page.keyboard.press('Control+A')
  await user.ask(editor => editor.zyl_insertLink({ address: 'example.com', text: '', tip: '' }))
  await page.keyboard.press('Home')
  // The cursor now stands after the first letter, inside the link. The box starts at the selected
  // cell B8, so a tap 14 pixels from the corner of that cell hits the cursor.
  await page.keyboard.press('ArrowRight')
  const { x, y } = await user.boxOf('B8')
  await user.tap(x + 14, y + 14)
  await frame.getByText('Open link', { exact: true }).waitFor()

  await page.keyboard.press('Control+A')
  // The tap is far from the first one, because two taps at the same place would select a word.
  await user.tap(x + 95, y + 14)
  await frame.getByText('Copy', { exact: true }).waitFor()
  expect(await user.ask(editor => editor.zyl_getShownText())).toMatch(/^some words for a link/)
})

test('in a text box, letters typed after an undo are added to the remaining text', async ({ openPage }) => {
  const user = new User(await openPage('about:blank'))
  const { page, frame } = user
  await user.open('budget')
  await user.ask(editor => {
    editor.zyl_addShapeOnSheet('textRect')
    editor.zyl_editShapeText()
  })
  const protocol = await page.context().newCDPSession(page)
  await page.keyboard.type('Our garden ')
  for (const text of ['plan', 'path']) {
    // Composes a word as the keyboards of phones do. Its letters are still provisional when undo
    // is tapped, which ordinary key presses would not test.
    await protocol.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    await frame.locator('#btn-undo').tap()
    await protocol.send('Input.insertText', { text: 's' })
  }
  await page.keyboard.press('Control+A')
  // Each round loses its composed word and keeps its "s". The second undo must remove "path"
  // without the "s" of the first round, hence "ss".
  expect(await user.ask(editor => editor.zyl_getShownText().trim())).toBe('Our garden ss')
})
