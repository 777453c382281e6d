import { isBlockElement } from '../blocks/block-container'
import { addElements, removeElements } from '../blocks/container-content'
import { setCurrentElement, setSelectedRange } from '../blocks/container-selection'
import { moveCursorTo } from '../text/paragraph/content-correction'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getEndPos, getStartPos, setSelectionContentPos } from '../text/paragraph/paragraph-selection'
import { contentPosOf, type TextPlace } from '../text/paragraph/text-walk'
import { enterCell } from '../tables/selected-cells'
import { Table } from '../tables/table'
import type { Document } from './document'

/** Selects what lies between two places of one text. */
export function selectBetween(document: Document, start: TextPlace, end: TextPlace): void {
  const [first, last] = [start.run.paragraph, end.run.paragraph]
  const [from, to] = [contentPosOf(start), contentPosOf(end)]
  const container = containerOf(first?.parent)
  if (!first || !last || !from || !to || !container || last.parent !== container) return
  document.removeSelection()
  if (first === last) setSelectionContentPos(first, from, to)
  else {
    setSelectionContentPos(first, from, getEndPos(first, { isBehindMark: true }))
    for (const element of container.content.slice(first.index + 1, last.index)) element.selectAll(1)
    setSelectionContentPos(last, getStartPos(last), to)
  }
  setSelectedRange(container, first.index, last.index)
  // Those around hold the selection, too.
  for (let inner = container; inner.outerContainer; inner = inner.outerContainer) {
    const held = inner
    const outer = inner.outerContainer
    const index = outer.content.findIndex(element => element.getContainers().includes(held))
    const table = outer.content[index]
    const cells = table instanceof Table ? table.rows.flatMap(row => row.cells) : []
    if (table instanceof Table)
      enterCell(
        table,
        cells.find(({ content }) => content === held),
      )
    setCurrentElement(outer, index)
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
