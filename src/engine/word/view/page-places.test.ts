/*
 * Checks where pages lie at a given zoom, how points convert between page and screen, and how
 * scrolling, fitting and pinching move the view. The first group works on the page positions
 * alone. The later tests build a real drawing document over a stub and pass the scroll and zoom
 * functions a plain object with a few fields and empty callbacks. Results are read from the scroll
 * position, or by converting a page corner to the screen. Page sizes are in mm, positions and view
 * sizes in pixels.
 */
import { afterEach, describe, expect, test } from 'vitest'
import type { WordEditor } from '../editor/word-editor'
import { platform } from '../../common/base/platform'
import { PagePlaces } from '../../common/page/page-places'
import { type CoveredEdges, uncovered } from '../../common/page/covered-edges'
import {
  besideCaret,
  distanceIntoView,
  goToPage,
  scrollTo,
  scrollToRect,
  snapVerticalScroll,
} from '../../common/page/page-scroll'
import { pinchZoomOf, setFirstZoom } from '../../common/page/page-zoom'
import { ZoomFitMode } from '../../common/page/zoom-fit-mode'
import { WordDrawingDocument } from './word-drawing-document'
import { type PagesOnScreen, screenToPlace } from '../../common/page/pages-on-screen'

const a4 = { width: 210, height: 297 }

// The screen settings are shared by the whole module. Without this reset, a test that turns on
// touch would change how the following ones scroll.
afterEach(() => {
  platform.screen = { pixelRatio: 1, isTouch: false }
})

describe('positions of pages', () => {
  test('pages begin at whole pixels below each other, and changing a page moves only those after it', () => {
    const places = new PagePlaces()
    // A page takes up 1123 pixels and the gap 20, hence the step of 1143. The content ends with
    // one more gap, which is the 20 added to its height.
    places.setCount(1000, () => a4)
    // At 100 % an A4 page is 1122.5 pixels high.
    expect([places.at(0)?.top, places.at(1)?.top, places.at(999)?.top]).toEqual([20, 1163, 20 + 999 * 1143])
    expect([places.contentWidth, places.contentHeight]).toEqual([793, 1000 * 1143 + 20])
    // Turned sideways, the page takes up 794 + 20 = 814 pixels instead of 1143, so what follows
    // moves up by 329. Its own top stays.
    places.setSize(500, 297, 210)
    expect([places.at(500)?.top, places.at(501)?.top]).toEqual([20 + 500 * 1143, 20 + 501 * 1143 - 329])
    expect(places.contentWidth).toBe(1122)
    // This removes the turned page as well, so the content must become narrow again.
    places.setCount(2, () => a4)
    expect([places.contentWidth, places.contentHeight]).toEqual([793, 2 * 1143 + 20])
  })

  test('the zoom is fitted to upright pages, and the view can be scrolled further sideways the more of a wide page is visible', () => {
    const places = new PagePlaces()
    const turned = { width: 297, height: 210 }
    places.setCount(1, () => turned)
    // Without an upright page, the turned one decides. Below, a single upright page outweighs two
    // turned ones.
    expect(places.readingWidth).toBe(297)
    places.setCount(3, page => (page === 1 ? a4 : turned))
    expect([places.readingWidth, places.widestPage]).toEqual([210, 297])
    const view = { width: 800, height: 500 }
    const top = places.at(1)!.top
    // The widest page has 1122 pixels and the view 800, so 322 are left over, 161 to each side.
    // With the view starting 50 pixels above the A4 page, half of that is allowed. Where only the
    // A4 page is visible, nothing is, because its 793 pixels fit.
    expect([0, top - 50, top, top + 900].map(from => places.sidewaysLimit(from, view))).toEqual([161, 80.5, 0, 161])
  })

  test("a few very wide pages don't make the other pages small", () => {
    const widthFor = (...widths: readonly number[]) => {
      const places = new PagePlaces()
      // The great height makes all these pages upright, so only their widths decide.
      places.setCount(widths.length, page => ({ width: widths[page]!, height: 5000 }))
      return places.readingWidth
    }
    // The width of 600 is passed over where one page of two or three has it, but counts where two
    // of three do.
    const widths = [[], [210, 148], [210, 216, 600], [600, 210], [148, 600, 600]]
    expect(widths.map(pages => widthFor(...pages))).toEqual([0, 210, 216, 210, 600])
  })

  test('invalid page sizes and zooms are limited', () => {
    const places = new PagePlaces()
    places.setCount(
      3,
      page =>
        [
          { width: 0, height: 0 },
          { width: NaN, height: -4 },
          { width: 1e9, height: 10_000 },
        ][page]!,
    )
    places.zoom = Infinity
    expect(places.zoom).toBe(100)
    places.zoom = 0
    expect(places.zoom).toBe(5)
    // Zero becomes one pixel, while the page with NaN and a negative height gets the size of A4.
    expect(places.at(0)).toMatchObject({ pixelWidth: 1, pixelHeight: 1, top: 20 })
    expect(places.at(1)).toMatchObject(a4)
    expect(Number.isFinite(places.contentHeight)).toBe(true)
  })
})

