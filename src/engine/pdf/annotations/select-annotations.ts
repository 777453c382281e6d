/*
 * Keeps the active object and the selected drawings in step. The old selection is cleared before
 * drawings are added, and selectionChanged runs once, after the last.
 */
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { setMouseDownObject } from '../document/active-object'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfAnnotation } from './annotation'

/** Selects annotations instead of everything else. The last one becomes the active object. */
export function selectAnnotations(document: CPdfDocument, annotations: readonly CPdfAnnotation[]): void {
  setMouseDownObject(document, annotations.at(-1))
  const { pageDrawings } = document
  clearSelection(pageDrawings.controller)
  for (const { drawing, page } of annotations) {
    // An annotation without a drawing or a page is skipped here.
    if (drawing && page) selectDrawing(pageDrawings.controller, drawing, page.index)
  }
  pageDrawings.selectionChanged()
}
