/** How changes of sheets, their rows and their columns are replayed. */
import { shiftCells, shiftOffset } from '../../structure/cell-shift'
import { takeTransferBack, transferCells } from '../../structure/move-block'
import { FollowerRepair } from '../../structure/structure-followers'
import { ZylCH, type ChangeKind } from '../change-kinds'
import { BoundsData, RangeMovedData } from '../undo-data'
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
        const { range, lost } = data
        const offset = shiftOffset(range, isVertical, isInsertion)
        const block = shiftCells(sheet, range, offset, { isUndo, returned: isUndo ? lost?.block : undefined })
        if (lost && !isUndo) lost.block = block
      },
    })
  }
}

registerKind(Sheet.RangeMoved, {
  data: RangeMovedData,
  movesFormulas: true,
  apply({ workbook, sheet, isUndo }, { from, to, targetSheetId, isCopy = false, lost }) {
    const targetSheet = targetSheetId === undefined ? sheet : workbook.sheetsById.get(targetSheetId)
    if (!from || !to || !targetSheet || from.width !== to.width || from.height !== to.height) return
    const transfer = { sheet, source: from, targetSheet, target: to }
    if (isUndo) {
      takeTransferBack(transfer, isCopy, lost?.block)
    } else {
      const overwritten = transferCells(transfer, isCopy)
      if (lost) lost.block = overwritten
    }
  },
})

registerKind(Sheet.FollowersRestored, {
  data: FollowerRepair,
  onlyOnUndo: true,
  apply(_place, { restore }) {
    restore()
  },
})
