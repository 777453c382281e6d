import { DocPosType, type BlockElement, type DocPosEdge, type SelectionBounds } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { CBlockContainer } from './block-container'
import type { SelectedDrawings } from './container-owner'
import { SelectionFlag, type SelectedMarkers } from './cursor-records'

/**
 * Returns the drawings of the document if one in this text is selected. Commands then apply to it instead of the
 * elements.
 */
export function selectedDrawings({ cursor, document }: CBlockContainer): SelectedDrawings | undefined {
  return cursor.type === DocPosType.DrawingObjects ? document?.drawings : undefined
}

/**
 * Returns the text to whose elements commands apply: that of a drawing if it is being edited, or else the container's
 * own. Undefined if drawings are selected as a whole.
 */
export function editedText(container: CBlockContainer): CBlockContainer | undefined {
  const drawings = selectedDrawings(container)
  return drawings ? drawings.text : container
}

/** Returns the indexes of the first and last selected element, regardless of the direction of the selection. */
export function selectedRange({ selection }: CBlockContainer): readonly [first: number, last: number] {
  const { start, end } = selection
  return start <= end ? [start, end] : [end, start]
}

/** Returns the elements that a command applies to: all, the selected ones, or the one with the cursor. */
export function targetElements(container: CBlockContainer): readonly BlockElement[] {
  const { content, cursor, selection, applyToAll } = container
  if (applyToAll) return content
  const [first, last] = selection.isUsed ? selectedRange(container) : [cursor.index, cursor.index]
  return content.slice(Math.max(first, 0), last + 1)
}

/** Returns the element with the cursor, or the selected element. Undefined if several are selected. */
export function singleElement({ content, cursor, selection }: CBlockContainer): BlockElement | undefined {
  if (!selection.isUsed) return content[cursor.index]
  return selection.start === selection.end ? content[selection.start] : undefined
}

/** Runs `step` for an element as if everything in it were selected. */
export function applyingToAll<Element extends { applyToAll: boolean }, Result>(
  element: Element,
  step: (element: Element) => Result,
): Result {
  const before = element.applyToAll
  element.applyToAll = true
  try {
    return step(element)
  } finally {
    element.applyToAll = before
  }
}

/** Reduces the selection of the container to one index. The elements keep their own selections. */
export function resetSelection({ selection }: CBlockContainer, index = 0): void {
  selection.isUsed = selection.isInProgress = false
  selection.flag = SelectionFlag.Common
  selection.markers = undefined
  selection.start = selection.end = index
}

/** Selects the elements from one index to another. They must already have selections of their own. */
export function setSelectedRange(container: CBlockContainer, start: number, end: number): void {
  resetSelection(container, start)
  container.selection.isUsed = true
  container.selection.end = end
  container.cursor.index = end
  container.cursor.type = DocPosType.Content
}

export function removeSelection(container: CBlockContainer): void {
  const drawings = selectedDrawings(container)
  if (drawings) {
    drawings.removeSelection()
    return
  }
  const { selection, content } = container
  if (selection.isUsed) {
    const [first, last] = selectedRange(container)
    const selected = selection.markers?.paragraphs ?? content.slice(Math.max(first, 0), last + 1)
    for (const element of selected) element.removeSelection()
  }
  resetSelection(container)
}

export function selectAll(container: CBlockContainer, direction: Direction = 1): void {
  removeSelection(container)
  const last = container.content.length - 1
  for (const element of container.content) element.selectAll(direction)
  if (direction > 0) setSelectedRange(container, 0, last)
  else setSelectedRange(container, last, 0)
}

export function isSelectionUse(container: CBlockContainer): boolean {
  return selectedDrawings(container)?.isSelectionUse() ?? container.selection.isUsed
}

export function isSelectionEmpty(container: CBlockContainer): boolean {
  const drawings = selectedDrawings(container)
  if (drawings) return drawings.isSelectionEmpty()
  const { selection, content } = container
  if (!selection.isUsed) return true
  if (selection.flag === SelectionFlag.Numbering) return false
  const [first, last] = selectedRange(container)
  return content.slice(first, last + 1).every(element => element.isSelectionEmpty())
}

/** Makes an element the current one. It keeps its own selection. */
export function setCurrentElement(container: CBlockContainer, index: number, updatesStates = false): void {
  const { content, cursor, selection } = container
  const current = Math.max(0, Math.min(index, content.length - 1))
  cursor.type = DocPosType.Content
  resetSelection(container, current)
  cursor.index = current
  selection.isUsed = content[current]?.isSelectionUse() === true
  container.owner?.makeCurrent?.(container, updatesStates)
}

/**
 * Moves one end of the selection to the start or the end of the text. Tables use this to extend a selection from cell
 * to cell.
 */
export function extendSelectionToEdge(
  container: CBlockContainer,
  end: 'selectionStart' | 'selectionEnd',
  edge: DocPosEdge,
): void {
  const { content, selection, cursor } = container
  const edgeIndex = edge === 'start' ? 0 : content.length - 1
  const element = content[edgeIndex]
  if (!element) return
  if (!selection.isUsed) resetSelection(container, cursor.index)
  for (const inner of between(container)) inner.removeSelection()
  element.extendSelectionToEdge(end, edge)
  selection.isUsed = true
  if (end === 'selectionStart') selection.start = edgeIndex
  else selection.end = edgeIndex
  for (const inner of between(container)) inner.selectAll(1)
}

/** Returns the elements between the first and the last selected one, without these two. */
function between(container: CBlockContainer): readonly BlockElement[] {
  const [first, last] = selectedRange(container)
  return container.content.slice(first + 1, last)
}

