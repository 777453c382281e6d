import { createCanvas, ImageData } from '@napi-rs/canvas'
import { beforeEach, expect, test, vi } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { openInEditor } from '../annotations/annotated-file.test-model'
import { addRedactMarks } from '../annotations/markup-commands'
import { pdfOf } from '../module/pdf-files.test-model'
import { PageImages } from './page-images'
import type { PdfPageView } from './pdf-viewer'

beforeEach(resetEngine)

test('a page that is slow to draw is drawn anew after blacking out, and after undo', async () => {
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  vi.stubGlobal('ImageData', ImageData)
  let time = 0
  platform.elapsed = () => (time += 1000)
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ lines: ['secret'] })).save()))
  const { viewer, document } = editor
  const images = new PageImages(viewer.file!)
  viewer.view = {
    ...{ overlayChanged() {}, pageChanged() {}, caretMoved() {} },
    pictureOutdated: page => images.forget(page),
  } as Partial<PdfPageView> as PdfPageView
  const [width, height] = [300, 400]
  const context = createCanvas(width, height).getContext('2d')
  const canvas = () => context as unknown as CanvasRenderingContext2D
  const isBlackAt = (x: number, y: number) => {
    const part = { x: 0, y: 0, width, height, pageWidth: width, pageHeight: height, canvas, canvasY: 0 }
    images.drawPage(document.pages[0]!, silentRenderer({}), part)
    return context.getImageData(x, y, 1, 1).data[0] === 0
  }
  // The first drawing shows that the page is slow. From then on, pieces are copied from a picture of the whole page.
  expect([isBlackAt(95, 90), isBlackAt(95, 90)]).toEqual([false, false])
  addRedactMarks(document, [{ page: 0, quads: [[40, 85, 100, 85, 40, 105, 100, 105]] }])
  expect(await editor.zyl_applyRedaction()).toBe(true)
  expect(isBlackAt(95, 90)).toBe(true)
  editor.zyl_undo()
  expect(isBlackAt(95, 90)).toBe(false)
})
