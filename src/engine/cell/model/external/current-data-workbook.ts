import type { Workbook } from '../workbook'

let dataWorkbook: Workbook | undefined

/** Returns the workbook that references in chart data belong to, or undefined outside `withDataWorkbook`. */
export function currentDataWorkbook(): Workbook | undefined {
  return dataWorkbook
}

/**
 * Runs `step` and returns its result. References in chart data that `step` reads belong to `workbook`, because charts
 * don't know their workbook.
 */
export function withDataWorkbook<Result>(workbook: Workbook, step: () => Result): Result {
  const before = dataWorkbook
  dataWorkbook = workbook
  try {
    return step()
  } finally {
    dataWorkbook = before
  }
}
