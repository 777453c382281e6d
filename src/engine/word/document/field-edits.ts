import { isBlockElement, type CBlockContainer } from '../blocks/block-container'
import { addElements, removeElements } from '../blocks/container-content'
import { getCurrentContainer, getCurrentParagraph } from '../blocks/container-cursor'
import { setCurrentElement, setSelectedRange } from '../blocks/container-selection'
import type { CParagraphContentPos } from '../text/cursor/content-pos'
import { moveCursorTo } from '../text/paragraph/content-correction'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getContentPos, getEndPos, getStartPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, type TextPlace } from '../text/cursor/text-walk'
import { enterCell } from '../tables/selected-cells'
import { Table } from '../tables/table'
import type { Document } from './document'
import { makeTextCurrent } from './position-types'

/** The texts around a paragraph with the place of what holds it there, the innermost first. */
function* textsAround(paragraph: CParagraph): Generator<readonly [text: CBlockContainer, index: number]> {
  let { index } = paragraph
  for (let text = containerOf(paragraph.parent); text && index >= 0; text = text.outerContainer) {
    yield [text, index]
    const inner = text
    index = text.outerContainer?.content.findIndex(element => element.getContainers().includes(inner)) ?? -1
  }
}

/** The element of the body that holds a paragraph, by its index; 0 for one in a header or a note. */
export function elementOfBody(document: Document, paragraph: CParagraph): number {
  const [text, index] = [...textsAround(paragraph)].at(-1) ?? []
  return text === document ? (index ?? 0) : 0
}

/** Whether the selection was begun behind its end: what extends it moves its start. */
export function isSelectedBackwards(text: CBlockContainer): boolean {
  const inner = getCurrentContainer(text)
  const { start, end } = inner.selection
  if (start !== end) return start > end
  const paragraph = getCurrentParagraph(inner)
  if (!paragraph) return false
  return getContentPos(paragraph, 'selectionStart').compare(getContentPos(paragraph, 'selectionEnd')) > 0
}

/** Selects what lies between two places of one text. The cursor comes into that text: to the end, or backwards to the start. */
export function selectBetween(
  document: Document,
  start: TextPlace,
  end: TextPlace,
  { isBackwards = false } = {},
): void {
  const [first, last] = [start.run.paragraph, end.run.paragraph]
  const [from, to] = [contentPosOf(start), contentPosOf(end)]
  const container = containerOf(first?.parent)
  if (!first || !last || !from || !to || !container || last.parent !== container) return
  document.removeSelection()
  const [, ...around] = textsAround(first)
  const outermost = around.at(-1)?.[0] ?? container
  if (outermost.isInShape()) document.drawings?.enterText(outermost)
  else makeTextCurrent(document, outermost)
  const select = (paragraph: CParagraph, left: CParagraphContentPos, right: CParagraphContentPos): void =>
    isBackwards ? setSelectionContentPos(paragraph, right, left) : setSelectionContentPos(paragraph, left, right)
  if (first === last) select(first, from, to)
  else {
    select(first, from, getEndPos(first, { isBehindMark: true }))
    for (const element of container.content.slice(first.index + 1, last.index)) element.selectAll(isBackwards ? -1 : 1)
    select(last, getStartPos(last), to)
  }
  if (isBackwards) setSelectedRange(container, last.index, first.index)
  else setSelectedRange(container, first.index, last.index)
  // Those around hold the selection, too.
  let inner = container
  for (const [outer, index] of around) {
    const held = inner
    const table = outer.content[index]
    const cells = table instanceof Table ? table.rows.flatMap(row => row.cells) : []
    if (table instanceof Table)
      enterCell(
        table,
        cells.find(({ content }) => content === held),
      )
    setCurrentElement(outer, index)
    inner = outer
  }
}

/** Puts the cursor at a place of any text, without a selection. */
export function moveCursorToPlace(document: Document, place: TextPlace): void {
  const { paragraph } = place.run
  if (!paragraph) return
  selectBetween(document, place, place)
  document.removeSelection()
  moveCursorTo(paragraph, place)
}

export function insertParagraphsBehind(behind: CParagraph, added: readonly CParagraph[]): void {
  const container = containerOf(behind.parent)
  if (container) addElements(container, behind.index + 1, added)
}

export function removeElementsOfText(removed: readonly CDocElementBase[]): void {
  for (const element of removed) {
    const container = containerOf(element.parent)
    if (container && isBlockElement(element)) removeElements(container, element.index)
  }
}
