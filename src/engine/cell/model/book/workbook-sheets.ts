/**
 * Adding, copying, moving and removing sheets, with updates of formulas. Undo and redo remove and restore the same
 * sheet object, because later changes refer to it and to its contents.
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
    /** Raised when the sheet at this position was removed. */
    zyl_onSheetDeleted: [position: number]
  }
}

/** Adds an empty sheet, by default at the end. If the name is not allowed, a free one is chosen. */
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
  /** Position of the copy. The default is the end. */
  readonly position?: number
  readonly name?: string
  readonly sheetId?: string
  /** Names for the tables of the copy, in the order of the source's tables. Without them, new names are chosen. */
  readonly tableNames?: readonly string[]
  /** Clipboard text of a sheet from another workbook. Other users read the sheet from it. */
  readonly clipboardText?: string
}

/** Copies a sheet of this or another workbook. Returns the names of the copy and of the things on it. */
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

/** Moves the sheet at position `from` to position `to`. Does nothing if one of the positions doesn't exist. */
export function moveWorksheet(workbook: Workbook, from: number, to: number): void {
  const sheet = workbook.sheets[from]
  if (!sheet || !workbook.sheets[to] || from === to) return
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    placeSheet(workbook, sheet, to)
    const { id: sheetId, name } = sheet
    // A move is recorded as a removal and an addition.
    const removed = new SheetRemovedData({ position: from, sheetId, isMoved: true, sheet })
    workbook.history.addChange(ZylCH.Workbook.SheetRemoved, undefined, undefined, removed)
    const added = new SheetAddedData({ position: to, name, sheetId, isMoved: true, sheet })
    workbook.history.addChange(ZylCH.Workbook.SheetAdded, undefined, undefined, added)
  })
  workbook.eventBus.trigger('updateCellWatches', true)
}

/** Removes a sheet and returns it. Returns undefined, and removes nothing, if no visible sheet would be left. */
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

/** Returns the nearest visible sheet: first from `position` to the right, then to the left. */
export function findVisibleSheet(workbook: Workbook, position: number): Worksheet | undefined {
  const isVisible = (sheet: Worksheet): boolean => !sheet.isHidden
  return workbook.sheets.slice(position).find(isVisible) ?? workbook.sheets.slice(0, position).findLast(isVisible)
}

// Steps that user actions, undo, redo and other users' changes have in common. They record nothing.

/** Inserts a new or a removed sheet in front of the sheet at `position`, or at the end if there is none. */
export function insertSheet(workbook: Workbook, sheet: Worksheet, position = workbook.sheets.length): void {
  changeSheets(workbook, sheets => sheets.splice(sheets[position] ? position : sheets.length, 0, sheet))
  workbook.sheetsById.set(sheet.id, sheet)
  workbook.dependencyGraph.addSheet(sheet.id)
  tellPartsOfPlace(sheet, true)
  workbook.eventBus.trigger('changeDocument', ChangeDocumentKind.SheetAdded)
}

/** Removes a sheet and its names from the workbook. Formulas on other sheets that refer to it give errors. */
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

/** Adds a copy of a sheet, with all contents that are not recorded as changes of their own. */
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
  // Some formulas depend on their position, and the values of the source may be outdated.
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

/**
 * Changes the list of sheets and updates their indexes. The active sheet stays active. If it was removed, the nearest
 * visible sheet becomes active.
 */
function changeSheets(workbook: Workbook, change: (sheets: Worksheet[]) => void): void {
  const { sheets, activeSheet, activeSheetIndex } = workbook
  change(sheets)
  sheets.forEach((sheet, index) => (sheet.index = index))
  const active =
    activeSheet && sheets.includes(activeSheet) ? activeSheet : findVisibleSheet(workbook, activeSheetIndex)
  workbook.activeSheetIndex = active?.index ?? 0
  workbook.outdateSnapshot()
}
