/** Rules for replaying changes of sheets, rows and columns. */
import { bool, string, type Kind } from '../../../../common/base/records/records'
import { applyWatchChange } from '../../cell-watches'
import { applyLineProps } from '../../lines/line-changes'
import { applyHeaderFooterPicture, HeaderFooterPicture } from '../../page/header-footer-pictures'
import { RangeUser, UserAccessRange } from '../../protection/user-access-range'
import { rectangle } from '../../rectangle-kinds'
import { PageBreak } from '../../page/page-break-list'
import { replaceBreak } from '../../page/page-breaks'
import { applySummaryBehind } from '../../lines/sheet-outline'
import { applyUserRangeChange } from '../../protection/sheet-protection'
import {
  applyFrozenCell,
  applySheetHidden,
  applySheetName,
  applyViewSetting,
  viewSettingKinds,
  viewSettings,
} from '../../sheet-settings'
import { applyMark, JoinedDeletionMark } from '../../structure/block-deletion'
import { shiftCells, shiftOffset } from '../../structure/cell-shift'
import { undoTransfer, transferCells } from '../../structure/move-block'
import { FollowerRepair } from '../../structure/structure-followers'
import type { Worksheet } from '../../worksheet'
import { ZylCH, type ChangeKind } from '../change-kinds'
import { registerDataRecords } from '../data-classes'
import { ListChangeData } from '../list-change'
import { InstanceOf } from '../typed-values'
import { BoundsData, fromTo, LineChangeData, RangeMovedData, ReferencesMovedData, UndoDataFromTo } from '../undo-data'
import { registerKind, setsValue, type KindRules } from '../undo-handlers'

/**
 * Replays changes to the structure and the settings of a sheet. Insertions, deletions and moves
 * shift cells, and their forward run saves the cells it displaces in `lost`, from where undo takes
 * them back. Simple settings go through `setsValue`, and list items through `changesList`, which
 * checks them and turns an undo into a plain forward change. Kinds that affect references in
 * formulas are marked with `movesFormulas`.
 */
const { Sheet } = ZylCH

registerDataRecords(64, UserAccessRange, RangeUser)

// These calls can stand above `registerInsertion` because function declarations are hoisted. The
// last argument is true if cells move up or down, and false if they move sideways.
registerInsertion(Sheet.RowsInserted, Sheet.RowsRemoved, true)
registerInsertion(Sheet.CellsInsertedDown, Sheet.CellsDeletedUp, true)
registerInsertion(Sheet.ColumnsInserted, Sheet.ColumnsRemoved, false)
registerInsertion(Sheet.CellsInsertedRight, Sheet.CellsDeletedLeft, false)

/** Registers an insertion and the corresponding deletion. Each is the reverse of the other. */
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
        // Undo turns the direction round. Undoing a deletion gives false !== true, so cells are
        // inserted; undoing an insertion gives true !== true, so they are deleted.
        const isInsertion = (kind === inserted) !== isUndo
        const { lost } = data
        const range = data.range.normalise()
        const offset = shiftOffset(range, isVertical, isInsertion)
        // The saved block is only handed over on undo. A redo works on the present cells and gets
        // nothing returned.
        const block = shiftCells(sheet, range, offset, { isUndo, returned: isUndo ? lost?.block : undefined })
        // Stored on the forward run only, so that undo doesn't overwrite the block it has just
        // used.
        if (lost && !isUndo) lost.block = block
      },
    })
  }
}

registerKind(Sheet.RangeMoved, {
  data: RangeMovedData,
  movesFormulas: true,
  apply({ workbook, sheet, isUndo }, { from, to, targetSheetId, isCopy = false, lost }) {
    // Without a target id, the move stays on its own sheet. If the target sheet no longer exists,
    // the lookup gives undefined and the change is skipped below.
    const targetSheet = targetSheetId === undefined ? sheet : workbook.sheetsById.get(targetSheetId)
    const [source, target] = [from?.normalise(), to?.normalise()]
    if (!source || !target || !targetSheet) return
    // Cells are moved one to one, so a block of 2 by 3 can't go to one of 3 by 2.
    if (source.width !== target.width || source.height !== target.height) return
    const transfer = { sheet, source, targetSheet, target }
    if (isUndo) {
      // `transfer` keeps the original direction on undo, too: `source` is still where the cells
      // came from.
      undoTransfer(transfer, isCopy, lost?.block)
    } else {
      const overwritten = transferCells(transfer, isCopy)
      if (lost) lost.block = overwritten
    }
  },
})

