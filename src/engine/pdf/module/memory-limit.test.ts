/*
 * Builds tiny inputs that expand enormously, one through nested drawing and one through
 * compression, and expects an undefined pixmap or a RangeError instead of a finished result.
 */
import { decodePDFRawStream, PDFName } from '@cantoo/pdf-lib'
import { expect, test } from 'vitest'
import { openPdfFile } from '../file/pdf-file'
import { CDrawingFile } from './drawing-file'
import { pdfOf, startRealModule } from './pdf-files.test-model'
import { limitUnpacking } from './unpacking-limit'

test('a page that would draw billions of nested forms stays empty', async () => {
  const file = await pdfOf({})
  const { context } = file
  let inner = context.register(context.stream('0 0 9 9 re f', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 9, 9] }))
  // Each level draws the form of the level before ten times, so ten levels turn one "/F Do" into
  // 10^10 rectangles, although the file holds only eleven small forms.
  for (let level = 0; level < 10; level++) {
    const form = { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 9, 9], Resources: { XObject: { F: inner } } }
    inner = context.register(context.stream('/F Do '.repeat(10), form))
  }
  const [first] = file.getPages()
  first!.node.normalizedEntries().Resources.set(PDFName.of('XObject'), context.obj({ F: inner }))
  first!.node.set(PDFName.of('Contents'), context.register(context.stream('/F Do')))
  const module = new CDrawingFile(await startRealModule())
  openPdfFile(new Uint8Array(await file.save()), module)
  expect(module.getPagePixmap(0, 30, 40, 0xffffff)).toBeUndefined()
}, 30_000)

test('a small stream that would fill the memory is not unpacked', async () => {
  await limitUnpacking()
  const { context } = await pdfOf({})
  // Zeros deflate by a factor of about a thousand, so these 150 MB shrink to roughly 150 kB.
  const packed = context.flateStream(new Uint8Array(150_000_000))
  expect(() => decodePDFRawStream(packed).decode()).toThrow(RangeError)
})
