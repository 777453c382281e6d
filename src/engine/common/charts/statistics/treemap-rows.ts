/** A row of cells along one side of the free part of a treemap. */
export interface TreemapRow {
  /** Whether the cells are below each other instead of side by side. */
  readonly isVertical: boolean
  readonly areas: readonly number[]
  readonly total: number
  /** Length of the side along which the cells are placed. */
  readonly length: number
}

/** Returns the worst ratio between the sides of a cell in a row. */
const stretch = (total: number, least: number, most: number, length: number): number =>
  Math.max((length * length * most) / (total * total), (total * total) / (length * length * least))

/** Divides a box into cells with the given areas, which fill it. The cells are as close to squares as possible. */
export function buildTreemapRows(areas: readonly number[], width: number, height: number): readonly TreemapRow[] {
  const rows: TreemapRow[] = []
  let [restWidth, restHeight] = [width, height]
  for (let first = 0; first < areas.length;) {
    const isVertical = restWidth >= restHeight
    const length = Math.min(restWidth, restHeight)
    if (!(length > 0)) break
    let [total, least, most, end] = [0, Infinity, 0, first]
    while (end < areas.length) {
      const area = areas[end] ?? 0
      const [nextTotal, nextLeast, nextMost] = [total + area, Math.min(least, area), Math.max(most, area)]
      if (end > first && stretch(nextTotal, nextLeast, nextMost, length) > stretch(total, least, most, length)) break
      ;[total, least, most] = [nextTotal, nextLeast, nextMost]
      end++
    }
    rows.push({ isVertical, areas: areas.slice(first, end), total, length })
    if (isVertical) restWidth -= total / length
    else restHeight -= total / length
    first = end
  }
  return rows
}
