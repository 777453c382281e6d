/** An alignment point in one row of an equation array, with the widths beside it, in mm. */
export interface AlignmentPoint {
  /** Width before the point, in mm. */
  before: number
  /** Width from the point to the next part of the row, in mm. Undefined if the row ends before the point. */
  behind: number | undefined
}

/** The same alignment point over all rows of an equation array. Lengths are in mm. */
export interface AlignmentColumn {
  readonly width: number
  readonly before: number
  readonly behind: number
  /** Width in which a part without a point is centred, in mm. */
  readonly reference: number
}

/**
 * Returns how far a part of a row moves to the right, in mm, so that its alignment point is below those of the other
 * rows. `index` is that of the part.
 */
export function alignmentOffset(
  points: readonly AlignmentPoint[],
  columns: readonly AlignmentColumn[],
  index: number,
): number {
  const [point, column] = [points[index], columns[index]]
  if (!point || !column) return 0
  const [previous, previousColumn] = [points[index - 1], columns[index - 1]]
  const isCentred = index === points.length - 1 && point.behind === undefined
  const ownOffset = isCentred ? (column.reference - point.before) / 2 : freeSide(column) + column.before - point.before
  const ofPrevious =
    previous && previousColumn ? freeSide(previousColumn) + previousColumn.behind - (previous.behind ?? 0) : 0
  return ownOffset + ofPrevious
}

function freeSide({ width, before, behind }: AlignmentColumn): number {
  return (width - before - behind) / 2
}
