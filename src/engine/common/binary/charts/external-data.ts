/**
 * Stores the workbook of a chart, which is either embedded or linked. Embedded workbooks aren't read here, and linked
 * ones aren't loaded.
 */
import { externalPathFromText, externalPathToText } from '../../../cell/model/external/external-path'
import { savedDocumentPath } from '../../../cell/model/external/local-document'
import { ChartExternalDataLink, ReferenceData } from '../../base/external-data-link'
import { recordList } from '../../base/records/forms'
import { converted, nested, record, string } from '../../base/records/records'
import type { CChartDrawing } from '../../charts/model/chart-drawing'
import type { CChartSpaceProps } from '../../charts/model/chart-space'
import { seriesOf } from '../../charts/model/chart-walks'
import { chartDataSource } from '../../charts/model/data/data-source'
import { bytes } from '../../drawing/format/bytes-kind'
import { referenceDataNumbers } from './record-numbers'

/** The workbook whose cells a chart shows, for an external chart editor. */
export interface ChartEditorOptions {
  /** The current workbook in the engine's own format. */
  readonly workbook: Uint8Array
  /** Path from which the workbook was read. Undefined for a local file. */
  readonly path?: string | undefined
}

/** The workbook of a chart as it is stored in files. */
export class CStoredWorkbook extends record({
  path: string,
  /** The workbook in the engine's own format. */
  workbook: bytes,
  /** The workbook in the format of other programs. */
  workbookPackage: bytes,
  referenceData: nested(ReferenceData),
}) {}

export const workbookKinds = {
  path: converted(string, externalPathToText, externalPathFromText),
  referenceData: recordList(ReferenceData, referenceDataNumbers),
}

/** First bytes of every package: "PK" and two numbers. */
const packageStart = [0x50, 0x4b, 3, 4]

/** Whether the workbook has the format of other programs, which the engine can't read or change. */
export const isPackage = (workbook: Uint8Array): boolean => packageStart.every((byte, i) => workbook[i] === byte)

function holding(data: Uint8Array | undefined): Partial<CStoredWorkbook> {
  if (!data?.length) return {}
  return isPackage(data) ? { workbookPackage: data } : { workbook: data }
}

/**
 * Returns the workbook that is stored with a chart. If the chart has none, one is created from its numbers, unless the
 * chart is linked to another workbook. A chart on a sheet only gets one when it is copied, because the file already
 * contains its cells.
 */
export function workbookForFile(chart: CChartDrawing, purpose: 'file' | 'copy'): CStoredWorkbook {
  const { workbookData, externalReference: link } = chart.chartSpace
  const data = workbookData?.length || link?.path ? workbookData : madeWorkbook(chart, purpose)
  return new CStoredWorkbook({ path: link?.path, referenceData: link?.referenceData, ...holding(data) })
}

export function workbookForEditor({ chartSpace }: CChartDrawing, options: ChartEditorOptions): CStoredWorkbook {
  const localPath = savedDocumentPath()
  const path = localPath ?? options.path
  // `options.path` already identifies the source, so no other reference is needed.
  const referenceData = path === options.path ? undefined : chartSpace.externalReference?.referenceData
  return new CStoredWorkbook({ path, referenceData, workbook: options.workbook })
}

export function putWorkbook(space: CChartSpaceProps, stored: Readonly<CStoredWorkbook>): void {
  const { path, referenceData, workbook, workbookPackage } = stored
  space.workbookData = workbook ?? workbookPackage
  if (path || referenceData) {
    space.externalReference = new ChartExternalDataLink({ path: path || undefined, referenceData })
  }
}

// Workbooks created from the numbers of charts

interface MadeWorkbook {
  readonly purpose: 'file' | 'copy'
  readonly sources: readonly unknown[]
  readonly data: Uint8Array
}

/**
 * Workbooks that were created from the numbers of charts. They are reused until the numbers change, so that saving
 * again is fast.
 */
const madeWorkbooks = new WeakMap<CChartDrawing, MadeWorkbook>()

function madeWorkbook(chart: CChartDrawing, purpose: 'file' | 'copy'): Uint8Array | undefined {
  const sources = sourcesOf(chart)
  const known = madeWorkbooks.get(chart)
  const isSame = known?.sources.length === sources.length && known.sources.every((source, i) => source === sources[i])
  if (isSame && known.purpose === purpose) return known.data
  const data = chartDataSource.createWorkbook?.(chart, purpose)
  if (data) madeWorkbooks.set(chart, { purpose, sources, data })
  return data
}

/**
 * Returns the records that contain the references and numbers of a chart. They are never changed, only replaced, so
 * that comparing them is enough.
 */
function sourcesOf({ plotArea, chartSpace }: CChartDrawing): readonly unknown[] {
  const ofSeries = seriesOf(plotArea).flatMap(({ props: { tx, cat, val, xVal, yVal, bubbleSize, errBars } }) => [
    tx,
    cat,
    val,
    xVal,
    yVal,
    bubbleSize,
    ...(errBars?.flatMap(({ props: { plus, minus } }) => [plus, minus]) ?? []),
  ])
  const names = plotArea?.props.plotAreaRegion?.series.map(({ props }) => props.tx) ?? []
  return [...ofSeries, ...names, chartSpace.chartData]
}
