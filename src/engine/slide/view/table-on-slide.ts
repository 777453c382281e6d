/*
 * Links the handles beside a table to the slide that shows it. The handles get their table through
 * `table`, which builds on `ruler`, and their changes go back to the presentation or the drawing
 * controller. Only the view is kept, so each read reflects its current page, caret and selection.
 */
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import type { TableStage } from '../../common/page/table-handles'
import { RULER_OBJECT_TYPE_TABLE, type RulerContext } from '../../common/rulers/ruler-kinds'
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

  /**
   * What the rulers show of the table with the cursor, or undefined if another text is edited. What was last reported
   * for the rulers can still be a table on another slide.
   */
  get ruler(): Extract<RulerContext, { readonly table: TableMarkup }> | undefined {
    const { ruler, page } = this.view
    const target = page && getTextTargetDrawing(drawingsOn(page).controller)
    if (ruler.kind !== RULER_OBJECT_TYPE_TABLE || !(target instanceof CTableFrame)) return undefined
    // Compares the tables themselves, so a second table on the same slide is rejected too, even
    // though its frame passes the check above.
    return target.table === ruler.table.table ? ruler : undefined
  }

  get table(): TableMarkup | undefined {
    const { caret, host, page } = this.view
    // Without a caret, a page or the right to edit, or while the controller is busy with a pointer
    // action, there is no table to offer.
    const isUsable = caret && page && host.editor.permits('edit') && drawingsOn(page).controller.isIdle
    return isUsable ? this.ruler?.table : undefined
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
    // The markup refers to its own table, so the change doesn't depend on what is selected.
    this.view.host.editor.presentation.runAction(SlideAction.ChangeTable, () => applyMarkup(table))
  }

  moveTable(x: number, y: number): void {
    const { page } = this.view
    // Unlike `changeTable`, this acts on the controller's selection, whichever table the handles
    // show.
    if (page) moveSelectionBy(drawingsOn(page).controller, x, y)
  }
}
