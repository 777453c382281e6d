/** Positions of rows and columns as they are displayed. Lengths are in mm at a zoom of 100 %. */

/** Positions and sizes of the columns of a sheet, or of its rows. */
export interface LinePlaces {
  readonly lastLine: number
  /**
   * Returns the distance between the first line and this one, as displayed. Lines have whole pixels on the screen, so
   * the result depends slightly on the zoom.
   */
  start(line: number): number
  /** Returns the displayed size of a line, which is 0 for a hidden one. */
  size(line: number): number
  lineAt(position: number): number
  /**
   * Returns the size in files and on paper, without rounding. Rows can be higher on the screen so that they are easier
   * to touch.
   */
  exactSize(line: number): number
  /**
   * Returns the current size according to the sheet. The other functions use the old sizes until the action has ended.
   */
  nextSize(line: number): number
  /**
   * Returns the displayed size of a line and its exact one. A hidden line has the sizes that it gets when it is shown.
   */
  fullSize(line: number): LineSize
}

export interface LineSize {
  readonly displayed: number
  readonly exact: number
}

/**
 * Position, in mm, of the corner of cell A1 in a right-to-left sheet. Drawings lie to the left of this corner. The
 * value is so large that the x of all drawings is positive, and small enough to be stored in every file.
 */
export const mirroredCorner = 50_000

/** Positions of cells, which drawings get from the view that shows their sheet. */
export interface CellPlaces {
  readonly columns: LinePlaces
  readonly rows: LinePlaces
  /** Whether columns go to the left. In that case the corner of cell A1 is at `mirroredCorner`. */
  readonly isRightToLeft: boolean
  /** Factor by which things that a finger has to hit are higher than on paper. Undefined on paper. */
  readonly touchScale?: number
}

/** Position within a row or column. */
export interface LineMarker {
  readonly line: number
  /** Distance from the beginning of the line, in mm, based on its exact size. */
  readonly offset: number
}

/** Returns the displayed position of a marker, which never lies beyond its line. */
export function positionOfMarker(lines: LinePlaces, { line, offset }: LineMarker): number {
  const size = lines.size(line)
  const exact = lines.exactSize(line)
  return lines.start(line) + (exact > 0 ? Math.min(Math.max(0, offset), exact) * (size / exact) : 0)
}

/** Largest difference between equal positions, in mm, caused by errors of the calculation. */
export const placeTolerance = 1e-6

/**
 * Returns the marker for a displayed position. The border between two lines belongs to the second one, so that lines
 * inserted there push the marker away.
 */
export function markerAt(lines: LinePlaces, position: number): LineMarker {
  const line = lines.lineAt(Math.max(0, position + placeTolerance))
  const size = lines.size(line)
  const within = Math.min(position - lines.start(line), size)
  return { line, offset: size > 0 && within > placeTolerance ? within * (lines.exactSize(line) / size) : 0 }
}

type SizeOf = (line: number) => number

/** Returns the distance between two markers, which is at least 0. `sizeOf` returns the sizes of lines. */
export function distanceBetween(from: LineMarker, to: LineMarker, sizeOf: SizeOf): number {
  const within = ({ line, offset }: LineMarker): number => Math.min(offset, sizeOf(line))
  let distance = within(to) - within(from)
  for (let line = from.line; line < to.line; line++) distance += sizeOf(line)
  return Math.max(0, distance)
}

/**
 * Returns the marker at a distance after `from`, or before it if the distance is negative. Hidden lines are skipped.
 */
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
