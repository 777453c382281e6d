/**
 * Sheets of a workbook: they come, go and change places, and formulas follow. Undo and redo take the same sheet object out and
 * put it back, because later changes refer to it and to what stands on it.
 */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { ZylCH } from '../history/change-kinds'
import { SheetAddedData, SheetRemovedData } from '../history/undo-data'
import { bringNames, copySheetContent } from '../sheet-copy'
import { makeUniqueSheetName, refuseSheetName } from '../sheet-names'
import { copyRecordedParts, tellPartsOfPlace, type CopiedNames } from '../sheet-parts'
import type { Workbook } from '../workbook'
import { Worksheet } from '../worksheet'
import { ChangeDocumentKind } from './workbook-events'
import { workbookSeams } from './workbook-seams'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** The sheet at this position has gone. */
    zyl_onSheetDeleted: [position: number]
  }
}

/** Adds an empty sheet, at the end unless `position` says otherwise. A name that is refused gives way to a free one. */
export function createWorksheet(
  workbook: Workbook,
  position = workbook.sheets.length,
  name?: string,
  sheetId?: string,
): Worksheet {
  const { history, activeSheet } = workbook
  return history.runAction(ActionDescription.Unnamed, () => {
    const sheet = new Worksheet(workbook, workbook.sheets.length, sheetId)
    const isAccepted = name !== undefined && refuseSheetName(workbook, name) === undefined
    sheet.name = isAccepted ? name : makeUniqueSheetName(workbook, 'Sheet')
    insertSheet(workbook, sheet, position)
    const data = new SheetAddedData({ position: sheet.index, name: sheet.name, sheetId: sheet.id, sheet })
    history.addChange(ZylCH.Workbook.SheetAdded, undefined, undefined, data)
    history.setPointUndoSheet(activeSheet?.id)
    history.setPointRedoSheet(sheet.id)
    return sheet
  })
}

export interface CopyOptions {
  /** At the end without one. */
  readonly position?: number
  readonly name?: string
  readonly sheetId?: string
  /** What the tables of the copy are called, in the order of the source's; otherwise they get new names. */
  readonly tableNames?: readonly string[]
  /** The sheet as the clipboard holds it, when it comes from another workbook: other users read it from there. */
  readonly clipboardText?: string
}

/** Copies a sheet, of this workbook or of another one. Answers what things are called on the copy. */
export function copyWorksheet(workbook: Workbook, source: Worksheet, options: CopyOptions = {}): CopiedNames {
  const { history, activeSheet } = workbook
  return history.runAction(ActionDescription.Unnamed, () => {
    const { sheet, names } = addCopy(workbook, source, options)
    const data = new SheetAddedData({
      position: sheet.index,
      name: sheet.name,
      sheetId: sheet.id,
      sourceId: source.id,
      tableNames: [...names.tables.values()],
      clipboardText: options.clipboardText,
      sheet,
    })
    history.addChange(ZylCH.Workbook.SheetAdded, undefined, undefined, data)
    history.setPointUndoSheet(activeSheet?.id)
    history.setPointRedoSheet(sheet.id)
    if (source.workbook !== workbook) bringNames(source, sheet)
    copyRecordedParts(source, sheet, names)
    return names
  })
}

/** Takes the sheet out of its place and puts it into the other one. Nothing happens when there is no such place. */
export function moveWorksheet(workbook: Workbook, from: number, to: number): void {
  const sheet = workbook.sheets[from]
  if (!sheet || !workbook.sheets[to] || from === to) return
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    placeSheet(workbook, sheet, to)
    const { id: sheetId, name } = sheet
    // Two changes, as for a sheet that goes and one that comes.
    const removed = new SheetRemovedData({ position: from, sheetId, isMoved: true, sheet })
    workbook.history.addChange(ZylCH.Workbook.SheetRemoved, undefined, undefined, removed)
    const added = new SheetAddedData({ position: to, name, sheetId, isMoved: true, sheet })
    workbook.history.addChange(ZylCH.Workbook.SheetAdded, undefined, undefined, added)
  })
  workbook.eventBus.trigger('updateCellWatches', true)
}

