import type { HtmlNode } from './html-node'
import { shownChildren } from './shown-content'
import type { StyleCascade } from './style-cascade'

export interface HtmlGridCell {
  /** For a continued cell, the one that it continues. */
  readonly node: HtmlNode
  readonly row: number
  readonly column: number
  readonly columnSpan: number
  readonly rowSpan: number
  /** The cell goes on from a row above. */
  readonly isContinued: boolean
}

export interface HtmlGrid {
  /** The cells of each row from left to right, without gaps. */
  readonly rows: readonly (readonly HtmlGridCell[])[]
  readonly columnCount: number
}

/** A few long spans beside each other would ask for more cells than there is memory. */
const mostContinuedCells = 200_000

/** What stands in further columns than `mostColumns` is left out. */
export function readGrid(table: HtmlNode, styles: StyleCascade, mostColumns: number): HtmlGrid {
  const lines = rowsOf(table, styles)
  const rows: HtmlGridCell[][] = []
  /** By its first column: what still hangs down from above. */
  const hanging: (HtmlGridCell | undefined)[] = []
  let columnCount = 0
  let continuedCells = 0
  lines.forEach((line, row) => {
    const cells: HtmlGridCell[] = []
    let column = 0
    const hangingAt = (place: number): HtmlGridCell | undefined => {
      const above = hanging[place]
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
      // A cell never reaches over what hangs down beside it.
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

function spanOf(node: HtmlNode, name: 'colspan' | 'rowspan'): number {
  return Math.max(1, Math.trunc(Number(node.attribute(name)) || 1))
}

/** Those of tables inside are theirs. Office programs end tables with a hidden row that has the widths of all columns. */
function rowsOf(table: HtmlNode, styles: StyleCascade): readonly HtmlNode[] {
  return shownChildren(table, styles).flatMap(child => {
    if (child.name === 'tr') return [child]
    return /^(?:thead|tbody|tfoot)$/.test(child.name)
      ? shownChildren(child, styles).filter(({ name }) => name === 'tr')
      : []
  })
}
