import { drawingFields, shapeFields } from '../../common/drawing/objects/drawing-props'
import { hasFrame } from '../../common/drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { placeholderChain } from '../../common/drawing/shape-text/placeholder-chain'
import { boxOf } from './drawing-boxes'
import { placeholderFor } from './new-slide'
import { pageFields } from './page-props'
import { drawingsInPlace, findOnMaster, isEmptyShape, isMarginal, placeholderOf } from './placeholders'
import { fillTogether, picturesFilling } from './shared-places'
import { addDrawing, detachDrawing, type SlidePage } from './slide-page'

/** A drawing that was removed from its page, and its former index there. */
export interface RemovedDrawing {
  readonly drawing: GraphicObjectBase
  readonly position: number
}

/**
 * Completes the removal of drawings from a page. Removes their animations too. If the content of a placeholder was
 * removed from a slide, pictures that shared its place fill it again, or else the empty placeholder is added again. Must
 * be called within the undo step of the removal.
 */
export function finishRemoval(page: SlidePage, removed: readonly RemovedDrawing[]): void {
  const absent = removed.filter(({ drawing }) => !page.drawings.includes(drawing))
  // A drawing that has joined a group no longer has its own animations.
  removeEffectsOf(
    page,
    absent.map(({ drawing }) => drawing),
  )
  const gone = absent.filter(({ drawing }) => drawing.deleted)
  const drawings = gone.map(({ drawing }) => drawing)
  if (page.drawingParentKind !== 'slide') return keepInheritedPlaces(page, drawings)
  refillPlaces(page, drawings)
  for (const { drawing, position } of gone.toReversed()) {
    const source = emptyFormOf(page, drawing)
    if (source) addDrawing(page, placeholderFor(source), position)
  }
}

/** Makes pictures that shared a place with removed ones fill it again. */
function refillPlaces({ drawings }: SlidePage, removed: readonly GraphicObjectBase[]): void {
  for (const place of new Set(removed.flatMap(drawing => placeholderChain(drawing).slice(0, 1)))) {
    const rest = picturesFilling([...drawings, ...removed], place).filter(picture => drawings.includes(picture))
    fillTogether(rest, boxOf(place))
  }
}

/**
 * Gives placeholders that had their place from a removed one this place, unless they still inherit another one. `page`
 * is the layout or master from which the drawings were removed.
 */
function keepInheritedPlaces(page: SlidePage, removed: readonly GraphicObjectBase[]): void {
  if (!removed.some(placeholderOf)) return
  for (const user of page.presentation?.allPages ?? []) {
    const source = user.placeholderSource
    if (source !== page && source?.placeholderSource !== page) continue
    for (const drawing of user.drawings) {
      const placeholder = placeholderOf(drawing)
      const hasPlace = [drawing, ...placeholderChain(drawing)].some(({ props }) => hasFrame(props.spPr.xfrm))
      if (!placeholder || hasPlace) continue
      const frame = findOnMaster(removed, placeholder)?.props.spPr.xfrm
      if (frame && hasFrame(frame)) shapeFields.xfrm.set(drawing, frame)
    }
  }
}

/**
 * Removes a drawing and its animations, without adding an empty placeholder. Returns false if the drawing is not on the
 * page. Must be called within an undo step.
 */
export function removeFromPage(page: SlidePage, drawing: GraphicObjectBase): boolean {
  if (detachDrawing(page, drawing) < 0) return false
  drawingFields.deleted.set(drawing, true)
  removeEffectsOf(page, [drawing])
  return true
}

function removeEffectsOf(page: SlidePage, drawings: readonly GraphicObjectBase[]): void {
  const { timing } = page.props
  const others = timing?.withoutDrawings(new Set(drawings))
  if (timing !== others) pageFields.timing.set(page, others)
}

/**
 * Returns the layout's placeholder that a removed drawing has filled. Undefined if there is none, if another drawing
 * shares its place, or if the drawing was an empty placeholder itself, or a date, header, footer or slide number.
 */
function emptyFormOf(page: SlidePage, drawing: GraphicObjectBase): Shape | undefined {
  const placeholder = placeholderOf(drawing)
  if (!placeholder || isMarginal(placeholder)) return undefined
  const source = isEmptyShape(drawing) ? undefined : page.placeholderSource?.findPlaceholder?.(placeholder, true)
  return source instanceof Shape && drawingsInPlace(page.drawings, source).length === 0 ? source : undefined
}
