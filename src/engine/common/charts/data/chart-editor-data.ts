import { decodeBase64, encodeBase64 } from '../../base/base64'
import { encodeCountedBase64, readCountedBase64 } from '../../base/counted-base64'
import { readChartSpace, writeChartData, writeChartPart, writeChartSpace } from '../../binary/charts/chart-payload'
import { isExtended } from '../../binary/charts/chart-space'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { imageAddress } from '../../images/image-addresses'
import { applyFrom } from '../model/apply-chart'
import { chartFields, CChartDrawing } from '../model/chart-drawing'
import { collectImageSources } from '../model/chart-resources'
import type { CChartModel } from '../model/parts/chart-model'

/** What an editor of charts outside of the page gets. The names are part of that interface. */
export interface ChartEditorData {
  /** A whole chart: its length, ";" and base64. What a chart consists of alone: only base64. */
  readonly binary: string
  readonly IsChartEx: boolean
  /** The addresses of its pictures, by their names. */
  readonly documentImageUrls: Readonly<Record<string, string>>
  /** The data of an extended chart, where it stands apart. */
  readonly binaryChartData?: string
}

/** What that editor gives back. */
export interface EditedChart extends Pick<ChartEditorData, 'binary' | 'IsChartEx'> {
  /** In base64. */
  readonly workbookBinary?: string
}

/** Undefined for a part that belongs to no chart. */
export function createChartEditorData(object: CChartDrawing | CChartModel): ChartEditorData | undefined {
  const { drawing } = object
  if (!drawing) return undefined
  const ids: string[] = []
  collectImageSources(drawing, ids)
  const IsChartEx = isExtended(drawing)
  const documentImageUrls = Object.fromEntries(ids.map(id => [id, imageAddress(id) ?? id]))
  if (object instanceof CChartDrawing) {
    return { binary: encodeCountedBase64(writeChartSpace(drawing)), IsChartEx, documentImageUrls }
  }
  return {
    ...{ binary: encodeBase64(writeChartPart(object)), IsChartEx, documentImageUrls },
    ...(drawing.chartSpace.chartData && { binaryChartData: encodeBase64(writeChartData(drawing)) }),
  }
}

/**
 * The chart shows what was made of it, and keeps its place, its size and its index among others. Part of a step. False when that can't
 * be read; then nothing changes.
 */
export function replaceChart(chart: CChartDrawing, { binary, IsChartEx, workbookBinary }: EditedChart): boolean {
  const stream = readCountedBase64([binary])
  const edited = stream && readChartSpace(stream.readBytes(stream.left), IsChartEx)
  if (!edited) return false
  // What was just read stands nowhere, and the chart takes that over, too.
  drawingFields.deleted.put(edited, chart.deleted)
  const hasLink = chart.chartSpace.externalReference?.path !== undefined
  // Those that come back would join the old ones.
  chartFields.userShapes.set(chart, [])
  applyFrom(chart, edited, { keepNonVisual: true })
  const workbook = workbookBinary && !hasLink ? decodeBase64(workbookBinary) : undefined
  if (workbook) chartFields.workbookData.set(chart, workbook)
  return true
}
