import { BlockElementType, type BlockElement } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { withoutEmptiedComments } from '../text/marks/comment-range'
import { compiledProps, surroundingsOf } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { isCursorAtEnd, isCursorAtStart, isEndMarkSelected } from '../text/cursor/paragraph-selection'
import { setNumPr, setParagraphIndent } from '../text/paragraph/paragraph-setters'
import { removeFromList, setParagraphStyle } from '../text/paragraph/paragraph-style'
import { appendParagraph, splitParagraph } from '../text/paragraph/split-join'
import type { DeleteDirection, RemovalResult } from '../text/typing/typing'
import { ReviewType } from '../text/props/review-info'
import { positionTolerance } from '../text/props/text-constants'
import { trackChanges } from '../text/props/track-changes-state'
import { setReviewType } from '../text/revisions/run-revisions'
import { runReviewInfo } from '../text/run/run-changes'
import { isRemovedAlready, isTracked } from '../text/run/run-review'
import type { CBlockContainer } from './block-container'
import { addElement, addElements, removeElements } from './container-content'
import { getCurrentContainer, moveCursorToElement } from './container-cursor'
import { leaveMarkers, resetSelection, selectAll, selectedDrawings, selectedRange } from './container-selection'
import { SelectionFlag } from './cursor-records'
import { enterControls } from './element-controls'

/** Ends the paragraph at the cursor, in the place of the selection if there is one. The text behind goes on in a new one. */
export function addNewParagraph(container: CBlockContainer): void {
  removeSelectedText(container)
  const inner = getCurrentContainer(container)
  const paragraph = inner.content[inner.cursor.index]
  if (!isParagraph(paragraph) || leaveListLevel(paragraph)) return
  if (paragraph.content[paragraph.cursor.index]?.addLineAtCursor?.()) return
  // Text that only asks for another one goes.
  if (paragraph.typingRules?.isPlaceholder()) paragraph.typingRules.beforeInput(paragraph)
  const table = isCursorAtStart(paragraph) && tableBegunBy(inner, paragraph)
  if (table) {
    addAbove(table.outer, table.element)
    return
  }
  const isAtEnd = isCursorAtEnd(paragraph)
  const next = splitAtCursor(inner, paragraph)
  if (isAtEnd) continueWithNextStyle(paragraph, next)
  moveCursorToElement(inner, next, 'start')
}

/** What stands behind the cursor becomes a paragraph of its own, which is answered. Others can come between the two. */
export function splitAtCursor(
  container: CBlockContainer,
  paragraph: CParagraph,
  createBetween: () => readonly CParagraph[] = () => [],
): CParagraph {
  const markInfo = endRunOf(paragraph)?.reviewInfo
  const next = container.createParagraph()
  splitParagraph(paragraph, next)
  const between = createBetween()
  // The text goes on in the same content controls.
  for (const held of [...between, next]) enterControls(held, paragraph.controls)
  addElements(container, paragraph.index + 1, [...between, next])
  if (isTracked(paragraph)) {
    // The mark that was there stands behind the text that it ended.
    const old = endRunOf(next)
    for (const held of [paragraph, ...between]) {
      const added = endRunOf(held)
      if (added) setReviewType(added, ReviewType.Added)
    }
    if (old) runReviewInfo.set(old, markInfo)
  }
  return next
}

function continueWithNextStyle(paragraph: CParagraph, next: CParagraph): void {
  const { styles } = surroundingsOf(paragraph)
  const { PStyle: styleId } = paragraph.pr
  const nextId = styleId === undefined ? undefined : styles.get(styleId)?.props.Next
  if (nextId !== undefined && nextId !== styleId && styles.get(nextId)) setParagraphStyle(next, nextId)
}

/** An empty item of a list goes one level up, and from the first one out of the list. */
function leaveListLevel(paragraph: CParagraph): boolean {
  const { numPr } = paragraph
  if (!numPr || numPr.isNone || !paragraph.isEmpty()) return false
  const { NumId = null, Lvl: level = 0 } = numPr
  if (level > 0) setNumPr(paragraph, NumId, level - 1)
  else removeFromList(paragraph)
  return true
}

/** The table that stands first in its text, when the paragraph is the first in it: nothing else leads above such a table. */
function tableBegunBy(
  container: CBlockContainer,
  paragraph: CParagraph,
): { readonly outer: CBlockContainer; readonly element: BlockElement } | undefined {
  const outer = container.outerContainer
  const element = outer?.content[0]
  if (container.owner?.containerKind !== 'cell' || paragraph.index > 0 || !outer || !element) return undefined
  return element.getContainers()[0] === container ? { outer, element } : undefined
}

function addAbove(container: CBlockContainer, element: BlockElement): void {
  const added = container.createParagraph()
  addElement(container, element.index, added)
  moveCursorToElement(container, added, 'start')
}

