/** The workbook behind a chart: inside of it, or elsewhere. Nothing here looks into it, and nothing is fetched for its address. */
import { externalPathFromText, externalPathToText } from '../../../cell/model/external/external-path'
import { savedDocumentPath } from '../../../cell/model/external/local-document'
import { ChartExternalDataLink, ReferenceData } from '../../base/external-data-link'
import { recordList } from '../../base/records/forms'
import { converted, nested, record, string } from '../../base/records/records'
import type { CChartDrawing } from '../../charts/model/chart-drawing'
import type { CChartSpaceProps } from '../../charts/model/chart-space'
import { seriesOf } from '../../charts/model/chart-walks'
import { chartDataSource } from '../../charts/model/data-source'
import { bytes } from '../../drawing/format/bytes-kind'
import { referenceDataNumbers } from './record-numbers'

/** What an outside chart editor gets of the workbook whose cells the chart shows. */
export interface ChartEditorOptions {
  /** The workbook as it is now, in its stored form. */
  readonly workbook: Uint8Array
  /** Where it was read from, unless that is a file of this machine. */
  readonly path?: string | undefined
}

/** How a chart's file has the workbook. */
export class CStoredWorkbook extends record({
  path: string,
  /** In the engine's own form. */
  workbook: bytes,
  /** As other programs have it. */
  workbookPackage: bytes,
  referenceData: nested(ReferenceData),
}) {}

export const workbookKinds = {
  path: converted(string, externalPathToText, externalPathFromText),
  referenceData: recordList(ReferenceData, referenceDataNumbers),
}

/** 'PK' and two numbers: how every package begins. */
const packageStart = [0x50, 0x4b, 3, 4]

/** The workbook is as other programs have it. Nobody here can read or change it. */
export const isPackage = (workbook: Uint8Array): boolean => packageStart.every((byte, i) => workbook[i] === byte)

function holding(data: Uint8Array | undefined): Partial<CStoredWorkbook> {
  if (!data?.length) return {}
  return isPackage(data) ? { workbookPackage: data } : { workbook: data }
}

/** A chart that has no workbook gets one that is made of its numbers, unless they are those of the document. */
export function workbookForFile(chart: CChartDrawing, purpose: 'file' | 'copy'): CStoredWorkbook {
  const { workbookData, externalReference: link } = chart.chartSpace
  const data = workbookData?.length || link?.path ? workbookData : madeWorkbook(chart, purpose)
  return new CStoredWorkbook({ path: link?.path, referenceData: link?.referenceData, ...holding(data) })
}

export function workbookForEditor({ chartSpace }: CChartDrawing, options: ChartEditorOptions): CStoredWorkbook {
  const localPath = savedDocumentPath()
  const path = localPath ?? options.path
  // What names the source already needs no other name.
  const referenceData = path === options.path ? undefined : chartSpace.externalReference?.referenceData
  return new CStoredWorkbook({ path, referenceData, workbook: options.workbook })
}

export function takeWorkbook(space: CChartSpaceProps, stored: Readonly<CStoredWorkbook>): void {
  const { path, referenceData, workbook, workbookPackage } = stored
  space.workbookData = workbook ?? workbookPackage
  if (path || referenceData) {
    space.externalReference = new ChartExternalDataLink({ path: path || undefined, referenceData })
  }
}

// Made workbooks

interface MadeWorkbook {
  readonly purpose: 'file' | 'copy'
  readonly sources: readonly unknown[]
  readonly data: Uint8Array
}

/** They are kept until the chart has other numbers: saving again costs nothing. */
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

/** The records with references and numbers. They never change: another number is another record. */
function sourcesOf({ plotArea, chartSpace }: CChartDrawing): readonly unknown[] {
  const ofSeries = seriesOf(plotArea).flatMap(({ props: { tx, cat, val, xVal, yVal, bubbleSize, errBars } }) => [
    ...[tx, cat, val, xVal, yVal, bubbleSize],
    ...(errBars?.flatMap(({ props: { plus, minus } }) => [plus, minus]) ?? []),
  ])
  const names = plotArea?.props.plotAreaRegion?.series.map(({ props }) => props.tx) ?? []
  return [...ofSeries, ...names, chartSpace.chartData]
}
