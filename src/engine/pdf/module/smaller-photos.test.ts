/*
 * Checks that photos in a PDF shrink to fit a size. `withPhotos` builds a file with three JPEG
 * pictures, the test passes it to `shrinkPhotos`, then loads the result again and compares the
 * picture dictionaries with the decoded pictures. The canvas functions on `platform` must be set
 * before, because shrinking draws with them.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { PDFName, PDFRawStream, type PDFRef, PDFStream } from '@cantoo/pdf-lib'
import { beforeEach, expect, test } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { pdfOf } from './pdf-files.test-model'
import { loadRawFile } from './raw-file'
import { shrinkPhotos } from './smaller-photos'

beforeEach(() => {
  resetEngine()
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  platform.loadPicture = async url => (await loadImage(url)) as unknown as HTMLImageElement
})

/**
 * Returns a file with a red photo that compresses badly, below it a small green one, and finally a tiny one that is the
 * soft mask of the first.
 */
async function withPhotos(width: number, height: number): Promise<Uint8Array> {
  const file = await pdfOf({})
  const photos: PDFRef[] = []
  for (const [index, color] of ['red', 'lime', 'white'].entries()) {
    // Each shift by 3 divides by 8, so 1600 × 1216 gives pictures of 200 × 152 and 25 × 19.
    const canvas = createCanvas(width >> (3 * index), height >> (3 * index))
    const context = canvas.getContext('2d')
    context.fillStyle = color
    context.fillRect(0, 0, width, height)
    // The dots are computed, not random, so the picture is the same in each run. They start in the
    // upper half of the given height.
    for (let dot = 0; dot < 20_000; dot++) {
      context.fillStyle = `hsl(${(dot * 97) % 360} 100% 50%)`
      context.fillRect((dot * 7919) % width, (dot * 104_729) % (height / 2), 3, 3)
    }
    const photo = await file.embedJpg(new Uint8Array(canvas.toBuffer('image/jpeg', 95)))
    file.getPage(0).drawImage(photo, { x: 0, y: 100 * index, width: 100, height: 100 })
    photos.push(photo.ref)
  }
  // Embedded pictures are only written to the context here, and the lookups below need their
  // streams.
  await file.flush()
  const [masked, , mask] = photos
  file.context.lookup(mask, PDFStream).dict.set(PDFName.of('ColorSpace'), PDFName.of('DeviceGray'))
  file.context.lookup(masked, PDFStream).dict.set(PDFName.of('SMask'), mask!)
  return file.save()
}

test('large photos become smaller until the file fits, but not if too little would remain of them', async () => {
  const bytes = await withPhotos(1600, 1216)
  const most = Math.round(bytes.length / 2)
  const smaller = (await shrinkPhotos(bytes, most))!
  expect(smaller.length).toBeLessThan(most + 1000)
  const photos = (await loadRawFile(smaller)).context
    .enumerateIndirectObjects()
    .flatMap(([, object]) => (object instanceof PDFRawStream && object.dict.has(PDFName.of('Width')) ? [object] : []))
  for (const { dict, contents } of photos) {
    const { width, height } = await loadImage(contents)
    // A scaled photo needs new sizes in its dictionary, matching its new JPEG data.
    expect(['Width', 'Height'].map(name => String(dict.get(PDFName.of(name))))).toEqual([String(width), String(height)])
    expect(width / height).toBeCloseTo(4 / 3, 1)
  }
  const values = (name: string) => photos.map(({ dict }) => String(dict.get(PDFName.of(name))))
  // The small photo may use at least a quarter of the room, so it stays as it is. The mask isn't
  // counted as a photo.
  expect(values('Width').slice(1)).toEqual(['200', '25'])
  // A scaled picture would be labelled DeviceRGB, so DeviceGray also shows that the mask was left
  // alone.
  expect(values('ColorSpace')).toEqual(['/DeviceRGB', '/DeviceRGB', '/DeviceGray'])
  expect(await shrinkPhotos(bytes, 20_000)).toBeUndefined()
})
