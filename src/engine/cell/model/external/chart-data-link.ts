import type { ChartExternalDataLink, ReferenceData } from '../../../common/base/external-data-link'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'

/** What a link asks of the chart that has it. */
interface LinkedChart {
  /** Recorded. */
  setExternalDataLink(link: Readonly<ChartExternalDataLink>): void
  /** The first sheet of the workbook with the data, while they are taken over. */
  dataSheet: Worksheet | undefined
  /** The chart reads its data anew. */
  refreshData(): void
}

interface ChartDataSource {
  readonly referenceData?: Readonly<ReferenceData>
  readonly path?: string
}

let dataWorkbook: Workbook | undefined

/** While a chart takes over data from another workbook, that one. */
export function currentDataWorkbook(): Workbook | undefined {
  return dataWorkbook
}

/** Charts know no workbook: what is typed for their data meanwhile names cells of this one. */
export function withDataWorkbook<Result>(workbook: Workbook, step: () => Result): Result {
  const before = dataWorkbook
  dataWorkbook = workbook
  try {
    return step()
  } finally {
    dataWorkbook = before
  }
}

/** The chart takes over the data of the workbook, and the link what is new about where that lies. */
export function updateChartDataLink(
  chart: LinkedChart,
  link: Readonly<ChartExternalDataLink>,
  workbook: Workbook,
  { referenceData, path }: ChartDataSource,
): void {
  chart.dataSheet = workbook.sheets[0]
  try {
    withDataWorkbook(workbook, () => chart.refreshData())
    const next = link.copy()
    if (referenceData) next.referenceData = referenceData
    if (path !== undefined) next.path = path
    if (!next.isEqual(link)) chart.setExternalDataLink(next.share())
  } finally {
    chart.dataSheet = undefined
  }
}
