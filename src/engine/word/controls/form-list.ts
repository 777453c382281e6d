import type { CBlockContainer } from '../blocks/block-container'
import { paragraphsOf } from '../blocks/container-selection'
import { isParagraphItem } from '../text/cursor/content-pos'
import type { ItemParent, ParagraphItem } from '../text/item-contract'
import { isItemParent } from '../text/paragraph/paragraph-content'
import { CInlineContentControl } from './inline-control'

/** Yields all controls in the lines of these texts in reading order. A control comes before those inside it. */
export function* controlsIn(texts: readonly Pick<CBlockContainer, 'content'>[]): Generator<CInlineContentControl> {
  for (const text of texts) for (const paragraph of paragraphsOf(text)) yield* controlsInParagraph(paragraph)
}

export function* controlsInParagraph({ content }: ItemParent): Generator<CInlineContentControl> {
  for (const item of content) {
    if (item instanceof CInlineContentControl) yield item
    if (item.itemKind !== 'run' && isItemParent(item)) yield* controlsInParagraph(item)
  }
}

/** Returns the controls that contain an item, the innermost first. */
export function controlsAround(item: ParagraphItem | undefined): readonly CInlineContentControl[] {
  const controls: CInlineContentControl[] = []
  for (let next: ParagraphItem | ItemParent | undefined = item; next;) {
    if (next instanceof CInlineContentControl) controls.push(next)
    next = isParagraphItem(next) ? next.parent : undefined
  }
  return controls
}

/** Returns the form after or before another one in a list. The first form follows the last one. */
export function adjacentForm(
  forms: readonly CInlineContentControl[],
  from: CInlineContentControl,
  isForward: boolean,
): CInlineContentControl | undefined {
  if (forms.length === 0) return undefined
  const index = Math.max(forms.indexOf(from), 0)
  return forms[(index + (isForward ? 1 : -1) + forms.length) % forms.length]
}
