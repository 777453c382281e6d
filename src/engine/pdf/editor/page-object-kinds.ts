import { loadAnnotations } from '../annotations/annotation-loading'
import { registerPageObjects } from '../document/page-object'
import { stackOf } from '../document/page-stack'
import { fieldHooks } from '../forms/form-loading'

/** What stands on the pages of PDF files besides their pictures. Called for each new command object. */
export function registerPageObjectKinds(): void {
  registerPageObjects('annotations', {
    load: (document, objects, firstPage) => void loadAnnotations(document, objects.annotationInfos, firstPage),
    // Drawings lie between them.
    objectAt(page, point) {
      const drawing = page.document?.pageDrawings.drawingAt(page, point)
      return stackOf(page).findLast(object => (object.drawing ? object.drawing === drawing : object.hitTest(point)))
    },
    writeChanges: async document =>
      (await import('../annotations/annotation-saving')).writeChangedAnnotations(document),
  })
  registerPageObjects('drawings', {
    load() {},
    objectAt: () => undefined,
    writeChanges: async document => (await import('../drawings/drawing-saving')).writeChangedDrawings(document),
  })
  registerPageObjects('fields', fieldHooks)
}
