/** Cells side by side along one side of what is left of a treemap. */
export interface TreemapRow {
  /** The cells stand one below the other. */
  readonly isVertical: boolean
  readonly areas: readonly number[]
  readonly total: number
  /** Of the side along which they stand. */
  readonly length: number
}

/** The worst ratio of the sides of its cells. */
const stretch = (total: number, least: number, most: number, length: number): number =>
  Math.max((length * length * most) / (total * total), (total * total) / (length * length * least))

/** Shares out a box among cells of these areas, which fill it; none of them is longer than it has to be. */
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
