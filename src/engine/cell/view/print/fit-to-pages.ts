import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { setFitToPage, setPageOptions } from '../../model/page/page-changes'
import type { PageSetup } from '../../model/page/page-setup'
import type { Worksheet } from '../../model/worksheet'
import { scaleOf } from './print-layout'
import { PaperSheet } from './print-measure'
import { printRangesOf } from './print-ranges'

/**
 * Fits the sheet to a number of pages across and down, where 0 means as many as necessary. If `scale` is missing, a
 * suitable one is calculated, unless both numbers are 0. This is one undo step, or none if nothing changes.
 */
export function setFitToPages(sheet: Worksheet, width = 0, height = 0, scale?: number): void {
  const wasFitted = sheet.properties.pageSetUpPr.fitToPage ?? false
  const missing = wasFitted ? 1 : 0
  const { fitToWidth = missing, fitToHeight = missing, scale: before = 100 } = sheet.pageOptions.pageSetup
  const isFitted = width !== 0 || height !== 0
  const isSame =
    width === fitToWidth && height === fitToHeight && (scale ?? before) === before && isFitted === wasFitted
  if (isSame) return
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    setFitToPage(sheet, isFitted)
    setSetup(sheet, { fitToWidth: width, fitToHeight: height })
    if (scale !== undefined) return setSetup(sheet, { scale })
    if (!isFitted) return
    const printedSheet = new PaperSheet(sheet)
    setSetup(sheet, { scale: scaleOf(printedSheet, printRangesOf(printedSheet)) })
  })
}

function setSetup(sheet: Worksheet, changes: Partial<Pick<PageSetup, 'fitToWidth' | 'fitToHeight' | 'scale'>>): void {
  const options = sheet.pageOptions.copy()
  options.pageSetup = Object.assign(options.pageSetup.copy(), changes)
  setPageOptions(sheet, options)
}
