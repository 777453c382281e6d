/** Places the outlines of a text along paths. All lengths are in mm. */
import type { Point } from '../../graphics/matrix-2d'
import type { MeasuredPath } from '../geometry/path-length'
import type { TextPathItem } from '../text-path/text-path-records'

/** Outlines of a letter, or of a line below or through letters, as closed polygons in mm. */
export interface WarpedOutline {
  /** Recorded item that has the same fill and pen. */
  readonly look: TextPathItem
  readonly parts: readonly (readonly Point[])[]
}

export interface TextOutline extends WarpedOutline {
  /** Whether this is a letter. Letters keep their shape where text follows a single path. */
  readonly isLetter: boolean
  /** Vertical position of the baseline. */
  readonly baseline: number
  /** Index of the line in the text, from 0. */
  readonly line: number
}

interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

export function boxAround(outlines: readonly TextOutline[]): Box {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
  for (const { parts } of outlines) {
    for (const part of parts) {
      for (const { x, y } of part) {
        left = Math.min(left, x)
        right = Math.max(right, x)
        top = Math.min(top, y)
        bottom = Math.max(bottom, y)
      }
    }
  }
  return { left, top, right, bottom }
}

/** Smallest number of pieces across the width of a text. Longer straight lines wouldn't follow the geometry. */
const piecesOfText = 150

/** Splits the lines of a polygon, including the closing one, into pieces no longer than `longest`. */
function cut(part: readonly Point[], longest: number): readonly Point[] {
  const points: Point[] = []
  part.forEach((from, i) => {
    const to = part[i + 1] ?? part[0]!
    const count = Math.max(1, Math.ceil(Math.hypot(to.x - from.x, to.y - from.y) / longest))
    for (let piece = 0; piece < count; piece++) {
      const share = piece / count
      points.push({ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share })
    }
  })
  return points
}

function map({ look, parts }: TextOutline, longest: number, mapPoint: (x: number, y: number) => Point): WarpedOutline {
  return { look, parts: parts.map(part => cut(part, longest).map(({ x, y }) => mapPoint(x, y))) }
}

/** Bends text so that its upper edge follows one path and its lower edge the other. */
export function bendBetween(
  outlines: readonly TextOutline[],
  upper: MeasuredPath,
  lower: MeasuredPath,
): readonly WarpedOutline[] {
  const { left, top, right, bottom } = boxAround(outlines)
  const [width, height] = [right - left || 1, bottom - top || 1]
  return outlines.map(outline =>
    map(outline, width / piecesOfText, (x, y) => {
      const across = (x - left) / width
      const down = (y - top) / height
      const [from, to] = [upper.pointAt(across), lower.pointAt(across)]
      return { x: from.x + (to.x - from.x) * down, y: from.y + (to.y - from.y) * down }
    }),
  )
}

/** Whether a path bulges downwards. Text hangs below such a path instead of being placed on it. */
function isHanging(path: MeasuredPath): boolean {
  const [start, middle, end] = [path.pointAt(0), path.pointAt(0.5), path.pointAt(1)]
  return middle.y - (start.y + end.y) / 2 > path.length / 100
}

/**
 * Places letters on a path, or hanging below it, without bending them. Text that is longer than the path is made
 * smaller. `free` is the fraction of the unused path length that is left before the letters.
 */
export function setUponPath(
  outlines: readonly TextOutline[],
  path: MeasuredPath,
  free: number,
): readonly WarpedOutline[] {
  const box = boxAround(outlines)
  const width = box.right - box.left
  if (!(path.length > 0)) return []
  const scale = width > path.length ? path.length / width : 1
  const start = free * (path.length - width * scale)
  // Further lines lie above the last one, or below the first one if the text hangs.
  const foot = isHanging(path) ? box.top : Math.max(...outlines.map(({ baseline }) => baseline))
  const toPath = (along: number, beside: number, distance: number): Point => {
    const { x, y, tangentX, tangentY } = path.pointAt((start + along * scale) / path.length)
    return {
      x: x + tangentX * beside * scale - tangentY * distance * scale,
      y: y + tangentY * beside * scale + tangentX * distance * scale,
    }
  }
  return outlines.map(outline => {
    const { left, right } = boxAround([outline])
    const middle = (left + right) / 2
    return map(outline, width / piecesOfText, (x, y) =>
      outline.isLetter ? toPath(middle - box.left, x - middle, y - foot) : toPath(x - box.left, 0, y - foot),
    )
  })
}
