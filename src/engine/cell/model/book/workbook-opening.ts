import { objectRegistry } from '../../../common/base/object-registry'
import { DateSystemSetting } from '../../format/numbers/serial-date'
import { finishOpenedParts, tellPartsOfCalculation } from '../sheet-parts'
import type { NamedTable } from '../tables/table-callbacks'
import { Workbook } from '../workbook'
import { Worksheet } from '../worksheet'
import { isExternalReference } from './workbook-links'
import { insertSheet } from './workbook-sheets'
import { initCellStyles, initDefaultCellFormats } from './workbook-styles'

/** Sheets and tables of a file by the ids that the file uses for them. Needed when all sheets have been read. */
export interface OpenData {
  readonly sheetsByFileId?: ReadonlyMap<number, Worksheet>
  readonly tablesByFileId?: ReadonlyMap<number, NamedTable>
}

/** Creates a workbook with one empty sheet. `passOn` receives the events that are meant for the user interface. */
export function createWorkbook(passOn?: (name: string, args: readonly unknown[]) => void): Workbook {
  return objectRegistry.whileLoading(() => {
    const workbook = new Workbook(passOn)
    initDefaultCellFormats(workbook)
    initCellStyles(workbook)
    initAfterOpen(workbook)
    return workbook
  })
}

/** Adds a sheet if the workbook has none. */
export function ensureSheet(workbook: Workbook): void {
  if (workbook.sheets.length === 0) insertSheet(workbook, new Worksheet(workbook, 0))
}

/**
 * Completes a workbook that was created or read from a file. Stored values of formulas are kept, unless the workbook
 * demands a full calculation. `skipsFormulas` is for workbooks that are only read from: nothing is calculated.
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
    if (!skipsFormulas) {
      dependencyGraph.buildAfterOpen({ calculateAll: fullCalcOnLoad || forceFullCalc })
      for (const sheet of sheets) tellPartsOfCalculation(sheet)
    }
    for (const link of externalReferences) if (isExternalReference(link)) link.init?.()
  })
  workbook.sentSnapshot = workbook.snapshot
}
