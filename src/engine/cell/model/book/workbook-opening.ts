import { objectRegistry } from '../../../common/base/object-registry'
import { DateSystemSetting } from '../../format/numbers/serial-date'
import { finishOpenedParts } from '../sheet-parts'
import type { NamedTable } from '../tables/table-callbacks'
import { Workbook } from '../workbook'
import { Worksheet } from '../worksheet'
import { isExternalReference } from './workbook-links'
import { insertSheet } from './workbook-sheets'
import { initCellStyles, initDefaultCellFormats } from './workbook-styles'

/** What the reader of a file has collected for when all sheets are there. Files name sheets and tables by ids of their own. */
export interface OpenData {
  readonly sheetsByFileId?: ReadonlyMap<number, Worksheet>
  readonly tablesByFileId?: ReadonlyMap<number, NamedTable>
}

/** A workbook as the user begins it: with one empty sheet. `passOn` gets the events that are meant for the interface. */
export function createWorkbook(passOn?: (name: string, args: readonly unknown[]) => void): Workbook {
  return objectRegistry.whileLoading(() => {
    const workbook = new Workbook(passOn)
    initDefaultCellFormats(workbook)
    initCellStyles(workbook)
    initAfterOpen(workbook)
    return workbook
  })
}

/** No workbook is without a sheet. */
export function ensureSheet(workbook: Workbook): void {
  if (workbook.sheets.length === 0) insertSheet(workbook, new Worksheet(workbook, 0))
}

/**
 * Finishes a workbook that was read or begun. `skipsFormulas`: it is only read from, and nothing is calculated. Otherwise stored
 * values stand, unless the workbook asks for others.
 */
export function initAfterOpen(workbook: Workbook, data: OpenData = {}, { skipsFormulas = false } = {}): void {
  const { history, sheets, dependencyGraph, externalReferences, calculationSettings } = workbook
  history.withoutRecording(() => {
    ensureSheet(workbook)
    workbook.activeSheetIndex = Math.max(0, Math.min(workbook.activeSheetIndex, sheets.length - 1))
    DateSystemSetting.uses1904 = workbook.uses1904
    for (const sheet of sheets) finishOpenedParts(sheet, data)
    if (workbook.activeSheet) workbook.activeSheet.isHidden = false
    const { fullCalcOnLoad = false, forceFullCalc = false } = calculationSettings
    if (!skipsFormulas) dependencyGraph.buildAfterOpen({ calculateAll: fullCalcOnLoad || forceFullCalc })
    for (const link of externalReferences) if (isExternalReference(link)) link.init?.()
  })
  workbook.sentSnapshot = workbook.snapshot
}