registerKind(Sheet.ReferencesMoved, {
  data: ReferencesMovedData,
  movesFormulas: true,
  apply({ workbook, sheet, isUndo }, data) {
    workbook.dependencyGraph.moveReferences(sheet.id, (isUndo ? data.reverse() : data).moves)
  },
})

registerKind(Sheet.DeletionsJoined, {
  data: JoinedDeletionMark,
  isLocalOnly: true,
  apply({ sheet, isUndo }, mark) {
    applyMark(sheet, mark, isUndo)
  },
})

registerKind(Sheet.FollowersRestored, {
  data: FollowerRepair,
  onlyOnUndo: true,
  // `restore` is called apart from its object, so it can't rely on `this`.
  apply(_place, { restore }) {
    restore()
  },
})

// Rows and columns

for (const kind of [Sheet.RowPropsChanged, Sheet.ColumnPropsChanged]) {
  registerKind<LineChangeData>(kind, {
    data: LineChangeData,
    apply({ sheet, isUndo }, data) {
      applyLineProps(sheet, data, isUndo)
    },
  })
}

registerKind(
  Sheet.OutlineSettingChanged,
  setsValue(bool, ({ sheet }, isBehind, id) => applySummaryBehind(sheet, id === 'rows', isBehind)),
)

// Settings

registerKind(Sheet.SheetRenamed, {
  ...setsValue(string, ({ sheet }, name) => {
    if (name !== undefined) applySheetName(sheet, name)
  }),
  movesFormulas: true,
  sheetName: { get: ({ to }) => to, with: ({ from, id }, name) => fromTo(from, name, id) },
})

// A missing value counts as false, so undoing to a state without a recorded value shows the sheet.
registerKind(
  Sheet.SheetHidden,
  setsValue(bool, ({ sheet }, isHidden = false) => applySheetHidden(sheet, isHidden)),
)

for (const setting of viewSettings) {
  registerKind(
    viewSettingKinds[setting],
    setsValue(bool, ({ sheet }, value) => applyViewSetting(sheet, setting, value)),
  )
}

registerKind(
  Sheet.FrozenCellChanged,
  setsValue(rectangle, ({ sheet }, cell) => {
    if (cell) applyFrozenCell(sheet, cell)
  }),
)

const pageBreak = new InstanceOf(PageBreak)

registerKind(Sheet.PageBreakChanged, {
  data: UndoDataFromTo<PageBreak>,
  apply({ sheet, isUndo }, { from, to }) {
    // Both values are checked before use, as the type parameter of the record has no effect at run
    // time.
    const [before, after] = [pageBreak.fromPlain(from), pageBreak.fromPlain(to)]
    if (isUndo) replaceBreak(sheet, after, before)
    else replaceBreak(sheet, before, after)
    // Triggered after the replacement and in both directions, so that listeners find the new
    // breaks.
    sheet.workbook.eventBus.trigger('onChangePageSetupProps', sheet.id)
  },
})

registerKind(Sheet.CellWatchChanged, changesList(rectangle, applyWatchChange))
registerKind(Sheet.UserRangeChanged, changesList(new InstanceOf(UserAccessRange), applyUserRangeChange))
registerKind(
  ZylCH.HeaderFooter.PictureChanged,
  changesList(new InstanceOf(HeaderFooterPicture), applyHeaderFooterPicture),
)

/** Returns the rules for a kind of change that adds, replaces or removes an item in a list. */
function changesList<Value>(
  valueKind: Kind<Value, unknown>,
  change: (sheet: Worksheet, data: ListChangeData<Value>) => void,
): KindRules<ListChangeData<Value>> {
  // Undefined means that there is no item on this side, so it bypasses the check.
  const soundValue = (value: unknown) => (value === undefined ? undefined : valueKind.fromPlain(value))
  return {
    data: ListChangeData<Value>,
    apply({ sheet, isUndo }, data) {
      const { index, from, to } = isUndo ? data.reverse() : data
      // The checked items go into a new record, which leaves the recorded one untouched. An item
      // added at index 3 arrives on undo with index 3, the item as `from` and no `to`, which is a
      // removal.
      change(sheet, new ListChangeData<Value>({ index, from: soundValue(from), to: soundValue(to) }))
    },
  }
}
