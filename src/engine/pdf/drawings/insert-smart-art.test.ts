import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)

test('a new diagram has a fifth of the height of the page', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ size: [1000, 200] })).save()))
  await editor.zyl_addSmartArt(7)
  const { left, top, right, bottom } = editor.document.pages[0]!.objects.drawings[0]!.bounds
  expect([right - left, bottom - top].map(Math.round)).toEqual([667, 40])
})

test('a diagram is saved as a stamp for other programs, and is a diagram again when the file is reopened', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  await editor.zyl_addSmartArt(7)
  const saved = await editor.writeFile()
  expect((await readByOtherLibrary(saved)).map(({ subtype }) => subtype)).toEqual(['Stamp'])
  const again = await openInEditor(saved)
  expect(again.document.pages[0]!.objects.drawings.map(({ drawing }) => drawing?.kind)).toEqual(['smartArt'])
  expect(await again.writeFile()).toEqual(saved)
})
