/** Settings of a sheet: its name, whether it is hidden, and how it is displayed. */
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetColumn, lastSheetRow } from './cell-rectangle'
import { ZylCH, type ChangeKind } from './history/change-kinds'
import { fromTo, type UndoDataFromTo } from './history/undo-data'
import { maxSheetNameLength, refuseSheetName } from './sheet-names'
import { tellPartsOfName } from './sheet-parts'
import { addLink, removeLink } from './range/area-changes'
import type { CellPosition } from './sheet-selection'
import { FrozenPane, PanePlace, type SheetViewRecord } from './sheet-view-record'
import { restoreOnUndo } from './structure/structure-followers'
import { ChangeDocumentKind } from './book/workbook-events'
import { findVisibleSheet } from './book/workbook-sheets'
import type { Worksheet } from './worksheet'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when grid lines, headings, zeros or the direction of the displayed sheet have changed. */
    zyl_onUpdateSheetViewSettings: []
  }
}

const { No, LastVisibleSheetError } = c_oZylError.ID

// Renaming

/** Renames the sheet and updates formulas and links. Returns `No`, or the reason why the sheet can't have this name. */
export function renameWorksheet(sheet: Worksheet, name: string): ErrorId {
  const { workbook, name: before } = sheet
  if (name.length > maxSheetNameLength) console.warn('The sheet name must be less than 31 characters.')
  const error = refuseSheetName(workbook, name, sheet)
  if (error !== undefined) return error
  if (name === before) return No
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    applySheetName(sheet, name)
    workbook.history.addChange(ZylCH.Sheet.SheetRenamed, sheet.id, undefined, fromTo(before, name))
    for (const each of workbook.sheets) renameInLinks(each, before, name)
    // Sheets can be renamed while another one is shown.
    workbook.history.setPointUndoSheet(workbook.activeSheet?.id)
  })
  return No
}

function renameInLinks(sheet: Worksheet, before: string, after: string): void {
  for (const { range, data } of sheet.hyperlinks.all()) {
    const link = data.afterRename(before, after)
    if (!link) continue
    removeLink(sheet, range, data)
    addLink(sheet, range, link)
  }
}

export function applySheetName(sheet: Worksheet, name: string): void {
  const { workbook, id, index, name: oldName } = sheet
  const change = workbook.dependencyGraph.prepareSheetRename(id)
  sheet.name = name
  change.finish()
  tellPartsOfName(sheet, oldName)
  workbook.outdateSnapshot()
  if (!workbook.isReplaying) workbook.eventBus.trigger('updateCellWatches')
  workbook.eventBus.trigger('changeDocument', ChangeDocumentKind.SheetRenamed, index, name, id)
}

// Hiding and showing

/**
 * Hides or shows a sheet. A sheet that is shown again becomes the active one. Returns `No`, or the reason why the sheet
 * can't be hidden.
 */
export function setSheetHidden(sheet: Worksheet, isHidden: boolean): ErrorId {
  const { workbook, isHidden: before, isKeptOffMenus } = sheet
  const { history, activeSheet } = workbook
  if (isHidden === before) return No
  if (isHidden && !workbook.sheets.some(other => other !== sheet && !other.isHidden)) return LastVisibleSheetError
  history.runAction(ActionDescription.Unnamed, () => {
    if (isKeptOffMenus) restoreOnUndo(sheet, () => (sheet.isKeptOffMenus = true))
    applySheetHidden(sheet, isHidden)
    if (!isHidden && sheet !== activeSheet) workbook.showSheet(sheet)
    history.addChange(ZylCH.Sheet.SheetHidden, sheet.id, undefined, fromTo(before, isHidden))
    history.setPointUndoSheet(activeSheet?.id)
    history.setPointRedoSheet(workbook.activeSheet?.id)
  })
  return No
}

/**
 * Sets whether the sheet is hidden, without recording it. If the active sheet is hidden, its neighbour becomes active.
 */
export function applySheetHidden(sheet: Worksheet, isHidden: boolean): void {
  const { workbook, index } = sheet
  sheet.isHidden = isHidden
  sheet.isKeptOffMenus = false
  const next = isHidden && sheet === workbook.activeSheet ? findVisibleSheet(workbook, index) : undefined
  if (next) workbook.showSheet(next)
}

// View options

export const viewSettings = ['showGridLines', 'showRowColHeaders', 'showZeros', 'rightToLeft'] as const
export type ViewSetting = (typeof viewSettings)[number]

