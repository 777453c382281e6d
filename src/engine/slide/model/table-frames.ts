import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CNonVisualProps, CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { CShapeProps } from '../../common/drawing/format/shape-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { setLock } from '../../common/drawing/objects/drawing-locks'
import { CDrawingProps } from '../../common/drawing/objects/drawing-props'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { FillBox } from '../../common/graphics/renderer-base'
import { computeGrid } from '../../word/tables/column-widths'
import type { Table } from '../../word/tables/table'

/** A new drawing that shows a table, in mm. It stands nowhere yet, and becomes as high as the table. */
export function createFrameOf(table: Table, { x: offX, y: offY, width: extX, height: extY }: FillBox): CTableFrame {
  const frame = new CTableFrame()
  frame.props = new CDrawingProps({
    table,
    spPr: new CShapeProps({ xfrm: new CTransform2D({ offX, offY, extX, extY }) }),
    nonVisual: new CNonVisualProps({ cNvPr: new CNvCommonProps({ name: 'Table' }) }),
    deleted: false,
  }).share()
  frame.takeTable()
  runWithoutHistory(() => setLock(frame, 'noGrp', true))
  return frame
}

/**
 * Gives a new table columns that say their width themselves, in mm, and answers that of all. One that is wider than the slide gets
 * the usual width of tables.
 */
export function fitColumns(table: Table, slideWidth: number, usualWidth: number): number {
  const widths = computeGrid(table, { width: slideWidth, base: slideWidth, beyond: 0 })
  const own = widths.reduce((sum, width) => sum + width, 0)
  const total = own > 0 && own < slideWidth ? own : usualWidth
  runWithoutHistory(() => {
    table.grid = widths.map(width => (own > 0 ? (width * total) / own : total / widths.length))
    for (const cell of table.rows.flatMap(({ cells }) => cells)) {
      const pr = cell.pr.copy()
      pr.TableCellW = undefined
      cell.pr = pr.share()
    }
  })
  return total
}
