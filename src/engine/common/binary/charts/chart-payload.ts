/** Bytes of single charts, which are exchanged with a separate chart editor. */
import { runWithDateSystem } from '../../../cell/format/numbers/serial-date'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { CChartDrawing } from '../../charts/model/chart-drawing'
import type { CChartModel } from '../../charts/model/parts/chart-model'
import type { CColorMapping } from '../../drawing/format/color-mapping'
import type { CDrawingTheme } from '../../drawing/format/theme'
import { CDrawingProps } from '../../drawing/objects/drawing-props'
import { DrawingContentLoader } from '../drawing/content-loader'
import { DrawingContentWriter } from '../drawing/content-writer'
import { readWithState, writeWithState } from '../drawing/form-states'
import { inRecord } from '../drawing/kind-records'
import { storedColorMapping, storedTheme } from '../drawing/theme-records'
import { storedChart } from './chart-records'
import { isExtended, readSpace, writeSpace } from './chart-space'
import { extendedData } from './extended-data'
import { extendedChart } from './extended-records'
import { workbookForEditor, workbookForFile, type ChartEditorOptions } from './external-data'

/**
 * Returns the bytes that `write` writes. Pictures are included, because the other program doesn't know the names that
 * they have in the document.
 */
function written(write: (stream: MemoryStream) => void): Uint8Array {
  const stream = new MemoryStream()
  new DrawingContentWriter({ mode: 'clipboard' }).write(stream, state => writeWithState(state, () => write(stream)))
  return stream.getData()
}

/**
 * Returns the whole chart. With `options`, it contains the workbook for the chart editor, otherwise the same workbook
 * as a copied chart.
 */
export function writeChartSpace(chart: CChartDrawing, options?: ChartEditorOptions): Uint8Array {
  const workbook = options ? workbookForEditor(chart, options) : workbookForFile(chart, 'copy')
  return written(stream => writeSpace(stream, chart, workbook))
}

/**
 * Returns a new chart that isn't in a document yet. Returns undefined if it has no plot area, because there is nothing
 * to show then.
 */
export function readChartSpace(bytes: Uint8Array, isExtendedChart: boolean): CChartDrawing | undefined {
  const stream = new BinaryStreamReader(bytes)
  const loader = new DrawingContentLoader()
  const chart = loader.read(stream, bytes.length, undefined, state => {
    const drawing = new CChartDrawing()
    const props = new CDrawingProps()
    readWithState(state, () => readSpace(stream, drawing, props, isExtendedChart))
    drawing.props = props.share()
    return drawing
  })
  loader.end()
  return chart?.plotArea && chart
}

/**
 * Returns the chart model alone, without the data that is stored separately and without settings of the whole chart,
 * such as its style and workbook.
 */
export function writeChartPart(model: CChartModel): Uint8Array {
  const form = model.plotArea?.props.plotAreaRegion ? extendedChart : storedChart
  return written(stream => form.write(stream, model))
}

/** Returns the data of an extended chart, or no bytes for other charts. */
export function writeChartData(chart: CChartDrawing): Uint8Array {
  const { chartData, date1904 } = chart.chartSpace
  return written(stream => {
    if (!chartData || !isExtended(chart)) return
    runWithDateSystem(date1904 ?? false, () => extendedData.write(stream, chartData))
  })
}

export function writeChartTheme({ props }: CDrawingTheme): Uint8Array {
  return written(stream => storedTheme.write(stream, props))
}

const storedMapping = inRecord(1, storedColorMapping)

export function writeColorMapping(mapping: Readonly<CColorMapping>): Uint8Array {
  return written(stream => storedMapping.write(stream, mapping))
}