export interface RemovalOptions {
  /**
   * The mark of the last selected paragraph stays. Otherwise the paragraph behind would run into what is typed in the place of
   * the selection.
   */
  readonly keepsLastMark?: boolean
}

/** Makes place for what is typed or pasted. */
export function removeSelectedText(container: CBlockContainer, { keepsLastMark = true }: RemovalOptions = {}): void {
  const drawings = selectedDrawings(container)
  if (drawings) drawings.makePlace()
  else if (leaveMarkers(container)) return
  else if (container.selection.isUsed) removeSelected(container, 'forwards', { keepsLastMark })
}

/**
 * Removes the selection, or what stands beside the cursor. While changes are tracked, text and marks stay, marked as removed, and
 * the cursor passes over them. `atStart`, `atEnd`: nothing more stands there, and the holder of the text decides.
 */
export function removeSelected(
  container: CBlockContainer,
  direction: DeleteDirection,
  options: RemovalOptions = {},
): RemovalResult {
  const drawings = selectedDrawings(container)
  if (drawings) return drawings.removeSelected(direction)
  if (container.applyToAll) {
    selectAll(container)
    return removeWithComments(container, { keepsLastMark: true })
  }
  const { content, cursor, selection } = container
  if (selection.isUsed && selection.flag === SelectionFlag.Numbering) {
    for (const paragraph of selection.markers?.paragraphs ?? []) {
      paragraph.removeSelection()
      removeFromList(paragraph)
    }
    resetSelection(container, cursor.index)
    return 'changed'
  }
  if (selection.isUsed && selection.start !== selection.end) return removeWithComments(container, options)

  const index = selection.isUsed ? selection.start : cursor.index
  const element = content[index]
  const hadSelection = selection.isUsed && element?.isSelectionEmpty() === false
  resetSelection(container, index)
  cursor.index = index
  if (!element) return 'changed'
  const result = element.removeSelected(direction, options)
  if (result === 'joinNext') {
    if (!options.keepsLastMark) joinNext(container, index, { isBehind: false })
    return 'changed'
  }
  // Beside an object of an equation, the first press only selects it.
  selection.isUsed = element.isSelectionUse()
  if (result === 'changed' || hadSelection) return 'changed'
  return removeAtEdge(container, element, direction)
}

/** A comment can have had its text in several paragraphs. */
function removeWithComments(container: CBlockContainer, options: RemovalOptions): RemovalResult {
  const edges = selectedRange(container).map(index => container.content[index])
  return withoutEmptiedComments(edges.filter(isParagraph), () => removeRange(container, options))
}

/** The ends lose what is selected of them, what lies between goes whole, and what is left of the ends becomes one. */
function removeRange(container: CBlockContainer, { keepsLastMark = false }: RemovalOptions): RemovalResult {
  const { content, cursor } = container
  const [first, last] = selectedRange(container)
  const [start, end] = [content[first], content[last]]
  if (!start || !end) return 'changed'
  const isLastMarkSelected = isParagraph(end) && isEndMarkSelected(end) && !keepsLastMark
  const elements = content.slice(first, last + 1)
  resetSelection(container, first)
  cursor.index = first

  const isMarkedOnly = trackChanges.isOn && !container.presentation
  const between = elements.slice(1, -1)
  if (isMarkedOnly || !between.every(mayGo)) {
    // From the last to the first: what goes does not move the others.
    for (const element of between.toReversed()) removePart(container, element, true)
  } else {
    removeElements(container, first + 1, between.length, { corrects: false })
  }
  // What is typed next would go with tables that are marked.
  const isPassed = isMarkedOnly && !isParagraph(start) && start.isSelectedAll()
  const goesWithTable = isParagraph(start) && start.isSelectedAll() && !isParagraph(end) && !keepsLastMark
  for (const element of new Set([end, start])) {
    removePart(container, element, !isParagraph(element) && element.isSelectedAll())
  }
  // What the mark in front of a table ends is no part of the table: then it stays.
  const marked = isParagraph(end) ? elements.filter(isParagraph) : []
  for (const paragraph of marked.toReversed()) {
    const isMeant = paragraph !== end || isLastMarkSelected
    if (isMeant && paragraph.parent === container) joinNext(container, paragraph.index, { isBehind: false })
  }
  if (goesWithTable && start.next) removeParagraph(container, start)
  let current = start.parent === container ? start : content[Math.min(first, content.length - 1)]
  while (isPassed && current?.elementType === BlockElementType.Table && current.next) current = current.next
  if (current) moveCursorToElement(container, current, current === start ? undefined : 'start')
  return 'changed'
}

