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

/**
 * Creates a drawing that shows a table. The box is in mm, but the frame becomes as high as the table. It is not on a
 * page yet.
 */
export function createFrameOf(table: Table, { x: offX, y: offY, width: extX, height: extY }: FillBox): CTableFrame {
  const frame = new CTableFrame()
  frame.props = new CDrawingProps({
    table,
    spPr: new CShapeProps({ xfrm: new CTransform2D({ offX, offY, extX, extY }) }),
    nonVisual: new CNonVisualProps({ cNvPr: new CNvCommonProps({ name: 'Table' }) }),
    deleted: false,
  }).share()
  frame.adoptTable()
  runWithoutHistory(() => setLock(frame, 'noGrp', true))
  return frame
}

/**
 * Gives the columns of a new table fixed widths and returns the width of the table, in mm. The table gets `usualWidth`
 * if it has no width of its own, or would be as wide as the slide or wider.
 */
export function fitColumns(table: Table, slideWidth: number, usualWidth: number): number {
  const widths = computeGrid(table, { width: slideWidth, base: slideWidth, beyond: 0 })
  const ownWidth = widths.reduce((sum, width) => sum + width, 0)
  const total = ownWidth > 0 && ownWidth < slideWidth ? ownWidth : usualWidth
  runWithoutHistory(() => {
    table.grid = widths.map(width => (ownWidth > 0 ? (width * total) / ownWidth : total / widths.length))
    for (const cell of table.rows.flatMap(({ cells }) => cells)) {
      const pr = cell.pr.copy()
      pr.TableCellW = undefined
      cell.pr = pr.share()
    }
  })
  return total
}
