/** How pages are rotated, and where their points are on the screen. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import type { PageHighlight } from '../../common/page/highlights'
import { cornerOf, findVisiblePages, type PagesView } from '../../common/page/pages-on-screen'
import type { PageBand } from '../../common/page/view-port'
import type { PointRect, QuarterTurn } from '../module/rendering-module'

interface Size {
  readonly width: number
  readonly height: number
}

/** Rotation of a page, and size before the rotation in any unit. */
export interface TurnedPage extends Size {
  readonly rotation: QuarterTurn
}

/** Returns the size of the rotated page, in the unit of the given size. */
export function shownSize({ width, height, rotation }: TurnedPage): Size {
  return rotation % 180 === 0 ? { width, height } : { width: height, height: width }
}

/** Returns the size of the unrotated page in mm. The given size is in points. */
export function sizeInMillimetres({ width, height }: Size): Size {
  return { width: width * millimetresPerPoint, height: height * millimetresPerPoint }
}

/** Returns the size of the rotated page in mm. The given size is in points. */
export function shownSizeInMillimetres(page: TurnedPage): Size {
  return sizeInMillimetres(shownSize(page))
}

/** Returns the matrix from points of the unrotated page to points of the rotated page. */
export function turnOf({ width, height, rotation }: TurnedPage): Matrix2D {
  switch (rotation) {
    case 90:
      return new Matrix2D(0, 1, -1, 0, height, 0)
    case 180:
      return new Matrix2D(-1, 0, 0, -1, width, height)
    case 270:
      return new Matrix2D(0, -1, 1, 0, 0, width)
    default:
      return new Matrix2D()
  }
}

/** Returns the same page with its size in mm. The given size is in points. */
export function pageInMillimetres(page: TurnedPage): TurnedPage {
  return { ...sizeInMillimetres(page), rotation: page.rotation }
}

/** Returns the matrix from the unrotated to the rotated page, both in mm. The given size is in points. */
export function turnInMillimetres(page: TurnedPage): Matrix2D {
  return turnOf(pageInMillimetres(page))
}

/** Converts a rectangle on the unrotated page to the rotated page, both in mm. */
export function turnedBox(page: TurnedPage, box: PageHighlight): PageHighlight {
  if (page.rotation === 0) return box
  const turn = turnInMillimetres(page)
  const { x, y, direction: [c, s] = [1, 0] } = box
  const direction = [turn.a * c + turn.c * s, turn.b * c + turn.d * s] as const
  return { ...box, x: turn.mapX(x, y), y: turn.mapY(x, y), direction }
}

/** Returns the vertical range, in mm, that a rectangle in points covers on the rotated page. */
export function bandOf(page: TurnedPage, { left, top, right, bottom }: PointRect): PageBand {
  const turn = turnOf(page)
  const ends = [turn.mapY(left, top), turn.mapY(right, bottom)].map(y => y * millimetresPerPoint)
  return { top: Math.min(...ends), bottom: Math.max(...ends) }
}

/** Converts a rectangle in points of the unrotated page to mm of the rotated page. */
export function areaOnPage(page: TurnedPage, { left, top, right, bottom }: PointRect): PointRect {
  const turn = turnOf(page)
  const xs = [turn.mapX(left, top), turn.mapX(right, bottom)].map(x => x * millimetresPerPoint)
  const ys = [turn.mapY(left, top), turn.mapY(right, bottom)].map(y => y * millimetresPerPoint)
  return { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) }
}

export interface PageTransforms {
  /** Matrix from layout pixels of the view to points of the unrotated page. */
  readonly screenToPoints: Readonly<Matrix2D>
  readonly pointsToScreen: Readonly<Matrix2D>
}

/** Returns the transforms of a page, or undefined if there is no such page. */
export function getPageTransforms(view: PagesView, index: number, page: TurnedPage): PageTransforms | undefined {
  const shown = view.places.at(index)
  if (!shown) return undefined
  const { x, y } = cornerOf(view, shown)
  const { scaleX, scaleY } = shown
  const pointsToScreen = turnOf(page)
    .scale(scaleX * millimetresPerPoint, scaleY * millimetresPerPoint)
    .translate(x, y)
  const screenToPoints = pointsToScreen.inverse()
  return screenToPoints && { screenToPoints, pointsToScreen }
}

/** Visible part of a page, from (x, y) to (r, b). Each value is a share of the rotated page's width or height. */
export interface VisiblePart {
  readonly x: number
  readonly y: number
  readonly r: number
  readonly b: number
}

export function getVisiblePart(view: PagesView, index: number): VisiblePart {
  const page = view.places.at(index)
  if (!page) return { x: 0, y: 0, r: 1, b: 1 }
  const { x, y } = cornerOf(view, page)
  const { width, height } = view.size
  const part = (start: number, length: number, room: number) =>
    [Math.max(0, -start / length), Math.min(1, (room - start) / length)] as const
  const [left, right] = part(x, page.pixelWidth, width)
  const [top, bottom] = part(y, page.pixelHeight, height)
  return { x: left, y: top, r: right, b: bottom }
}

/**
 * Returns the index of the first page whose whole height is visible, or else of the page with the largest visible
 * height. Returns 0 if there are no pages.
 */
export function getMostVisiblePage(view: PagesView): number {
  if (view.places.count === 0) return 0
  const { first, last } = findVisiblePages(view)
  let [best, most] = [first, -1]
  for (let index = first; index <= last; index++) {
    const { y, b } = getVisiblePart(view, index)
    if (y === 0 && b === 1) return index
    const seen = (b - y) * view.places.at(index)!.pixelHeight
    if (seen > most) [best, most] = [index, seen]
  }
  return best
}

/** Returns the middle of the visible part of a page, in mm of the unrotated page. */
export function getCenterPosition(view: PagesView, index: number, page: TurnedPage): Point {
  const { x, y, r, b } = getVisiblePart(view, index)
  const { width, height } = shownSizeInMillimetres(page)
  const [across, down] = [((x + r) / 2) * width, ((y + b) / 2) * height]
  const back = turnInMillimetres(page).inverse()!
  return { x: back.mapX(across, down), y: back.mapY(across, down) }
}
