/** Filters all pivot tables of a slicer cache by the selected items. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import type { AutoFilterValueItem } from '../../model/filters/filter-dialog-values'
import type { Workbook } from '../../model/workbook'
import { applyFieldFilter, filterValues, getFieldFilterSettings } from '../edits/field-filters'
import { type PivotChangeResult, runPivotChange } from '../edits/pivot-change'
import { listItems } from '../table/field-items'
import { connectedTables, findSlicedField } from './sliced-field'
import { replaceSlicerCache } from './slicer-changes'
import type { SlicerCacheInfo } from './slicer-records'
import { findSlicerCache } from './slicer-registry'

let applying = 0

/** Whether a slicer selection is being applied. Pivot tables that are laid out meanwhile don't change the slicer. */
export const isApplying = (): boolean => applying > 0

interface SelectionOptions {
  /** Id of a pivot table that already shows these items. */
  readonly except?: string | undefined
  readonly isConfirmed?: boolean
}

/**
 * Shows exactly the items whose values are visible, as one undoable action. If a pivot table refuses this or would
 * overwrite cells, nothing changes. Returns undefined if there is nothing to filter.
 */
export function applySelection(
  workbook: Workbook,
  cache: Readonly<SlicerCacheInfo>,
  values: readonly AutoFilterValueItem[],
  { except, isConfirmed = false }: SelectionOptions = {},
): PivotChangeResult | undefined {
  const tables = connectedTables(workbook, cache)
  if (!findSlicedField(workbook, cache) || tables.length === 0) return undefined
  const chosen = values.filter(value => value.visible).map(({ val }) => val)
  // A slicer can leave out items without data. When all of its buttons are selected, these items are too.
  const areAll = chosen.length === values.length
  const { history } = workbook
  applying++
  try {
    return history.runAction(ActionDescription.Unnamed, () => {
      selectItems(workbook, cache.name, areAll ? undefined : new Set(chosen))
      for (const { sheet, id } of tables) {
        if (id === except) continue
        // Changing the first table can refresh its cache, which moves fields and items.
        const current = findSlicerCache(workbook, cache.name) ?? cache
        const fieldIndex = findSlicedField(workbook, current)?.fieldIndex ?? -1
        const visible = areAll ? undefined : selectedItems(current)
        const result = runPivotChange(sheet, id, draft => filterItems(draft, fieldIndex, visible), { isConfirmed })
        if (result.error === undefined && !result.needsConfirmation) continue
        history.removeLastPoint()
        return result
      }
      // The slicer can be on another sheet than the tables.
      history.setPointUndoSheet(workbook.activeSheet?.id)
      return {}
    })
  } finally {
    applying--
  }
}

/** Positions of selected items, as texts. Undefined if all are selected. */
type Selection = ReadonlySet<string> | undefined

function filterItems(draft: Parameters<typeof listItems>[0], fieldIndex: number, visible: Selection): undefined {
  listItems(draft, fieldIndex)
  const options = getFieldFilterSettings(draft, fieldIndex, new CellRectangle(0, 0))
  if (!options) return
  const values = filterValues(draft, fieldIndex, undefined).map(value => ({
    ...value,
    visible: visible?.has(value.val) ?? true,
  }))
  applyFieldFilter(draft, fieldIndex, { ...options, values, filter: undefined })
}

const selectedItems = ({ tabular }: Readonly<SlicerCacheInfo>): Selection =>
  new Set(tabular?.items?.flatMap(({ x, s }) => (s ? String(x) : [])))

function selectItems(workbook: Workbook, name: string | undefined, selection: Selection): void {
  const cache = findSlicerCache(workbook, name)
  if (!cache?.tabular) return
  const items = cache.tabular.items?.map(item => {
    const s = selection?.has(String(item.x)) ?? true
    return item.s === s ? item : Object.assign(item.copy(), { s })
  })
  const tabular = Object.assign(cache.tabular.copy(), { items })
  replaceSlicerCache(workbook, cache, Object.assign(cache.copy(), { tabular }))
}
