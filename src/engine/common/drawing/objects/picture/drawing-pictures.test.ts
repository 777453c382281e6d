/*
 * Checks what drawings look like as images: the preview of a group, lock frames, a picture that
 * has only a fill and a line, and textures for animation. Drawing goes to a real canvas, so the
 * tests can read sizes and pixels. `RedBox` stands in where a plain colour and the result of
 * `drawLocks` are all that matters.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test, vi } from 'vitest'
import { emuPerMillimetre } from '../../../base/constants/units'
import { platform } from '../../../base/platform'
import { resetEngine } from '../../../base/reset-engine'
import { Matrix2D } from '../../../graphics/matrix-2d'
import type { RendererBase } from '../../../graphics/renderer-base'
import { solidFillFromRgb } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { drawLocks } from '../drawing-locks'
import { drawingFields, shapeFields, transformFields } from '../drawing-props'
import { placed, placedGroup, TestPage } from '../drawings.test-model'
import { CPictureShape } from './picture-shape'
import { getBase64Img } from './preview-image'
import { renderToTexture } from './render-to-texture'
import { addToGroup } from '../shape/shape-group'

/** Picture that draws itself as a red box with its lock frame. */
class RedBox extends CPictureShape {
  override draw(renderer: RendererBase): void {
    renderer.setTransformMatrix(this.transform)
    renderer.setBrushColor(255, 0, 0, 255)
    renderer.fillRect(0, 0, this.extX, this.extY)
    this.hasShownLock = drawLocks(this, renderer, this.transform)
  }

  /**
   * Answer of `drawLocks` at the last drawing, undefined before the first.
   */
  hasShownLock: boolean | undefined
}

beforeEach(() => {
  resetEngine()
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
})

test('the picture of a group is reused until something in it changes, and shows no lock frames', () => {
  const group = placedGroup()
  const box = placed(new RedBox(), { width: 25.4, height: 12.7 })
  box.lock = 'other'
  addToGroup(group, box)
  group.recalculate()
  const url = getBase64Img(group)
  expect(url).toMatch(/^data:image\/png/)
  // 25.4 mm by 12.7 mm at 96 pixels per inch are 96 by 48 pixels. The box is locked by another
  // user, yet `false` shows that it was drawn without its frame.
  expect([group.previewImage?.pixelWidth, group.previewImage?.pixelHeight, box.hasShownLock]).toEqual([96, 48, false])
  const draw = vi.spyOn(box, 'draw')
  // The same URL without a single call of `draw` proves that the stored preview was used.
  expect([getBase64Img(group), draw.mock.calls.length]).toEqual([url, 0])
  transformFields.extX.set(box, 10)
  group.recalculate()
  expect(getBase64Img(group)).not.toBe(url)
  // A group whose parent is of the kind `notes` gets an empty string instead of a preview.
  drawingFields.parent.set(group, Object.assign(new TestPage(), { drawingParentKind: 'notes' }))
  expect(getBase64Img(group)).toBe('')
})

test('a locked drawing has a lock frame unless the page hides it', () => {
  const box = placed(new RedBox())
  const drawLockFrame = vi.fn<RendererBase['drawLockFrame']>()
  const renderer = { setTransformMatrix() {}, drawLockFrame } as unknown as RendererBase
  expect(drawLocks(box, renderer, box.transform)).toBe(false)
  box.lock = 'other'
  expect(drawLocks(box, renderer, box.transform)).toBe(true)
  // The frame is given in the drawing's own coordinates, from its corner to its size of 10 by 10,
  // because the transform is passed separately.
  expect(drawLockFrame).toHaveBeenCalledWith('other', 0, 0, 10, 10)
  // The page has the last word: the box is still locked, but its parent answers `none`.
  drawingFields.parent.set(box, Object.assign(new TestPage(), { getShownLock: () => 'none' }))
  expect(drawLocks(box, renderer, box.transform)).toBe(false)
})

test('a picture without an image shows its fill and its line', () => {
  const picture = placed(new CPictureShape(), { width: 20, height: 20 })
  shapeFields.fill.set(picture, solidFillFromRgb(0, 255, 0))
  shapeFields.ln.set(picture, new CLineSpec({ w: 2 * emuPerMillimetre, fill: solidFillFromRgb(255, 0, 0) }))
  picture.recalculate()
  const texture = renderToTexture(picture, { scale: 10 })!
  const pixelAt = (x: number, y: number) => [...texture.canvas.getContext('2d')!.getImageData(x, y, 1, 1).data]
  const middle = texture.canvas.width / 2
  // At 10 pixels per mm the 2 mm line is 20 pixels thick. Row 10 of the texture lies within the
  // line at the top edge, while the middle shows the fill.
  expect([pixelAt(middle, middle), pixelAt(middle, 10)]).toEqual([
    [0, 255, 0, 255],
    [255, 0, 0, 255],
  ])
})

test('a texture contains only the drawing, at the position that the animation gives it', () => {
  const box = placed(new RedBox(), { x: 10, y: 20, width: 4, height: 2 })
  const still = renderToTexture(box, { scale: 10 })
  expect([still?.x, still?.y, still?.canvas.width, still?.canvas.height]).toEqual([10, 20, 40, 20])
  const turned = renderToTexture(box, { scale: 10, state: { transform: new Matrix2D().rotate(Math.PI / 2) } })
  // The transform of the animation applies after the drawing's own. A quarter turn takes x, y to
  // -y, x, so the box from 10, 20 to 14, 22 lands between -22 and -20 across and 10 and 14 down.
  // Its 4 mm are now the height, 40 pixels.
  expect([turned?.x, turned?.y, turned?.canvas.height]).toEqual([expect.closeTo(-22), expect.closeTo(10), 40])
  const pixel = turned?.canvas.getContext('2d')?.getImageData(10, 20, 1, 1).data
  expect([...(pixel ?? [])]).toEqual([255, 0, 0, 255])
  // A drawing without width has no pixels to show, so callers must expect undefined.
  expect(renderToTexture(placed(new RedBox(), { width: 0 }), { scale: 10 })).toBeUndefined()
})
