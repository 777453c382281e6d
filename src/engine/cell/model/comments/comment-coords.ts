import { bool, double, int32 } from '../../../common/base/records/records'
import { denseRecord } from '../lines/dense-record'

const index = int32.default(0)

/** Where the box of a comment stands. Offsets are in pixels without zoom, places and sizes in millimetres. */
export class CommentCoords extends denseRecord({
  /** The cell of the comment. */
  row: index,
  column: index,
  /** The column with the left edge of the box, and how far inside of it that edge is. */
  leftColumn: index,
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
  /** Kept as files have them: whether the box moves and grows with its cells. */
  moveWithCells: bool.default(false),
  sizeWithCells: bool.default(false),
}) {}