/** Answers the sheet that was removed. The last one that can be seen stays: then the answer is undefined. */
export function removeWorksheet(workbook: Workbook, position: number): Worksheet | undefined {
  const { history } = workbook
  const sheet = workbook.sheets[position]
  if (!sheet || !workbook.sheets.some(other => other !== sheet && !other.isHidden)) return undefined
  history.runAction(ActionDescription.Unnamed, () => {
    const wasActive = sheet === workbook.activeSheet
    detachSheet(workbook, sheet)
    const data = new SheetRemovedData({ position, sheetId: sheet.id, sheet })
    history.addChange(ZylCH.Workbook.SheetRemoved, undefined, undefined, data)
    if (wasActive) {
      history.setPointUndoSheet(sheet.id)
      history.setPointRedoSheet(workbook.activeSheet?.id)
    }
  })
  return sheet
}

/** The nearest sheet that can be seen, first to the right from `position` on, then to the left. */
export function findVisibleSheet(workbook: Workbook, position: number): Worksheet | undefined {
  const isVisible = (sheet: Worksheet): boolean => !sheet.isHidden
  return workbook.sheets.slice(position).find(isVisible) ?? workbook.sheets.slice(0, position).findLast(isVisible)
}

// The same steps for the user, for undo and redo, and for other users' changes

/** Puts a sheet in front of the one that has the position, or else at the end: a new one, or one that had gone. */
export function insertSheet(workbook: Workbook, sheet: Worksheet, position = workbook.sheets.length): void {
  changeSheets(workbook, sheets => sheets.splice(sheets[position] ? position : sheets.length, 0, sheet))
  workbook.sheetsById.set(sheet.id, sheet)
  workbook.dependencyGraph.addSheet(sheet.id)
  tellPartsOfPlace(sheet, true)
  workbook.eventBus.trigger('changeDocument', ChangeDocumentKind.SheetAdded)
}

/** The sheet goes, with its names. Formulas elsewhere that read it give errors. */
export function detachSheet(workbook: Workbook, sheet: Worksheet): void {
  const { index, id } = sheet
  tellPartsOfPlace(sheet, false)
  const change = workbook.dependencyGraph.prepareSheetRemoval(id, workbookSeams.getTableNames(sheet))
  changeSheets(workbook, sheets => sheets.splice(index, 1))
  workbook.sheetsById.delete(id)
  change.finish()
  workbook.eventBus.trigger('zyl_onSheetDeleted', index)
  workbook.eventBus.trigger('changeDocument', ChangeDocumentKind.SheetRemoved, index)
}

/** The copy with everything on it that no change of its own records. */
export function addCopy(
  workbook: Workbook,
  source: Worksheet,
  { position, name, sheetId, tableNames = [] }: CopyOptions,
): { readonly sheet: Worksheet; readonly names: CopiedNames } {
  const { dependencyGraph: graph } = workbook
  graph.flushReparseQueues()
  const sheet = new Worksheet(workbook, workbook.sheets.length, sheetId)
  const isAccepted = name !== undefined && refuseSheetName(workbook, name) === undefined
  sheet.name = isAccepted ? name : makeUniqueSheetName(workbook, source.name, { inParentheses: true })
  const names: CopiedNames = {
    oldSheetName: source.name,
    newSheetName: sheet.name,
    tables: new Map(
      workbookSeams.getTableNames(source).flatMap((table, i) => (tableNames[i] ? [[table, tableNames[i]]] : [])),
    ),
    slicers: new Map(),
    hasLostSlicer: false,
  }
  workbook.history.withoutRecording(() => copySheetContent(source, sheet, names))
  insertSheet(workbook, sheet, position)
  graph.copySheet(source.id, sheet.id)
  // Some depend on their place, and the values of the source may not be up to date.
  graph.visitCellFormulas(formula => graph.markFormulaDirty(formula), sheet.id)
  return { sheet, names }
}

export function placeSheet(workbook: Workbook, sheet: Worksheet, to: number): void {
  const { index: from } = sheet
  const change = workbook.dependencyGraph.prepareSheetMove(sheet.id)
  changeSheets(workbook, sheets => {
    sheets.splice(from, 1)
    sheets.splice(to, 0, sheet)
  })
  change.finish()
}

/** Changes the list of sheets. Each knows its new place afterwards, and the active one stays active, or its neighbour is. */
function changeSheets(workbook: Workbook, change: (sheets: Worksheet[]) => void): void {
  const { sheets, activeSheet, activeSheetIndex } = workbook
  change(sheets)
  sheets.forEach((sheet, index) => (sheet.index = index))
  const active =
    activeSheet && sheets.includes(activeSheet) ? activeSheet : findVisibleSheet(workbook, activeSheetIndex)
  workbook.activeSheetIndex = active?.index ?? 0
  workbook.outdateSnapshot()
}
