import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { paragraphsOf } from '../blocks/container-selection'
import type { Document } from '../document/document'
import { textsOf } from '../document/document-texts'
import type { BlockElement } from '../text/block-element'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'

/**
 * Returns the text element that holds a drawing. For a member of a group, this is the element that holds the outermost
 * group.
 */
export function holderOf(graphic: GraphicObjectBase | undefined): CParagraphDrawing | undefined {
  const parent = graphic && outermostOf(graphic).props.parent
  return parent instanceof CParagraphDrawing ? parent : undefined
}

/** Returns the innermost shape whose text contains the drawing. */
export function shapeAround(graphic: GraphicObjectBase | undefined): Shape | undefined {
  let text = holderOf(graphic)?.outerContainer
  while (text && !(text.owner instanceof Shape)) text = text.outerContainer
  return text?.owner instanceof Shape ? text.owner : undefined
}

/** Returns the drawing and all drawings in the text of its shapes, from back to front. */
export function withDrawingsInside(graphic: GraphicObjectBase): readonly GraphicObjectBase[] {
  const inner = (graphic.getParagraphs?.() ?? []).flatMap(drawingsOfParagraph)
  return inner.length === 0
    ? [graphic]
    : [graphic, ...inner.flatMap(holder => graphicOf(holder) ?? []).flatMap(withDrawingsInside)]
}

export function graphicOf({ graphic }: CParagraphDrawing): GraphicObjectBase | undefined {
  return graphic instanceof GraphicObjectBase ? graphic : undefined
}

/**
 * Returns all drawings of a document in the order of its texts. Searches the whole document, so only commands should
 * call it.
 */
export function allDrawings(document: Document): readonly CParagraphDrawing[] {
  return [...textsOf(document)].flatMap(({ content }) => drawingsAmong(content))
}

/** Returns the drawings in these paragraphs and tables, but not those in the text of other drawings. */
export function drawingsAmong(content: readonly BlockElement[]): readonly CParagraphDrawing[] {
  return paragraphsOf({ content }).flatMap(drawingsOfParagraph)
}

function drawingsOfParagraph(paragraph: CParagraph): readonly CParagraphDrawing[] {
  const found: CParagraphDrawing[] = []
  for (const { elements } of runsOf(paragraph)) {
    for (const element of elements) if (element instanceof CParagraphDrawing) found.push(element)
  }
  return found
}
