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
import { enterCell, placeOf, selectCellRange, selectRows } from '../tables/selected-cells'
import { Table } from '../tables/table'
import type { CDocTableCell } from '../tables/table-cell'
import type { Document } from './document'
import { makeTextCurrent } from './position-types'

type TextAround = readonly [text: CBlockContainer, index: number]

/** The texts around a paragraph with the place of what holds it there, the innermost first. */
function* textsAround(paragraph: CParagraph): Generator<TextAround> {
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

/**
 * Selects what lies between two places of one text; of tables that one of them stands in, whole rows or cells. The cursor comes
 * into that text: to the end, or backwards to the start.
 */
export function selectBetween(
  document: Document,
  start: TextPlace,
  end: TextPlace,
  { isBackwards = false } = {},
): void {
  const [first, last] = [start.run.paragraph, end.run.paragraph]
  const [from, to] = [contentPosOf(start), contentPosOf(end)]
  if (!first || !last || !from || !to) return
  const [aroundFirst, aroundLast] = [[...textsAround(first)], [...textsAround(last)]]
  const level = aroundFirst.findIndex(([text]) => aroundLast.some(([other]) => other === text))
  const [container, firstIndex] = aroundFirst[level] ?? []
  const lastIndex = aroundLast.find(([text]) => text === container)?.[1]
  if (!container || firstIndex === undefined || lastIndex === undefined) return
  document.removeSelection()
  const outermost = aroundFirst.at(-1)?.[0] ?? container
  if (outermost.isInShape()) document.drawings?.enterText(outermost)
  else makeTextCurrent(document, outermost)
  const select = (paragraph: CParagraph, left: CParagraphContentPos, right: CParagraphContentPos): void =>
    isBackwards ? setSelectionContentPos(paragraph, right, left) : setSelectionContentPos(paragraph, left, right)
  if (first === last) select(first, from, to)
  else {
    for (const element of container.content.slice(firstIndex, lastIndex + 1)) {
      if (element === first) select(first, from, getEndPos(first, { isBehindMark: true }))
      else if (element === last) select(last, getStartPos(last), to)
      else if (element instanceof Table) {
        selectInTable(element, cellWith(element, aroundFirst), cellWith(element, aroundLast), isBackwards)
      } else element.selectAll(isBackwards ? -1 : 1)
    }
  }
  if (isBackwards) setSelectedRange(container, lastIndex, firstIndex)
  else setSelectedRange(container, firstIndex, lastIndex)
  // Those around hold the selection, too.
  for (const [outer, index] of aroundFirst.slice(level + 1)) {
    const table = outer.content[index]
    if (table instanceof Table) enterCell(table, cellWith(table, aroundFirst))
    setCurrentElement(outer, index)
  }
}

function cellWith(table: Table, around: readonly TextAround[]): CDocTableCell | undefined {
  const texts = new Set(around.map(([text]) => text))
  return table.rows.flatMap(({ cells }) => cells).find(({ content }) => texts.has(content))
}

/** The cells between two of them. A selection that comes from outside of the table, or leads out of it, has whole rows. */
function selectInTable(
  table: Table,
  first: CDocTableCell | undefined,
  last: CDocTableCell | undefined,
  isBackwards: boolean,
): void {
  if (first && last) {
    const places = [placeOf(first), placeOf(last)] as const
    selectCellRange(table, places[isBackwards ? 1 : 0], places[isBackwards ? 0 : 1])
    return
  }
  const rows = [first?.row?.index ?? 0, last?.row?.index ?? table.rows.length - 1] as const
  selectRows(table, rows[isBackwards ? 1 : 0], rows[isBackwards ? 0 : 1], isBackwards ? -1 : 1)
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
