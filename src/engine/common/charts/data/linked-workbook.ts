/** Charts whose numbers come from a workbook that is a file of its own. */
import { scanSheetPrefix, sheetPrefixText, splitReferences } from '../../../cell/formula/text/reference-parser'
import type { Workbook } from '../../../cell/model/workbook'
import { ChartExternalDataLink, type ReferenceData } from '../../base/external-data-link'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { referencesOf } from '../model/chart-references'
import { categoryCache } from '../model/value-cache'
import { readReference, skipsHidden, withoutParentheses } from './cell-references'

/** Where the workbook was found this time. */
interface LinkedPlace {
  readonly referenceData?: Readonly<ReferenceData>
  readonly path?: string
}

/** The workbook of a chart has been read anew: the chart shows its cells, and remembers where it lies now. Part of a step. */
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

/** The chart shows what the cells that it names hold in this workbook. Where there are no such cells, it keeps its numbers. */
export function refreshData(chart: CChartDrawing, { sheets: [sheet] }: Workbook): void {
  if (!sheet) return
  for (const reference of referencesOf(chart)) {
    const { text, role, cache: before } = reference
    const cache = readReference(sheet, withoutBooks(text), role, skipsHidden(chart))
    if (cache && !(before && categoryCache.isSame(before, cache))) reference.setCache(cache)
  }
}

/** "[Sales.xlsx]Sheet1!A1" names a cell of the workbook that the chart is linked to, as "Sheet1!A1" does. */
function withoutBooks(text: string): string {
  const parts = splitReferences(withoutParentheses(text)).map(part => {
    const [prefix, end] = scanSheetPrefix(part, 0) ?? []
    if (prefix?.book === undefined) return part
    return (prefix.first === '' ? '' : sheetPrefixText({ ...prefix, book: undefined })) + part.slice(end)
  })
  return parts.join()
}
