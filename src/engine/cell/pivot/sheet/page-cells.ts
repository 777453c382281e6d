/** Labels of the page fields above a pivot table. */
import type { CellMember } from '../layout/area-formats'
import { CellValue } from '../../model/cells/cell-value'
import type { PivotDraft } from '../pivot-draft'
import { displayName } from '../table/data-fields'
import { onlyPageItem, pivotPageFieldValue } from '../table/page-fields'
import { pageFieldCells } from '../table/page-cells'
import { DataConsolidateFunction, PivotAreaType, PivotAxis } from '../table/pivot-codes'
import { ItemLabels, type PivotLabel } from './labels'

/** Returns the labels of all page fields. Unlike other labels, they have rows and columns of the sheet. */
export function pageLabels(draft: PivotDraft): readonly PivotLabel[] {
  const { table } = draft
  const { pageFields = [] } = table
  const items = new ItemLabels(draft)
  // Grows from field to field: the value of each page field is described by its own item and by
  // the items chosen in the fields before it.
  const chosen: CellMember[] = []
  return pageFieldCells(table).flatMap(({ row, column }, position) => {
    const { fld: field = -1, item } = pageFields[position]!
    const axis = PivotAxis.axisPage
    // Without a chosen item, item 0 takes its place in the description.
    const member = { field, item: item ?? 0, type: DataConsolidateFunction.data }
    if (item !== undefined) chosen.push(member)
    const name = CellValue.text(displayName(draft, field))
    const value = pivotPageFieldValue(draft, position)
    // Copied because `chosen` grows later, while queries run only when asked for. If field 0 has a
    // choice and field 1 has none, the second value gets the choice of field 0 plus item 0 of
    // field 1.
    const members = item === undefined ? [...chosen, member] : [...chosen]
    return [
      {
        row,
        column,
        value: name,
        isButton: true,
        query: () => ({ isData: false, type: PivotAreaType.button, field, axis, members: [] }),
      },
      {
        row,
        column: column + 1,
        value,
        code: items.codeOf(field, onlyPageItem(table, pageFields[position]!) ?? -1),
        // -1 stands for no single item, which leaves the number format of the field.
        query: () => ({ isData: true, field, axis, members }),
      },
    ]
  })
}
