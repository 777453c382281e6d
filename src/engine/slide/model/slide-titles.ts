import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { getText } from '../../word/text/paragraph/paragraph-text'
import { isTitle, placeholderOf } from './placeholders'
import type { SlidePage } from './slide-page'

/** Returns the title placeholder of a page, or undefined if it has none. */
export function findTitle({ drawings }: SlidePage): GraphicObjectBase | undefined {
  return drawings.find(drawing => {
    const placeholder = placeholderOf(drawing)
    return placeholder !== undefined && isTitle(placeholder)
  })
}

/** Returns the title of a page in one line, or "" if there is none. */
export function titleOf(page: SlidePage): string {
  return textInOneLine(findTitle(page))
}

export function textInOneLine(drawing: GraphicObjectBase | undefined): string {
  const paragraphs = drawing?.getParagraphs?.() ?? []
  return paragraphs
    .map(paragraph => getText(paragraph).trim())
    .filter(Boolean)
    .join(' ')
}
