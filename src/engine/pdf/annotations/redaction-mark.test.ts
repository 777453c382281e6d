/*
 * Checks how redaction marks look and which object a tap finds. The first test draws pages on a
 * white canvas and reads single pixels: before selection, while selected, in the saved file as
 * pdf.js renders it, and after applying. The second compares the layer hit at two points with and
 * without the restriction to forms.
 */
import { createCanvas } from '@napi-rs/canvas'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { beforeEach, expect, test } from 'vitest'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { resetEngine } from '../../common/base/reset-engine'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { setMouseDownObject } from '../document/active-object'
import { objectAt } from '../document/page-object'
import { textForm } from '../forms/form.test-model'
import { pdfOf } from '../module/pdf-files.test-model'
import { drawPageObjects } from '../viewer/page-layers'
import { openInEditor } from './annotated-file.test-model'
import { addRedactMarks } from './markup-commands'

beforeEach(resetEngine)

const width = 300
const height = 400
/**
 * One point is 1/72 inch, or 25.4 / 72 mm, so the canvas has one pixel per point and pixel
 * positions can be compared with quads directly.
 */
const size = { width, height, widthMm: (width * 25.4) / 72, heightMm: (height * 25.4) / 72 }

function whiteCanvas() {
  const canvas = createCanvas(width, height)
  const context = canvas.getContext('2d')
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  return { canvas, colorAt: (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data.subarray(0, 3)] }
}

test('a mark covers its text only after it is applied, also while it is selected and in other programs', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  editor.zyl_addPage(1)
  const quads = [[40, 90, 100, 90, 40, 120, 100, 120]]
  const marks = addRedactMarks(editor.document, [
    { page: 0, quads },
    { page: 1, quads },
  ])
  // The quad spans x 40 to 100 and y 90 to 120, so the first pixel lies on its left outline and
  // the second in its middle.
  const shown = (page: number) => {
    const { canvas, colorAt } = whiteCanvas()
    const context = canvas.getContext('2d') as unknown as CanvasRenderingContext2D
    drawPageObjects(editor.document.pages[page]!, new CanvasGraphics(context, size), 'screen')
    return [colorAt(40, 105), colorAt(70, 105)]
  }
  // The outline is one point wide and centred on x = 40, so it covers only half of that pixel. The
  // colour is blended, and red only has to lead clearly.
  const isRed = (red: number, green: number) => red > green + 60
  const white = [255, 255, 255]
  expect(shown(0)[1]).toEqual(white)
  setMouseDownObject(editor.document, marks[0])
  const [[red = 0, green = 0] = [], [grey = 0] = []] = shown(0)
  // Black with alpha 90 over white gives 255 - 90 = 165, which lies within the accepted range of
  // grey.
  expect([isRed(red, green), grey > 140 && grey < 200]).toEqual([true, true])

  const loading = getDocument({ data: new Uint8Array(await editor.writeFile()), verbosity: 0 })
  const page = await (await loading.promise).getPage(1)
  const { canvas, colorAt } = whiteCanvas()
  const viewport = page.getViewport({ scale: 1 })
  await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport }).promise
  await loading.destroy()
  expect(colorAt(70, 105)).toEqual(white)

  expect(await editor.zyl_applyRedaction()).toBe(true)
  // Page 1 was added in the editor. The engine fills applied marks itself only on pages without an
  // originIndex, so the black pixel is expected there.
  expect(shown(1)[1]).toEqual([0, 0, 0])
})

test('a tap on a mark selects the mark, but the form field under it if the user may only fill in the form', async () => {
  const file = await textForm({ name: {} })
  const editor = await openInEditor(await file.save({ useObjectStreams: false }))
  const { document } = editor
  addRedactMarks(document, [{ page: 0, quads: [[40, 20, 100, 20, 40, 60, 100, 60]] }])
  // The mark ends at x = 100, so 70 hits it and 150 reaches only the field.
  const layersHit = () => [70, 150].map(x => objectAt(document.pages[0]!, { x, y: 40 })?.layer)
  expect(layersHit()).toEqual(['annotations', 'fields'])
  editor.zyl_setRestriction(c_oZylRestrictionType.OnlyForms)
  expect(layersHit()).toEqual(['fields', 'fields'])
})
