import { isBlockElement } from '../blocks/block-container'
import { addElements, removeElements } from '../blocks/container-content'
import { setCurrentElement, setSelectedRange } from '../blocks/container-selection'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getEndPos, getStartPos, setSelectionContentPos } from '../text/paragraph/paragraph-selection'
import { contentPosOf, type TextPlace } from '../text/paragraph/text-walk'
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
    setCurrentElement(
      outer,
      outer.content.findIndex(element => element.getContainers().includes(held)),
    )
  }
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
