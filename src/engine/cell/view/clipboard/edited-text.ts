import { getEditedText } from '../../../common/drawing/control/text/text-target'
import type { BookView } from '../book/book-view'
import { drawingObjectsOf } from '../drawings/sheet-drawing-objects'

/** Whether the text of a cell or of a shape is being edited. */
export function isTextEdited(view: BookView): boolean {
  return view.cellEditor.isOpen || getEditedText(drawingObjectsOf(view).controller) !== undefined
}
