import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { TableStage } from '../../common/page/table-handles'
import { RULER_OBJECT_TYPE_TABLE } from '../../common/rulers/ruler-kinds'
import { c_oZylTableSelectionType } from '../../word/blocks/container-table-commands'
import type { TableMarkup } from '../../word/tables/table-markup'
import { applyMarkup } from '../../word/tables/table-sizes'
import { SlideAction } from '../model/slide-dfh'
import { drawingsOn } from '../model/slide-drawings'
import type { SlideView } from './slide-view'

/** Table with the caret, for the handles beside it. */
export class TableOnSlide implements TableStage {
  readonly view: SlideView

  constructor(view: SlideView) {
    this.view = view
  }

  get table(): TableMarkup | undefined {
    const { ruler, caret, host, page } = this.view
    if (!caret || !page || !host.editor.permits('edit') || ruler.kind !== RULER_OBJECT_TYPE_TABLE) return undefined
    const { controller } = drawingsOn(page)
    // The ruler can still show this table while the text of another drawing is edited.
    const target = getTextTargetDrawing(controller)
    const isCurrent = target instanceof CTableFrame && target.table === ruler.table.table
    return isCurrent && controller.isIdle ? ruler.table : undefined
  }

  get hasFingers(): boolean {
    return this.view.host.hasFingers
  }

  redraw(): void {
    this.view.mark('overlay')
  }

  selectTable(): void {
    this.view.host.editor.zyl_selectTablePart(c_oZylTableSelectionType.Table)
  }

  changeTable(table: TableMarkup): void {
    this.view.host.editor.presentation.runAction(SlideAction.ChangeTable, () => applyMarkup(table))
  }
}
