/** Measures how long a finger waits for a PDF file of 1,000 pages, at phone size with a slowed-down processor. */
import type { PdfEditor } from '../src/engine/pdf/editor/pdf-editor'
import type { CDrawingFile } from '../src/engine/pdf/module/drawing-file'
import { serveSlowPhones } from './support/slow-phone'

/**
 * Describes the window of the browser page for the functions that run there. It also opens a way
 * to the module behind the file, whose memory is read at the end.
 */
interface PdfWindow {
  readonly editor: PdfEditor & { readonly viewer: { readonly file: { readonly module: CDrawingFile } } }
}

const phones = await serveSlowPhones()
const { page, touch, zoomIn, measure } = await phones.open('editor91/debug/pdf.html?file=long')

const opening = await page.evaluate(async () => {
  const { viewer } = (window as unknown as PdfWindow).editor
  // Opens a copy of the bytes, so the new file does not share its buffer with the one that the
  // viewer still holds at this point.
  const bytes = viewer.file.bytes.slice()
  const start = performance.now()
  await viewer.open(bytes)
  // Waits for the next animation frame after opening, so the time includes work that the viewer
  // leaves until then.
  await new Promise(requestAnimationFrame)
  return performance.now() - start
})
console.log(`1,000 pages, shown after ${opening.toFixed(0)} ms`)

// The first canvases allocate memory, and later ones reuse it.
for (const what of ['scrolling, reading text', 'scrolling again']) {
  await measure(what, async () => {
    for (let fling = 0; fling < 10; fling++) {
      await touch('touchStart', [200, 700])
      for (let y = 700; y > 200; y -= 60) await touch('touchMove', [200, y])
      await touch('touchEnd')
      await page.waitForTimeout(700)
    }
  })
}
await measure('zooming', zoomIn)
// The search bar does the same when it opens.
await page.evaluate(() => (window as unknown as PdfWindow).editor.zyl_selectSearchingResults(true))
// Gives the page time to settle after the switch above, so that work is not counted as searching.
await page.waitForTimeout(1000)
await measure('searching', async () => {
  await page.evaluate(() => (window as unknown as PdfWindow).editor.zyl_findText({ text: 'letters' }))
  await page.waitForTimeout(3000)
})

const sizes = await page.evaluate(async () => {
  const { editor } = window as unknown as PdfWindow
  // Jumps to every second page, 500 jumps for 1,000 pages, and waits for a frame after each.
  // Without the wait, the jumps would follow each other without anything being drawn between them.
  for (let index = 0; index < editor.viewer.pageCount; index += 2) {
    editor.zyl_goToPage(index)
    await new Promise(requestAnimationFrame)
  }
  const { pictures, elements } = editor.page!
  // A canvas pixel takes four bytes, one each for red, green, blue and alpha, so a million pixels
  // count as 4 MB. This is calculated from the sizes and not measured.
  const canvases = 4 * (pictures.pixelCount + elements.overlay.width * elements.overlay.height)
  // HEAPU8 spans the whole memory of the module. Its length includes parts that are free again, so
  // it shows how far the memory has grown and not what is in use now.
  return { canvases, module: editor.viewer.file.module.module.pdfium.HEAPU8.length }
})
const megabytes = (size: number) => `${(size / 1e6).toFixed(0)} MB`
console.log(
  `all pages seen: canvases ${megabytes(sizes.canvases)}, module with file and pages ${megabytes(sizes.module)}`,
)

await phones.close()
