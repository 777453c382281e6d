import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { isTextEmpty } from '../../word/blocks/text-queries'
import { placeholderFor } from './new-slide'
import { pageFields } from './page-props'
import { isMarginal, placeholderOf } from './placeholders'
import { addDrawing, type SlidePage } from './slide-page'

/** A drawing that was removed from its page, and its former index there. */
export interface RemovedDrawing {
  readonly drawing: GraphicObjectBase
  readonly position: number
}

/**
 * Completes the removal of drawings from a page. Removes their animations too. If the content of a placeholder was
 * removed from a slide, the empty placeholder is added again. Must be called within the undo step of the removal.
 */
export function finishRemoval(page: SlidePage, removed: readonly RemovedDrawing[]): void {
  const left = removed.filter(({ drawing }) => !page.drawings.includes(drawing))
  const { timing } = page.props
  // A drawing that has joined a group no longer has its own animations.
  const others = timing?.withoutDrawings(new Set(left.map(({ drawing }) => drawing)))
  if (timing !== others) pageFields.timing.set(page, others)
  const gone = left.filter(({ drawing }) => drawing.deleted)
  if (page.drawingParentKind !== 'slide') return
  for (const { drawing, position } of gone.toReversed()) {
    const source = emptyFormOf(page, drawing)
    if (source) addDrawing(page, placeholderFor(source), position)
  }
}

/**
 * Returns the layout's placeholder that a removed drawing has filled. Undefined if the drawing was not in a
 * placeholder, was an empty placeholder itself, or was a date, header, footer or slide number.
 */
function emptyFormOf(page: SlidePage, drawing: GraphicObjectBase): Shape | undefined {
  const placeholder = placeholderOf(drawing)
  if (!placeholder || isMarginal(placeholder)) return undefined
  const isEmpty = drawing instanceof Shape && (!drawing.textContent || isTextEmpty(drawing.textContent))
  const source = isEmpty ? undefined : page.placeholderSource?.findPlaceholder?.(placeholder, true)
  return source instanceof Shape ? source : undefined
}
