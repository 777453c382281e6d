import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { scaleText } from '../../common/drawing/control/commands/fit-drawing'
import { CNonVisualProps, CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { CShapeProps } from '../../common/drawing/format/shape-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { setLock } from '../../common/drawing/objects/drawing-locks'
import type { DrawingParent } from '../../common/drawing/objects/drawing-parent'
import { CDrawingProps, shapeFields } from '../../common/drawing/objects/drawing-props'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { FillBox } from '../../common/graphics/renderer-base'
import { getSideFrame } from '../../word/tables/cell-edges'
import { getMinMaxWidth } from '../../word/tables/cell-widths'
import { computeGrid, sum } from '../../word/tables/column-widths'
import type { Table } from '../../word/tables/table'
import { scaleStatedRows } from '../../word/tables/table-sizes'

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

/** Where a copied table is pasted. Lengths are in mm. */
interface PasteTarget {
  readonly page: DrawingParent
  readonly pageWidth: number
  readonly pageHeight: number
  /** Width of new tables. */
  readonly usualWidth: number
  readonly y: number
  readonly height: number
}

/**
 * Creates a frame for a copied table, halfway between the left and the right edge of the page. It is not on the page
 * yet. If the table would end below the page, its rows and text become smaller. `original` is the table from which
 * `copy` was converted for the page.
 */
export function createFrameOfCopy(
  copy: Table,
  original: Table,
  { page, pageWidth, pageHeight, usualWidth, y, height }: PasteTarget,
): CTableFrame {
  const frame = createFrameOf(copy, { x: 0, y, width: usualWidth, height })
  // The text is measured with the fonts of the page.
  frame.setHolder(page)
  const extX = fitColumns(copy, original, pageWidth, usualWidth)
  shapeFields.xfrm.put(frame, new CTransform2D({ offX: (pageWidth - extX) / 2, offY: y, extX, extY: height }))
  runWithoutHistory(() => fitHeight(frame, pageHeight))
  frame.setHolder(undefined)
  return frame
}

/**
 * Reduces the height of a table until it doesn't end below `lowest`, a position on the page in mm: first that of its
 * rows, as far as their text allows, and then the size of the text, in steps of at least a tenth.
 */
export function fitHeight(frame: CTableFrame, lowest: number): void {
  frame.recalculate()
  const room = Math.max(0, lowest - frame.y)
  // Borders and rows with much text don't get lower, so one step may not be enough.
  const reduce = (scale: (factor: number) => void): void => {
    let previous = Infinity
    while (frame.extY > room && frame.extY < previous) {
      previous = frame.extY
      scale(room / previous)
      frame.recalculate()
    }
  }
  reduce(factor => frame.table && scaleStatedRows(frame.table, Math.min(0.98, factor)))
  reduce(factor => scaleText(frame, Math.min(0.9, Math.sqrt(factor))))
}

/**
 * Gives the columns of a copied table fixed widths and returns the width of the table, in mm. The table gets
 * `usualWidth` if it has no width of its own, or would be as wide as the page or wider. Then columns are widened for
 * their text as far as the page has room.
 */
function fitColumns(table: Table, original: Table, pageWidth: number, usualWidth: number): number {
  const widths = computeGrid(table, { width: pageWidth, base: pageWidth, beyond: 0 })
  const ownWidth = sum(widths)
  const total = ownWidth > 0 && ownWidth < pageWidth ? ownWidth : usualWidth
  const narrow = widths.map(width => (ownWidth > 0 ? (width * total) / ownWidth : total / widths.length))
  const wide = widenForText(table, original, ownWidth > 0 ? widths : narrow, narrow)
  const growth = sum(wide) - total
  const share = growth > 0 ? Math.min(1, (pageWidth - total) / growth) : 0
  const grid = narrow.map((width, i) => width + (wide[i]! - width) * share)
  runWithoutHistory(() => {
    table.grid = grid
    for (const cell of table.rows.flatMap(({ cells }) => cells)) {
      const pr = cell.pr.copy()
      pr.TableCellW = undefined
      cell.pr = pr.share()
    }
  })
  return sum(grid)
}

/** Largest width of a text that fits on a sheet, relative to its column. Letters can be narrower there than on pages. */
const widestOnSheet = 1.1

/**
 * Returns the widths that the columns of a copied table need so that lines and words which weren't broken in the
 * original table stay whole, although cells can have wider margins and other fonts now. No column becomes narrower than
 * in `widths`. All widths are in mm.
 */
function widenForText(
  { rows }: Table,
  original: Table,
  originalWidths: readonly number[],
  widths: readonly number[],
): readonly number[] {
  const widened = [...widths]
  const pairs = rows.flatMap(({ cells }, row) =>
    cells.flatMap((cell, i) => {
      const source = original.rows[row]?.cells[i]
      return source ? { cell, source } : []
    }),
  )
  for (const { cell, source } of pairs.toSorted((one, other) => one.cell.span - other.cell.span)) {
    const end = cell.column + cell.span
    const { left, right } = getSideFrame(source)
    const room = sum(originalWidths.slice(cell.column, end)) * widestOnSheet + left + right
    const [before, now] = [getMinMaxWidth(source), getMinMaxWidth(cell)]
    const isWhole = before.maximumContent <= room
    const needed = isWhole ? now.maximumContent : before.minimumContent <= room ? now.minimumContent : 0
    const width = sum(widened.slice(cell.column, end))
    for (let i = cell.column; i < end && needed > width; i++) widened[i]! *= needed / width
  }
  return widened
}
