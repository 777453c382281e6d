/** Rules for replaying changes of comments, tables, filters, sparklines, page setup and other elements of sheets. */
import { bool, double, int32 } from '../../../../common/base/records/records'
import {
  applyAddedComment,
  applyRemovedComment,
  findComment,
  putComment,
  withDataOf,
} from '../../comments/comment-changes'
import { CommentCoords } from '../../comments/comment-coords'
import { CommentData } from '../../comments/comment-data'
import { applyLineStyle } from '../../lines/line-style'
import {
  applyFitToPage,
  applyHeaderFooterSetting,
  applyPageSetting,
  headerFooterSettings,
  pageSettings,
} from '../../page/page-changes'
import { restoreLineFormat } from '../../range/line-formats'
import { applySparklineChange } from '../../sparklines/sparkline-changes'
import { Sparkline, SparklineGroup } from '../../sparklines/sparkline-group'
import { applySheetFilter, applyTable, SheetFilterData, TableChangeData } from '../../tables/table-changes'
import type { Workbook } from '../../workbook'
import type { Worksheet } from '../../worksheet'
import { ZylCH } from '../change-kinds'
import { registerDataRecords } from '../data-classes'
import { ListChangeData } from '../list-change'
import { LineFormatData, UndoDataFromTo } from '../undo-data'
import { registerKind, registerWorkbookKind, setsValue } from '../undo-handlers'

// Numbers follow from the order: `CommentData` gets 80, `CommentCoords` 81, and so on up to 85 for
// `Sparkline`. Inserting a type in the middle would shift the numbers of those after it, and users
// exchange these numbers, so new types belong at the end.
registerDataRecords(80, CommentData, CommentCoords, TableChangeData, SheetFilterData, SparklineGroup, Sparkline)

const { Comment, AutoFilter, Workbook: Book } = ZylCH

// Comments. Restored comments are added at the end of the list.

registerKind(Comment.CommentAdded, {
  data: CommentData,
  apply({ sheet, isUndo }, comment) {
    // The same data serve both directions, because the undo of an addition is a removal.
    // `CommentRemoved` mirrors this.
    if (isUndo) applyRemovedComment(sheet, comment)
    else applyAddedComment(sheet, comment)
  },
})

registerKind(Comment.CommentRemoved, {
  data: CommentData,
  apply({ sheet, isUndo }, comment) {
    if (isUndo) applyAddedComment(sheet, comment)
    else applyRemovedComment(sheet, comment)
  },
})

registerKind(Comment.CommentChanged, {
  data: UndoDataFromTo<Readonly<CommentData>>,
  apply({ sheet, isUndo }, { from, to }) {
    // After this swap the rest only has to lead from `before` to `after`, for undo as well as
    // redo.
    const [before, after] = isUndo ? [to, from] : [from, to]
    if (!(before instanceof CommentData) || !(after instanceof CommentData)) return
    // The comment is looked up by its id before the change. If it no longer exists, nothing is
    // changed or created.
    const present = findComment(sheet.comments, before.id)
    if (!present) return
    // A comment without a parent is updated from the one now on the sheet. One with a parent is
    // taken out with its old data and added again with the new data.
    if (before.parentId === undefined) {
      putComment(sheet, withDataOf(present, after))
    } else {
      applyRemovedComment(sheet, before)
      applyAddedComment(sheet, after)
    }
  },
})

registerKind(Comment.CommentCoordsChanged, {
  data: UndoDataFromTo<Readonly<CommentCoords>>,
  apply({ sheet, isUndo }, { from, to, id }) {
    const coords = isUndo ? from : to
    const comment = findComment(sheet.comments, id)
    // Undefined coordinates are valid and are stored as such. Values of another type are ignored.
    // The change is made to a copy, which then replaces the comment.
    const isSound = coords === undefined || coords instanceof CommentCoords
    if (comment && isSound) putComment(sheet, Object.assign(comment.copy(), { coords }))
  },
})

// Tables, filters and sparklines

registerKind(AutoFilter.TableChanged, {
  data: TableChangeData,
  apply({ sheet, isUndo }, { from, to }) {
    // `applyTable` takes the state to leave first and the state to reach second, so undo swaps
    // them.
    if (isUndo) applyTable(sheet, to, from)
    else applyTable(sheet, from, to)
  },
})

registerKind(AutoFilter.SheetFilterChanged, {
  data: SheetFilterData,
  apply({ sheet, isUndo }, { from, to }) {
    // Only the state to reach is needed here, unlike for tables.
    applySheetFilter(sheet, isUndo ? from : to)
  },
})

registerKind(ZylCH.Sparkline.GroupChanged, {
  data: ListChangeData<Readonly<SparklineGroup>>,
  apply({ sheet, isUndo }, change) {
    // Both sides are checked, not just the one to reach, because the whole change is passed on.
    // Undefined is accepted for a side without a group.
    const isSound = [change.from, change.to].every(group => group === undefined || group instanceof SparklineGroup)
    if (isSound) applySparklineChange(sheet, isUndo ? change.reverse() : change)
  },
})

// Printing

for (const { kind, field } of pageSettings) {
  // Each setting gets its own kind, and the kind of its field decides which values are accepted.
  registerKind(
    kind,
    setsValue(field.kind, ({ sheet }, value) => applyPageSetting(sheet, field, value)),
  )
}
registerKind(
  ZylCH.PageLayout.FitToPageChanged,
  setsValue(bool, ({ sheet }, isFitted) => applyFitToPage(sheet, isFitted)),
)
for (const { kind, field } of headerFooterSettings) {
  registerKind(
    kind,
    setsValue(field.kind, ({ sheet }, value) => applyHeaderFooterSetting(sheet, field, value)),
  )
}

// Calculation

function changeSettings(workbook: Workbook, changes: Partial<Workbook['calculationSettings']>): void {
  // The settings are replaced by a changed copy. Settings that aren't in `changes` keep their
  // values, and the previous object isn't modified.
  workbook.calculationSettings = Object.assign(workbook.calculationSettings.copy(), changes)
}

// These settings belong to the workbook and not to a sheet, so the rules use only `workbook`.
registerWorkbookKind(
  Book.IterateChanged,
  setsValue(bool, ({ workbook }, iterative) => changeSettings(workbook, { iterative })),
)
registerWorkbookKind(
  Book.IterateCountChanged,
  setsValue(int32, ({ workbook }, maximumIterations) => changeSettings(workbook, { maximumIterations })),
)
registerWorkbookKind(
  Book.IterateDeltaChanged,
  setsValue(double, ({ workbook }, maximumChange) => changeSettings(workbook, { maximumChange })),
)

// Named styles of rows and columns

function applyStyleName(sheet: Worksheet, isUndo: boolean, { index, isRow, to, before }: LineFormatData): void {
  const line = { index, isRow }
  const style = typeof to === 'string' ? sheet.workbook.cellStyles.find(to) : undefined
  // Undo restores the stored format and doesn't need the style, so it also works if the name is no
  // longer found. Redo with an unknown name changes nothing.
  if (isUndo) restoreLineFormat(sheet, line, before)
  else if (style) applyLineStyle(sheet, line, style)
}

// Rows and columns share the same rules, because `isRow` in the data tells which line is meant.
for (const kind of [ZylCH.Row.StyleNameChanged, ZylCH.Column.StyleNameChanged]) {
  registerKind(kind, {
    data: LineFormatData<string>,
    apply({ sheet, isUndo }, data) {
      applyStyleName(sheet, isUndo, data)
    },
  })
}
