/** Computes how a table looks while one of its borders is dragged. Positions are in mm on the page. */
import type { TableMarkup } from '../../word/tables/table-markup'

/** Smallest width of a cell between its margins, and smallest height of a row, in mm. */
const least = 2

/**
 * Moves the top of the first row (index 0), or the bottom of the row before `index`. All other borders stay in place.
 */
export function moveRowBorder(markup: TableMarkup, index: number, position: number): TableMarkup {
  const rows = markup.rows.map(row => ({ ...row }))
  const [above, below] = [rows[index - 1], rows[index]]
  const highest = above ? above.top + least : -Infinity
  const lowest = below ? below.top + below.height - least : Infinity
  const newTop = Math.max(highest, Math.min(position, lowest))
  if (below) {
    below.height += below.top - newTop
    below.top = newTop
  }
  if (above) above.height = newTop - above.top
  return { ...markup, rows }
}

/**
 * Moves the left edge of the first column (index 0), or the right edge of the column before `index`. All other borders
 * stay in place.
 */
export function moveColumnBorder(markup: TableMarkup, index: number, position: number): TableMarkup {
  const { margins } = markup
  const columns = [...markup.columns]
  const border = columns.slice(0, index).reduce((sum, width) => sum + width, markup.x)
  const leastOf = (column: number): number => {
    const { left = 0, right = 0 } = margins[column] ?? {}
    return left + right + least
  }
  const first = index > 0 ? border - columns[index - 1]! + leastOf(index - 1) : -Infinity
  const last = index < columns.length ? border + columns[index]! - leastOf(index) : Infinity
  const distance = Math.max(first, Math.min(position, last)) - border
  if (index > 0) columns[index - 1]! += distance
  if (index < columns.length) columns[index]! -= distance
  return { ...markup, columns, x: index === 0 ? markup.x + distance : markup.x }
}

/** Returns the position of a column border. Index 0 is the left edge of the table. */
export function columnBorder({ x, columns }: TableMarkup, index: number): number {
  return columns.slice(0, index).reduce((sum, width) => sum + width, x)
}

export function rowBorder({ rows }: TableMarkup, index: number): number {
  const above = rows[index - 1]
  return above ? above.top + above.height : (rows[0]?.top ?? 0)
}
