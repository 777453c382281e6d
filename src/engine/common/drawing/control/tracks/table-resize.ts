/*
 * While dragging, `track` raises the asked size to a minimum and leaves the preview to the base
 * class. On release, `end` scales the table itself, lets the base class finish, recalculates, and
 * then writes the frame again with the size that the layout really produced.
 */
import { leastScale, scaleColumns, scaleRows } from '../../../../word/tables/table-sizes'
import { frameTransform } from '../../objects/drawing-transform'
import type { CTableFrame } from '../../objects/table-frame'
import { isSameLength, writeFrame } from '../commands/written-frame'
import { type CardDirection, handleSides } from '../gestures/handle-directions'
import { CResizeTrack, type DraggedSize } from './resize'

/** Resizes a table by scaling its columns and, if its height is dragged, its rows. */
export class CTableResizeTrack extends CResizeTrack {
  declare readonly drawing: CTableFrame

  constructor(frame: CTableFrame, direction: CardDirection) {
    super(frame, direction)
  }

  override get canTurnOver(): boolean {
    return false
  }

  override track({ width, height }: DraggedSize): void {
    const { before, drawing } = this
    const { layout, rows } = drawing.table ?? {}
    // A pointer dragged past the opposite side gives a negative size, which the minimum replaces.
    super.track({
      width: Math.max(width, before.extX * leastScale(before.extX, layout?.columnCount)),
      height: Math.max(height, before.extY * leastScale(before.extY, rows?.length)),
    })
  }

  override end(): void {
    if (!this.isMoved) return
    const { drawing, frame, before, handle } = this
    const { table } = drawing
    // The check keeps a table of zero width from being divided by.
    if (table && before.extX > 0) scaleColumns(table, frame.extX / before.extX)
    if (table && !isSameLength(frame.extY, before.extY)) scaleRows(table, frame.extY / before.extY)
    super.end()
    // Rows don't become lower than their text, so only the layout tells how high the table is now.
    drawing.recalculate()
    const { extX, extY } = drawing
    const [sideX, sideY] = handleSides[handle]
    const matrix = frameTransform(before)
    // Centre of the new frame within the old one, with the side opposite the handle fixed.
    // Narrowing from 100 to 80 by the left side gives 40 + 20 = 60, so the table covers 20 to 100.
    const [x, y] = [extX / 2 + (sideX < 0 ? before.extX - extX : 0), extY / 2 + (sideY < 0 ? before.extY - extY : 0)]
    writeFrame(drawing, { ...frame, extX, extY, x: matrix.mapX(x, y) - extX / 2, y: matrix.mapY(x, y) - extY / 2 })
  }
}
