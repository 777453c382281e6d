import { CBlockContainer, isInText } from '../blocks/block-container'
import { addElements, removeElements } from '../blocks/container-content'
import { paragraphsOf, setSelectedRange } from '../blocks/container-selection'
import { removeSelected } from '../blocks/enter-and-delete'
import type { Document } from '../document/document'
import { separateNotes } from '../sections/notes/note-copies'
import { Table } from '../tables/table'
import { CDocTableCell } from '../tables/table-cell'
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
import { drawnParagraphs } from '../text/run/drawn-texts'
import { addText } from '../text/run/run-content'
import { isTracked } from '../text/run/run-review'
import type { CTextRun } from '../text/run/text-run'
import { prepareRunForInput } from '../text/typing/typing-run'
import { keepSelection } from './script-change'

/** Whether a paragraph or table is in a text, and so is everything around it. */
export function isInDocument(element: BlockElement): boolean {
  const owner = containerOf(element.parent)?.owner
  const outer = owner instanceof CDocTableCell ? owner.table : element.parent?.holder?.paragraph
  return isInText(element) && (!outer || isInDocument(outer))
}

/** Yields paragraphs and those in their drawings. */
export function* withDrawnParagraphs(paragraphs: Iterable<CParagraph>): Generator<CParagraph> {
  for (const paragraph of paragraphs) {
    yield paragraph
    for (const run of runsOf(paragraph)) yield* withDrawnParagraphs(drawnParagraphs(run))
  }
}

/** Marks new text as added if changes are tracked. */
function markAdded(runs: Iterable<CTextRun>): void {
  for (const run of runs)
    if (isTracked(run.paragraph) && run.reviewType === ReviewType.Common) setReviewType(run, ReviewType.Added)
}

/** Gives copied references notes of their own. Removes those in places that can't have notes. */
function separateCopiedNotes(runs: Iterable<CTextRun>, text: CBlockContainer | undefined): void {
  const document = documentAround(text)
  if (document && [...runs].some(run => run.holdsNotes)) separateNotes(document)
}

/** Returns the text document that contains a text. Undefined in other editors. */
export function documentAround(text: CBlockContainer | undefined): Document | undefined {
  const document: object | undefined = text?.document
  return document && 'isDocument' in document ? (document as Document) : undefined
}

/** Returns the text document that contains a paragraph or table. Undefined for new ones, and in other editors. */
export function documentOf(element: BlockElement): Document | undefined {
  return isInText(element) ? documentAround(containerOf(element.parent)) : undefined
}

/** Inserts paragraphs and tables that aren't in any text yet. */
export function putBlocks(container: CBlockContainer, index: number, elements: readonly BlockElement[]): void {
  const before = container.content[index - 1]
  addElements(container, index, elements)
  separateCopiedNotes(
    paragraphsOf({ content: elements }).flatMap(paragraph => [...runsOf(paragraph)]),
    container,
  )
  for (const element of elements) {
    if (!isParagraph(element)) continue
    const [last] = element.next ? [element] : [before]
    const runs = [...runsOf(element)].filter(run => !run.holdsEndMark())
    const mark = isParagraph(last) ? [...runsOf(last)].at(-1) : undefined
    markAdded(mark ? [...runs, mark] : runs)
  }
}

/** Removes a paragraph or table. While changes are tracked, it stays and is marked as removed. */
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

/** Whether an item is in a paragraph, or in another item such as a link or control. */
export function isItemInText(item: ParagraphItem): boolean {
  return item.parent?.content.includes(item) === true
}

export function putItem(parent: ItemParent, index: number, item: ParagraphItem): void {
  insertItems(parent, index, [item])
  const runs = isTextRun(item) ? [item] : isItemParent(item) ? [...runsOf(item)] : []
  const paragraph = parentsOf(item).find(around => around instanceof CParagraph)
  separateCopiedNotes(runs, containerOf(paragraph?.parent))
  markAdded(runs)
}

export function removeInlineItem(item: ParagraphItem): void {
  const runs = isTextRun(item) ? [item] : isItemParent(item) ? [...runsOf(item)] : []
  const paragraph = parentsOf(item).find(parent => parent instanceof CParagraph)
  if (isTracked(paragraph)) removeStretches(runs.map(run => ({ run, position: 0, count: run.lastPosition })))
  else removeItem(item)
  if (paragraph) correctContent(paragraph)
}

/**
 * Adds text to a run, or to a new run next to it if it can't contain the text. Returns the run with the text, and where
 * the text starts and ends in it.
 */
export function insertText(
  run: CTextRun,
  position: number,
  text: string,
): { run: CTextRun; start: number; end: number } {
  run.cursor = position
  const target = prepareRunForInput(run) ?? run
  const start = target.cursor
  const end = addText(target, text, start)
  target.cursor = end
  return { run: target, start, end }
}

/** Adds a run at the end of a paragraph, before the paragraph mark. */
export function addRunAtEnd(paragraph: CParagraph, run: CTextRun): void {
  putItem(paragraph, paragraph.content.length - 1, run)
}
