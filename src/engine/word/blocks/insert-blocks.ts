import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { isCursorAtStart, removeSelection as removeTextSelection } from '../text/cursor/paragraph-selection'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import { prependParagraphContent, splitParagraph } from '../text/paragraph/split-join'
import { runReviewInfo } from '../text/run/run-changes'
import { addElements, detachElements } from './container-content'
import { setCurrentElement, setSelectedRange } from './container-selection'
import { enterControls } from './element-controls'
import type { InsertionPlace } from './fragment-insertion'
import type { CSelectedFragment } from './selected-fragment'

/**
 * Moves the cursor behind the floating drawings of a line without text. Returns false for any other paragraph, in which
 * the caller must place the cursor.
 */
function moveBehindFloatingDrawings(paragraph: CParagraph): boolean {
  const run = endRunOf(paragraph)
  if (!run || ![...runsOf(paragraph)].some(({ holdsDrawings }) => holdsDrawings)) return false
  moveCursorTo(paragraph, { run, position: 0 })
  return isCursorAtStart(paragraph)
}

/**
 * Inserts paragraphs, tables and controls between the halves of the paragraph at the place. The text of the first one
 * is joined with the first half, and that of the last one with the second half, unless its mark was selected.
 */
export function insertBlocks(fragment: CSelectedFragment, place: InsertionPlace): void {
  const { paragraph, container, selects, markInfo } = place
  if (container.content[paragraph.index] !== paragraph) return
  removeTextSelection(paragraph)
  const elements = fragment.elements.map(({ element }) => element)
  const last = fragment.elements.at(-1)
  const hasOwnControls = (element: BlockElement | undefined): boolean => (element?.controls.length ?? 0) > 0
  // Floating drawings of a line without text stay there, and the pasted text begins in this line.
  const fillsLine = moveBehindFloatingDrawings(paragraph) && isParagraph(elements[0]) && !hasOwnControls(elements[0])
  if (!fillsLine) moveCursorTo(paragraph, place)
  const isAtStart = !fillsLine && isCursorAtStart(paragraph)
  let secondHalf = paragraph
  if (!isAtStart) {
    const oldInfo = endRunOf(paragraph)?.reviewInfo
    secondHalf = container.createParagraph()
    enterControls(secondHalf, paragraph.controls)
    splitParagraph(paragraph, secondHalf)
    addElements(container, paragraph.index + 1, [secondHalf])
    const [added, old] = [endRunOf(paragraph), endRunOf(secondHalf)]
    if (markInfo && added && old) {
      runReviewInfo.set(added, markInfo)
      runReviewInfo.set(old, oldInfo)
    }
  }
  let start = secondHalf.index
  const rest: BlockElement[] = elements.slice()
  const [first] = rest
  const end = elements.length > 1 ? elements.at(-1) : undefined
  const joinsFirst = !isAtStart && isParagraph(first) && !hasOwnControls(first)
  // The text after the place doesn't become part of a pasted control.
  const isJoined = isParagraph(end) && last?.isSelectedWhole === false && (!hasOwnControls(end) || secondHalf.isEmpty())
  for (const element of elements) enterControls(element, [...paragraph.controls, ...element.controls])

  if (joinsFirst) {
    // The paragraph replaces the first half, whose formatting it takes over if that contains text.
    if (!fillsLine) first.pr = paragraph.pr
    prependParagraphContent(first, paragraph, selects ? 'own' : 'none')
    start = paragraph.index
    addElements(container, start, [first], { corrects: false })
    detachElements(container, start + 1, 1, { corrects: false })
    rest.shift()
  }
  if (isJoined) {
    enterControls(secondHalf, end.controls)
    prependParagraphContent(secondHalf, end, selects ? 'inserted' : 'none')
    rest.pop()
  } else {
    secondHalf.moveCursorToStart()
  }
  for (const element of rest) {
    if (selects) element.selectAll(1)
    else {
      element.removeSelection()
      element.moveCursorToEnd()
    }
  }
  addElements(container, secondHalf.index, rest, { corrects: isJoined || rest.length > 0 })

  const behind = secondHalf.index
  if (selects) {
    setSelectedRange(container, start, isJoined ? behind : Math.max(behind - 1, start))
    container.owner?.makeCurrent?.(container, false)
  } else {
    secondHalf.removeSelection()
    setCurrentElement(container, behind)
  }
  fragment.lastElement = isJoined ? secondHalf : elements.at(-1)
}
