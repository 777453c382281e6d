import type { HtmlNode } from './html-node'

export interface HtmlGridCell {
  /** Undefined where the row above, or an empty place, fills the grid. */
  readonly node: HtmlNode | undefined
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

const mostSpannedRows = 65_534

/** No table is wider than `mostColumns`. */
export function readGrid(table: HtmlNode, mostColumns: number): HtmlGrid {
  const lines = rowsOf(table)
  const rows: HtmlGridCell[][] = lines.map(() => [])
  /** By column: what still hangs down from above. */
  const hanging: (HtmlGridCell | undefined)[] = []
  let columnCount = 0
  lines.forEach((line, row) => {
    const cells = rows[row]!
    let column = 0
    const passHanging = (): void => {
      for (let above = hanging[column]; above; above = hanging[column]) {
        if (row >= above.row + above.rowSpan) break
        cells.push({ ...above, row, column, isContinued: true })
        column += above.columnSpan
      }
    }
    for (const node of line.children) {
      if (node.name !== 'td' && node.name !== 'th') continue
      passHanging()
      if (column >= mostColumns) break
      // A cell never reaches over what hangs down beside it.
      let free = column + 1
      const wanted = Math.min(spanOf(node, 'colspan', mostColumns), mostColumns - column)
      while (free < column + wanted && !isHanging(hanging[free], row)) free++
      const rowSpan = Math.min(spanOf(node, 'rowspan', mostSpannedRows), lines.length - row)
      const cell = { node, row, column, columnSpan: free - column, rowSpan, isContinued: false }
      cells.push(cell)
      for (let i = column; i < free; i++) hanging[i] = i === column ? cell : undefined
      column = free
    }
    passHanging()
    columnCount = Math.max(columnCount, column)
  })
  return { rows, columnCount }
}

const isHanging = (above: HtmlGridCell | undefined, row: number): boolean =>
  above !== undefined && row < above.row + above.rowSpan

function spanOf(node: HtmlNode, name: string, most: number): number {
  const span = Number(node.attribute(name) ?? 1)
  return span >= 1 ? Math.min(Math.trunc(span), most) : 1
}

/** Those of tables inside are theirs. */
function rowsOf(table: HtmlNode): readonly HtmlNode[] {
  return table.children.flatMap(child => {
    if (child.name === 'tr') return [child]
    return /^(?:thead|tbody|tfoot)$/.test(child.name) ? child.children.filter(({ name }) => name === 'tr') : []
  })
}
