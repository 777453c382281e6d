/*
 * Checks how room is shared among pictures, then scales a painted picture down to ever smaller
 * limits on a real canvas.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { platform } from '../base/platform'
import { imageLoader } from '../images/image-loader'
import { keepPictureData } from '../images/user-pictures'
import { lengthThatFits, smallerPicture } from './smaller-pictures'

// Lengths are handled in ascending order. For 5000, 300 and 5000, the 300 is below its share of
// 1000, and the remaining 2700 is split into 1350 each. If all fit, the whole room is returned.
test.each([
  [[300, 5000], 2700],
  [[5000, 300, 5000], 1350],
  [[300, 400], 3000],
])('pictures of %j characters may have up to %i if there is room for 3000', (lengths, longest) => {
  const ids = lengths.map((length, index) => keepPictureData(`data:image/png;base64,${index}`.padEnd(length, 'A'))!)
  expect(lengthThatFits(new Set(ids), 3000)).toBe(longest)
})

test('a picture is made as small as necessary, so that even hundreds of them can be copied', async () => {
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  platform.loadPicture = async url => (await loadImage(url)) as unknown as HTMLImageElement
  const canvas = createCanvas(800, 600)
  const context = canvas.getContext('2d')
  for (let x = 0; x < 800; x += 4) {
    for (let y = 0; y < 600; y += 4) {
      context.fillStyle = `hsl(${(x * x + y * 7) % 360} 50% ${(x * y) % 100}%)`
      context.fillRect(x, y, 4, 4)
    }
  }
  const id = keepPictureData(canvas.toDataURL('image/jpeg', 95))!
  // Scaling needs the loaded image, as smallerPicture returns undefined for a long picture without
  // one.
  await new Promise<void>(done => imageLoader.load([id], done))
  for (const room of [50_000, 5000, 300]) {
    const { length } = smallerPicture(id, room)!
    expect(length).toBeLessThanOrEqual(room)
    // The lower bound catches pictures that shrink far more than needed.
    expect(length).toBeGreaterThan(room / 10)
  }
})
