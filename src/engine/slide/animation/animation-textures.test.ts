/*
 * Checks how the texture cache keeps to its limit of 60 MB, by giving way to new drawings or
 * halving their scale.
 */
import { createCanvas } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { platform } from '../../common/base/platform'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import type { RendererBase } from '../../common/graphics/renderer-base'
import { AnimationTextureCache, type NamedDrawing } from './animation-textures'

/** Returns a drawing whose texture takes 36 MB. */
function largeDrawing(id: string): NamedDrawing {
  const draw = (renderer: RendererBase): void => {
    // At scale 10 this is 3000 by 3000 pixels of 4 bytes each.
    renderer.beginPath()
    renderer.rect(0, 0, 300, 300)
    renderer.fill()
  }
  return { id, bounds: new DrawingBounds(0, 0, 300, 300), draw }
}

test('large drawings that appear one after the other are all sharp and take little memory', () => {
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  const textures = new AnimationTextureCache()
  const scaleOf = (id: string) => textures.getTexture(largeDrawing(id), { scale: 10 })?.texture.scale
  const scales: unknown[] = []
  for (const id of ['one', 'two', 'three']) {
    // The slide is empty between two drawings.
    textures.beginFrame()
    // The second frame reuses the texture of the first.
    for (let frame = 0; frame < 2; frame++) {
      textures.beginFrame()
      scales.push(scaleOf(id))
    }
  }
  // The empty frame makes the previous texture old enough to be removed, so only one remains.
  expect([scales, textures.bytes]).toEqual([Array(6).fill(10), 36_000_000])
  // Both textures together would take too much memory.
  expect([scaleOf('four'), textures.bytes]).toEqual([5, 45_000_000])
  textures.clear()
})
