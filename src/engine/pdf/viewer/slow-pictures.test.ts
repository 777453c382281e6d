/*
 * Runs `SlowPictures` against a stub file and host to pin down which picture `get` returns while a
 * page is unfinished, and when canvases are emptied. Both tests replace functions of the shared
 * `platform`, so the engine is reset before each one.
 */
import { createCanvas, ImageData } from '@napi-rs/canvas'
import { beforeEach, expect, test, vi } from 'vitest'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import type { CPdfFile } from '../file/pdf-file'
import { SlowPictures } from './slow-pictures'

beforeEach(resetEngine)

test('a page stays visible while it is drawn again after a change of its objects, but not if its content has changed', () => {
  platform.createCanvas = (width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement
  vi.stubGlobal('ImageData', ImageData)
  const frames: ((time: number) => void)[] = []
  platform.requestFrame = step => frames.push(step)
  let [red, isWhole] = [10, true]
  const startPagePicture = () => {
    // The colour is read when a painting starts, so it shows which painting a picture came from.
    const pixels = { width: 1, height: 1, data: new Uint8ClampedArray([red, 0, 0, 255]) }
    return { draw: () => isWhole, pixels, close() {} }
  }
  const view = { visiblePages: { first: 0, last: 1 } }
  const host = { isMoving: false, view, pictureGrown() {} }
  const pictures = new SlowPictures({ startPagePicture } as unknown as CPdfFile, host)
  const shown = (page = 0) => pictures.get(page, 1, 1)?.getContext('2d')?.getImageData(0, 0, 1, 1).data[0]
  // The last two pages are drawn ahead.
  expect([0, 1, 2, 3].map(shown)).toEqual([10, 10, 10, 10])

  ;[red, isWhole] = [20, false]
  // Page 2 becomes the current painting and page 0 has to wait, yet both keep their old complete
  // picture.
  for (const page of [2, 0]) {
    pictures.renew(page)
    expect(shown(page)).toBe(10)
  }
  isWhole = true
  // The step of page 2 gives way because page 0 is visible and waiting, so the next `get` can
  // start page 0.
  for (const step of frames.splice(0)) step(0)
  expect(shown()).toBe(20)

  ;[red, isWhole] = [30, false]
  pictures.forget(0)
  // With the old picture gone, even an unfinished one is shown.
  expect(shown()).toBe(30)
})

test('pictures of pages that are out of sight need no more memory than the largest one', () => {
  const canvases: { width: number; height: number }[] = []
  platform.createCanvas = (width, height) => {
    const canvas = { width, height, getContext: () => null }
    canvases.push(canvas)
    return canvas as unknown as HTMLCanvasElement
  }
  const startPagePicture = () => ({ draw: () => true, pixels: { width: 3000, height: 4000 }, close() {} })
  const host = { isMoving: false, view: { visiblePages: { first: 0, last: 0 } }, pictureGrown() {} }
  const pictures = new SlowPictures({ startPagePicture } as unknown as CPdfFile, host)
  for (const page of [0, 1, 2]) pictures.get(page, 3000, 4000)
  // Page 0 is visible and not counted. Pages 1 and 2 need 12 million pixels each, over the limit
  // of 4096² (about 16.8 million), so the less recently used page 1 is emptied.
  expect(canvases.map(({ width }) => width)).toEqual([3000, 0, 3000])
})
