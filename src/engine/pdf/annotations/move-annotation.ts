import { millimetresPerPixel } from '../../common/base/constants/units'
import { leastDrag } from '../../common/drawing/control/gestures/pointer-state'
import type { Point } from '../../common/graphics/matrix-2d'
import { doAction, markingRight } from '../document/history-actions'
import type { PagePress } from '../document/page-object'
import { inPoints } from '../drawings/places'
import type { CPdfAnnotation } from './annotation'
import { AnnotationAction } from './annotation-dfh'
import { annotationFields } from './annotation-props'
import { movedBy } from './moved-picture'

/** Running drag of an annotation with a finger or the mouse. */
export interface AnnotationMove {
  to(point: Point): void
  end(): void
}

export function beginMove(annotation: CPdfAnnotation, start: PagePress): AnnotationMove {
  const before = annotation.props
  let movement: Point = { x: 0, y: 0 }
  /** Whether the pointer has moved too far for a tap, which moves nothing. */
  let isDragged = false
  const least = inPoints(leastDrag(start) * millimetresPerPixel) / (annotation.page?.zoom ?? 1)
  /** Returns the movement to a point, limited to the page. */
  const movementTo = ({ x, y }: Point): Point => {
    const { width = Infinity, height = Infinity } = annotation.page ?? {}
    const { left, top, right, bottom } = annotation.bounds
    const within = (distance: number, from: number, to: number): number => Math.max(-from, Math.min(distance, to))
    const [moved, sunk] = [left - movement.x, top - movement.y]
    return {
      x: within(x - start.x, moved, width - (right - left) - moved),
      y: within(y - start.y, sunk, height - (bottom - top) - sunk),
    }
  }
  return {
    to(point) {
      isDragged ||= Math.hypot(point.x - start.x, point.y - start.y) >= least
      if (!isDragged) return
      movement = movementTo(point)
      // Shows the new position without recording a change.
      annotationFields.rect.put(annotation, movedBy(before.rect, movement))
      annotation.page?.document?.showChanges()
    },
    end() {
      const { page } = annotation
      if ((movement.x === 0 && movement.y === 0) || !page?.document) return
      const [x = 0, y = 0] = before.rect ?? []
      annotationFields.rect.put(annotation, before.rect)
      const move = (): void => moveAnnotationTo(annotation, x + movement.x, y + movement.y)
      const right = markingRight(page.document)
      doAction(page.document, AnnotationAction.Move, move, { right, objects: [annotation] })
    },
  }
}

/**
 * Moves the upper left corner of an annotation's rectangle to a position, together with all its points.
 * Must be called within an undo step.
 */
export function moveAnnotationTo(annotation: CPdfAnnotation, x: number, y: number): void {
  const { rect = [], points, inkPaths, callout, innerQuad } = annotation.props
  const movement = { x: x - (rect[0] ?? 0), y: y - (rect[1] ?? 0) }
  if (movement.x === 0 && movement.y === 0) return
  annotationFields.rect.set(annotation, movedBy(rect, movement))
  if (points) annotationFields.points.set(annotation, movedBy(points, movement))
  if (callout) annotationFields.callout.set(annotation, movedBy(callout, movement))
  if (innerQuad) annotationFields.innerQuad.set(annotation, movedBy(innerQuad, movement))
  if (inkPaths)
    annotationFields.inkPaths.set(
      annotation,
      inkPaths.map(path => movedBy(path, movement)),
    )
}
