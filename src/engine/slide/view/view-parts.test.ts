/*
 * Tests the calculations behind the slide view with plain numbers and small objects instead of a
 * page: what ends a preview, how panes and thumbnails share the space, and how scroll positions,
 * swipes and touches lead to a slide. The tables pass each row to one function and compare its
 * result. The tests of the cover holder and the bottom panes keep one object throughout, so the
 * order of their steps matters: each step starts from the state that the previous one left.
 */
import { expect, test, vi } from 'vitest'
import { BottomPanes } from './bottom-panes'
import { shareRoom } from './page-layout'
import { CoverHolder, type SlideCover } from './slide-cover'
import { computeScrollMetrics, slideAt, slideUnderThumb } from './slide-scroll'
import { turnAfter } from './slide-turning'
import { draggedSize } from './splitters'
import { ThumbnailPlaces, type Strip } from './thumbnails/thumbnail-places'

const key = {} as KeyboardEvent

test('a preview ends with any key, another slide or a change to its slide, but a slide show continues', () => {
  const holder = new CoverHolder()
  // The last ending replaces the cover. The slide show below is therefore tested with `slice(0,
  // 3)`, or else it would be replaced itself.
  const endings: readonly (() => void)[] = [
    () => holder.keyDown(key),
    () => holder.stopPreview(),
    () => holder.slideChanged(2, true),
    () => (holder.cover = { stop() {} }),
  ]
  for (const end of endings) {
    const preview = { stop: vi.fn<() => void>() }
    holder.cover = preview
    // This notice must leave the preview running, so that the single stop counted below can only
    // come from the ending.
    holder.slideChanged(1, false)
    expect(preview.stop).not.toHaveBeenCalled()
    end()
    expect(preview.stop).toHaveBeenCalledTimes(1)
  }
  const show = { keyDown: () => true, slideChanged: vi.fn<(index: number) => void>(), stop: vi.fn<() => void>() }
  holder.cover = show satisfies SlideCover
  for (const end of endings.slice(0, 3)) end()
  // The show gets the index alone. A call that also passed on the flag wouldn't match.
  expect(show.slideChanged).toHaveBeenCalledWith(2)
  expect(show.stop).not.toHaveBeenCalled()
})

test('the animation pane moves the notes up when it grows, and leaves its space to them when it shrinks', () => {
  const panes = new BottomPanes(25)
  panes.showAnimation(true)
  expect([panes.notes, panes.animation]).toEqual([25, 45])
  panes.moveAnimationSplitter(60)
  expect([panes.notes, panes.animation]).toEqual([25, 60])
  // Growing from 45 to 60 left the notes at 25, for a total of 85. Shrinking to 40 frees 20, which
  // the notes take: 25 + 20 = 45, and the total stays 85.
  panes.moveAnimationSplitter(40)
  expect([panes.notes, panes.animation]).toEqual([45, 40])
  panes.showAnimation(false)
  expect(panes.height).toBe(45)
  // The pane returns with its last height of 40 rather than its first of 45, so the total is 45 +
  // 40 = 85.
  panes.showAnimation(true)
  expect(panes.height).toBe(85)
})

test.each([
  // what                      width height where   position  strip notes slide
  ['an upright phone', 390, 800, {}, ['bottom', 22, 25, true]],
  ['a turned phone', 844, 340, {}, ['left', 32, 0, true]],
  ['over a soft keyboard', 390, 290, {}, ['left', 0, 0, true]],
  ['notes over a soft keyboard', 390, 290, { isInNotes: true }, ['left', 0, 77, false]],
  ['a small turned phone', 568, 264, {}, ['left', 32, 0, true]],
  ['notes on a turned phone', 568, 264, { isInNotes: true }, ['left', 32, 25, true]],
  ['notes over the keyboard of a turned phone', 568, 120, { isInNotes: true }, ['left', 0, 32, false]],
  ['a small phone over a soft keyboard', 375, 351, {}, ['left', 0, 0, true]],
  ['a high phone over a soft keyboard', 412, 514, {}, ['left', 0, 0, true]],
  ['a small phone without its keyboard', 360, 512, {}, ['bottom', 22, 25, true]],
  ['an unfolded phone', 673, 760, {}, ['bottom', 22, 25, true]],
  ['notes of a small phone over a soft keyboard', 375, 351, { isInNotes: true }, ['left', 0, 25, true]],
  ['notes over a panel', 390, 360, { isCovered: true, isInNotes: true }, ['left', 0, 95, false]],
  ['a tablet', 1180, 760, { isLargeScreen: true }, ['left', 45, 25, true]],
  ['a tablet over its soft keyboard', 1180, 260, { isLargeScreen: true }, ['left', 0, 0, true]],
] as const)('thumbnails, notes and slide share the available space: %s', (_what, width, height, state, expected) => {
  const usual = { isLargeScreen: false, isInNotes: false, isCovered: false, isRightToLeft: false }
  const room = shareRoom({ ...usual, width, height, ...state })
  expect([room.position, room.thumbnails, Math.round(room.notes), room.hasSlide]).toEqual(expected)
})

test('a dragged panel keeps a minimum size or closes, and small movements have no effect', () => {
  // From a size of 30, a change of 0 or 1 is ignored, and so is NaN. 7 is raised to the minimum of
  // 10, 4 closes the panel, and 90 is cut to the maximum of 60.
  expect([30, 31, 7, 4, 90, Number.NaN].map(size => draggedSize(30, size, 60))).toEqual([
    undefined,
    undefined,
    10,
    0,
    60,
    undefined,
  ])
})

