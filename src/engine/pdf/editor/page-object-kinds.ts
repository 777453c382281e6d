import { loadAnnotations } from '../annotations/annotation-loading'
import { CPdfAnnotation } from '../annotations/annotation'
import { drawingHolders, registerPageObjects, type PdfPageObject } from '../document/page-object'
import { stackOf } from '../document/page-stack'
import { hasDrawing } from '../drawings/annotation-drawing'
import { fieldHooks } from '../forms/form-loading'
import { PdfAnnotationType } from '../module/pdf-codes'

const isNote = (object: PdfPageObject): boolean =>
  object instanceof CPdfAnnotation && object.type === PdfAnnotationType.Text

const isRedactionMark = (object: PdfPageObject): boolean =>
  object instanceof CPdfAnnotation && object.type === PdfAnnotationType.Redact

/** Registers the kinds of objects that PDF pages can have. Called for each new editor. */
export function registerPageObjectKinds(): void {
  registerPageObjects('annotations', {
    load: (document, objects, firstPage) => void loadAnnotations(document, objects.annotationInfos, firstPage),
    // Also finds drawings, because they are in one stack with annotations.
    objectAt(page, point) {
      const drawing = page.document?.pageDrawings.drawingAt(page, point)
      const drawn = drawing && drawingHolders.get(drawing)
      // Notes and text marks have no drawing.
      const isHit = (object: PdfPageObject): boolean =>
        object === drawn || (object instanceof CPdfAnnotation && !hasDrawing(object) && object.hitTest(point))
      const found = stackOf(page).filter(isHit)
      const topmost = found.at(-1)
      // A note would be hard to hit under a text mark, because its icon is small.
      return (topmost?.marksText && found.findLast(isNote)) || topmost
    },
    writeChanges: async document =>
      (await import('../annotations/annotation-saving')).writeChangedAnnotations(document),
  })
  registerPageObjects('drawings', {
    load() {},
    objectAt: () => undefined,
    writeChanges: async document => (await import('../drawings/drawing-saving')).writeChangedDrawings(document),
  })
  registerPageObjects('fields', {
    ...fieldHooks,
    // A redaction mark is above the fields, so that it can be selected there, unless the user may only fill them in.
    objectAt: ({ objects, document }, point) =>
      document?.editor?.canMark() &&
      objects.annotations.some(object => isRedactionMark(object) && object.hitTest(point))
        ? undefined
        : objects.fields.findLast(field => field.hitTest(point)),
  })
}
