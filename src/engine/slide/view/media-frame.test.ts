/*
 * Checks how an area of the slide becomes whole pixels of the window, using a stub that doubles
 * lengths.
 */
import { expect, test } from 'vitest'
import type { Point } from '../../common/graphics/matrix-2d'
import { getMediaFrameRect } from './media-frame'
import type { SlideView } from './slide-view'

test('a video is played in whole pixels where the slide shows it, and nowhere without a slide', () => {
  // The left edge is 10 + 5 * 2 + 0.7 = 20.7, cut to 20.
  const view = {
    view: { getBoundingClientRect: () => ({ left: 10, top: 100.5 }) },
    toScreen: ({ x, y }: Point) => ({ x: x * 2 + 0.7, y: y * 2 }),
  }
  const slide = Object.assign(view, { page: {} }) as SlideView
  const media = { left: 5, top: 20, right: 50, bottom: 40 }
  expect(getMediaFrameRect(slide, media)).toEqual({ left: 20, top: 140, right: 110, bottom: 180 })
  expect(getMediaFrameRect(slide, undefined)).toBeUndefined()
  // Object.assign changes the object that `slide` also refers to, so this check comes last.
  expect(getMediaFrameRect(Object.assign(view, { page: undefined }) as SlideView, media)).toBeUndefined()
})
