/** What pivot tables ask of the slicers that filter them. */
import type { ErrorId } from '../../common/base/constants/error-ids'
import type { PivotCacheUser } from '../model/book/workbook-drawings'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { PivotTable } from './table/pivot-table'

export interface SlicerOfPivot {
  /** Of the field that it filters. */
  readonly sourceName: string
  /** It shows which items no record has any more. */
  readonly marksMissing: boolean
}

/** Why slicers can't follow a layout. */
export interface LayoutRefusal {
  readonly error?: ErrorId
  /** Another table would overwrite cells with contents. */
  readonly needsConfirmation?: boolean
}

interface PivotSlicers {
  /** The slicers of the table with this name. */
  of(workbook: Workbook, sheet: Worksheet, tableName: string): readonly SlicerOfPivot[]
  /**
   * The table was laid out. `marks` has a byte for each item of a field, which is 1 when the table shows data for it; undefined for
   * fields without marks.
   */
  laidOut(
    sheet: Worksheet,
    table: Readonly<PivotTable>,
    marks: readonly (Uint8Array | undefined)[],
    isConfirmed: boolean,
  ): LayoutRefusal | undefined
  renamed(sheet: Worksheet, from: string, to: string): void
  /** The tables with these names went to another sheet with their cells. */
  moved(sheet: Worksheet, target: Worksheet, tableNames: ReadonlySet<string | undefined>): void
  /** The table has lost fields of its cache. */
  fieldsLost(sheet: Worksheet, tableName: string, fieldNames: readonly string[]): void
  cacheUsers(workbook: Workbook): readonly PivotCacheUser[]
}

export const pivotSlicers: PivotSlicers = {
  of: () => [],
  laidOut: () => undefined,
  renamed() {},
  moved() {},
  fieldsLost() {},
  cacheUsers: () => [],
}

export function registerPivotSlicers(answers: Partial<PivotSlicers>): void {
  Object.assign(pivotSlicers, answers)
}
