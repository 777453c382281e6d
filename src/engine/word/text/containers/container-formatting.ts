import type { ParagraphItem, SplitRun } from '../item-contract'
import { compiledRunProps } from '../paragraph/compiled-props'
import { runsOf } from '../paragraph/paragraph-content'
import { placeSplitParts } from '../cursor/paragraph-positions'
import { targetItems, selectedItems } from '../cursor/paragraph-selection'
import type { CRunProps, RunPropsRequest } from '../props/run-props'
import { addToContent } from './container-items'
import { runAtCursor } from './container-selection'
import type { CInlineContainer } from './inline-container'

type ItemChange = (item: ParagraphItem, toAll: boolean) => SplitRun | undefined

/**
 * Formats the selection or, without one, the text that is typed next at the cursor. With `toAll`, formats everything.
 */
export function applyRunProps(container: CInlineContainer, request: RunPropsRequest, toAll: boolean): void {
  changeItems(container, toAll, (item, all) => item.applyRunProps(request, all))
}

export function stepFontSize(container: CInlineContainer, increase: boolean, toAll: boolean): void {
  changeItems(container, toAll, (item, all) => item.stepFontSize(increase, all))
}

function changeItems(container: CInlineContainer, toAll: boolean, change: ItemChange): void {
  if (toAll) {
    for (const item of container.content.slice()) change(item, true)
    return
  }
  const [first, last] = targetItems(container)
  // Begins with the last item, because the parts that it splits off don't move the others.
  for (let index = last; index >= first; index--) {
    const item = container.content[index]
    const split = item && change(item, index > first && index < last)
    if (split) placeSplitParts(container, index, split, items => addToContent(container, index + 1, items))
  }
  if (container.selection.isUsed) narrowSelection(container)
}

/** Removes the first and the last item from the selection if nothing inside them is selected. */
function narrowSelection(container: CInlineContainer): void {
  const { content, selection } = container
  const [first, last] = selectedItems(container)
  if (first === last) return
  const isForward = selection.start <= selection.end
  const start = content[first]?.isSelectionEmpty() ? first + 1 : first
  const end = content[last]?.isSelectionEmpty() && last > start ? last - 1 : last
  selection.start = isForward ? start : end
  selection.end = isForward ? end : start
}

/**
 * Returns the properties that all selected text has in common, or those of the text at the cursor. Undefined if there
 * is no text.
 */
export function getSelectedRunProps(container: CInlineContainer): CRunProps | undefined {
  const runs = container.selection.isUsed
    ? [...runsOf(container)].filter(run => !run.isSelectionEmpty())
    : [runAtCursor(container)].filter(run => run !== undefined)
  const [start, ...others] = runs.map(compiledRunProps)
  const common = start?.copy()
  for (const props of others) common?.intersect(props)
  return common
}
