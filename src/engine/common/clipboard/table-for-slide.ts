/** Converts tables of text documents and sheets to the simpler tables of slides. */
import { runWithoutHistory } from '../base/history/run-without-history'
import { convertParagraphToShapeText } from '../drawing/shape-text/text-conversion'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { Table } from '../../word/tables/table'
import { CDocTableCell } from '../../word/tables/table-cell'
import { getCellProps } from '../../word/tables/table-formatting'
import { CDocTableRow } from '../../word/tables/table-row'
import { CTableCellProps } from '../../word/text/props/cell-props'
import { ShdNil } from '../../word/text/props/shading-border-measure'
import { CTableProps, TableLayout } from '../../word/text/props/table-props'

/**
 * Creates a table for a slide. Its cells contain shape paragraphs, with the fills and borders that `table` shows.
 * Tables inside of cells become further rows if `flattens` is true; otherwise, only their text is kept.
 */
export function convertTableForSlide(table: Table, { flattens = false } = {}): Table {
  return runWithoutHistory(() => {
    const rows = flattens ? flattenNestedTables(table) : table.rows
    const converted = new Table(undefined, { grid: table.grid, presentation: true })
    converted.look = table.look
    converted.pr = new CTableProps({ TableLayout: TableLayout.Fixed }).share()
    converted.putIn(
      0,
      rows.map(row => convertRow(row, converted)),
    )
    converted.currentCell = converted.rows[0]?.cells[0]
    return converted
  })
}

/** Returns the rows of a table. Each row is followed by the rows of the tables in its cells. */
function flattenNestedTables(table: Table): readonly CDocTableRow[] {
  return table.rows.flatMap(row => [
    row,
    ...row.cells
      .flatMap(({ content }) => content.content)
      .flatMap(element => (element instanceof Table ? flattenNestedTables(element) : [])),
  ])
}

function convertRow({ pr, cells }: CDocTableRow, table: Table): CDocTableRow {
  const row = new CDocTableRow(table)
  const props = pr.copy()
  props.PrChange = undefined
  row.pr = props.share()
  row.putIn(
    0,
    cells.map(cell => convertCell(cell, row)),
  )
  return row
}

function convertCell(source: CDocTableCell, row: CDocTableRow): CDocTableCell {
  const cell = new CDocTableCell(row)
  const { GridSpan, VMerge, TableCellW } = source.pr
  const { Shd, TableCellBorders, VAlign, TextDirection, TableCellMar } = getCellProps(source)
  cell.pr = new CTableCellProps({
    ...{ GridSpan, VMerge, TableCellW, VAlign, TextDirection, TableCellMar, TableCellBorders },
    Shd: Shd?.Value === ShdNil ? undefined : Shd,
  }).share()
  const { content } = cell
  const paragraphs = paragraphsOf(source.content).map(held => convertParagraphToShapeText(held, content))
  if (paragraphs.length > 0) {
    content.takeOut(0, content.content.length)
    content.putIn(0, paragraphs)
  }
  return cell
}

/** Whether any cell has its own fill or borders. Otherwise the table gets the style of new tables. */
export function hasOwnLook({ rows }: Table): boolean {
  return rows.some(({ cells }) =>
    cells.some(({ pr: { Shd, TableCellBorders } }) => {
      const { Left, Right, Top, Bottom } = TableCellBorders
      return Shd !== undefined || [Left, Right, Top, Bottom].some(side => side?.hasLine)
    }),
  )
}
