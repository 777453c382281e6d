import type { Worksheet } from '../../../cell/model/worksheet'
import { decodeBase64, encodeBase64 } from '../../base/base64'
import { encodeCountedBase64, readCountedBase64 } from '../../base/counted-base64'
import { isNativeEditor } from '../../base/native-host'
import {
  readChartSpace,
  writeChartData,
  writeChartPart,
  writeChartSpace,
  writeChartTheme,
  writeColorMapping,
} from '../../binary/charts/chart-payload'
import { isExtended } from '../../binary/charts/chart-space'
import { CDrawingTheme } from '../../drawing/format/theme'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { imageAddress } from '../../images/image-addresses'
import { applyFrom } from '../model/apply-chart'
import { chartFields, CChartDrawing } from '../model/chart-drawing'
import { referencesOf } from '../model/data/chart-references'
import { collectImageSources } from '../model/chart-resources'
import type { CChartModel } from '../model/parts/chart-model'
import { readReference, skipsHidden } from './cell-references'
import { sheetOf } from './followed-cells'
import { CParagraphDrawing } from '../../../word/text/floating/paragraph-drawing'

/** Further data for a chart editor of a native host, which has no access to the page. */
interface NativeChartData {
  /** Theme of the chart's colours and fonts: its length in bytes, ";" and the theme in base64. */
  readonly themeBinary?: string
  /** Colours that replace theme colours in this chart only: their length in bytes, ";" and the colour map in base64. */
  readonly colorMapBinary?: string
  /** `documentImageUrls` as JSON. */
  readonly urls?: string
  /** Title of the chart's alternative text. */
  readonly cTitle?: string
  /** Description in the chart's alternative text. */
  readonly cDescription?: string
}

/** Data of a chart for a chart editor outside the page. The field names are part of that interface. */
export interface ChartEditorData extends NativeChartData {
  /** Length of the chart in bytes, ";" and the chart in base64. A chart model alone is sent as base64 only. */
  readonly binary: string
  readonly IsChartEx: boolean
  /** Addresses of the chart's pictures, by the names of the pictures. */
  readonly documentImageUrls: Readonly<Record<string, string>>
  /** Data of an extended chart in base64, if it is stored separately. */
  readonly binaryChartData?: string
}

/** A chart that an external chart editor returns. */
export interface EditedChart extends Pick<ChartEditorData, 'binary' | 'IsChartEx'> {
  /** Workbook with the chart's data, in base64. */
  readonly workbookBinary?: string
}

/** Returns the data for an external chart editor, or undefined if the object belongs to no chart. */
export function createChartEditorData(object: CChartDrawing | CChartModel): ChartEditorData | undefined {
  const { drawing } = object
  if (!drawing) return undefined
  const ids: string[] = []
  collectImageSources(drawing, ids)
  const IsChartEx = isExtended(drawing)
  const documentImageUrls = Object.fromEntries(ids.map(id => [id, imageAddress(id) ?? id]))
  const common = { IsChartEx, documentImageUrls, ...(isNativeEditor() && nativeData(drawing, documentImageUrls)) }
  if (object instanceof CChartDrawing) return { binary: encodeCountedBase64(writeChartSpace(drawing)), ...common }
  return {
    binary: encodeBase64(writeChartPart(object)),
    ...common,
    ...(drawing.chartSpace.chartData && { binaryChartData: encodeBase64(writeChartData(drawing)) }),
  }
}

function nativeData(chart: CChartDrawing, urls: ChartEditorData['documentImageUrls']): NativeChartData {
  const { theme } = chart.colorContext
  const { clrMapOvr } = chart.chartSpace
  const { parent, props } = chart
  const inText = parent instanceof CParagraphDrawing ? parent.docPr : undefined
  const { title = inText?.title, descr = inText?.descr } = props.nonVisual.cNvPr
  return {
    urls: JSON.stringify(urls),
    ...(theme instanceof CDrawingTheme && { themeBinary: encodeCountedBase64(writeChartTheme(theme)) }),
    ...(clrMapOvr && { colorMapBinary: encodeCountedBase64(writeColorMapping(clrMapOvr)) }),
    ...(title !== undefined && { cTitle: title }),
    ...(descr !== undefined && { cDescription: descr }),
  }
}

/**
 * Replaces the content of the chart with the edited one. The chart keeps its position, its size and its place among the
 * other drawings. On a sheet, it also keeps showing the current content of its cells. Must be called within an undo
 * step. Returns false and changes nothing if the edited chart can't be read.
 */
export function replaceChart(chart: CChartDrawing, { binary, IsChartEx, workbookBinary }: EditedChart): boolean {
  const stream = readCountedBase64([binary])
  const edited = stream && readChartSpace(stream.readBytes(stream.bytesLeft), IsChartEx)
  if (!edited) return false
  // The edited chart counts as deleted because it isn't in the document. The value would otherwise be copied to the
  // chart.
  drawingFields.deleted.put(edited, chart.deleted)
  const hasLink = chart.chartSpace.externalReference?.path !== undefined
  // The list is cleared first, because the returned shapes are added to it.
  chartFields.userShapes.set(chart, [])
  applyFrom(chart, edited, { keepNonVisual: true })
  const sheet = sheetOf(chart)
  if (sheet) {
    readAllCells(chart, sheet)
    chartFields.workbookData.set(chart, undefined)
    return true
  }
  const workbook = workbookBinary && !hasLink ? decodeBase64(workbookBinary) : undefined
  if (workbook) chartFields.workbookData.set(chart, workbook)
  return true
}

/** Reads all data of the chart from its cells, and adds this to the undo history. */
function readAllCells(chart: CChartDrawing, sheet: Worksheet): void {
  for (const reference of referencesOf(chart)) {
    const cache = readReference(sheet, reference.text, reference.role, skipsHidden(chart))
    if (cache) reference.setCache(cache)
  }
}
