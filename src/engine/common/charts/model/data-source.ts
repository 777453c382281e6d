import type { CChartDrawing } from './chart-drawing'
import type { ChartReference, ReferenceRole } from './chart-references'
import type { CDataSource } from './parts/records'
import type { CategoryCache } from './value-cache'

/** What a typed reference was read as. */
export interface ReferenceParseResult {
  /** `No`, or why it is none. */
  readonly error: number
  /** Only without an error. */
  readonly source?: Readonly<CDataSource> | undefined
}

/** What charts ask of the cells that they show. Charts know no cells: their references are plain text. */
export interface ChartDataSource {
  /** The chart was placed or deleted, or it names other cells. */
  referencesChanged(chart: CChartDrawing): void
  /** The chart was copied in another document and has come to a sheet. Part of a step. */
  pasted(chart: CChartDrawing): void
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
