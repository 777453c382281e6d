import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { insertAtPlace } from '../text/containers/item-rows'
import type { ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { correctContent, moveCursorTo } from '../text/paragraph/content-correction'
import { isTextRun } from '../text/cursor/content-pos'
import type { CParagraph } from '../text/paragraph/paragraph'
import { isItemParent, runsOf, detachContentItems } from '../text/paragraph/paragraph-content'
import { removeSelection as removeTextSelection, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, neighbourRun, type TextPlace } from '../text/cursor/text-walk'
import { addText, createTextElement } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { prepareRunForInput } from '../text/typing/typing-run'
import { setCurrentElement } from './container-selection'
import type { InsertionPlace } from './fragment-insertion'
import type { CSelectedFragment } from './selected-fragment'

/** Inserts the items of one paragraph into the line, without its mark. */
export function insertInLine(fragment: CSelectedFragment, place: InsertionPlace): void {
  const paragraph = fragment.elements[0]?.element
  if (isParagraph(paragraph)) putInLine(itemsOf(paragraph), place)
}

/**
 * Inserts the items of one paragraph into a link, a field or a similar item. Of links, equations and similar items,
 * only the text is inserted.
 */
export function insertIntoItem(fragment: CSelectedFragment, place: InsertionPlace): void {
  const paragraph = fragment.elements[0]?.element
  if (isParagraph(paragraph)) putInLine(itemsOf(paragraph).flatMap(withoutLinks), place)
}

/** Inserts the text of several paragraphs as one, joined with spaces, where only one paragraph is possible. */
export function insertAsOneParagraph(fragment: CSelectedFragment, place: InsertionPlace): void {
  const items = fragment.getParagraphs().flatMap((paragraph, i) => {
    const space = new CTextRun()
    const [next] = runsOf(paragraph)
    if (next) space.pr = next.pr
    space.reviewInfo = place.markInfo
    const element = createTextElement(0x20)
    if (element) space.fill([element])
    return [...(i > 0 ? [space] : []), ...itemsOf(paragraph).flatMap(withoutLinks)]
  })
  putInLine(items, place)
}

/**
 * Takes the items out of a new paragraph, except for its mark. Nothing is recorded, because no change refers to it yet.
 */
function itemsOf(paragraph: CParagraph): readonly ParagraphItem[] {
  return runWithoutHistory(() => detachContentItems(paragraph, 0, paragraph.content.length - 1))
}

function withoutLinks(item: ParagraphItem): readonly ParagraphItem[] {
  if (isTextRun(item) || !isItemParent(item)) return [item]
  return runWithoutHistory(() => item.releaseContent?.() ?? []).flatMap(withoutLinks)
}

function putInLine(items: readonly ParagraphItem[], place: InsertionPlace): void {
  const { paragraph, container, selects } = place
  const first = [...runsOf({ content: items })].find(run => !run.isEmpty())
  const last = items.findLast(item => !item.isEmpty())
  removeTextSelection(paragraph)
  moveCursorTo(paragraph, place)
  insertAtPlace(place, items)
  // Adds a run after an item that needs one.
  correctContent(paragraph)
  const end = (last && endOf(last)) ?? place
  moveCursorTo(paragraph, end)
  correctContent(paragraph)
  const start = first && contentPosOf({ run: first, position: 0 })
  const behind = contentPosOf(end)
  if (selects && start && behind) setSelectionContentPos(paragraph, start, behind)
  setCurrentElement(container, paragraph.index)
}

/**
 * Returns the place for text after an item: the end of a run, or the next run after a link, an equation or the like.
 */
function endOf(item: ParagraphItem): TextPlace | undefined {
  if (isTextRun(item)) return { run: item, position: item.elements.length }
  const run = neighbourRun(item, 1)
  return run && { run, position: 0 }
}

/** Inserts the text of a fragment into a control that can't contain anything else, as far as it fits. */
export function insertIntoForm(
  fragment: CSelectedFragment,
  { run, position, paragraph, container, selects }: InsertionPlace,
): void {
  const { textForm } = run.parent ?? {}
  const text = fragment.getText({
    paragraphSeparator: '\n',
    cellSeparator: '\n',
    rowSeparator: '\n',
    tabText: '\n',
    lineBreakText: '\n',
  })
  const lines = text.endsWith('\n') ? text.slice(0, -1) : text
  // In a single line, spaces separate the words.
  const insertedText = textForm?.isMultiLine ? lines : lines.replaceAll('\n', ' ')
  const typed = textForm?.fit?.(insertedText, { run, position }) ?? insertedText
  if (typed === '') return
  moveCursorTo(paragraph, { run, position })
  const target = prepareRunForInput(run) ?? run
  const start = target.cursor
  const end = addText(target, typed, start)
  const [from, to] = [start, end].map(at => contentPosOf({ run: target, position: Math.min(at, end) }))
  moveCursorTo(paragraph, { run: target, position: end })
  if (selects && from && to) setSelectionContentPos(paragraph, from, to)
  setCurrentElement(container, paragraph.index)
}
