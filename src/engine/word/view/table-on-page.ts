import type { TableStage } from '../../common/page/table-handles'
import { RULER_OBJECT_TYPE_TABLE } from '../../common/rulers/ruler-kinds'
import { c_oZylTableSelectionType } from '../blocks/container-table-commands'
import type { TableMarkup } from '../tables/table-markup'
import { isDrawingToolInUse } from './drawing-pointer'
import type { WordDrawingDocument } from './word-drawing-document'
import type { WordEditorPage } from './word-editor-page'

/** Gives the handles of a table access to the table with the caret. */
export class TableOnPage implements TableStage {
  private readonly page: WordEditorPage

  constructor(page: WordEditorPage) {
    this.page = page
  }

  get view(): WordDrawingDocument {
    return this.page.view
  }

  get table(): TableMarkup | undefined {
    const { ruler, caret, editor } = this.view
    // Before the first touch nobody has placed the caret, and the handles would cover text.
    if (this.page.touch?.wasTouched === false) return undefined
    const isShown = caret && editor.permits('edit') && !editor.isFillingForms && !isDrawingToolInUse(editor.document)
    return isShown && ruler.kind === RULER_OBJECT_TYPE_TABLE ? ruler.table : undefined
  }

  get hasFingers(): boolean {
    return this.page.touch !== undefined
  }

  redraw(): void {
    this.page.mark('overlay')
  }

  selectTable(): void {
    this.page.editor.zyl_selectTablePart(c_oZylTableSelectionType.Table)
  }

  changeTable(table: TableMarkup): void {
    this.page.rulers.target.changeTable(table)
  }
}
