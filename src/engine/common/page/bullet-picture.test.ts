/*
 * Checks how a picture bullet's preview is drawn and which events follow when the user chooses a
 * picture for a bullet. Both tests put their own functions into the shared `platform`, so pictures
 * load, or fail to load, without a network. The preview is judged by its pixels, the dialog by a
 * log in which the replaced functions and the event callbacks record their calls in order.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { BulletType } from '../base/constants/drawing-codes'
import { c_oZylError } from '../base/constants/error-ids'
import { platform } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { CBullet, CBulletType } from '../drawing/format/bullets'
import { EventRegistry } from '../editor/event-registry'
import { imageLoader } from '../images/image-loader'
import { drawPictureBulletPreview, showBulletPictureDialog } from './bullet-picture'

/**
 * Adds the `style` object that a canvas in a page has and that this canvas would otherwise lack.
 */
const pageCanvas = (width: number, height: number) =>
  Object.assign(createCanvas(width, height), { style: {} }) as unknown as HTMLCanvasElement

beforeEach(resetEngine)

test('the preview of a picture bullet shows the whole picture, centred on white', async () => {
  platform.createCanvas = pageCanvas
  platform.screen = { pixelRatio: 2, isTouch: false }
  platform.loadPicture = async () => {
    const picture = pageCanvas(120, 60)
    picture.getContext('2d')!.fillRect(0, 0, 120, 60)
    return picture as unknown as HTMLImageElement
  }
  const children: HTMLCanvasElement[] = []
  const element = {
    clientWidth: 40,
    clientHeight: 30,
    // Finds the canvas that an earlier call has appended. This lets the last check of the test
    // prove that three calls with a picture id or without one leave a single canvas.
    querySelector: () => children[0] ?? null,
    appendChild: (canvas: HTMLCanvasElement) => (children.push(canvas), canvas),
  } as unknown as HTMLElement

  const bullet = new CBullet()
  drawPictureBulletPreview(bullet, element)
  expect(children).toEqual([])
  bullet.pictureId = 'https://x.example/star.png'
  drawPictureBulletPreview(bullet, element)
  // The picture isn't loaded yet, so the canvas is entirely white and `left` keeps its initial
  // value.
  expect(blackBox(children[0]!).left).toBe(Infinity)
  await new Promise<void>(resolve => imageLoader.load([bullet.pictureId!], resolve))
  drawPictureBulletPreview(bullet, element, 0.1)
  // The side of 60 pixels is the element's height of 30 times the pixel ratio of 2. A margin of
  // 0.1 takes 6 pixels at the left and right, which leaves a width of 48. At 120:60 the height is
  // 24, with 18 pixels above and below.
  expect(blackBox(children[0]!)).toEqual({ size: [60, 60], left: 6, top: 18, right: 54, bottom: 42 })
  expect(children.length).toBe(1)
})

/** Returns the bounds of all black pixels. All others must be white. */
function blackBox(canvas: HTMLCanvasElement) {
  const { width, height } = canvas
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, width, height)
  const box = { size: [width, height], left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
  for (let i = 0; i < width * height; i++) {
    const [x, y, pixel] = [i % width, Math.floor(i / width), data.slice(4 * i, 4 * i + 4).join()]
    if (pixel === '255,255,255,255') continue
    // Blended pixels fail here, so the edges of the picture must lie on whole pixels.
    expect(pixel).toBe('0,0,0,255')
    box.left = Math.min(box.left, x)
    box.top = Math.min(box.top, y)
    // The right and bottom bounds are exclusive, so `right - left` is the width.
    box.right = Math.max(box.right, x + 1)
    box.bottom = Math.max(box.bottom, y + 1)
  }
  return box
}

const { AddressUnreadableError } = c_oZylError.ID
const file = new File([], 'star.png')
const star = 'blob:star'
const moon = 'blob:moon'

// `files` and `addresses` are each either a list or an error id. 'start' and 'end' appear only
// once files have been chosen, and 'end' follows a failed upload too. Of two addresses, both are
// loaded but only the first goes into the bullet.
test.each([
  [
    'goes into a copy of the bullet',
    [file],
    [star, moon],
    ['start', 'load blob:star', 'load blob:moon', 'bullet with blob:star', 'end'],
  ],
  ['is not chosen', [], [], []],
  ['cannot be chosen', AddressUnreadableError, [], ['error 7890, level 0']],
  ['cannot be uploaded', [file], AddressUnreadableError, ['start', 'error 7890, level 0', 'end']],
  ['gets no address', [file], [], ['start', 'end']],
])('choosing a bullet picture raises the right events if the picture %s', async (_, files, addresses, expected) => {
  const log: string[] = []
  const events = new EventRegistry()
  events.zyl_registerCallback('zyl_onError', (id, level) => log.push(`error ${id}, level ${level}`))
  events.zyl_registerCallback('zyl_onBulletImageLoaded', changed => log.push(`bullet with ${changed.pictureId}`))
  const upload = {
    chooseFiles: async () => files,
    uploadFiles: async () => addresses,
    startAction: () => log.push('start'),
    endAction: () => log.push('end'),
  }
  // Loading fails after it is logged. The first case still expects the bullet event, so a picture
  // that can't be loaded must not hold it back.
  platform.loadPicture = async url => {
    log.push(`load ${url}`)
    throw new Error('No picture')
  }
  const bullet = new CBullet({ bulletType: new CBulletType({ type: BulletType.character }) }).share()
  await showBulletPictureDialog(bullet, events, upload)
  // The bullet that was passed in must still have no picture, even when the event has delivered
  // one with 'blob:star'.
  expect([log, bullet.pictureId]).toEqual([expected, undefined])
})
