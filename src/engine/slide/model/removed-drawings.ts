import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape'
import { isTextEmpty } from '../../word/blocks/text-queries'
import { placeholderFor } from './new-slide'
import { pageFields } from './page-props'
import { isMarginal, placeholderOf } from './placeholders'
import { addDrawing, type SlidePage } from './slide-page'

/** Something that stood on a page, and where. */
export interface RemovedDrawing {
  readonly drawing: GraphicObjectBase
  readonly position: number
}

/**
 * After drawings have left the page: their animations go too, and where the content of a placeholder was removed from a slide, the
 * empty placeholder stays. Part of the step.
 */
export function finishRemoval(page: SlidePage, removed: readonly RemovedDrawing[]): void {
  const left = removed.filter(({ drawing }) => !page.drawings.includes(drawing))
  const { timing } = page.props
  // What has joined a group no longer moves by itself.
  const others = timing?.withoutDrawings(new Set(left.map(({ drawing }) => drawing)))
  if (timing !== others) pageFields.timing.set(page, others)
  const gone = left.filter(({ drawing }) => drawing.deleted)
  if (page.drawingParentKind !== 'slide') return
  for (const { drawing, position } of gone.toReversed()) {
    const source = emptyFormOf(page, drawing)
    if (source) addDrawing(page, placeholderFor(source), position)
  }
}

/** The placeholder of the layout that a filled one has belonged to. */
function emptyFormOf(page: SlidePage, drawing: GraphicObjectBase): Shape | undefined {
  const placeholder = placeholderOf(drawing)
  if (!placeholder || isMarginal(placeholder)) return undefined
  const isEmpty = drawing instanceof Shape && (!drawing.textContent || isTextEmpty(drawing.textContent))
  const source = isEmpty ? undefined : page.placeholderSource?.findPlaceholder?.(placeholder, true)
  return source instanceof Shape ? source : undefined
}
