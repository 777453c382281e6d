import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { platform } from '../base/platform'
import { imageLoader } from '../images/image-loader'
import { keepPictureData } from '../images/user-pictures'
import { smallerPicture } from './smaller-pictures'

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
  await new Promise<void>(done => imageLoader.load([id], done))
  for (const room of [50_000, 5000, 300]) {
    const { length } = smallerPicture(id, room)!
    expect(length).toBeLessThanOrEqual(room)
    expect(length).toBeGreaterThan(room / 10)
  }
})