/**
 * The frames start at 0, so their limits are the width and height of the page. The view is 390 by
 * 700 pixels unless a test changes it.
 */
function shown(pages: readonly { width: number; height: number }[]): WordDrawingDocument {
  const document = {
    getPageFrame: (page: number) => ({ x: 0, y: 0, xLimit: pages[page]!.width, yLimit: pages[page]!.height }),
  }
  const drawingDocument = new WordDrawingDocument({ document } as unknown as WordEditor)
  drawingDocument.size = { width: 390, height: 700 }
  drawingDocument.setPagesCount(pages.length)
  return drawingDocument
}

describe('points', () => {
  test('converting a point to the screen and back gives the same point, at different zooms and scroll positions', () => {
    // The lowest page is 150 high and the narrowest 210 wide, so the points below, with x under
    // 200 and y under 150, lie within their page.
    const view = shown(Array.from({ length: 40 }, (_, i) => (i % 3 ? a4 : { width: 297, height: 150 + i })))
    for (let step = 0; step < 200; step++) {
      view.places.zoom = 5 + ((step * 37) % 495)
      const { contentWidth, contentHeight } = view.places
      view.scroll = { x: (contentWidth * (step % 7)) / 7, y: (contentHeight * (step % 11)) / 11 }
      const point = { x: step, y: (step * 13) % 150, page: step % 40 }
      const back = view.toPage(view.toScreen(point))!
      // Multiplied by the scale, the error is in pixels, so the same half pixel is allowed at
      // every zoom.
      const off = Math.max(Math.abs(back.x - point.x), Math.abs(back.y - point.y)) * view.places.scale
      expect([back.page, off < 0.5]).toEqual([point.page, true])
    }
  })

  test('a point beside the pages belongs to the page above it, or to the page to which a drag is limited', () => {
    const view = shown([a4, a4])
    // The gap is 20 pixels high, so 12 below the edge is still between the pages. 100 further down
    // is on the second page, yet the drag limited to page 0 stays there.
    const gap = view.toScreen({ x: 50, y: 297, page: 0 }).y + 12
    expect(view.toPage({ x: 100, y: gap })?.page).toBe(0)
    expect(view.toPage({ x: 100, y: 5 })).toMatchObject({ page: 0 })
    expect(view.toPage({ x: -5000, y: 100 })?.x).toBe(-10)
    expect(view.toPage({ x: 5000, y: 100 })?.x).toBe(220)
    expect(view.toPage({ x: NaN, y: 100 })).toBeUndefined()
    expect(screenToPlace(view, { x: 100, y: gap + 100 }, 0)?.page).toBe(0)
    view.setPagesCount(0)
    expect(view.toPage({ x: 1, y: 1 })).toBeUndefined()
  })
})

test('scrolling to a wide page shows its left edge, and a page that fits is centred', () => {
  const view = shown([a4, { width: 420, height: 297 }, a4])
  view.places.zoom = 40
  const page = { view, told: {}, editor: { raise() {} }, pagesMoved() {}, fitMode: ZoomFitMode.Width }
  const asideAfter = (index: number) => {
    scrollToRect(page as unknown as PagesOnScreen, { x: 0, y: 0, width: 0, height: 0, page: index }, 0)
    return Math.round(view.toScreen({ x: 0, y: 0, page: index }).x)
  }
  // At 40 % an A4 page is 317 pixels wide, which leaves 36 on either side in a view of 390. The
  // page of 420 mm is wider than the view and starts at 0.
  expect([0, 1, 2].map(asideAfter)).toEqual([36, 0, 36])
})

test('a page to the right of the view is shown from its left edge, also at a zoom that the user has chosen', () => {
  const view = shown([{ width: 420, height: 297 }, a4])
  const page = { view, told: {}, editor: { raise() {} }, pagesMoved() {}, fitMode: ZoomFitMode.None }
  scrollToRect(page as unknown as PagesOnScreen, { x: 0, y: 0, width: 0, height: 0, page: 1 }, 0)
  expect(Math.round(view.toScreen({ x: 0, y: 0, page: 1 }).x)).toBe(0)
})

