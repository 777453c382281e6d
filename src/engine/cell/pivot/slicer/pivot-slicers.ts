/** Slicers that filter pivot tables. */
import type { AutoFilterValueItem } from '../../model/filters/filter-dialog-values'
import type { Workbook } from '../../model/workbook'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { SlicerSource } from './slicer-changes'
import type { SlicerCacheInfo } from './slicer-records'

export function pivotItemValues(
  _workbook: Workbook,
  _cache: Readonly<SlicerCacheInfo>,
): readonly AutoFilterValueItem[] | undefined {
  return undefined
}

export function pivotFieldsAt(_sheet: Worksheet, _cell: CellPosition): readonly string[] {
  return []
}

export function pivotFieldSource(_sheet: Worksheet, _cell: CellPosition, _name: string): SlicerSource | undefined {
  return undefined
}
