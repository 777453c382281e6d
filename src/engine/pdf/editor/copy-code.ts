import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import { fromBackToFront, getSelectedUnits } from '../../common/drawing/control/selection/selection'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CPdfAnnotation, isStampOfFile } from '../annotations/annotation'
import { annotationKind } from '../annotations/annotation-kinds'
import { drawingHolders } from '../document/page-object'
import { hasDrawing } from '../drawings/annotation-drawing'
import type { PdfEditor } from './pdf-editor'

/**
 * Code for copying drawings. Copying is synchronous, so the code is loaded as soon as anything on the pages is
 * selected.
 */
export const copyCode: { loaded: typeof import('./copied-drawings') | undefined; load(): Promise<void> } = {
  loaded: undefined,
  async load() {
    copyCode.loaded ??= await import('./copied-drawings')
  },
}

const selectedUnits = (controller: GraphicObjectsController): readonly GraphicObjectBase[] =>
  fromBackToFront(controller, getSelectedUnits(controller))

/** Whether the fields of an annotation contain all of it. Others have a picture, a sound or a file in addition. */
const isCompleteInFields = (annotation: CPdfAnnotation): boolean =>
  hasDrawing(annotation) || annotationKind(annotation.type).paint !== undefined

/**
 * Returns the selected annotations, or none if anything else is selected too. Text marks are not copied because they
 * belong to their text, and attached files, sounds and the like because the copy would be empty. Stamps are copied as
 * pictures.
 */
export function annotationsToCopy({ drawings, document }: PdfEditor): readonly CPdfAnnotation[] {
  const selected = selectedUnits(drawings)
  const holders = selected.length > 0 ? selected.map(drawing => drawingHolders.get(drawing)) : [document.active.current]
  const annotations = holders.filter(
    holder =>
      holder instanceof CPdfAnnotation &&
      !isStampOfFile(holder) &&
      isCompleteInFields(holder) &&
      holder.props.quads === undefined,
  )
  return annotations.length === holders.length ? (annotations as CPdfAnnotation[]) : []
}

/** Returns the selected stamps, which are copied as pictures. */
export function stampsToCopy({ drawings }: PdfEditor): readonly CPdfAnnotation[] {
  return selectedUnits(drawings).flatMap(drawing => {
    const holder = drawingHolders.get(drawing)
    return holder instanceof CPdfAnnotation && isStampOfFile(holder) ? holder : []
  })
}

/** Returns the selected drawings except for stamps, which only their file can draw. */
export function drawingsToCopy({ drawings }: PdfEditor): readonly GraphicObjectBase[] {
  return selectedUnits(drawings).filter(drawing => {
    const holder = drawingHolders.get(drawing)
    return !(holder instanceof CPdfAnnotation && isStampOfFile(holder))
  })
}
