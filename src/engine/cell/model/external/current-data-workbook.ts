import type { Workbook } from '../workbook'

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
