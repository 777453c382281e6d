/** Stores charts in the frames of drawings. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { DrawingBinaryReader } from '../../base/records/attribute-block-records'
import { CChartDrawing } from '../../charts/model/chart-drawing'
import { seriesOf } from '../../charts/model/chart-walks'
import { chartDataSource } from '../../charts/model/data/data-source'
import type { ChartSeries } from '../../charts/model/parts/series'
import { readWithState, writeWithState } from '../drawing/form-states'
import { FrameContent, needChartWorkbooks, registerFrameContent } from '../drawing/frame-records'
import { isExtended, readSpace, writeSpace } from './chart-space'
import { isPackage, workbookForFile } from './external-data'
import { chartNumbers, chartSpaceNumbers, extendedChartNumbers, extendedSpaceNumbers } from './record-numbers'

/**
 * Whether the record at the stream's position contains records of the given types, each inside the previous one. The
 * stream has to be at the length of the record.
 */
function holds(stream: BinaryStreamReader, [type, ...inner]: readonly number[]): boolean {
  let isFound = type === undefined
  const findRecord = (found: number): void => {
    if (found === type) isFound ||= holds(stream, inner)
  }
  if (!isFound) stream.readWithin(stream.readUInt32(), () => new DrawingBinaryReader(stream).readChildren(findRecord))
  return isFound
}

/** Reads the data of a chart from the workbook inside it, if the file has no copy of the numbers. */
function readMissingData(chart: CChartDrawing): void {
  const { workbookData } = chart.chartSpace
  if (!workbookData?.length || isPackage(workbookData) || seriesOf(chart.plotArea).every(hasCopies)) return
  if (!chartDataSource.readWorkbook) needChartWorkbooks()
  chartDataSource.readWorkbook?.(chart)
}

const hasCopies = ({ values }: ChartSeries): boolean => values?.f === undefined || values.cache !== undefined

function registerForm(type: number, isOfType: boolean, plotArea: readonly number[]): void {
  registerFrameContent(type, {
    create: () => new CChartDrawing(),
    isHeldBy: drawing => drawing instanceof CChartDrawing && isExtended(drawing) === isOfType,
    isWhole: stream => holds(stream, plotArea),
    write(state, drawing) {
      if (!(drawing instanceof CChartDrawing)) return
      const workbook = workbookForFile(drawing, state.isForClipboard ? 'copy' : 'file')
      writeWithState(state, () => writeSpace(state.stream, drawing, workbook))
    },
    read(state, drawing, props) {
      if (drawing instanceof CChartDrawing)
        readWithState(state, () => readSpace(state.stream, drawing, props, isOfType))
    },
    complete(drawing) {
      if (drawing instanceof CChartDrawing) readMissingData(drawing)
    },
  })
}

/**
 * Registers how charts are read and written. Before that, they aren't shown, but are saved again unchanged. This
 * doesn't happen on import, because this module can be loaded before those that paint charts and update them from their
 * cells.
 */
export function registerCharts(): void {
  registerForm(FrameContent.Chart, false, [chartSpaceNumbers.chart, chartNumbers.plotArea])
  registerForm(FrameContent.ExtendedChart, true, [extendedSpaceNumbers.chart, extendedChartNumbers.plotArea])
}
