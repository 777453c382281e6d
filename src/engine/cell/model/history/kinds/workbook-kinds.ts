/** How changes of the workbook itself are replayed. */
import { ZylCH } from '../change-kinds'
import { registerWorkbookKind } from '../undo-handlers'

registerWorkbookKind(ZylCH.Cell.PointStart, { apply() {}, canMerge: () => true })
