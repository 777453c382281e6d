import type { HtmlNode } from './html-node'
import { shownChildren } from './shown-content'
import type { StyleCascade } from './style-cascade'

export interface HtmlGridCell {
  /** The element of the cell. For a continued cell, the element of the cell above that it continues. */
  readonly node: HtmlNode
  readonly row: number
  readonly column: number
  readonly columnSpan: number
  readonly rowSpan: number
  /** Whether this is the continuation of a cell that began in a row above. */
  readonly isContinued: boolean
}

export interface HtmlGrid {
  /** Cells of each row from left to right, without gaps. */
  readonly rows: readonly (readonly HtmlGridCell[])[]
  readonly columnCount: number
}

/**
 * Largest number of continued cells. A few long spans beside each other would otherwise need more cells than fit into
 * memory.
 */
const mostContinuedCells = 200_000

/** Returns the cells of an HTML table. Cells after the first `mostColumns` columns are left out. */
export function readGrid(table: HtmlNode, styles: StyleCascade, mostColumns: number): HtmlGrid {
  const lines = rowsOf(table, styles)
  const rows: HtmlGridCell[][] = []
  /** Cells of rows above that may continue in the current row, by their first column. */
  const hanging: (HtmlGridCell | undefined)[] = []
  let columnCount = 0
  let continuedCells = 0
  lines.forEach((line, row) => {
    const cells: HtmlGridCell[] = []
    let column = 0
    const hangingAt = (index: number): HtmlGridCell | undefined => {
      const above = hanging[index]
      return above && row < above.row + above.rowSpan ? above : undefined
    }
    const passHanging = (): void => {
      for (let above = hangingAt(column); above; above = hangingAt(column)) {
        cells.push({ ...above, row, isContinued: true })
        column += above.columnSpan
      }
    }
    for (const node of shownChildren(line, styles)) {
      if (node.name !== 'td' && node.name !== 'th') continue
      passHanging()
      if (column >= mostColumns) break
      // A cell must not overlap a cell that continues from a row above.
      const end = Math.min(column + spanOf(node, 'colspan'), mostColumns)
      let free = column + 1
      while (free < end && !hangingAt(free)) free++
      let rowSpan = Math.min(spanOf(node, 'rowspan'), lines.length - row)
      if (continuedCells + rowSpan > mostContinuedCells) rowSpan = 1
      continuedCells += rowSpan - 1
      const cell = { node, row, column, columnSpan: free - column, rowSpan, isContinued: false }
      cells.push(cell)
      hanging.fill(undefined, column, free)
      hanging[column] = cell
      column = free
    }
    passHanging()
    rows.push(cells)
    columnCount = Math.max(columnCount, column)
  })
  return { rows, columnCount }
}

/** Largest number of columns that a cell takes in browsers. */
const mostColumnsOfCell = 1000

function spanOf(node: HtmlNode, name: 'colspan' | 'rowspan'): number {
  const span = Math.max(1, Math.trunc(Number(node.attribute(name)) || 1))
  return name === 'colspan' ? Math.min(span, mostColumnsOfCell) : span
}

/**
 * Returns the rows of the table without those of nested tables. Hidden rows are left out: office programs end tables
 * with one that contains the widths of all columns.
 */
function rowsOf(table: HtmlNode, styles: StyleCascade): readonly HtmlNode[] {
  return shownChildren(table, styles).flatMap(child => {
    if (child.name === 'tr') return [child]
    return /^(?:thead|tbody|tfoot)$/.test(child.name)
      ? shownChildren(child, styles).filter(({ name }) => name === 'tr')
      : []
  })
}
