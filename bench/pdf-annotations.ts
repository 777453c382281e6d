/**
 * Measures 100 pages of a PDF file at phone size with a slowed-down processor, without annotations and with 2,000 of
 * them.
 */
import { PDFDocument, PDFName } from '@cantoo/pdf-lib'
import type { PdfEditor } from '../src/engine/pdf/editor/pdf-editor'
import { serveSlowPhones } from './support/slow-phone'

/**
 * This variable exists only in the browser page. Functions passed to page.evaluate run there and
 * cannot reach variables of this script, so values such as the bytes of the file go in as
 * arguments.
 */
declare const editor: PdfEditor

async function createFile(annotationsOnPage: number): Promise<number[]> {
  const file = await PDFDocument.create()
  const { context } = file
  for (let index = 0; index < 100; index++) {
    const page = file.addPage([595, 842])
    page.drawText(`Page ${index + 1}`, { x: 60, y: 780 })
    const annotations = Array.from({ length: annotationsOnPage }, (_, number) => {
      // Places the annotations in a grid of four columns, from the top down. Number 5 is at x = 60
      // + 120 = 180 and y = 700 - 130 = 570, and the fifth row, the last for 20 annotations, is at
      // y = 180.
      const [x, y] = [60 + (number % 4) * 120, 700 - Math.floor(number / 4) * 130]
      const common = { Type: 'Annot', F: 4, C: [0.2, 0.3, 0.9], Rect: [x, y, x + 90, y + 60] }
      // The kind and the column both follow from the number modulo 4, so each column holds one
      // kind. The first annotation is a square, which the dragging at the end relies on.
      const kinds = [
        { Subtype: 'Square', IC: [0.9, 0.9, 1] },
        { Subtype: 'Highlight', QuadPoints: [x, y + 60, x + 90, y + 60, x, y, x + 90, y] },
        { Subtype: 'Ink', InkList: [[x, y, x + 40, y + 60, x + 90, y]] },
        { Subtype: 'Text' },
      ]
      return context.register(context.obj({ ...common, ...kinds[number % kinds.length] }))
    })
    if (annotations.length > 0) page.node.set(PDFName.of('Annots'), context.obj(annotations))
  }
  return [...(await file.save())]
}

const phones = await serveSlowPhones()
const { page, touch, measure } = await phones.open('editor91/debug/pdf.html')
// The file with annotations comes last and stays open, because the dragging below needs one on the
// first page.
for (const count of [0, 20]) {
  const opening = await page.evaluate(
    async bytes => {
      const start = performance.now()
      await editor.openBytes(new Uint8Array(bytes))
      return performance.now() - start
    },
    await createFile(count),
  )
  console.log(`${100 * count} annotations, open after ${opening.toFixed(0)} ms`)
  for (const what of ['scrolling fast', 'scrolling again']) {
    await measure(what, async () => {
      // A fling is nine moves, from y = 700 to 220 in steps of 60. The pause after lifting the
      // finger leaves time for the page to go on scrolling and drawing.
      for (let fling = 0; fling < 5; fling++) {
        await touch('touchStart', [200, 700])
        for (let y = 700; y > 200; y -= 60) await touch('touchMove', [200, y])
        await touch('touchEnd')
        await page.waitForTimeout(700)
      }
    })
  }
}

await page.evaluate(() => editor.zyl_goToPage(0))
await page.waitForTimeout(2000)
/**
 * Takes a point 20 units from the left and top of the annotation's bounds. The page transform maps
 * it to the overlay, and the overlay's own position is added because touches need coordinates of
 * the window.
 */
const square = await page.evaluate(() => {
  const { left, top } = editor.document.pages[0]!.objects.annotations[0]!.bounds
  const { pointsToScreen } = editor.viewer.getPageTransforms(0)!
  const area = editor.page!.elements.overlay.getBoundingClientRect()
  return [area.x + pointsToScreen.mapX(left + 20, top + 20), area.y + pointsToScreen.mapY(left + 20, top + 20)] as const
})
// The tap and the pause come before the measurement, so the work that the tap sets off is not
// counted as dragging.
await touch('touchStart', square)
await touch('touchEnd')
await page.waitForTimeout(1000)
await measure('dragging', async () => {
  await touch('touchStart', square)
  // Makes 30 moves, from the starting point to 72.5 pixels right and 145 down.
  for (let distance = 0; distance < 150; distance += 5)
    await touch('touchMove', [square[0] + distance / 2, square[1] + distance])
  await touch('touchEnd')
  await page.waitForTimeout(500)
})
await phones.close()
