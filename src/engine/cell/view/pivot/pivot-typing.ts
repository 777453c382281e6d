import { c_oZylError } from '../../../common/base/constants/error-ids'
import { CellRectangle } from '../../model/cell-rectangle'
import { findPivotTable } from '../../pivot/pivot-store'
import { findPivotAreaByRange } from '../../pivot/sheet/label-typing'
import { registerTextTaker } from '../book/text-taker'
import { changePivot } from './pivot-controller'

registerTextTaker((view, { row, column }) => {
  const { id } = view.model.getPivotTableAt(row, column) ?? {}
  if (id === undefined) return undefined
  const table = findPivotTable(view.model, id)
  const handle = table && findPivotAreaByRange(table, new CellRectangle(column, row))
  if (!handle) return { refusal: c_oZylError.ID.PivotTableChangeError }
  return { take: text => changePivot(view, id, draft => handle(draft, text)) }
})
