import { createCanvas } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { BulletType } from '../base/constants/drawing-codes'
import { c_oZylError } from '../base/constants/error-ids'
import { platform } from '../base/platform'
import { CBullet, CBulletType } from '../drawing/format/bullets'
import { EventRegistry } from '../editor/event-registry'
import { drawPictureBulletPreview, showBulletPictureDialog, type LoadedPictures } from './bullet-picture'

const pageCanvas = (width: number, height: number) =>
  Object.assign(createCanvas(width, height), { style: {} }) as unknown as HTMLCanvasElement

test('the preview shows the whole picture in the middle, on white', () => {
  platform.createCanvas = pageCanvas
  platform.screen = { pixelRatio: 2, isTouch: false }
  const picture = createCanvas(120, 60)
  picture.getContext('2d').fillRect(0, 0, 120, 60)
  const children: HTMLCanvasElement[] = []
  const element = {
    clientWidth: 40,
    clientHeight: 30,
    querySelector: () => children[0] ?? null,
    appendChild: (canvas: HTMLCanvasElement) => (children.push(canvas), canvas),
  } as unknown as HTMLElement
  const pictures = (loaded: unknown) => ({ getPicture: () => loaded }) as unknown as LoadedPictures

  const bullet = new CBullet()
  drawPictureBulletPreview(bullet, element, pictures(picture))
  expect(children).toEqual([])
  bullet.pictureId = 'star.png'
  drawPictureBulletPreview(bullet, element, pictures(picture), 0.1)
  expect(blackBox(children[0]!)).toEqual({ size: [60, 60], left: 6, top: 18, right: 54, bottom: 42 })
  drawPictureBulletPreview(bullet, element, pictures(undefined))
  expect([blackBox(children[0]!).left, children.length]).toEqual([Infinity, 1])
})

/** The box of all that is black; everything else must be white. */
function blackBox(canvas: HTMLCanvasElement) {
  const { width, height } = canvas
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, width, height)
  const box = { size: [width, height], left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
  for (let i = 0; i < width * height; i++) {
    const [x, y, pixel] = [i % width, Math.floor(i / width), data.slice(4 * i, 4 * i + 4).join()]
    if (pixel === '255,255,255,255') continue
    expect(pixel).toBe('0,0,0,255')
    box.left = Math.min(box.left, x)
    box.top = Math.min(box.top, y)
    box.right = Math.max(box.right, x + 1)
    box.bottom = Math.max(box.bottom, y + 1)
  }
  return box
}

const { AddressUnreadableError } = c_oZylError.ID
const file = new File([], 'star.png')
const uploaded = ['start', 'load a.png,b.png', 'bullet with a.png', 'end']

test.each([
  ['goes into a copy of the bullet', [file], ['a.png', 'b.png'], uploaded],
  ['is not chosen', [], [], []],
  ['cannot be chosen', AddressUnreadableError, [], ['error 7890, level 0']],
  ['cannot be uploaded', [file], AddressUnreadableError, ['start', 'error 7890, level 0', 'end']],
  ['gets no address', [file], [], ['start', 'load ', 'end']],
])('a picture that %s', async (_, files, addresses, expected) => {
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
  const pictures = { getPicture: () => undefined, load: async (ids: readonly string[]) => void log.push(`load ${ids}`) }
  const bullet = new CBullet({ bulletType: new CBulletType({ type: BulletType.character }) }).share()
  await showBulletPictureDialog(bullet, events, upload, pictures)
  expect([log, bullet.pictureId]).toEqual([expected, undefined])
})
