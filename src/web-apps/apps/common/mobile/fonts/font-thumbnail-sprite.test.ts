/*
 * Checks the decoding of font thumbnails with small byte streams built in memory. Each test
 * replaces the platform's fetch function, loads a sprite and reads pixels, which triggers the
 * decoding.
 */
import { expect, test } from 'vitest'
import { platform } from '../../../../../engine/common/base/platform'
import { FontThumbnailSprite } from './font-thumbnail-sprite'

function spriteBytes(size: readonly [width: number, height: number, count: number], stream: Iterable<number>) {
  // The header holds big-endian 32-bit numbers. Uint8Array keeps the low byte of each shifted
  // value, so 1000 becomes 0, 0, 3, 232.
  return new Uint8Array([...size.flatMap(value => [value >>> 24, value >>> 16, value >>> 8, value]), ...stream])
}

async function load(...spriteArguments: Parameters<typeof spriteBytes>): Promise<FontThumbnailSprite> {
  platform.fetchBytes = async () => spriteBytes(...spriteArguments)
  const sprite = new FontThumbnailSprite()
  // The callback is needed, since `load` does nothing without one.
  await sprite.load('fonts', () => {})
  return sprite
}

test('runs of empty pixels and single covered pixels are decoded', async () => {
  const sprite = await load([2, 2, 1], [0, 3, 255])
  expect([...sprite.pixelsOf(0)!]).toEqual([...Array(3).fill([255, 255, 255, 0]).flat(), 0, 0, 0, 255])
  expect([sprite.pixelsOf(1), sprite.pixelsOf(-1)]).toEqual([undefined, undefined])
})

test('a sprite that is too large to be decoded at once gives the same thumbnails one by one', async () => {
  // Decoded, these 25 thumbnails of about a million pixels take more than 100 million bytes.
  const [width, height] = [1000, 1001]
  const stream = new Uint8Array(2 * Math.ceil((width * height * 25) / 255) + 1)
  for (let i = 1; i < stream.length; i += 2) stream[i] = 255
  // The stream begins with 100 empty pixels and a covered one.
  stream[1] = 100
  // Moves the remaining runs back by one byte to make room for the covered pixel.
  stream.copyWithin(3, 2, stream.length - 1)
  stream[2] = 200
  const sprite = await load([width, height, 25], stream)
  const first = sprite.pixelsOf(0)!
  // Alpha of pixel n is at 4n + 3, so these are pixels 99 and 100.
  expect([first[399], first[403], first.length]).toEqual([0, 200, width * height * 4])
  const second = sprite.pixelsOf(1)!
  expect([second[0], second[3], second.length]).toEqual([0, 0, width * height * 4])
})

test('a sprite counts as missing if its header promises more pixels than it contains', async () => {
  const sprite = await load([1 << 16, 1 << 16, 1 << 16], [0, 255])
  expect(sprite.pixelsOf(0)).toBeUndefined()
})
