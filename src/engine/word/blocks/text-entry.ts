import { enterCell, placeOf, selectCellRange, selectRows } from '../tables/selected-cells'
import { Table } from '../tables/table'
import type { CDocTableCell } from '../tables/table-cell'
import type { CParagraphContentPos } from '../text/cursor/content-pos'
import { getEndPos, getStartPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, type TextPlace } from '../text/cursor/text-walk'
import { moveCursorTo, setContentPos } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { CBlockContainer } from './block-container'
import { setCurrentElement, setSelectedRange } from './container-selection'

/** A document or other owner of several texts, one of which has the cursor. */
export interface TextEntry {
  currentText(): CBlockContainer | undefined
  /** Clears the selection. */
  removeSelection(): void
  /** Moves the cursor into a text. If texts are nested, `outermost` is the outermost one. */
  moveCursorToText(outermost: CBlockContainer): void
}

type TextAround = readonly [text: CBlockContainer, index: number]

/**
 * Yields the texts around a paragraph, the innermost first, each with the index of its element that holds the
 * paragraph.
 */
export function* textsAround(paragraph: CParagraph): Generator<TextAround> {
  let { index } = paragraph
  for (let text = containerOf(paragraph.parent); text && index >= 0; text = text.outerContainer) {
    yield [text, index]
    const inner = text
    index = text.outerContainer?.content.findIndex(element => element.getContainers().includes(inner)) ?? -1
  }
}

/**
 * Selects the text between two places, and moves the cursor to the end of it, or to the start with `isBackwards`. If
 * the places are in different cells, or only one is in a table, whole cells or rows are selected.
 */
export function selectTextBetween(
  entry: TextEntry,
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
  entry.removeSelection()
  entry.moveCursorToText(aroundFirst.at(-1)?.[0] ?? container)
  const select = (paragraph: CParagraph, left: CParagraphContentPos, right: CParagraphContentPos): void => {
    const [anchor, cursor] = isBackwards ? [right, left] : [left, right]
    setSelectionContentPos(paragraph, anchor, cursor)
    setContentPos(paragraph, cursor, { isExact: true })
  }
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
  // The texts around the selected one mark it as selected, too.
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

/**
 * Selects the cells from `first` to `last`. If one of them is undefined, the selection crosses the table's edge and
 * covers whole rows.
 */
function selectInTable(
  table: Table,
  first: CDocTableCell | undefined,
  last: CDocTableCell | undefined,
  isBackwards: boolean,
): void {
  if (first && last) {
    const corners = [placeOf(first), placeOf(last)] as const
    selectCellRange(table, corners[isBackwards ? 1 : 0], corners[isBackwards ? 0 : 1])
    return
  }
  const rows = [first?.row?.index ?? 0, last?.row?.index ?? table.rows.length - 1] as const
  selectRows(table, rows[isBackwards ? 1 : 0], rows[isBackwards ? 0 : 1], isBackwards ? -1 : 1)
}

/** Puts the cursor at a place in any text, and clears the selection. */
export function moveCursorInto(entry: TextEntry, place: TextPlace): void {
  const { paragraph } = place.run
  if (!paragraph) return
  selectTextBetween(entry, place, place)
  entry.removeSelection()
  moveCursorTo(paragraph, place)
}
