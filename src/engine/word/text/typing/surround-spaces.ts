/*
 * Sets a paragraph item apart from its neighbours. The places at its outer edges are found first,
 * breaks next to them are removed, and then the neighbours are looked up again to decide where a
 * space is needed. Nothing changes if the item isn't in its paragraph's content or has no runs.
 */
import { RunElementKind, type ParagraphItem } from '../item-contract'
import type { CParagraphItemBase } from '../run/paragraph-item-base'
import { removeItems } from '../run/run-content'
import { CRunSpace } from '../run/simple-elements'
import { CTextChar } from '../run/text-char'
import { CTextRun } from '../run/text-run'
import { isTextRun } from '../cursor/content-pos'
import { insertContentItem, isItemParent, runsOf } from '../paragraph/paragraph-content'
import { elementBefore, elementBehind, type TextPlace } from '../cursor/text-walk'

/**
 * Adds a space after the item unless there is one, and a space before it if another character precedes it. Breaks
 * beside the item are removed.
 */
export function surroundWithSpaces(item: ParagraphItem & CParagraphItemBase): void {
  const { paragraph } = item
  const index = paragraph?.content.indexOf(item) ?? -1
  if (!paragraph || index < 0) return
  const [before, behind] = [placeBeside(item, 'before'), placeBeside(item, 'behind')]
  for (const next of [before && elementBefore(before), behind && elementBehind(behind)]) {
    if (next?.element.kind === RunElementKind.Break) removeItems(next.run, next.position, 1)
  }
  const space = (): CTextRun => {
    const run = new CTextRun(paragraph)
    run.fill([new CRunSpace()])
    return run
  }
  // Also true if nothing follows the item. This space goes in first, because one inserted before
  // the item would shift it and make `index + 1` wrong.
  if (behind && elementBehind(behind)?.element.kind !== RunElementKind.Space) {
    insertContentItem(paragraph, index + 1, space())
  }
  // Only a text character calls for a space here, so an item after a space or with nothing before
  // it gets none.
  if (before && elementBefore(before)?.element instanceof CTextChar) insertContentItem(paragraph, index, space())
}

function placeBeside(item: ParagraphItem, side: 'before' | 'behind'): TextPlace | undefined {
  const runs = isTextRun(item) ? [item] : isItemParent(item) ? [...runsOf(item)] : []
  const run = side === 'before' ? runs[0] : runs.at(-1)
  return run && { run, position: side === 'before' ? 0 : run.elements.length }
}
