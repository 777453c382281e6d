import { CBlockContainer } from '../blocks/block-container'
import { addElements, removeElements } from '../blocks/container-content'
import { setSelectedRange } from '../blocks/container-selection'
import { removeSelected } from '../blocks/enter-and-delete'
import { Table } from '../tables/table'
import type { BlockElement } from '../text/block-element'
import { insertItems, parentsOf, removeItem } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import type { ItemParent, ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { correctContent } from '../text/paragraph/content-correction'
import { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import { ReviewType } from '../text/props/review-info'
import { removeStretches, setReviewType } from '../text/revisions/run-revisions'
import { addText } from '../text/run/run-content'
import { isTracked } from '../text/run/run-review'
import type { CTextRun } from '../text/run/text-run'
import { prepareRunForInput } from '../text/typing/typing-run'
import { keepSelection } from './script-change'

/** A paragraph or a table stands in a text. New ones know a text, but are not in it. */
export function isStanding(element: BlockElement): boolean {
  return containerOf(element.parent)?.content[element.index] === element
}

/** While changes are tracked, what comes into the text is marked as added. */
function markAdded(runs: Iterable<CTextRun>): void {
  for (const run of runs)
    if (isTracked(run.paragraph) && run.reviewType === ReviewType.Common) setReviewType(run, ReviewType.Added)
}

/** They stand nowhere else. */
export function putBlocks(container: CBlockContainer, place: number, elements: readonly BlockElement[]): void {
  const before = container.content[place - 1]
  addElements(container, place, elements)
  for (const element of elements) {
    if (!isParagraph(element)) continue
    const [last] = element.next ? [element] : [before]
    const runs = [...runsOf(element)].filter(run => !run.holdsEndMark())
    const mark = isParagraph(last) ? [...runsOf(last)].at(-1) : undefined
    markAdded(mark ? [...runs, mark] : runs)
  }
}

/** While changes are tracked, the text stays and is marked as removed. */
export function removeBlock(element: BlockElement): void {
  const container = containerOf(element.parent)
  if (!container) return
  const { index } = element
  if (!isTrackedIn(container)) return removeElements(container, index)
  if (element instanceof Table && element.markRemoved()) return
  keepSelection(() => {
    element.selectAll(1)
    setSelectedRange(container, index, index)
    removeSelected(container, 'backwards', { keepsLastMark: false })
  })
}

function isTrackedIn({ content }: CBlockContainer): boolean {
  const paragraph = content.find(isParagraph)
  return paragraph !== undefined && isTracked(paragraph)
}

/** An item stands in a paragraph, perhaps in a link or a control. */
export function isItemStanding(item: ParagraphItem): boolean {
  return item.parent?.content.includes(item) === true
}

export function putItem(parent: ItemParent, place: number, item: ParagraphItem): void {
  insertItems(parent, place, [item])
  if (isTextRun(item)) markAdded([item])
  else if (isItemParent(item)) markAdded(runsOf(item))
}

export function removeInlineItem(item: ParagraphItem): void {
  const runs = isTextRun(item) ? [item] : isItemParent(item) ? [...runsOf(item)] : []
  const paragraph = parentsOf(item).find(parent => parent instanceof CParagraph)
  if (isTracked(paragraph)) removeStretches(runs.map(run => ({ run, position: 0, count: run.lastPosition })))
  else removeItem(item)
  if (paragraph) correctContent(paragraph)
}

/** Puts text into a run, or beside it where that can't take it. Answers where the text ends. */
export function typeInto(run: CTextRun, position: number, text: string): { run: CTextRun; start: number; end: number } {
  run.cursor = position
  const target = prepareRunForInput(run) ?? run
  const start = target.cursor
  const end = addText(target, text, start)
  target.cursor = end
  return { run: target, start, end }
}

/** The last run with text before the paragraph's mark, or a new one there. */
export function addRunAtEnd(paragraph: CParagraph, run: CTextRun): void {
  putItem(paragraph, paragraph.content.length - 1, run)
}