function removePart(container: CBlockContainer, element: BlockElement, isWhole: boolean): void {
  const isMarkedOnly = trackChanges.isOn && !container.presentation
  if (isWhole && isMarkedOnly && element.markRemoved) {
    if (!element.markRemoved()) removeElements(container, element.index)
  } else if (isWhole && !isMarkedOnly && mayGo(element)) removeElements(container, element.index)
  else if (mayChange(element)) element.removeSelected('forwards')
  element.removeSelection()
}

/** The rules of a content control; everything else may go. */
function mayGo(element: BlockElement): boolean {
  return mayChange(element) && controlOwner(element)?.isDeletable !== false
}

function mayChange(element: BlockElement): boolean {
  return controlOwner(element)?.isEditable !== false
}

function controlOwner(element: BlockElement) {
  return element.elementType === BlockElementType.BlockContentControl ? element.getContainers()[0]?.owner : undefined
}

/** Backspace at the start of an element, or Delete at its end. */
function removeAtEdge(container: CBlockContainer, element: BlockElement, direction: DeleteDirection): RemovalResult {
  // A cell keeps to itself.
  if (element.elementType === BlockElementType.Table) return 'changed'
  if (direction === 'backwards' && isParagraph(element) && removeIndent(element)) return 'changed'
  const way: Direction = direction === 'backwards' ? -1 : 1
  const neighbour = container.content[element.index + way]
  if (!neighbour) return direction === 'backwards' ? 'atStart' : 'atEnd'
  if (isParagraph(element) && isParagraph(neighbour)) {
    const end = endRunOf(way > 0 ? element : neighbour)
    const wasRemoved = end !== undefined && isRemovedAlready(end)
    joinNext(container, Math.min(element.index, neighbour.index), { isBehind: way > 0 })
    return wasRemoved ? removeSelected(container, direction) : 'changed'
  }
  const empty = [element, neighbour].find(held => isParagraph(held) && held.isEmpty())
  moveCursorToElement(container, neighbour, way < 0 ? 'end' : 'start')
  // A text does not end with a table.
  if (isParagraph(empty) && !isNeededBelowTable(container, empty)) removeParagraph(container, empty)
  return 'changed'
}

function isNeededBelowTable(container: CBlockContainer, { index, previous }: CParagraph): boolean {
  const isLast = index === container.content.length - 1
  return isLast && previous?.elementType === BlockElementType.Table && container.owner?.containerKind !== 'control'
}

/** While changes are tracked, only the mark says that the paragraph has gone. */
function removeParagraph(container: CBlockContainer, paragraph: CParagraph): void {
  if (isTracked(paragraph) && !isOwnMark(paragraph)) markRemoved(paragraph)
  else removeElements(container, paragraph.index)
}

/** What stands before the first letter goes first: the marker of a list, then the indent of the line, then that of the text. */
function removeIndent(paragraph: CParagraph): boolean {
  if (paragraph.numPr && !paragraph.numPr.isNone) {
    removeFromList(paragraph)
    return true
  }
  const { FirstLine = 0, Left = 0 } = compiledProps(paragraph).ParaPr.Ind
  if (Math.abs(FirstLine) > positionTolerance) setParagraphIndent(paragraph, { FirstLine: 0 })
  else if (Math.abs(Left) > positionTolerance) setParagraphIndent(paragraph, { Left: 0 })
  else return false
  return true
}

function isOwnMark(paragraph: CParagraph): boolean {
  const info = endRunOf(paragraph)?.reviewInfo
  return info?.Type === ReviewType.Added && info.isCurrentUser()
}

function markRemoved(paragraph: CParagraph): void {
  const end = endRunOf(paragraph)
  if (end) setReviewType(end, ReviewType.Removed, { remembersAddition: true })
}

/**
 * The mark of a paragraph goes, so that the next one goes on in it. The formatting of the first one stays, unless it was empty:
 * then it is the one that goes. `isBehind`: where the mark is only marked, the cursor passes over it.
 */
function joinNext(container: CBlockContainer, index: number, { isBehind }: { readonly isBehind: boolean }): void {
  const { content, cursor } = container
  const [paragraph, next] = [content[index], content[index + 1]]
  if (!isParagraph(paragraph) || !next) return
  if (isTracked(paragraph) && !isOwnMark(paragraph)) {
    markRemoved(paragraph)
    if (isBehind) moveCursorToElement(container, next, 'start')
    else if (cursor.index !== index) moveCursorToElement(container, paragraph, 'end')
    return
  }
  if (paragraph.isEmpty()) {
    moveCursorToElement(container, next, 'start')
    removeElements(container, index)
    return
  }
  if (!isParagraph(next)) return
  moveCursorToElement(container, paragraph, 'end')
  appendParagraph(paragraph, next)
  removeElements(container, index + 1)
}
