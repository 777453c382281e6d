/** How changes of sheets, their rows and their columns are replayed. */
import { shiftCells, shiftOffset } from '../../structure/cell-shift'
import { FollowerRepair } from '../../structure/structure-followers'
import { ZylCH, type ChangeKind } from '../change-kinds'
import { BoundsData } from '../undo-data'
import { registerKind } from '../undo-handlers'

const { Sheet } = ZylCH

registerInsertion(Sheet.RowsInserted, Sheet.RowsRemoved, true)
registerInsertion(Sheet.CellsInsertedDown, Sheet.CellsDeletedUp, true)
registerInsertion(Sheet.ColumnsInserted, Sheet.ColumnsRemoved, false)
registerInsertion(Sheet.CellsInsertedRight, Sheet.CellsDeletedLeft, false)

/** Each takes the other one back. */
function registerInsertion(
  inserted: ChangeKind<BoundsData>,
  deleted: ChangeKind<BoundsData>,
  isVertical: boolean,
): void {
  for (const kind of [inserted, deleted]) {
    registerKind(kind, {
      data: BoundsData,
      movesFormulas: true,
      apply({ sheet, isUndo }, data) {
        const isInsertion = (kind === inserted) !== isUndo
        const { range } = data
        const returned = isInsertion ? data.deleted : data.pushedOff
        shiftCells(sheet, range, shiftOffset(range, isVertical, isInsertion), { isUndo, returned })
      },
    })
  }
}

registerKind(Sheet.FollowersRestored, {
  data: FollowerRepair,
  onlyOnUndo: true,
  apply(_place, { restore }) {
    restore()
  },
})
