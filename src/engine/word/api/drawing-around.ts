/*
 * Finds the drawing that an object of a text belongs to. The way leads from the object to its
 * paragraph, to the text around that and on to the outermost text, whose owner decides.
 */
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CShapeTextBody } from '../../common/drawing/shape-text/shape-text-body'
import { CBlockContainer } from '../blocks/block-container'
import { parentsOf } from '../text/containers/item-rows'
import { isParagraphItem } from '../text/cursor/content-pos'
import { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { ChangedObject } from './script-change'

/**
 * Returns the drawing whose text contains the object, or the object itself if it is a drawing. Undefined for other
 * text.
 */
export function drawingAround(object: ChangedObject): GraphicObjectBase | undefined {
  if (object instanceof GraphicObjectBase) return object
  const element = isParagraphItem(object) ? parentsOf(object).find(parent => parent instanceof CParagraph) : object
  let text = element instanceof CBlockContainer ? element : containerOf(element?.parent)
  // An inner text, nested in another one, may not have the drawing as its owner, so the climb ends
  // only at the outermost text.
  while (text?.outerContainer) text = text.outerContainer
  const owner: object | undefined = text?.owner
  // Text in a shape is owned by a text body, from which one more step leads to the shape.
  const holder = owner instanceof CShapeTextBody ? owner.shape : owner
  return holder instanceof GraphicObjectBase ? holder : undefined
}
