/** Plus and minus buttons on labels that contain other labels. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { PivotDraft } from '../pivot-draft'
import { moveToColumnFields, moveToRowFields } from '../table/axis-fields'
import { DataConsolidateFunction, PivotAxis, valuesField } from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'
import { isInnermost } from '../table/values-place'
import type { FoldableItem } from './cell-info'
import { layoutAreas, rowLevelColumns } from './layout-areas'

/**
 * One button for one label cell, derived from the table on each call of `collapseButtons`.
 * `toggleItem` takes its `field` and `item` to switch the state.
 */
export interface CollapseButton {
  /** Row of the sheet. */
  readonly row: number
  /** Column of the sheet. */
  readonly column: number
  /**
   * Position in `pivotFields`. It is never `valuesField`, because labels of data fields get no
   * button.
   */
  readonly field: number
  /** Position of the item in its field. */
  readonly item: number
  /**
   * False only if `sd` of the item is exactly false, so an item without the flag counts as
   * expanded.
   */
  readonly isExpanded: boolean
}

/** Returns the buttons inside the range. Labels outside it aren't examined. */
export function collapseButtons(table: Readonly<PivotTable>, range: CellRectangle): readonly CollapseButton[] {
  const { rowItems = [], colItems = [], rowFields = [], colFields = [], pivotFields = [], showDrill } = table
  const areas = layoutAreas(table)
  if (!areas || showDrill === false) return []
  const buttons: CollapseButton[] = []
  const collect = (axis: PivotAxis): void => {
    const areRows = axis === PivotAxis.axisRow
    const [fields, items] = areRows ? [rowFields, rowItems] : [colFields, colItems]
    const labels = areRows ? areas.rowItems : areas.columnItems
    const shown = labels?.intersection(range)
    // With a single field on the axis, no label contains another.
    if (!labels || !shown || fields.length < 2) return
    // Row levels can share a column in compact form, while each column level has its own row.
    const levels = areRows ? rowLevelColumns(table) : fields.map((_, level) => level)
    const [first, last, start] = areRows ? [shown.r1, shown.r2, labels.r1] : [shown.c1, shown.c2, labels.c1]
    for (let line = first; line <= last; line++) {
      // Lines count from the start of the label area, not of the clipped range.
      const { t, r = 0, x = [] } = items[line - start] ?? {}
      if (t !== DataConsolidateFunction.data) continue
      // `x` lacks the first `r` members, which repeat from the line before. With `r` 1 and `x`
      // [4], item 4 is at level 1, and the outer label gets no second button.
      x.forEach((item, offset) => {
        const level = r + offset
        const field = fields[level]
        // The innermost labels contain nothing that could be collapsed.
        if (field === undefined || field === valuesField || isInnermost(fields, level)) return
        const [row, column] = areRows ? [line, labels.c1 + levels[level]!] : [labels.r1 + levels[level]!, line]
        // The loop is clipped along the lines only, so a label of a visible line can still be
        // outside the range.
        if (!range.containsCell(row, column)) return
        buttons.push({ row, column, field, item, isExpanded: pivotFields[field]?.items?.[item]?.sd !== false })
      })
    }
  }
  collect(PivotAxis.axisRow)
  collect(PivotAxis.axisCol)
  return buttons
}

/** Collapses or expands an item. */
export function toggleItem({ table }: PivotDraft, field: number, item: number): void {
  const { pivotFields = [] } = table
  const { items = [] } = pivotFields[field] ?? {}
  const known = items[item]
  // This must come before `with`, which throws for an index outside the array.
  if (!known) return
  // A missing `sd` means expanded, so the first toggle sets it to false.
  const next = items.with(item, Object.assign(known.copy(), { sd: known.sd === false }))
  table.pivotFields = pivotFields.with(field, Object.assign(pivotFields[field]!.copy(), { items: next }))
}

/**
 * Adds a field inside an item. The item is then expanded and the other items of its field are collapsed, unless
 * `keepsFolded` is true.
 */
export function addDetailField(
  draft: PivotDraft,
  { field: outer, item }: FoldableItem,
  field: number,
  keepsFolded = false,
): void {
  const { table } = draft
  const { rowFields = [], colFields = [] } = table
  if (outer === field) return
  const axis = [rowFields, colFields].find(fields => fields.includes(outer))
  if (!axis) return
  // Counted without the moved field: for axis [3, 5, 7], outer 5 and field 3, the rest is [5, 7]
  // and the position is 1, not 2.
  const position = axis.filter(each => each !== field).indexOf(outer) + 1
  if (axis === rowFields) moveToRowFields(draft, field, undefined, position)
  else moveToColumnFields(draft, field, undefined, position)
  if (keepsFolded) return
  // Read after the move, so that changes the move made to the fields aren't overwritten.
  const { pivotFields = [] } = table
  const items = pivotFields[outer]?.items?.map((each, index) => {
    // Of three data items with `item` 1, the flags become false, true, false. Items of other types
    // stay expanded.
    const sd = index === item || each.t !== DataConsolidateFunction.data
    return each.sd === sd ? each : Object.assign(each.copy(), { sd })
  })
  table.pivotFields = pivotFields.with(outer, Object.assign(pivotFields[outer]!.copy(), { items }))
}
