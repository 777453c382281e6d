/*
 * Draws previews on a fake canvas context that records calls as text, while a fake picture loader
 * gives a size or fails depending on the address.
 */
import { beforeEach, expect, test } from 'vitest'
import { platform } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { imageLoader } from '../images/image-loader'
import { drawTexturePreview } from './texture-preview'

beforeEach(resetEngine)

function drawn(id: string): string[] {
  const calls: string[] = []
  // Keeps only the numbers, so the picture passed to drawImage is left out of the text.
  const log =
    (name: string) =>
    (...args: unknown[]) =>
      calls.push([name, ...args.filter(arg => typeof arg === 'number')].join(' '))
  const context = {
    canvas: { width: 300, height: 80 },
    ...Object.fromEntries(['drawImage', 'lineTo', 'strokeRect'].map(name => [name, log(name)])),
    ...Object.fromEntries(
      ['clearRect', 'save', 'restore', 'beginPath', 'moveTo', 'stroke'].map(name => [name, () => {}]),
    ),
  }
  drawTexturePreview(context as unknown as CanvasRenderingContext2D, id)
  return calls
}

test('a preview shows the whole picture, nothing while it loads, and a cross for a broken one', async () => {
  platform.loadPicture = async url => {
    if (url.includes('broken')) throw new Error('No picture')
    return { width: url.includes('wide') ? 500 : 200, height: 100 } as HTMLImageElement
  }
  const ids = ['https://a/two', 'https://a/wide', 'https://a/broken']
  const all = new Promise<void>(done => imageLoader.load(ids, done))
  // Loading has started but nothing was awaited yet, so the preview stays blank.
  expect(drawn(ids[0]!)).toEqual([])
  await all
  // The first picture has the ratio 2 on a canvas of 300 by 80, so it fills the height, is 160
  // wide and starts at (300 - 160) / 2 = 70.
  expect(ids.map(drawn)).toEqual([
    ['drawImage 70 0 160 80'],
    ['drawImage 0 10 300 60'],
    ['lineTo 300 80', 'lineTo 0 80', 'strokeRect 0.5 0.5 299 79'],
  ])
})
