import type { ErrorId } from '../../../base/constants/error-ids'
import type { CChartDrawing } from '../chart-drawing'
import type { ChartReference, ReferenceRole } from './chart-references'
import type { CDataSource } from '../parts/records'
import type { CategoryCache } from './value-cache'

/** Result of parsing a reference that the user has typed. */
export interface ReferenceParseResult {
  /** `No`, or the reason why the text is not a valid reference. */
  readonly error: ErrorId
  /** The parsed reference. Undefined if there is an error, or if an empty text means that there are no categories. */
  readonly source?: Readonly<CDataSource> | undefined
}

export interface ChartRange {
  /** Reference with the sheet name, such as "Sheet1!$A$1:$C$4". */
  readonly text: string
  /** Whether each series is a column of the range. */
  readonly inColumns: boolean
}

/** Connection between charts and the cells that they show. Charts themselves only know references as plain text. */
export interface ChartDataSource {
  /** Called when the chart was inserted or deleted, or may refer to different cells. */
  referencesChanged(chart: CChartDrawing): void
  /**
   * Called when a copied chart was pasted. `isFromHere` says whether it was copied in the same workbook. Changes belong
   * to the current undo step.
   */
  pasted(chart: CChartDrawing, isFromHere: boolean): void
  /**
   * Returns the single range from which the same chart could be created. Undefined if there is none, for example if the
   * series are in separate places.
   */
  findRange(chart: CChartDrawing): ChartRange | undefined
  /** Parses text that the user has typed as a reference. */
  parse(text: string, role: ReferenceRole): ReferenceParseResult
  /** Returns the text of a formula that is only a text constant, such as `="Sales"`. Undefined for other formulas. */
  readStringConstant(formula: string): string | undefined
  /** Returns the current contents of the cells, or undefined if there are none. */
  refresh(reference: ChartReference): CategoryCache | undefined
  /** Reads data that the chart has no copy of from the workbook inside the chart. Changes are not recorded. */
  readWorkbook(chart: CChartDrawing): void
  /**
   * Returns the stored form of a workbook that is built from the cached values of the chart. Undefined for a file that
   * already contains the cells of the chart, and for a chart that refers to no cells.
   */
  createWorkbook(chart: CChartDrawing, purpose: 'file' | 'copy'): Uint8Array | undefined
}

/** The registered source. It is empty at first: references and their caches then stay as they are. */
export let chartDataSource: Partial<ChartDataSource> = {}

/** Returns the previously registered source. */
export function registerChartDataSource(source: Partial<ChartDataSource>): Partial<ChartDataSource> {
  const before = chartDataSource
  chartDataSource = source
  return before
}
