import { hitDistances } from '../geometry/hit-distances'
import type { GraphicObjectBase } from './graphic-object-base'

// Sizes in layout pixels
const longestBar = 17
const thickness = 5
/** Half the side length up to which a side has no handle in its middle. */
const shortestHalf = 40

/** Handles of a frame that is drawn as corners and bars, clockwise from the upper left corner. */
export const FrameBar = {
  TopLeft: 0,
  Top: 1,
  TopRight: 2,
  Right: 3,
  BottomRight: 4,
  Bottom: 5,
  BottomLeft: 6,
  Left: 7,
} as const
export type FrameBar = (typeof FrameBar)[keyof typeof FrameBar]

/** Returns the handle at a point of the page, in mm, or -1 if there is none. */
export function hitFrameBar(x: number, y: number, drawing: GraphicObjectBase): FrameBar | -1 {
  const { pixel: pixelSize } = hitDistances
  const { invertTransform, extX, extY } = drawing
  if (!invertTransform) return -1
  const [left, top] = [invertTransform.mapX(x, y), invertTransform.mapY(x, y)]
  const [right, bottom] = [extX - left, extY - top]
  const halfOf = (length: number): number => Math.floor(Math.floor(length / pixelSize + 1) / 2)
  const [halfWidth, halfHeight] = [halfOf(extX), halfOf(extY)]
  const across = Math.min(halfWidth, longestBar) * pixelSize
  const down = Math.min(halfHeight, longestBar) * pixelSize
  const thick = thickness * pixelSize

  const isAlong = (distance: number, length: number): boolean => distance >= 0 && distance <= length
  const atCorner = (fromSide: number, fromEnd: number): boolean =>
    (isAlong(fromSide, across) && isAlong(fromEnd, thick)) || (isAlong(fromSide, thick) && isAlong(fromEnd, down))
  const isInMiddle = (from: number, length: number, bar: number, half: number): boolean =>
    half > shortestHalf && Math.abs(from - length / 2) <= bar / 2

  if (atCorner(left, top)) return FrameBar.TopLeft
  if (isInMiddle(left, extX, across, halfWidth)) {
    if (isAlong(top, thick)) return FrameBar.Top
    if (isAlong(bottom, thick)) return FrameBar.Bottom
  }
  if (atCorner(right, top)) return FrameBar.TopRight
  if (isInMiddle(top, extY, down, halfHeight)) {
    if (isAlong(right, thick)) return FrameBar.Right
    if (isAlong(left, thick)) return FrameBar.Left
  }
  if (atCorner(right, bottom)) return FrameBar.BottomRight
  return atCorner(left, bottom) ? FrameBar.BottomLeft : -1
}
