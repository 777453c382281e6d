import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { CTableFrame } from '../../common/drawing/objects/table-frame'
import { createFrameOf } from '../../slide/model/table-frames'
import { moveCursorToStart } from '../../word/blocks/container-cursor'
import { Table } from '../../word/tables/table'
import { tableFields, tableStyle } from '../../word/tables/table-changes'
import { pageLook } from '../../word/tables/table-look'
import { CTableRowProps } from '../../word/text/props/row-props'
import { BorderValue, CBorder, CTableRowHeight, HRule } from '../../word/text/props/shading-border-measure'
import { CTableBorders, CTableProps, TableLayout } from '../../word/text/props/table-props'
import { shownSizeInMillimetres } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfPage } from '../document/pdf-page'
import { currentPageOf, insert } from './insert-drawings'
import { moveToFreePlaces } from './paste-drawings'

/** Row height of a new, empty table, in mm. */
export const rowHeight = 7.478_268_771_701_388

const rowProps = new CTableRowProps({
  Height: new CTableRowHeight({ Value: rowHeight, HRule: HRule.AtLeast }),
}).share()

/** Creates a table that is two thirds as wide as the page. It is not on the page yet. */
export function createTable(page: CPdfPage, columns: number, rows: number): CTableFrame {
  const width = (shownSizeInMillimetres(page).width * 2) / 3
  const table = runWithoutHistory(() => {
    const grid = Array.from({ length: columns }, () => width / columns)
    const created = new Table(undefined, { columns, rows, grid, presentation: true })
    created.pr = new CTableProps({ TableLayout: TableLayout.Fixed, TableBorders: thinLines() }).share()
    created.look = pageLook
    for (const row of created.rows) row.pr = rowProps
    return created
  })
  return createFrameOf(table, { x: 0, y: 0, width, height: rowHeight * rows })
}

/** Width of the lines of a new table, in mm. */
const lineWidth = 0.2

/** Returns the borders of a new table, which has no style and would be invisible without them. */
export function thinLines(): CTableBorders {
  const line = new CBorder({ Value: BorderValue.Single, Size: lineWidth }).share()
  return new CTableBorders({ Top: line, Bottom: line, Left: line, Right: line, InsideH: line, InsideV: line })
}

/**
 * Sets the style of a table. The borders of a new table are removed, so that those of the style are visible. Must be
 * called in an action.
 */
export function setStyle(table: Table, id: string): void {
  if (table.pr.TableBorders.isEqual(thinLines())) tableFields.TableBorders.set(table, new CTableBorders())
  tableStyle.set(table, id)
}

/** Inserts a table on the current page, beside earlier tables, with the cursor in its first cell. */
export function addTable(document: CPdfDocument, columns: number, rows: number): boolean {
  const page = currentPageOf(document)
  if (!page) return false
  const frame = createTable(page, columns, rows)
  return insert(document, page, [frame], () => {
    moveToFreePlaces(document, page, [frame])
    moveCursorToStart(frame.content)
    document.pageDrawings.controller.activeText = frame
  })
}
