import type { ErrorId } from '../../base/constants/error-ids'
import type { CChartDrawing } from './chart-drawing'
import type { ChartReference, ReferenceRole } from './chart-references'
import type { CDataSource } from './parts/records'
import type { CategoryCache } from './value-cache'

/** What a typed reference was read as. */
export interface ReferenceParseResult {
  /** `No`, or why it is none. */
  readonly error: ErrorId
  /** Only without an error. */
  readonly source?: Readonly<CDataSource> | undefined
}

export interface ChartRange {
  /** With the name of the sheet. */
  readonly text: string
  /** The series run down the columns. */
  readonly inColumns: boolean
}

/** What charts ask of the cells that they show. Charts know no cells: their references are plain text. */
export interface ChartDataSource {
  /** The chart was placed or deleted, or it names other cells. */
  referencesChanged(chart: CChartDrawing): void
  /** A copy has come to a sheet, of this workbook or from elsewhere. Part of a step. */
  pasted(chart: CChartDrawing, isFromHere: boolean): void
  /** The cells that the chart could be made of again; undefined when its series come from here and there. */
  findRange(chart: CChartDrawing): ChartRange | undefined
  /** Reads what somebody has typed in the place of a reference. */
  parse(text: string, role: ReferenceRole): ReferenceParseResult
  /** The text of a formula that is nothing but one, such as `="Sales"`. */
  readStringConstant(formula: string): string | undefined
  /** What the cells hold at the moment; undefined when there are none. */
  refresh(reference: ChartReference): CategoryCache | undefined
  /**
   * A workbook made of the chart's caches, in its stored form. For a file, undefined when the cells of the chart are those of the
   * document.
   */
  createWorkbook(chart: CChartDrawing, purpose: 'file' | 'copy'): Uint8Array | undefined
}

/** Until somebody registers, references stay as they are, and so do their caches. */
export let chartDataSource: Partial<ChartDataSource> = {}

/** Answers the one before. */
export function registerChartDataSource(source: Partial<ChartDataSource>): Partial<ChartDataSource> {
  const before = chartDataSource
  chartDataSource = source
  return before
}