test('each slide has its own scroll range, which grows with drawings that extend beyond the slide', () => {
  const slide = { width: 254, height: 142.875 }
  const reach = { left: 0, top: 0, right: 254, bottom: 142.875 }
  const view = { width: 400, height: 300, zoom: 30, slide, reach, index: 2, count: 10 }
  const fitting = computeScrollMetrics(view)
  expect(fitting).toMatchObject({ contentWidth: 400, slideHeight: 300, contentHeight: 3000, slideStart: 600, left: 0 })
  // Start and end coincide because the slide fits into the view. Any position above 600 thus
  // leaves slide 2: 601 already means slide 3, although that slide's own place begins at 3 * 300 =
  // 900.
  expect(fitting.slideEnd).toBe(600)
  // A position after the end of the current slide means the next slide, and so does one just before a slide's range.
  expect([600, 601, 898, 555].map(position => slideAt(position, fitting, 2))).toEqual([2, 3, 3, 1])
  // The content grows by just as much as it extends to the left: 400 + 242 = 642.
  const wide = computeScrollMetrics({ ...view, reach: { ...reach, left: -254 } })
  expect([wide.left, wide.contentWidth]).toEqual([-242, 642])
  // Without slides, the content is as high as the view, and the index of -1 must not lead to a
  // negative start.
  expect(computeScrollMetrics({ ...view, count: 0, index: -1 })).toMatchObject({ contentHeight: 300, slideStart: 0 })
  // Half of the maximum gives 0.5 * 10 = 5. A position beyond the maximum stays at the last index,
  // 9.
  expect([0, 500, 2000].map(position => slideUnderThumb({ position, maximum: 1000 }, 10))).toEqual([0, 5, 9])
})

test.each([
  // what                         offset           speed         rtl    step
  ['a short movement', [0, -50], [0, -0.1], false, undefined],
  ['upwards', [0, -61], [0, 0], false, 1],
  ['downwards', [0, 61], [0, 0], true, -1],
  ['flicked to the left', [-20, 0], [-0.5, 0], false, 1],
  ['flicked to the left in a right-to-left layout', [-20, 0], [-0.5, 0], true, -1],
  ['flicked back to its place', [-20, 0], [0.5, 0], false, undefined],
] as const)(
  'dragging leads to another slide only if the movement is long or fast: %s',
  (_how, [x, y], [speedX, speedY], isRightToLeft, step) => {
    // A right-to-left layout reverses horizontal swipes only: the row `downwards` has it switched
    // on and still expects -1.
    const release = { offset: { x, y }, end: { x: 0, y: 0 }, speed: { x: speedX, y: speedY } }
    expect(turnAfter(release, isRightToLeft)?.step).toBe(step)
  },
)

test('thumbnails are found at their positions in rows, in columns and in the master view', () => {
  const row: Strip = {
    position: 'bottom',
    isRightToLeft: false,
    width: 390,
    height: 83,
    pixelRatio: 1,
    aspect: 16 / 9,
    items: Array.from({ length: 9 }, () => false),
    numberWidth: 6,
  }
  for (const strip of [row, { ...row, isRightToLeft: true }, { ...row, position: 'left', width: 120, height: 400 }]) {
    // The cast is needed because `'left'` widens to `string` in the array literal.
    const places = new ThumbnailPlaces(strip as Strip)
    for (const [index, scroll] of [
      [0, 0],
      [5, places.scrollFor(5, 0)],
      [8, places.farthestScroll],
    ] as const) {
      const { left, top, right, bottom } = places.rectOf(index, scroll)!
      expect(places.hitTestThumbnail({ x: (left + right) / 2, y: (top + bottom) / 2 }, scroll)).toBe(index)
      // The edge where a thumbnail begins is its right one in a mirrored row. Dropping a slide
      // exactly there inserts it before this thumbnail, so the insert index equals the thumbnail's
      // own.
      const start = places.isRow ? (strip.isRightToLeft ? right : left) : top
      const [x, y] = places.isRow ? [start, 40] : [40, start]
      expect(places.getInsertIndex({ x, y }, scroll)).toBe(index)
      // A finger often hits the number of a slide, or the gap beside it.
      const beside = places.isRow ? { x: x + (strip.isRightToLeft ? 5 : -5), y: 2 } : { x: 2, y: y - 5 }
      // The point lies 5 before that edge and near the side of the strip, so the exact test misses
      // while the nearest thumbnail is still found.
      expect([places.hitTestThumbnail(beside, scroll), places.findNearest(beside, scroll)]).toEqual([-1, index])
    }
    expect(places.getInsertIndex({ x: -1, y: 5 }, 0)).toBe(-1)
  }
  // A strip without width can't show anything, so the scroll position stays as it was passed in.
  expect(new ThumbnailPlaces({ ...row, width: 0 }).scrollFor(0, 5)).toBe(5)
  // Just the first item stays false. The eight others must take less room than usual thumbnails.
  const layouts = new ThumbnailPlaces({ ...row, items: row.items.map((_item, index) => index > 0) })
  expect(layouts.length).toBeLessThan(new ThumbnailPlaces(row).length)
  expect(new ThumbnailPlaces({ ...row, items: [] }).length).toBe(34)
})
