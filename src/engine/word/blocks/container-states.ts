import { objectRegistry } from '../../common/base/object-registry'
import { DocPosType, type SelectionState } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraphSelectionState } from '../text/cursor/selection-states'
import { isBlockElement, type CBlockContainer } from './block-container'
import { removeSelection, selectedDrawings, selectedRange, setCurrentElement } from './container-selection'
import { ContainerSelection, SelectionFlag, type ContainerCursor } from './cursor-records'

/**
 * Saved cursor and selection of a container. The states of the elements with the cursor or selection precede it in the
 * selection state.
 */
interface ContainerState {
  readonly containerId: string
  readonly cursor: Readonly<ContainerCursor>
  readonly selection: Readonly<ContainerSelection>
  readonly currentColumn: number
}

function isContainerState(state: unknown): state is ContainerState {
  return typeof state === 'object' && state !== null && 'containerId' in state
}

function isState(state: unknown): state is SelectionState {
  return Array.isArray(state)
}

/**
 * Returns the cursor and the selection of a container. If drawings are selected in a restricted document, removes the
 * selection of the element with the cursor, and returns the cursor in its text instead of the drawings.
 */
export function getSelectionState(container: CBlockContainer): SelectionState {
  const { id: containerId, cursor, selection, currentColumn, content } = container
  const { markers } = selection
  const containerState: ContainerState = {
    containerId,
    cursor: Object.assign({}, cursor, { trackedIndex: undefined }),
    selection: Object.assign({}, selection, { markers: markers?.isTransient ? undefined : markers }),
    currentColumn,
  }
  const drawings = selectedDrawings(container)
  if (drawings && container.document?.isRestricted) {
    const element = content[cursor.index]
    element?.removeSelection()
    const inText = {
      ...containerState,
      cursor: { ...containerState.cursor, type: DocPosType.Content },
      selection: new ContainerSelection(),
    }
    return [...(element?.getSelectionState() ?? []), inText]
  }
  if (drawings) return [...drawings.getSelectionState(), containerState]
  if (!selection.isUsed) return [...(content[cursor.index]?.getSelectionState() ?? []), containerState]
  if (selection.flag === SelectionFlag.Numbering) return [markers?.current, containerState]
  const [first, last] = selectedRange(container)
  return [content.slice(first, last + 1).map(element => element.getSelectionState()), containerState]
}

/** Restores the cursor and the selection in the same content. */
export function setSelectionState(container: CBlockContainer, state: SelectionState, index = state.length - 1): void {
  selectedDrawings(container)?.removeSelection()
  const containerState = state[index]
  if (!isContainerState(containerState)) return
  removeSelection(container)
  const { content, cursor, selection } = container
  Object.assign(cursor, containerState.cursor)
  Object.assign(selection, containerState.selection)
  container.currentColumn = containerState.currentColumn
  clampPositions(container)
  const inner = state[index - 1]
  if (cursor.type === DocPosType.DrawingObjects) {
    container.document?.drawings?.setSelectionState(state, index - 1)
  } else if (!selection.isUsed) {
    content[cursor.index]?.setSelectionState(state, index - 1)
  } else if (selection.flag === SelectionFlag.Numbering) {
    selection.isUsed = false
    const paragraph = typeof inner === 'object' && inner !== null && isBlockElement(inner) ? inner : undefined
    if (isParagraph(paragraph) && paragraph.numPr) paragraph.parent?.selectListItems?.(paragraph)
    else container.document?.removeSelection?.()
  } else if (isState(inner)) {
    const [first] = selectedRange(container)
    inner.forEach((elementState, i) => {
      if (isState(elementState)) content[first + i]?.setSelectionState(elementState)
    })
  }
}

/** Limits the cursor and the selection to elements that exist. */
function clampPositions({ content, cursor, selection }: CBlockContainer): void {
  const clamp = (index: number): number => Math.max(0, Math.min(index, content.length - 1))
  cursor.index = clamp(cursor.index)
  selection.start = clamp(selection.start)
  selection.end = clamp(selection.end)
}

/**
 * Moves the cursor back into a paragraph with a given id. If the paragraph was removed, the cursor moves to the start
 * of the element that now has its last known index.
 */
export function setPositionState(container: CBlockContainer, state: CParagraphSelectionState): void {
  const { content } = container
  const found = objectRegistry.get(state.paragraphId)
  const element = found && isBlockElement(found) ? found : undefined
  removeSelection(container)
  if (element && content[element.index] === element) {
    setCurrentElement(container, element.index)
    element.setSelectionState([state])
    return
  }
  setCurrentElement(container, Math.min(content.length - 1, Math.max(element?.index ?? 0, 0)))
  content[container.cursor.index]?.moveCursorToStart()
}
