/** Where the lines of a sheet are. Lengths are mm of what is shown: the zoom makes the sheet larger, not these. */

/** The columns of a sheet, or its rows. */
export interface LinePlaces {
  readonly lastLine: number
  /** From the first line on, as it is shown: lines have whole pixels, so that this differs a little from zoom to zoom. */
  start(line: number): number
  /** 0 for a hidden line. */
  size(line: number): number
  lineAt(place: number): number
  /** The size in files and on paper, without rounding. On the screen, rows can be higher than that, so that fingers hit them. */
  exactSize(line: number): number
  /** As the sheet says it now: the others follow when the action has ended. */
  nextSize(line: number): number
}

/**
 * In sheets from right to left, drawings count from a place so far to the left of the corner of cell A1, in mm: so x is positive,
 * and fits into every file. A sheet never has drawings so far out.
 */
export const mirroredCorner = 50_000

/** What drawings ask of the view that shows their sheet. */
export interface CellPlaces {
  readonly columns: LinePlaces
  readonly rows: LinePlaces
  /** Columns go to the left from the corner of cell A1, which lies at `mirroredCorner`. */
  readonly isRightToLeft: boolean
  /** So much taller than on paper is what a finger has to hit; missing on paper. */
  readonly touchScale?: number
}

/** A place in a line. */
export interface LineMarker {
  readonly line: number
  /** From the line's start, in mm at its exact size. */
  readonly offset: number
}

/** Where a marker is shown; never beyond its line. */
export function placeOf(lines: LinePlaces, { line, offset }: LineMarker): number {
  const size = lines.size(line)
  const exact = lines.exactSize(line)
  return lines.start(line) + (exact > 0 ? Math.min(Math.max(0, offset), exact) * (size / exact) : 0)
}

/** In mm. Less is what the calculation leaves over. */
export const placeTolerance = 1e-6

/** What begins with a line stands in it, and not at the end of the one before: lines that come between them push it away. */
export function markerAt(lines: LinePlaces, place: number): LineMarker {
  const line = lines.lineAt(Math.max(0, place + placeTolerance))
  const size = lines.size(line)
  const within = Math.min(place - lines.start(line), size)
  return { line, offset: size > 0 && within > placeTolerance ? within * (lines.exactSize(line) / size) : 0 }
}

type SizeOf = (line: number) => number

/** Between two markers; at least 0. */
export function distanceBetween(from: LineMarker, to: LineMarker, sizeOf: SizeOf): number {
  const within = ({ line, offset }: LineMarker): number => Math.min(offset, sizeOf(line))
  let distance = within(to) - within(from)
  for (let line = from.line; line < to.line; line++) distance += sizeOf(line)
  return Math.max(0, distance)
}

/** The marker that is so far behind another one, or in front of it. Hidden lines are passed over. */
export function markerFrom(from: LineMarker, distance: number, sizeOf: SizeOf, lastLine: number): LineMarker {
  let { line } = from
  let offset = Math.min(from.offset, sizeOf(line)) + distance
  while (offset < 0 && line > 0) offset += sizeOf(--line)
  for (let size = sizeOf(line); line < lastLine && offset >= size && (offset > 0 || size === 0); size = sizeOf(line)) {
    offset -= size
    line++
  }
  return { line, offset: Math.max(0, offset) }
}
