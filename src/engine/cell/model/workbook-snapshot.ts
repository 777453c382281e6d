import type { Workbook } from './workbook'

export interface SheetSnapshot {
  readonly id: string
  readonly name: string
}

/**
 * What formulas know of a workbook by name, as it was at some moment. It never changes; a workbook makes a new one only after
 * one of these names changed, so that actions in between share it.
 */
export class WorkbookSnapshot {
  readonly sheets: readonly SheetSnapshot[]

  constructor({ sheets }: Workbook) {
    this.sheets = sheets.map(({ id, name }) => ({ id, name }))
  }
}
