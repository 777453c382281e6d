import type { TextEdges } from '../../common/rulers/ruler-target'

/**
 * Handles of a text frame. The corners and middles are numbered clockwise from the upper left corner, then the edges
 * from the top.
 */
export const TextFrameHandle = {
  None: -1,
  TopLeft: 0,
  Top: 1,
  TopRight: 2,
  Right: 3,
  BottomRight: 4,
  Bottom: 5,
  BottomLeft: 6,
  Left: 7,
  TopEdge: 8,
  RightEdge: 9,
  BottomEdge: 10,
  LeftEdge: 11,
} as const
export type TextFrameHandle = (typeof TextFrameHandle)[keyof typeof TextFrameHandle]

type Places = readonly [number, number, number]
type Handles = readonly [TextFrameHandle, TextFrameHandle, TextFrameHandle]

/**
 * Returns the handle of a text frame at a point: the nearest one that is closer than `reach`, or else the edge. Returns
 * `None` if the point isn't on the frame.
 */
export function hitTestFrameHandles(x: number, y: number, reach: number, frame: TextEdges): TextFrameHandle {
  const { left, top, right, bottom } = frame
  const across: Places = [left, (left + right) / 2, right]
  const down: Places = [top, (top + bottom) / 2, bottom]
  /** Returns one of the three handles on an edge, or the edge itself. Returns `None` beyond the ends of the edge. */
  const along = (
    coordinate: number,
    handlePositions: Places,
    handles: Handles,
    edge: TextFrameHandle,
  ): TextFrameHandle => {
    if (coordinate < handlePositions[0] - reach || coordinate > handlePositions[2] + reach) return TextFrameHandle.None
    const distances = handlePositions.map(handle => Math.abs(handle - coordinate))
    const nearest = Math.min(...distances)
    return nearest < reach ? handles[distances.indexOf(nearest)]! : edge
  }
  const { TopLeft, Top, TopRight, Right, BottomRight, Bottom, BottomLeft, Left } = TextFrameHandle
  if (Math.abs(y - top) < reach) return along(x, across, [TopLeft, Top, TopRight], TextFrameHandle.TopEdge)
  if (Math.abs(y - bottom) < reach)
    return along(x, across, [BottomLeft, Bottom, BottomRight], TextFrameHandle.BottomEdge)
  if (Math.abs(x - left) < reach) return along(y, down, [TopLeft, Left, BottomLeft], TextFrameHandle.LeftEdge)
  if (Math.abs(x - right) < reach) return along(y, down, [TopRight, Right, BottomRight], TextFrameHandle.RightEdge)
  return TextFrameHandle.None
}
