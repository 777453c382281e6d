import { RecordedList } from '../../common/base/history/content-change'
import type { RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'
import { BlockElementType, type BlockElement } from '../text/block-element'
import { fixPositionsAfterInsert, fixPositionsAfterRemove } from '../text/cursor/paragraph-positions'
import { currentDocument } from '../text/fields/field-document'
import { isBlockElement, isInText, type CBlockContainer } from './block-container'
import { BlockDFH } from './block-dfh'
import { enterControls } from './element-controls'
import { keepReachingMarks } from './kept-marks'

/**
 * Largest number of nested containers. Damaged files could otherwise cause a stack overflow, because many functions go
 * through all levels.
 */
export const mostContainers = 500

function isContainer(object: RegisteredObject): object is CBlockContainer {
  return 'isBlockContainer' in object
}

/** Recorded list of a container's elements. Changing it adjusts the cursor and selection. */
export const blockElements = new RecordedList<CBlockContainer, BlockElement>({
  addType: BlockDFH.AddElements,
  removeType: BlockDFH.RemoveElements,
  isTarget: isContainer,
  form: reference(isBlockElement),
  items: container => container.content,
  accepts: (container, element) =>
    !isInText(element) && !isInside(container, element) && depthOf(container) + heightOf(element) <= mostContainers,
  insert(container, position, elements) {
    container.putIn(position, elements)
    fixPositionsAfterInsert(container, position, elements.length)
    const { cursor } = container
    if (cursor.trackedIndex !== undefined && position <= cursor.trackedIndex) cursor.trackedIndex += elements.length
    for (const element of elements) (container.changedElements ??= new Set()).add(element)
    container.markChanged(position, elements.length)
    container.forgetListNumbers()
  },
  remove(container, position, count) {
    const removed = container.takeOut(position, count)
    for (const element of removed) container.changedElements?.delete(element)
    fixPositionsAfterRemove(container, position, removed.length)
    container.markChanged(position, 0)
    container.forgetListNumbers()
  },
})

interface ContentChangeOptions {
  /** Whether a missing paragraph at the end of the text is added. True by default. */
  readonly corrects?: boolean
}

/** Inserts an element that is in no container yet. Does nothing if the position is invalid. */
export function addElement(
  container: CBlockContainer,
  position: number,
  element: BlockElement,
  options?: ContentChangeOptions,
): void {
  addElements(container, position, [element], options)
}

/** Inserts several elements in one change. Elements that would be nested too deeply are left out. */
export function addElements(
  container: CBlockContainer,
  position: number,
  elements: readonly BlockElement[],
  { corrects = true }: ContentChangeOptions = {},
): void {
  if (!(position >= 0 && position <= container.content.length)) return
  const depth = depthOf(container)
  const fitting = elements.filter(element => depth + heightOf(element) <= mostContainers)
  const { controls: before = [] } = container.content[position - 1] ?? {}
  const { controls: behind = [] } = container.content[position] ?? {}
  // An element that is inserted between two elements of a content control belongs to the control too.
  const shared = before.filter((control, level) => control === behind[level])
  for (const element of fitting) if (element.controls.length === 0) enterControls(element, shared)
  blockElements.insert(container, position, fitting)
  if (corrects) correctEnd(container)
}

/** Removes elements permanently. */
export function removeElements(
  container: CBlockContainer,
  position: number,
  count = 1,
  options: ContentChangeOptions = {},
): void {
  if (!(position >= 0 && position < container.content.length) || !(count > 0)) return
  const elements = container.content.slice(position, position + count)
  keepReachingMarks(elements)
  const prepare = (): void => {
    for (const element of elements) element.prepareForDeletion()
  }
  if (currentDocument) currentDocument.comments.removeTogether(prepare)
  else prepare()
  detachElements(container, position, count, options)
}

/** Removes elements that will be inserted elsewhere, and returns them. */
export function detachElements(
  container: CBlockContainer,
  position: number,
  count = 1,
  { corrects = true }: ContentChangeOptions = {},
): readonly BlockElement[] {
  const removed = blockElements.remove(container, position, count)
  if (corrects) correctEnd(container)
  return removed
}

/** Adds a paragraph to an empty text, or after a table at the end, so that there is a place for the cursor. */
export function correctEnd(container: CBlockContainer): void {
  const last = container.content.at(-1)
  const mayEnd = container.owner?.containerKind === 'control' || last?.elementType !== BlockElementType.Table
  if (!last || !mayEnd) blockElements.insert(container, container.content.length, [container.createParagraph()])
}

/** Returns the number of containers around the content, including this one. */
export function depthOf(container: CBlockContainer): number {
  let depth = 0
  for (let next: CBlockContainer | undefined = container; next; next = next.outerContainer) depth++
  return depth
}

/** Returns the number of nested containers in the element. */
function heightOf(element: BlockElement): number {
  let height = 0
  for (const inner of element.getContainers()) {
    height = Math.max(height, 1)
    for (const innerElement of inner.content) {
      if (innerElement.elementType !== BlockElementType.Paragraph) height = Math.max(height, 1 + heightOf(innerElement))
    }
  }
  return height
}

/**
 * Whether the element contains the container, at any level. This is possible even for an element that is in no
 * container.
 */
function isInside(container: CBlockContainer, element: BlockElement): boolean {
  if (element.elementType === BlockElementType.Paragraph) return false
  return element
    .getContainers()
    .some(inner => inner === container || inner.content.some(innerElement => isInside(container, innerElement)))
}
