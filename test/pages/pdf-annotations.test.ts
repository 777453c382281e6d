/*
 * Edits the annotations of one sample PDF by touch, mouse and keyboard, and reads the result from
 * the editor's document model. Each test first reads texts or counts from the opened file and
 * builds its expected values from them. Changes reach the model some time after a tap, so they are
 * polled before the next step relies on them.
 */
import { PDFDict, PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { expect } from 'vitest'
import type { CPdfAnnotation } from '../../src/engine/pdf/annotations/annotation'
import { stableBox, test } from './page-test'
import { PdfUser } from './pdf-user'

test('a word can be highlighted, another highlight deleted, and the saved file contains the result', async ({
  openPage,
}) => {
  const user = new PdfUser(await openPage('about:blank'))
  await user.open('annotated')
  const { frame, page } = user
  // A highlight without a comment gives an empty string, which tells a newly made one from the one
  // that carries a remark.
  const highlights = () =>
    user.ask(({ document }) =>
      (document.pages[0]!.objects.annotations as object[] as CPdfAnnotation[])
        .filter(({ type }) => type === 8)
        .map(({ comment }) => comment?.text ?? ''),
    )
  const [remark] = await highlights()

  await user.hold(await user.placeOf('owner'))
  await frame.getByText('Highlight', { exact: true }).tap()
  await expect.poll(highlights).toEqual([remark, ''])
  // This spot belongs to the older highlight: after the deletion only the empty text of the new
  // one is left.
  await page.touchscreen.tap(...(await user.placeOf('840 a')))
  await frame.getByText('Delete', { exact: true }).tap()
  await expect.poll(highlights).toEqual([''])

  const saved = await PDFDocument.load(await user.saveToQuit())
  const entries = saved.getPage(0).node.Annots()!.asArray()
  // Entries can be references or dictionaries, and `lookupMaybe` resolves both. A name turned into
  // a string keeps its slash, hence '/Highlight' below.
  const kinds = entries.map(entry => String(saved.context.lookupMaybe(entry, PDFDict)?.get(PDFName.of('Subtype'))))
  expect(kinds.filter(kind => kind === '/Highlight')).toHaveLength(1)
  // Adding and deleting are one undo step each, and both can still be undone after saving.
  expect(await user.pressAll('undo')).toBe(2)
  expect(await highlights()).toEqual([remark])
})

test('a chart can be inserted, a line deleted in its panel, and a copied page is pasted after the first', async ({
  openPage,
}) => {
  const user = new PdfUser(await openPage('about:blank'))
  await user.open('annotated')
  const { frame, page } = user
  const counts = () =>
    user.ask(({ document }) =>
      document.pages.map(({ objects }) => [objects.drawings.length, objects.annotations.length] as const),
    )
  // `marks` is the number of annotations on the first page. The pairs of the other pages are kept
  // in `others` to show that no step changes them.
  const [[, marks] = [0, 0], ...others] = await counts()

  // Maps the middle of the line to the screen. A rect from 100 to 300 across and 500 to 700 down
  // gives [200, 600], and each axis is mapped from both numbers, since a transform can mix them.
  // The result is relative to the main view, so the view's own position is added before the tap.
  const [x, y] = await user.ask(({ document, viewer }) => {
    const line = (document.pages[0]!.objects.annotations as object[] as CPdfAnnotation[]).find(
      ({ type }) => type === 3,
    )!
    const { left, right, top, bottom } = line.rect
    const { pointsToScreen } = viewer.getPageTransforms(0)!
    return [(left + right) / 2, (top + bottom) / 2].map((_middle, axis, middle) =>
      axis === 0 ? pointsToScreen.mapX(middle[0]!, middle[1]!) : pointsToScreen.mapY(middle[0]!, middle[1]!),
    ) as [number, number]
  })
  const area = await stableBox(frame.locator('#id_main_view'))
  await page.touchscreen.tap(area.x + x, area.y + y)
  await user.openPanel('edit')
  await user.choose('Delete')
  await expect.poll(counts).toEqual([[0, marks - 1], ...others])

  await user.openPanel('add')
  await user.choose('Chart', 'Pie')
  await expect.poll(counts).toEqual([[1, marks - 1], ...others])
  await user.panelIsClosed()
  await user.openPanel('add')
  await user.choose('Copy this page')
  // The copy reaches the session storage later than the tap, and pasting earlier would miss it.
  await expect.poll(() => page.evaluate(() => sessionStorage.getItem('clip'))).toContain('pdfData')
  await user.ask(editor => void editor.zyl_Paste())
  // The pasted page repeats the first one as it is now, with the chart and without the line.
  await expect.poll(counts).toEqual([[1, marks - 1], [1, marks - 1], ...others])
})

test('a mouse deselects annotations and draws, and a finger that rests on marked text selects a word', async ({
  openPage,
}) => {
  const user = new PdfUser(await openPage('about:blank'))
  await user.open('annotated')
  const { frame, page } = user
  const { x, y, height } = await stableBox(frame.locator('#id_main_view'))
  const [highlight, margin] = [await user.placeOf('840 a'), [x + 8, y + height / 2] as const]
  const marks = () => user.ask(({ document }) => document.pages[0]!.objects.annotations.length)
  const before = await marks()
  await page.mouse.click(...highlight)
  expect(await user.ask(({ document }) => document.active.current?.layer)).toBe('annotations')
  await page.mouse.click(...margin)
  // If the click on the margin had left the highlight selected, this key would delete it and the
  // count would drop.
  await page.keyboard.press('Delete')
  expect(await marks()).toBe(before)

  await user.hold(highlight)
  expect(await user.ask(({ viewer }) => viewer.file?.selectedText.text)).toBe('840')
  await frame.getByText('Copy', { exact: true }).tap()
  await page.touchscreen.tap(...margin)

  await user.openPanel('add')
  await user.choose('Draw by hand')
  await user.panelIsClosed()
  // Both calls below use the same path, so the eraser passes over the stroke that was just drawn.
  const drag = async (from: number, to: number) => {
    await page.mouse.move(from, 480)
    await page.mouse.down()
    await page.mouse.move(to, 440, { steps: 4 })
    await page.mouse.up()
  }
  // Ink already in the file is removed first. The disabled eraser shows that none is left, so
  // `remaining` counts only other annotations and one stroke adds exactly 1.
  await frame.getByLabel('Erase all ink').tap()
  const eraser = frame.getByLabel('Eraser')
  await expect.poll(() => eraser.isDisabled()).toBe(true)
  const remaining = await marks()
  await drag(x + 100, x + 200)
  await expect.poll(marks).toBe(remaining + 1)
  await eraser.tap()
  await drag(x + 100, x + 200)
  await expect.poll(marks).toBe(remaining)
})
