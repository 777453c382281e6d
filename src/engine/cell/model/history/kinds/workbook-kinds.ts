/** Rules for replaying changes of the workbook itself. */
import { replaceLink } from '../../book/workbook-links'
import { markForRecalculation } from '../../book/workbook-recalculation'
import { workbookSeams } from '../../book/workbook-seams'
import { addCopy, detachSheet, insertSheet, placeSheet } from '../../book/workbook-sheets'
import { Worksheet } from '../../worksheet'
import { ZylCH } from '../change-kinds'
import { LinkChangedData, SheetAddedData, SheetRemovedData, UndoDataFromTo } from '../undo-data'
import { registerWorkbookKind } from '../undo-handlers'

registerWorkbookKind(ZylCH.Cell.PointStart, { apply() {}, canMerge: () => true })

// Moving a sheet is recorded as two changes. Undo uses the position in the first one, redo the position in the second.

registerWorkbookKind(ZylCH.Workbook.SheetAdded, {
  data: SheetAddedData,
  movesFormulas: true,
  sheetName: {
    get: ({ name, isMoved }) => (isMoved ? undefined : name),
    with(data, name) {
      const renamed = data.copy()
      renamed.name = name
      return renamed
    },
  },
  apply({ workbook, isUndo }, data) {
    const { sheetId = '', position = 0, name = '', sourceId = '', tableNames, isMoved, sheet, clipboardText } = data
    const present = workbook.sheetsById.get(sheetId)
    const source = workbook.sheetsById.get(sourceId)
    if (isMoved) {
      if (present && !isUndo) placeSheet(workbook, present, position)
    } else if (isUndo) {
      if (present) detachSheet(workbook, present)
    } else if (sheet) {
      insertSheet(workbook, sheet, position)
      // The defined names of the copy were removed when the copy was undone.
      if (source) workbook.dependencyGraph.copySheet(source.id, sheet.id)
    } else if (!present) {
      // If the sheet was copied from another workbook, other users only have the clipboard text.
      const copied = source ?? (clipboardText ? workbookSeams.readCopiedSheet(clipboardText) : undefined)
      if (copied) {
        addCopy(workbook, copied, { position, name, sheetId, ...(tableNames && { tableNames }) })
        return
      }
      const added = new Worksheet(workbook, position, sheetId)
      added.name = name
      insertSheet(workbook, added, position)
    }
  },
})

registerWorkbookKind(ZylCH.Workbook.SheetRemoved, {
  data: SheetRemovedData,
  movesFormulas: true,
  apply({ workbook, isUndo }, { sheetId = '', position = 0, isMoved, sheet }) {
    const present = workbook.sheetsById.get(sheetId)
    if (isMoved) {
      if (present && isUndo) placeSheet(workbook, present, position)
    } else if (!isUndo) {
      if (present) detachSheet(workbook, present)
    } else if (sheet && !present) {
      insertSheet(workbook, sheet, position)
    }
  },
})

registerWorkbookKind(ZylCH.Workbook.Recalculated, {
  data: UndoDataFromTo<number>,
  apply({ workbook, sheet, isUndo }, { to }) {
    if (!isUndo) markForRecalculation(workbook, to, sheet?.id)
  },
})

registerWorkbookKind(ZylCH.Workbook.ExternalReferenceChanged, {
  data: LinkChangedData,
  apply({ workbook, isUndo }, { position = 0, from, to }) {
    if (isUndo) replaceLink(workbook, position, to, from)
    else replaceLink(workbook, position, from, to)
  },
})
