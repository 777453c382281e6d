/** Updates charts whose data comes from a workbook in another file. */
import { scanSheetPrefix, sheetPrefixText, splitReferences } from '../../../cell/formula/text/reference-parser'
import type { Workbook } from '../../../cell/model/workbook'
import { ChartExternalDataLink, type ReferenceData } from '../../base/external-data-link'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { referencesOf } from '../model/data/chart-references'
import { categoryCache, haveSameDepth } from '../model/data/value-cache'
import { readReference, skipsHidden, withoutParentheses } from './cell-references'

/** Location at which the linked workbook was found. */
interface LinkedPlace {
  readonly referenceData?: Readonly<ReferenceData>
  readonly path?: string
}

/**
 * Updates the chart from its linked workbook, which was read again, and stores the workbook's current location. Must be
 * called within an undo step.
 */
export function updateChartDataLink(
  chart: CChartDrawing,
  workbook: Workbook,
  { referenceData, path }: LinkedPlace,
): void {
  refreshData(chart, workbook)
  const link = chart.chartSpace.externalReference
  const next = link?.copy() ?? new ChartExternalDataLink()
  if (referenceData) next.referenceData = referenceData
  if (path !== undefined) next.path = path
  if (!link?.isEqual(next)) chartFields.externalReference.set(chart, next)
}

/** Reads the chart's data from the cells of this workbook. Data whose cells don't exist there is kept. */
export function refreshData(chart: CChartDrawing, { sheets: [sheet] }: Workbook): void {
  if (!sheet) return
  for (const reference of referencesOf(chart)) {
    const { text, role, cache: before } = reference
    const cache = readReference(sheet, withoutBooks(text), role, skipsHidden(chart))
    if (!cache || (before && categoryCache.isSame(before, cache))) continue
    // Two categories with three levels would be read as three categories with two.
    if (!before || haveSameDepth(before, cache)) reference.setCache(cache)
  }
}

/**
 * Removes workbook names from a reference, since the cells are looked up in the linked workbook:
 * "[Sales.xlsx]Sheet1!A1" becomes "Sheet1!A1".
 */
function withoutBooks(text: string): string {
  const parts = splitReferences(withoutParentheses(text)).map(part => {
    const [prefix, end] = scanSheetPrefix(part, 0) ?? []
    if (prefix?.book === undefined) return part
    return (prefix.first === '' ? '' : sheetPrefixText({ ...prefix, book: undefined })) + part.slice(end)
  })
  return parts.join()
}
