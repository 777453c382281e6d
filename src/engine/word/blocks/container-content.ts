import { RecordedList } from '../../common/base/history/content-change'
import type { RegisteredObject } from '../../common/base/object-registry'
import { reference } from '../../common/base/records/records'
import { BlockElementType, type BlockElement } from '../text/block-element'
import { fixPositionsAfterInsert, fixPositionsAfterRemove } from '../text/cursor/paragraph-positions'
import { fieldDocument } from '../text/fields/field-document'
import { isBlockElement, isPlaced, type CBlockContainer } from './block-container'
import { BlockDFH } from './block-dfh'
import { enterControls } from './element-controls'

/** Containers stand in each other up to this depth. Walks go through all of them: damaged files would end the stack. */
export const mostContainers = 500

function isContainer(object: RegisteredObject): object is CBlockContainer {
  return 'isBlockContainer' in object
}

/** The elements of a container, as changes of its content. Cursor and selection follow them. */
export const blockElements = new RecordedList<CBlockContainer, BlockElement>({
  addType: BlockDFH.AddElements,
  removeType: BlockDFH.RemoveElements,
  isTarget: isContainer,
  form: reference(isBlockElement),
  items: container => container.content,
  accepts: (container, element) =>
    !isPlaced(element) && !isInside(container, element) && depthOf(container) + heightOf(element) <= mostContainers,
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
  /** Without it, the text may be left without a paragraph at its end, or without any element. */
  readonly corrects?: boolean
}

/** Puts an element that stands nowhere into the container. A position that is not there does nothing. */
export function addElement(
  container: CBlockContainer,
  position: number,
  element: BlockElement,
  options?: ContentChangeOptions,
): void {
  addElements(container, position, [element], options)
}

/** Puts several in at once, as one change. */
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
  // What comes between two elements of a content control belongs to it.
  const shared = before.filter((control, level) => control === behind[level])
  for (const element of fitting) if (element.controls.length === 0) enterControls(element, shared)
  blockElements.insert(container, position, fitting)
  if (corrects) correctEnd(container)
}

/** Removes elements for good. */
export function removeElements(
  container: CBlockContainer,
  position: number,
  count = 1,
  options: ContentChangeOptions = {},
): void {
  if (!(position >= 0 && position < container.content.length) || !(count > 0)) return
  const prepare = (): void => {
    for (const element of container.content.slice(position, position + count)) element.prepareForDeletion()
  }
  if (fieldDocument) fieldDocument.comments.removeTogether(prepare)
  else prepare()
  takeElements(container, position, count, options)
}

/** Takes elements out that will stand elsewhere. */
export function takeElements(
  container: CBlockContainer,
  position: number,
  count = 1,
  { corrects = true }: ContentChangeOptions = {},
): readonly BlockElement[] {
  const taken = blockElements.remove(container, position, count)
  if (corrects) correctEnd(container)
  return taken
}

/** Below a table, there has to be a place for the cursor. */
export function correctEnd(container: CBlockContainer): void {
  const last = container.content.at(-1)
  const mayEnd = container.owner?.containerKind === 'control' || last?.elementType !== BlockElementType.Table
  if (!last || !mayEnd) blockElements.insert(container, container.content.length, [container.createParagraph()])
}

/** How many containers hold what stands in this one. */
export function depthOf(container: CBlockContainer): number {
  let depth = 0
  for (let next: CBlockContainer | undefined = container; next; next = next.outerContainer) depth++
  return depth
}

/** How many containers stand in each other from the element on. */
function heightOf(element: BlockElement): number {
  let height = 0
  for (const inner of element.getContainers()) {
    height = Math.max(height, 1)
    for (const held of inner.content) {
      if (held.elementType !== BlockElementType.Paragraph) height = Math.max(height, 1 + heightOf(held))
    }
  }
  return height
}

/** The container stands somewhere in the element. One in a text that stands in nothing may stand in a free element. */
function isInside(container: CBlockContainer, element: BlockElement): boolean {
  if (element.elementType === BlockElementType.Paragraph) return false
  return element
    .getContainers()
    .some(inner => inner === container || inner.content.some(held => isInside(container, held)))
}
