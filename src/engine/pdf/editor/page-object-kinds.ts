import { loadAnnotations } from '../annotations/annotation-loading'
import { drawingHolders, registerPageObjects } from '../document/page-object'
import { fieldHooks } from '../forms/form-loading'

/** What stands on the pages of PDF files besides their pictures. Called for each new command object. */
export function registerPageObjectKinds(): void {
  registerPageObjects('annotations', {
    load: (document, objects, firstPage) => void loadAnnotations(document, objects.annotationInfos, firstPage),
    objectAt(page, point) {
      const drawing = page.document?.pageDrawings.drawingAt(page, point)
      return page.objects.annotations.findLast(annotation =>
        annotation.drawing ? annotation.drawing === drawing : annotation.hitTest(point),
      )
    },
    writeChanges: async document =>
      (await import('../annotations/annotation-saving')).writeChangedAnnotations(document),
  })
  registerPageObjects('drawings', {
    load() {},
    objectAt(page, point) {
      const drawing = page.document?.pageDrawings.drawingAt(page, point)
      const holder = drawing && drawingHolders.get(drawing)
      return holder?.layer === 'drawings' ? holder : undefined
    },
    writeChanges: async document => (await import('../drawings/drawing-saving')).writeChangedDrawings(document),
  })
  registerPageObjects('fields', fieldHooks)
}
