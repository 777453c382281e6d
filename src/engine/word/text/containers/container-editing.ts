import type { ParagraphItem } from '../item-contract'
import { isPlaceHeld, keepsCursor } from '../paragraph/content-correction'
import { isTextRun } from '../cursor/content-pos'
import { applyPropsAround, propsForTextAt } from '../paragraph/neighbour-props'
import { runsOf } from '../paragraph/paragraph-content'
import { clearRun } from '../run/run-content'
import { runElements, runFormatting } from '../run/run-changes'
import { joinRuns, splitRun } from '../run/run-split'
import { CTextRun } from '../run/text-run'
import { addToContent, dropFromContent, removeFromContent } from './container-items'
import { runAtCursor } from './container-selection'
import type { CInlineContainer } from './inline-container'

/**
 * Adds an item at the cursor and moves the cursor to the place after it. The run at the cursor is split, and the item
 * takes its formatting. An item with its own text keeps its formatting, and the cursor moves into it.
 */
export function addItemAtCursor(container: CInlineContainer, added: ParagraphItem): void {
  const { cursor } = container
  const holder = container.content[cursor.index]
  if (holder?.addAtCursor) {
    holder.addAtCursor(added)
    return
  }
  const run = holder && isTextRun(holder) ? holder : insertEmptyRun(container, cursor.index)
  const index = container.content.indexOf(run)
  const { hasOwnText = false } = added
  if (!hasOwnText) applyPropsAround(added, run.pr)
  addToContent(container, index + 1, [added, splitRun(run, run.cursor)])
  cursor.index = hasOwnText ? index + 1 : index + 2
  if (hasOwnText) added.moveCursorToEnd()
  else container.content[cursor.index]?.moveCursorToStart()
}

/** Inserts an empty run with the formatting of the text around it. */
function insertEmptyRun(container: CInlineContainer, index: number): CTextRun {
  const run = container.createRun()
  const neighbour = container.content[index] ?? container.content[index - 1]
  run.pr = (run.math ? undefined : propsForTextAt(container, index)) ?? neighbour?.getDirectRunProps() ?? run.pr
  addToContent(container, index, [run])
  return run
}

/** Moves everything after the cursor into the new container `next`. */
export function splitContainer(container: CInlineContainer, next: CInlineContainer): void {
  const { content, cursor } = container
  const item = content[cursor.index]
  const right = item && (isTextRun(item) ? splitRun(item, item.cursor) : item.splitAtCursor?.())
  const behind = removeFromContent(container, cursor.index + 1)
  addToContent(next, 0, [...(right ? [right] : []), ...behind])
}

/** Moves the content of the next container to the end of this one. The cursor stays where it is. */
export function joinContainers(container: CInlineContainer, next: CInlineContainer): void {
  const { length } = container.content
  const { index } = container.cursor
  addToContent(container, length, next.releaseContent())
  const [left, right] = container.content.slice(Math.max(length - 1, 0), length + 1)
  if (left && right && isTextRun(left) && isTextRun(right) && joinRuns(left, right))
    removeFromContent(container, length, 1)
  container.cursor.index = index
}

/**
 * Adds runs so that each item of another kind has a run on both sides, and there is at least one run to type into.
 * Removes empty items, unless `keepsEmpty` is set or the cursor or a held position is inside them.
 */
export function correctItems(container: CInlineContainer, { keepsEmpty = false } = {}): void {
  const { content, cursor } = container
  const isRun = (index: number): boolean => {
    const item = content[index]
    return item !== undefined && isTextRun(item)
  }
  for (let index = content.length - 1; index >= 0; index--) {
    const item = content[index]
    if (!item) continue
    item.correctContent?.({ keepsEmpty })
    if (!isRun(index)) {
      const isSuperfluous = item.canHoldCursor() && item.isEmpty() && item.staysWhenEmpty !== true
      const isKept = keepsEmpty || (index === cursor.index && keepsCursor(item))
      if (isSuperfluous && !isKept && !isPlaceHeld(item)) {
        dropFromContent(container, index)
        continue
      }
      if (!isRun(index + 1)) insertEmptyRun(container, index + 1)
      if (!isRun(index - 1)) insertEmptyRun(container, index)
    } else if (!keepsEmpty && item.isEmpty() && index !== cursor.index && !isPlaceHeld(item)) {
      if (isRun(index + 1) || isRun(index - 1)) dropFromContent(container, index)
    }
  }
  if (content.length === 0) insertEmptyRun(container, 0)
}

/**
 * Replaces the content of a container by a single run and returns it. The mode decides what the run keeps:
 * - `keepText`: the text of all runs, with the formatting of the first run that has text
 * - `keepFormatting`: only the formatting of the first run with text
 * - `clear`: nothing, except for the formatting if there was only one run
 */
export function mergeIntoOneRun(container: CInlineContainer, mode: 'keepText' | 'keepFormatting' | 'clear'): CTextRun {
  const { content } = container
  const [only] = content
  let run: CTextRun
  if (content.length === 1 && only && isTextRun(only)) {
    run = only
  } else {
    run = new CTextRun(container.paragraph)
    const runs = mode === 'clear' ? [] : [...runsOf(container)]
    const first = runs.find(other => !other.isEmpty())
    if (first) runFormatting.set(run, first.pr)
    const withCursor = runAtCursor(container)
    let cursor = 0
    for (const other of runs) {
      if (other === withCursor) cursor = run.elements.length + other.cursor
      runElements.insert(
        run,
        run.elements.length,
        other.elements.map(element => element.copy()),
      )
    }
    dropFromContent(container, 0, content.length)
    addToContent(container, 0, [run])
    run.cursor = cursor
  }
  if (mode !== 'keepText') clearRun(run)
  return run
}
