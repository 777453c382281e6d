/** Handles presses on the current slide, layout or master. Points are in mm. */
import * as drawings from '../../../common/drawing/control/controller'
import { getHyperlinkAt } from '../../../common/drawing/control/commands/hyperlink-commands'
import type { DrawingPointer } from '../../../common/drawing/control/gestures/pointer-state'
import { textOf } from '../../../common/drawing/control/text/text-target'
import { hitInBounds } from '../../../common/drawing/objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../../common/drawing/objects/shape/shape-group'
import { hitFillArea } from '../../../common/drawing/objects/shape/shape-hit-tests'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { setCurrentSlide } from '../current-page'
import { updateInterface } from '../interface-state'
import type { CPresentation } from '../presentation'
import { drawingsOn } from '../slide-drawings'
import { slideOfLink } from '../slide-links'

function controllerOf({ currentPage }: CPresentation): drawings.GraphicObjectsController | undefined {
  return currentPage && drawingsOn(currentPage).controller
}

/** Handles the beginning of a press. Returns false if it hits no drawing, which also deselects everything. */
export function pointerDown(presentation: CPresentation, pointer: DrawingPointer, { x, y }: Point): boolean {
  const controller = controllerOf(presentation)
  if (!controller) return false
  presentation.editor?.input.endComposition()
  const isTaken = drawings.pointerDown(controller, pointer, x, y, 0)
  updateInterface(presentation)
  return isTaken
}

export function pointerMove(presentation: CPresentation, pointer: DrawingPointer, { x, y }: Point): void {
  const controller = controllerOf(presentation)
  if (controller) drawings.pointerMove(controller, pointer, x, y, 0)
}

export function pointerUp(presentation: CPresentation, pointer: DrawingPointer, { x, y }: Point): void {
  const controller = controllerOf(presentation)
  if (!controller) return
  drawings.pointerUp(controller, pointer, x, y, 0)
  updateInterface(presentation)
}

/**
 * Returns the address of the link at a point, from the text there or else from the drawing. Returns undefined if there
 * is none.
 */
export function linkAt({ currentPage }: CPresentation, point: Point): string | undefined {
  for (const outermost of currentPage?.drawings.toReversed() ?? []) {
    if (!hitInBounds(outermost, point.x, point.y)) continue
    const parts = partsAt(outermost, point)
    for (const part of parts) {
      const address = linkOf(part, point)
      if (address) return address
    }
    if (isFilledAt(parts, point)) return undefined
  }
  return undefined
}

/**
 * Returns the members of a group that can be seen at a point, the foremost first, and then the group itself. Returns
 * only the drawing if it is not a group.
 */
export function partsAt(drawing: GraphicObjectBase, { x, y }: Point): readonly GraphicObjectBase[] {
  if (!(drawing instanceof CShapeGroup)) return [drawing]
  const members = drawing.allDrawings.filter(member => hitInBounds(member, x, y)).toReversed()
  const cover = members.findIndex(member => hitFillArea(member, x, y))
  return [...(cover < 0 ? members : members.slice(0, cover + 1)), drawing]
}

/** Whether one of the drawings hides what is behind it at a point. */
export function isFilledAt(drawings: readonly GraphicObjectBase[], { x, y }: Point): boolean {
  return drawings.some(drawing => hitFillArea(drawing, x, y))
}

/**
 * Returns the address of a drawing's link at a point: that of the text there, or else that of the drawing itself.
 * Returns undefined if there is none. Links in paragraphs for which `isShown` returns false are ignored.
 */
export function linkOf(
  drawing: GraphicObjectBase,
  { x, y }: Point,
  isShown: (paragraph: CParagraph) => boolean = () => true,
): string | undefined {
  const text = textOf(drawing)
  const link = text && getHyperlinkAt(text, x, y)
  const { hlinkClick } = drawing.props.nonVisual.cNvPr
  const address = link?.paragraph && isShown(link.paragraph) ? link.address : undefined
  return address ?? (hlinkClick?.id || hlinkClick?.action)
}

/**
 * Shows the slide to which a link leads. Returns whether this is a different slide than before. All other links are
 * ignored, including those that would start a program.
 */
export function followSlideLink(presentation: CPresentation, address: string): boolean {
  const slide = slideOfLink(presentation, address)
  return slide !== undefined && setCurrentSlide(presentation, slide.index)
}
