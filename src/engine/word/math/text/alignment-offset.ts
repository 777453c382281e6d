/** Where the lines of an equation array are aligned, as `measureMathRun` finds it for one row. Lengths in mm. */
export interface AlignmentPoint {
  /** The width before the point. */
  before: number
  /** The width behind it, up to where the next part begins; undefined where the row ends before that. */
  behind: number | undefined
}

/** The same point over all rows of the array. */
export interface AlignmentColumn {
  readonly width: number
  readonly before: number
  readonly behind: number
  /** A part without a point is centred in it. */
  readonly reference: number
}

/** How far the part of a row with that index moves to the right, so that its point stands below those of the other rows. */
export function alignmentOffset(
  points: readonly AlignmentPoint[],
  columns: readonly AlignmentColumn[],
  index: number,
): number {
  const [point, column] = [points[index], columns[index]]
  if (!point || !column) return 0
  const [previous, previousColumn] = [points[index - 1], columns[index - 1]]
  const isCentred = index === points.length - 1 && point.behind === undefined
  const own = isCentred ? (column.reference - point.before) / 2 : freeSide(column) + column.before - point.before
  const ofPrevious =
    previous && previousColumn ? freeSide(previousColumn) + previousColumn.behind - (previous.behind ?? 0) : 0
  return own + ofPrevious
}

function freeSide({ width, before, behind }: AlignmentColumn): number {
  return (width - before - behind) / 2
}