export const viewSettingKinds: Readonly<Record<ViewSetting, ChangeKind<UndoDataFromTo<boolean>>>> = {
  showGridLines: ZylCH.Sheet.GridLinesChanged,
  showRowColHeaders: ZylCH.Sheet.HeadingsChanged,
  showZeros: ZylCH.Sheet.ZerosChanged,
  rightToLeft: ZylCH.Sheet.RightToLeftChanged,
}

const defaultView: Readonly<Record<ViewSetting, boolean>> = {
  showGridLines: true,
  showRowColHeaders: true,
  showZeros: true,
  rightToLeft: false,
}

export function getViewSetting({ view }: Worksheet, setting: ViewSetting): boolean {
  return view[setting] ?? defaultView[setting]
}

export function setViewSetting(sheet: Worksheet, setting: ViewSetting, value: boolean): void {
  if (value === getViewSetting(sheet, setting)) return
  const { history } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    history.addChange(viewSettingKinds[setting], sheet.id, undefined, fromTo(sheet.view[setting], value))
    applyViewSetting(sheet, setting, value)
  })
}

export function applyViewSetting(sheet: Worksheet, setting: ViewSetting, value: boolean | undefined): void {
  const { workbook, id } = sheet
  changeView(sheet, view => (view[setting] = value))
  workbook.eventBus.trigger('changeSheetViewSettings', id, viewSettingKinds[setting])
  if (!workbook.isReplaying) workbook.eventBus.trigger('zyl_onUpdateSheetViewSettings')
}

function changeView(sheet: Worksheet, change: (view: SheetViewRecord) => void): void {
  const view: SheetViewRecord = sheet.view.copy()
  change(view)
  sheet.view = view
}

/**
 * Freezes the rows above the cell and the columns on its left, so that they don't scroll. Cell A1 unfreezes everything.
 */
export function setFrozenCell(sheet: Worksheet, { row, column }: CellPosition): void {
  const from = getFrozenCell(sheet)
  const to = new CellRectangle(column, row)
  if (to.isEqual(from)) return
  const { history } = sheet.workbook
  const { pane } = sheet.view
  history.runAction(ActionDescription.Unnamed, () => {
    // A pane read from a file has more properties than the frozen cell, so undo restores the whole pane.
    restoreOnUndo(sheet, () => changeView(sheet, view => (view.pane = pane)))
    history.addChange(ZylCH.Sheet.FrozenCellChanged, sheet.id, undefined, fromTo(from, to))
    applyFrozenCell(sheet, to)
  })
}

const firstCell = new CellRectangle(0, 0)

/**
 * Returns the first cell that is not frozen, regardless of how far the sheet was scrolled when it was saved. Returns A1
 * if nothing is frozen.
 */
export function getFrozenCell({ view: { pane } }: Worksheet): CellRectangle {
  // A pane that is only split is not frozen, because its parts scroll separately.
  if (!pane?.state?.startsWith('frozen')) return firstCell
  const column = frozenCount(pane.xSplit, lastSheetColumn)
  const row = frozenCount(pane.ySplit, lastSheetRow)
  return column + row > 0 ? new CellRectangle(column, row) : (pane.topLeftCell ?? firstCell)
}

export function hasFrozenLines(sheet: Worksheet): boolean {
  const { c1, r1 } = getFrozenCell(sheet)
  return c1 + r1 > 0
}

/** Limits a number of frozen rows or columns from a file, which can be invalid, to the size of the sheet. */
function frozenCount(split: number | undefined, last: number): number {
  return Math.max(0, Math.min(Math.trunc(split ?? 0) || 0, last))
}

export function applyFrozenCell(sheet: Worksheet, cell: CellRectangle): void {
  const { c1: xSplit, r1: ySplit } = cell
  const { bottomLeft, bottomRight, topRight } = PanePlace
  const activePane = xSplit === 0 ? bottomLeft : ySplit === 0 ? topRight : bottomRight
  changeView(sheet, view => {
    view.pane =
      xSplit + ySplit > 0
        ? new FrozenPane({ activePane, state: 'frozen', topLeftCell: cell, xSplit, ySplit })
        : undefined
  })
  sheet.workbook.eventBus.trigger('changeSheetViewSettings', sheet.id, ZylCH.Sheet.FrozenCellChanged)
}
