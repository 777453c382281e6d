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
import { collectImageSources } from '../model/chart-resources'
import type { CChartModel } from '../model/parts/chart-model'
import { CParagraphDrawing } from '../../../word/text/floating/paragraph-drawing'

/** What a native host gets as well, which knows no page. */
interface NativeChartData {
  /** The theme that colours and fonts of the chart come from: its length, ";" and base64. */
  readonly themeBinary?: string
  /** The same of the colours that the chart has in place of those of its page. */
  readonly colorMapBinary?: string
  /** `documentImageUrls` in JSON. */
  readonly urls?: string
  /** What people who can't see the chart are told about it. */
  readonly cTitle?: string
  readonly cDescription?: string
}

/** What an editor of charts outside of the page gets. The names are part of that interface. */
export interface ChartEditorData extends NativeChartData {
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
  const common = { IsChartEx, documentImageUrls, ...(isNativeEditor() && nativeData(drawing, documentImageUrls)) }
  if (object instanceof CChartDrawing) return { binary: encodeCountedBase64(writeChartSpace(drawing)), ...common }
  return {
    ...{ binary: encodeBase64(writeChartPart(object)), ...common },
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
