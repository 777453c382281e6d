import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { CBlockContentControl } from '../controls/block-control'
import { BlockElementType, type BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { isEndMarkSelected as isMarkSelected } from '../text/cursor/paragraph-selection'
import type { CopyOptions } from '../text/run/run-copy'
import { CBlockContainer } from './block-container'
import type { ContainerOwner } from './container-owner'
import { targetElements, selectedDrawings, selectedRange } from './container-selection'
import { SelectionFlag } from './cursor-records'
import { ControlCopies, copyElements } from './element-controls'
import { CSelectedFragment } from './selected-fragment'

/** Returns a new container with copies of all elements and the same frame. */
export function copyContainer(
  container: CBlockContainer,
  options: CopyOptions = {},
  owner: ContainerOwner | undefined = container.owner,
): CBlockContainer {
  const copy = createAlike(container, owner)
  fill(copy, copyElements(container.content, options, copy))
  return copy
}

/** Returns a container that doesn't have any elements yet. */
function createAlike(
  { x, y, xLimit, yLimit, split, noInnerWrap, presentation }: CBlockContainer,
  owner?: ContainerOwner,
) {
  const frame = { x, y, xLimit, yLimit }
  return new CBlockContainer(owner, { frame, split, noInnerWrap, presentation, isEmpty: true })
}

/** Replaces the elements of a new container. Nothing is recorded, because no change refers to it yet. */
function fill(container: CBlockContainer, elements: readonly BlockElement[]): void {
  const last = elements.at(-1)
  const mayEnd = container.owner?.containerKind === 'control' || last?.elementType !== BlockElementType.Table
  container.takeOut(0, container.content.length)
  container.putIn(0, elements)
  if (!last || !mayEnd) container.putIn(elements.length, [container.createParagraph()])
}

/**
 * Copies the selection: parts of paragraphs, whole tables or the selected cells. The fragment is empty if nothing is
 * selected, or if a drawing is.
 */
export function copySelected(container: CBlockContainer, options: CopyOptions = {}): CSelectedFragment {
  const { selection, applyToAll } = container
  const fragment = new CSelectedFragment()
  const isText = applyToAll || (selection.isUsed && selection.flag === SelectionFlag.Common)
  if (selectedDrawings(container) || !isText) return fragment
  runWithoutHistory(() => {
    const [first, last] = selectedRange(container)
    // If only a table is selected, its selected cells are copied. A selection inside one cell means the text there.
    const element = container.content[first]
    if (!applyToAll && first === last && element && !isParagraph(element) && !element.isSelectedAll()) {
      const [inner, ...others] = element.getContainers().filter(text => text.selection.isUsed)
      if (inner && others.length === 0) {
        for (const part of copySelected(inner, options).elements) fragment.add(part.element, part.isSelectedWhole)
        return
      }
    }
    const copiedElements = targetElements(container)
    const controls = new ControlCopies()
    for (const element of copiedElements) {
      const isSelectedWhole = applyToAll || element.isSelectedAll()
      const copy = element.copy({ ...options, isSelectedOnly: !isSelectedWhole })
      if (copy) copy.controls = controls.around(element, control => applyToAll || !isPartOf(control, copiedElements))
      // The last paragraph of a shape keeps its end even if all the text is cut.
      const keepsEnd = container.presentation && isParagraph(element) && !element.next
      if (copy) fragment.add(copy, !keepsEnd && (isSelectedWhole || (isParagraph(element) && isMarkSelected(element))))
    }
  })
  fragment.linkElements()
  return fragment
}

/** Whether the selection is inside the control and doesn't include all of its text. The control isn't copied then. */
function isPartOf(control: CBlockContentControl, elements: readonly BlockElement[]): boolean {
  const isIn = (element: BlockElement | undefined): boolean => element?.controls.includes(control) === true
  const isAll =
    !isIn(elements[0]?.previous) && !isIn(elements.at(-1)?.next) && elements.every(element => element.isSelectedAll())
  return !isAll && elements.every(isIn)
}

/**
 * Distributes copies of the elements over new containers, one for each owner, in the same order. The last container
 * also gets the remainder; a container without elements gets an empty paragraph.
 */
export function splitIntoTextBodies(
  container: CBlockContainer,
  options: CopyOptions,
  owners: readonly (ContainerOwner & { claimContent(content: CBlockContainer): void })[],
): void {
  const { content, split, noInnerWrap } = container
  const share = Math.floor(content.length / owners.length)
  owners.forEach((owner, i) => {
    const frame = { x: 0, y: 0, xLimit: 0, yLimit: 0 }
    const copy = new CBlockContainer(owner, { frame, split, noInnerWrap, presentation: true })
    const end = i === owners.length - 1 ? content.length : (i + 1) * share
    fill(
      copy,
      content.slice(i * share, end).flatMap(element => element.copy(options, copy) ?? []),
    )
    owner.claimContent(copy)
  })
}
