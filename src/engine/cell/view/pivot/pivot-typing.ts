/*
 * Connects typing in a cell with pivot tables: the receiver finds the table at the cell and the
 * handler for that area, which later applies the text through `changePivot`.
 */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { CellRectangle } from '../../model/cell-rectangle'
import { findPivotTable } from '../../pivot/pivot-store'
import { findPivotAreaByRange } from '../../pivot/sheet/label-typing'
import { registerTextReceiver } from '../book/text-receivers'
import { changePivot } from './pivot-controller'

registerTextReceiver((view, { row, column }) => {
  const { id } = view.model.getPivotTableAt(row, column) ?? {}
  // Undefined means the cell isn't in a pivot table, unlike the refusal below.
  if (id === undefined) return undefined
  const table = findPivotTable(view.model, id)
  const handle = table && findPivotAreaByRange(table, new CellRectangle(column, row))
  if (!handle) return { refusal: c_oZylError.ID.PivotTableChangeError }
  return { receive: text => changePivot(view, id, draft => handle(draft, text)) }
})
