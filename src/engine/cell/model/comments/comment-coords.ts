import { bool, double, int32 } from '../../../common/base/records/records'
import { denseRecord } from '../lines/dense-record'

const index = int32.default(0)

/**
 * Position and size of a comment's box. Each edge is given by a row or column and an offset in it, in pixels without
 * zoom. `left`, `top`, `width` and `height` are in millimetres.
 */
export class CommentCoords extends denseRecord({
  /** Row of the cell with the comment. */
  row: index,
  /** Column of the cell with the comment. */
  column: index,
  /** Column that contains the left edge of the box. */
  leftColumn: index,
  /** Distance from the beginning of `leftColumn` to the left edge of the box. */
  leftOffset: index,
  topRow: index,
  topOffset: index,
  rightColumn: index,
  rightOffset: index,
  bottomRow: index,
  bottomOffset: index,
  left: double,
  top: double,
  width: double.default(0),
  height: double.default(0),
  /** Whether the box moves with its cells. This has no effect here, but is saved again. */
  moveWithCells: bool.default(false),
  /** Whether the size of the box changes with its cells. This has no effect here, but is saved again. */
  sizeWithCells: bool.default(false),
}) {}
