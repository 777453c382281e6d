import { hitDistances } from '../geometry/hit-distances'
import type { GraphicObjectBase } from './graphic-object-base'

// Sizes in layout pixels
const longestBar = 17
const thickness = 5
/** Half the side length up to which a side has no handle in its middle. */
const shortestHalf = 40

/** Handles of a frame that is drawn as corners and bars, clockwise from the upper left corner. */
export const FrameHandle = {
  TopLeft: 0,
  Top: 1,
  TopRight: 2,
  Right: 3,
  BottomRight: 4,
  Bottom: 5,
  BottomLeft: 6,
  Left: 7,
} as const
export type FrameHandle = (typeof FrameHandle)[keyof typeof FrameHandle]

/** Returns the handle at a point of the page, in mm, or -1 if there is none. */
export function hitFrameHandle(x: number, y: number, drawing: GraphicObjectBase): FrameHandle | -1 {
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

  if (atCorner(left, top)) return FrameHandle.TopLeft
  if (isInMiddle(left, extX, across, halfWidth)) {
    if (isAlong(top, thick)) return FrameHandle.Top
    if (isAlong(bottom, thick)) return FrameHandle.Bottom
  }
  if (atCorner(right, top)) return FrameHandle.TopRight
  if (isInMiddle(top, extY, down, halfHeight)) {
    if (isAlong(right, thick)) return FrameHandle.Right
    if (isAlong(left, thick)) return FrameHandle.Left
  }
  if (atCorner(right, bottom)) return FrameHandle.BottomRight
  return atCorner(left, bottom) ? FrameHandle.BottomLeft : -1
}
