/** Functions that pivot tables call on the slicers that filter them. */
import type { ErrorId } from '../../common/base/constants/error-ids'
import type { PivotCacheUser } from '../model/book/workbook-drawings'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { PivotTable } from './table/pivot-table'

export interface SlicerOfPivot {
  /** Name of the field that the slicer filters. */
  readonly sourceName: string
  /** Whether the slicer hides or marks items without data. */
  readonly needsMarks: boolean
}

/** Reason why slicers can't follow a new layout of a pivot table. */
export interface LayoutRefusal {
  readonly error?: ErrorId
  /** Whether the user must confirm that another pivot table overwrites cells with contents. */
  readonly needsConfirmation?: boolean
}

/** A field of a pivot cache that was read from its source again. */
export interface MovedField {
  readonly oldName: string
  readonly name: string
  /** New positions of its items by their old ones. */
  readonly items: ReadonlyMap<number, number>
}

interface PivotSlicers {
  /** Returns the slicers of the pivot table with this name. */
  of(workbook: Workbook, sheet: Worksheet, tableName: string): readonly SlicerOfPivot[]
  /**
   * Called when a pivot table was laid out. For each field of the cache, `marks` has one byte for each item: 1 if the
   * table shows data for it. The bytes are undefined if no slicer of the field needs them.
   */
  laidOut(
    sheet: Worksheet,
    table: Readonly<PivotTable>,
    marks: readonly (Uint8Array | undefined)[],
    isConfirmed: boolean,
  ): LayoutRefusal | undefined
  renamed(sheet: Worksheet, from: string, to: string): void
  /** Called when the pivot tables with these names were moved to another sheet together with their cells. */
  moved(sheet: Worksheet, target: Worksheet, tableNames: ReadonlySet<string | undefined>): void
  /**
   * Called when the items of a field have moved in their cache. `pivotCacheId` is the number of the cache for slicers.
   */
  itemsMoved(workbook: Workbook, pivotCacheId: number, field: MovedField): void
  /** Called when a pivot table has lost fields of its cache. */
  fieldsLost(sheet: Worksheet, tableName: string, fieldNames: readonly string[]): void
  cacheUsers(workbook: Workbook): readonly PivotCacheUser[]
}

export const pivotSlicers: PivotSlicers = {
  of: () => [],
  laidOut: () => undefined,
  renamed() {},
  moved() {},
  itemsMoved() {},
  fieldsLost() {},
  cacheUsers: () => [],
}

export function registerPivotSlicers(answers: Partial<PivotSlicers>): void {
  Object.assign(pivotSlicers, answers)
}