test('narrow pages below a wide one move into the view of phones and tablets while the user scrolls', () => {
  platform.screen = { pixelRatio: 1, isTouch: true }
  const edges = [390, 800].map(width => {
    const view = shown([{ width: 1189, height: 841 }, ...Array.from({ length: 4 }, () => a4)])
    view.size = { width, height: 700 }
    const main = { clientWidth: width, ownerDocument: { defaultView: { screen: { width, height: 1280 } } } }
    const page = { view, elements: { main }, told: {}, editor: { raise() {} }, pagesMoved() {} }
    setFirstZoom(page as unknown as PagesOnScreen)
    // The top is read after the first zoom is set, since it depends on the zoom.
    scrollTo(page as unknown as PagesOnScreen, { x: 0, y: view.places.at(3)!.top })
    const [left, right] = [0, a4.width].map(x => view.toScreen({ x, y: 0, page: 3 }).x)
    return left! >= 0 && right! <= width
  })
  expect(edges).toEqual([true, true])
})

test('an enlarged page below a wide one fills the view of a phone', () => {
  platform.screen = { pixelRatio: 1, isTouch: true }
  const view = shown([{ width: 1189, height: 841 }, a4])
  const page = { view, told: {}, editor: { raise() {} }, pagesMoved() {}, fitMode: ZoomFitMode.None }
  scrollTo(page as unknown as PagesOnScreen, { x: 0, y: view.places.at(1)!.top })
  expect(Math.round(view.toScreen({ x: 0, y: 0, page: 1 }).x)).toBe(0)
})

test('a caret beside the view is shown with the letters around it, and a selection as a whole if it fits', () => {
  const distances = [
    [-5, -5],
    [100, 100],
    [370, 370],
    [-10, 340],
    [-10, 380],
    [20, 400],
  ] as const
  // A caret ends up 40 pixels inside the edge: -5 moves to 40, and 370 to 320. The selection of
  // 350 pixels has room for only 5 on each side. The one from -10 to 380 already fills the view
  // and stays, while the one from 20 to 400 is too long and is moved until it starts at 5.
  expect(distances.map(([from, to]) => distanceIntoView(from, to, 360, besideCaret))).toEqual([-45, 0, 50, -15, 0, 15])
})

test('pages can be scrolled sideways as far as a panel covers them', () => {
  const view = shown([a4])
  view.places.zoom = 40
  const page = { view, told: {}, editor: { raise() {} }, pagesMoved() {} } as unknown as PagesOnScreen
  const ends = (covered: CoveredEdges) => {
    view.covered = covered
    return [-1000, 1000].map(x => {
      scrollTo(page, { x, y: 0 })
      return view.scroll.x
    })
  }
  // The page itself fits into the view, so the whole range comes from the panel. A panel on the
  // left makes positions below zero reachable.
  expect(ends({ left: 0, right: 200, bottom: 0 })).toEqual([0, 200])
  expect(ends({ left: 200, right: 0, bottom: 0 })).toEqual([-200, 0])
  expect(ends(uncovered)).toEqual([0, 0])
})

test('two fingers enlarge what is between them, although a short page cannot be scrolled at first', () => {
  const view = shown([a4])
  view.places.zoom = 50
  const page = {
    view,
    told: {},
    pictures: { isHeld: false },
    editor: { raise() {} },
    pagesMoved() {},
    contentResized() {},
    stopScrolling() {},
  } as unknown as PagesOnScreen
  const pinch = pinchZoomOf(page)
  const middle = { x: 200, y: 500 }
  // The place is taken once, before the first step, so errors from all four steps would add up in
  // the final comparison.
  const place = view.toPage(middle)!
  // At 60 % the place would need a scroll position of 96, but the content is only about 14 pixels
  // higher than the view. At 200 % it needs 1440, which is within reach, so what was lacking
  // earlier must be made up.
  for (const zoom of [60, 80, 120, 200]) {
    pinch.move(zoom, middle, middle)
    // On a busy phone, the pages become sharp between two steps.
    pinch.finish()
  }
  const { x, y } = view.toScreen(place)
  expect([Math.round(x), Math.round(y)]).toEqual([middle.x, middle.y])
})

test('scrolling to a page also shows the gap above it, and a dragged scroll bar stops there in long documents', () => {
  const pageOf = (count: number) => {
    const view = shown(Array.from({ length: count }, () => a4))
    const page = { view, told: {}, editor: { raise() {} }, pagesMoved() {} } as unknown as PagesOnScreen
    // The last argument is the greatest scroll position, as the view is 700 pixels high.
    const snap = (position: number) => snapVerticalScroll(page, position, view.places.contentHeight - 700).position
    return { page, view, snap }
  }
  const { page, view, snap } = pageOf(11)
  const seen = [2, 0].map(index => {
    goToPage(page, index)
    return view.scroll.y
  })
  expect(seen).toEqual([2 * 1143, 0])
  // A dragged scroll bar moves to the top of a page from three tenths of a page on.
  expect([snap(342), snap(343), snap(1143 * 4 + 500), pageOf(10).snap(5000)]).toEqual([342, 0, 1143 * 4, 5000])
})