/** Returns the positions for the handles of the selection. Without a selection, both are at the cursor. */
export function getSelectionBounds(container: CBlockContainer): SelectionBounds | undefined {
  const drawings = selectedDrawings(container)
  if (drawings) return drawings.getSelectionBounds()
  const { content, cursor, selection } = container
  if (!selection.isUsed || selection.flag !== SelectionFlag.Common) return content[cursor.index]?.getSelectionBounds()
  const [first, last] = selectedRange(container)
  const [start, end] = [content[first]?.getSelectionBounds(), content[last]?.getSelectionBounds()]
  if (first === last || !start || !end) return start
  return { start: start.start, end: end.end, direction: selection.start > selection.end ? -1 : 1 }
}

/** Selects a drawing in the text. Returns false if there is none with this id. */
export function selectDrawingById(container: CBlockContainer, id: string): boolean {
  const { document, currentColumn } = container
  if (!document?.drawings?.selectById(id, container.pageOfColumn(currentColumn))) return false
  removeSelection(container)
  container.owner?.makeCurrent?.(container, false)
  document.viewPort?.setCaret(undefined)
  if (container.getHeaderFooterKind()) {
    container.cursor.type = DocPosType.DrawingObjects
    container.selection.isUsed = true
    container.selection.isInProgress = false
  }
  document.selectDrawings?.(container)
  return true
}

/**
 * Selects list markers instead of text: all at the same level of the list, or only one with `isAlone`. For an item in a
 * table cell, the text around the table has the selection.
 */
export function selectMarkers(holder: CBlockContainer, current: CParagraph, { isAlone = false } = {}): void {
  const container = textAround(holder)
  removeSelection(container)
  const { numPr } = current
  const paragraphs =
    isAlone || !numPr ? [current] : paragraphsOf(container).filter(({ numPr: other }) => other?.isEqual(numPr))
  for (const { selection } of paragraphs) selection.isUsed = selection.isListMarker = true
  let index = current.index
  for (let inner = containerOf(current.parent); inner && inner !== container; inner = inner.outerContainer) {
    index = container.content.findIndex(element => element.getContainers().includes(inner))
  }
  resetSelection(container, Math.max(index, 0))
  container.cursor.index = container.selection.start
  container.selection.isUsed = true
  container.selection.flag = SelectionFlag.Numbering
  container.selection.markers = { current, paragraphs }
}

/** Returns the text around a cell or a content control, outside all cells and controls. */
export function textAround(container: CBlockContainer): CBlockContainer {
  const { owner, outerContainer } = container
  const isPart = owner?.containerKind === 'cell' || owner?.containerKind === 'control'
  return isPart && outerContainer ? textAround(outerContainer) : container
}

/**
 * Returns the selected list markers, which can be in a text box. Undefined if none are selected, or if a command
 * applies to the whole text.
 */
export function selectedMarkers(container: CBlockContainer): SelectedMarkers | undefined {
  if (container.applyToAll) return undefined
  const inBox = selectedDrawings(container)?.getCurrentContainer()
  return (inBox ? textAround(inBox) : container).selection.markers
}

/**
 * Ends the selection of list markers, because they aren't text that could be replaced or extended. The cursor moves to
 * the start of the item that was touched, which can be in a cell. Returns false if no markers were selected.
 */
export function leaveMarkers(container: CBlockContainer): boolean {
  const { markers } = container.selection
  if (!markers || selectedDrawings(container)) return false
  const { current } = markers
  removeSelection(container)
  current.moveCursorToStart()
  const holder = containerOf(current.parent)
  if (holder) setCurrentElement(holder, current.index)
  return true
}

/** Returns all paragraphs in reading order, including those in tables and content controls. */
export function paragraphsOf({ content }: Pick<CBlockContainer, 'content'>): readonly CParagraph[] {
  const found: CParagraph[] = []
  const walk = (elements: readonly BlockElement[]): void => {
    for (const element of elements) {
      if (isParagraph(element)) found.push(element)
      else for (const inner of element.getContainers()) walk(inner.content)
    }
  }
  walk(content)
  return found
}

/**
 * Calls `visit` for each paragraph that a command applies to. If list markers are selected, that is the item that was
 * touched. If a whole paragraph is meant, its `applyToAll` is set during the call. All commands and queries for
 * formatting use this function.
 */
export function visitTargets(container: CBlockContainer, visit: (paragraph: CParagraph) => void): void {
  const drawings = selectedDrawings(container)
  const { markers } = container.selection
  if (drawings) drawings.visitTargets(visit)
  else if (markers && !container.applyToAll) visit(markers.current)
  else {
    for (const element of targetElements(container)) {
      if (container.applyToAll) applyingToAll(element, target => target.visitTargets(visit))
      else element.visitTargets(visit)
    }
  }
}

/**
 * Runs `step` with all paragraphs that a command applies to, for changes that concern several of them at once. As in
 * `visitTargets`, `applyToAll` is set for those that are meant as a whole. The text of selected cells has no selection
 * of its own, but only the place of an earlier cursor.
 */
export function withTargets<Result>(
  container: CBlockContainer,
  step: (paragraphs: readonly CParagraph[]) => Result,
): Result {
  const paragraphs: CParagraph[] = []
  const whole: CParagraph[] = []
  visitTargets(container, paragraph => {
    paragraphs.push(paragraph)
    if (paragraph.applyToAll) whole.push(paragraph)
  })
  const changed = whole.filter(({ applyToAll }) => !applyToAll)
  for (const paragraph of changed) paragraph.applyToAll = true
  try {
    return step(paragraphs)
  } finally {
    for (const paragraph of changed) paragraph.applyToAll = false
  }
}
