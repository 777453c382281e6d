import { expect } from 'vitest'
import type { WordEditor } from '../../src/engine/word/editor/word-editor'
import { DocumentUser } from './editor-user'
import { test } from './page-test'

const photo = 'src/editor91/debug/sample-sheet.png'

const kinds = (editor: WordEditor) => editor.zyl_getSelectedDrawings()?.kind

test('a photo and a star come into a letter, which flows around them on both pages', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page } = user
  // A saved file says when it was written.
  await page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('contract')
  const start = await user.bytes()

  await user.openPanel('add', 'Shape')
  await user.choose('Star')
  await user.openPanel('edit')
  await user.choose('Wrap', 'Tight')
  await user.choose('Back')
  await user.closePanel()
  const star = () =>
    user.ask(editor => {
      const { x, y } = editor.zyl_getSelectedDrawings()!.value.Position!
      return [Math.round(x), Math.round(y)]
    })
  expect(await star()).toEqual([53, 96])
  // Its middle goes from the middle of the first page to the upper part of the second.
  await user.drag([195, 245], [195, 560])
  expect(await star()).toEqual([53, 51])
  await page.touchscreen.tap(195, 555)
  await page.keyboard.type('Star')

  await page.touchscreen.tap(190, 118)
  expect(await user.ask(kinds)).toBeUndefined()
  const chooser = page.waitForEvent('filechooser')
  await user.openPanel('add', 'Picture')
  await user.choose('Picture from library')
  await (await chooser).setFiles(photo)
  await expect.poll(() => user.ask(kinds)).toBe('image')
  await user.openPanel('edit')
  await user.choose('Wrap', 'Square')
  await user.choose('Back')
  await user.closePanel()
  await user.ask(editor => editor.zyl_setWatermark({ text: 'Draft' }))

  const end = await user.bytes()
  await user.undoAll()
  expect(await user.bytes()).toBe(start)
  await user.open(Buffer.from(end))
  // The photo has moved text and star further down.
  await page.touchscreen.tap(195, 725)
  expect(await user.ask(kinds)).toBe('shape')
  await page.touchscreen.tap(195, 250)
  expect(await user.ask(kinds)).toBe('image')
})
