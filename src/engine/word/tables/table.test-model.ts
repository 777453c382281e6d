import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CBlockContainer, type ContainerOptions } from '../blocks/block-container'
import { moveCursorToEnd } from '../blocks/container-cursor'
import { typeTextIn } from '../blocks/container-typing'
import { describe } from '../blocks/container.test-model'
import { CellMerge, CTableCellProps } from '../text/props/cell-props'
import { millimetres } from '../text/props/shading-border-measure'
import '../text/registrations'
import { Table, type TableOptions } from './table'
import './table-block-element'
import { CDocTableCell } from './table-cell'
import { updateStructure } from './table-structure'

export interface TestTableOptions extends TableOptions {
  /** Stated widths of cells that cover one column, in mm. */
  readonly widths?: readonly number[]
}

/**
 * Returns a table with the given rows, written like `one;two`. `^` continues the cell above, and `text>2` covers two
 * columns. The table is the first element of a container, followed by an empty paragraph.
 */
export function textTable(
  rows: readonly string[],
  { widths = [], ...options }: TestTableOptions = {},
  container: ContainerOptions = { frame: { x: 0, y: 0, xLimit: 150, yLimit: 200 } },
): Table {
  return runWithoutHistory(() => {
    const outer = new CBlockContainer(undefined, container)
    const cells = rows.map(row => row.split(';').map(cell => /^(.*?)(?:>(\d+))?$/s.exec(cell)!))
    const columns = Math.max(...cells.map(row => row.reduce((sum, [, , span]) => sum + Number(span ?? 1), 0)))
    const grid = options.grid ?? widths
    const table = new Table(outer, {
      ...options,
      rows: rows.length,
      grid: grid.length > 0 ? grid : Array.from({ length: columns }, () => 150 / columns),
    })
    cells.forEach((row, r) => {
      const tableRow = table.rows[r]!
      let column = 0
      for (const [, text = '', span = '1'] of row) {
        const cell = new CDocTableCell(tableRow)
        const pr = new CTableCellProps()
        if (span !== '1') pr.GridSpan = Number(span)
        if (text === '^') pr.VMerge = CellMerge.Continue
        if (span === '1' && widths[column]) pr.TableCellW = millimetres(widths[column]!)
        cell.pr = pr.share()
        tableRow.putIn(tableRow.cells.length, [cell])
        column += Number(span)
        if (text === '^' || text === '') continue
        moveCursorToEnd(cell.content)
        typeTextIn(cell.content, text)
      }
    })
    table.currentCell = table.rows[0]?.cells[0]
    outer.putIn(0, [table])
    return table
  })
}

/** Returns the rows of a table in the notation of `textTable`. */
export function describeTable(table: Table): readonly string[] {
  updateStructure(table)
  return table.rows.map(({ cells }) =>
    cells
      .map(cell => {
        const text = cell.start ? '^' : describe(cell.content, { withMarks: false })
        return cell.span > 1 ? `${text}>${cell.span}` : text
      })
      .join(';'),
  )
}
