/*
 * Checks that changes to a container's elements keep its rules: a closing paragraph, valid
 * positions, no element in two places and a limited depth. Most tests build a container from a
 * short text pattern, change it through `addElement` and `removeElements`, and compare the pattern
 * that `describe` returns. The later tests pass such containers on to layout, splitting and
 * drawing.
 */
import { expect, test } from 'vitest'
import { useHistory, History } from '../../common/base/history/history'
import { BoundsCollector } from '../../common/graphics/bounds-collector'
import { Table } from '../tables/table'
import '../text/registrations'
import { CBlockContainer } from './block-container'
import { TestHolder } from './block-holder.test-model'
import { addElement, blockElements, depthOf, removeElements } from './container-content'
import { splitIntoTextBodies } from './container-copy'
import { drawPage, getFullBounds } from './container-drawing'
import { getPageContentFrame, getPageOuterFrame } from './frame-groups'
import { recalculateContainer } from './container-layout'
import { pageOfA4, type ContainerOwner } from './container-owner'
import { describe, textContainer } from './container.test-model'

const oneCell = { rows: 1, columns: 1, grid: [50] }

test('a new container has one empty paragraph', () => {
  const container = new CBlockContainer()
  const [only] = container.content
  expect(container.content).toHaveLength(1)
  expect([only?.parent, only?.previous, only?.next, only?.index]).toEqual([container, undefined, undefined, 0])
  expect([getPageOuterFrame(container, 0), getPageContentFrame(container, 3)]).toEqual([pageOfA4, pageOfA4])
})

test('a text always ends with a paragraph, except in a content control', () => {
  const container = textContainer('a')
  addElement(container, 1, new Table(undefined, oneCell))
  expect(describe(container, { withMarks: false })).toBe('a¶<>¶')
  // Removing the paragraph behind the table makes `correctEnd` insert a new one at once, so the
  // length stays 3.
  removeElements(container, 2)
  expect(container.content).toHaveLength(3)
  removeElements(container, 0, 3)
  expect(describe(container)).toBe('|')
  const [control] = new TestHolder(1).cells
  addElement(control!, 1, new Table(undefined, oneCell))
  expect(control!.content).toHaveLength(2)
  // Without `corrects: false` one paragraph would come back: a control may end with a table, but
  // `correctEnd` fills any container that is empty.
  removeElements(control!, 0, 2, { corrects: false })
  expect(control!.content).toHaveLength(0)
})

test('invalid positions change nothing and record nothing', () => {
  const history = useHistory(new History())
  history.createPoint()
  const container = textContainer('a¶b')
  const added = container.createParagraph()
  // The container has two elements, so 2 is the last valid position for inserting. NaN is rejected
  // because the range check is negated as a whole and every comparison with NaN is false.
  for (const position of [-1, 3, NaN]) addElement(container, position, added)
  removeElements(container, 2)
  removeElements(container, 0, 0)
  expect([container.content.length, history.isLastPointEmpty()]).toEqual([2, true])
  container.cursor.trackedIndex = 1
  // Inserting at 2 lies behind the tracked index 1 and leaves it alone. Inserting at 1 pushes the
  // tracked element back, so the index becomes 2.
  addElement(container, 2, added)
  addElement(container, 1, container.createParagraph())
  expect(container.cursor.trackedIndex).toBe(2)
})

test('a received change cannot insert an element that is in another place or contains the container', () => {
  const container = textContainer('a¶<b;c>¶')
  const accepts = (element: (typeof container.content)[number]) => blockElements.list.accepts?.(inner, element)
  const table = container.content[1]!
  const inner = table.getContainers()[0]!
  expect([accepts(container.content[0]!), accepts(table), accepts(inner.createParagraph())]).toEqual([
    false,
    false,
    true,
  ])
  // Once taken out, the table is in no text any more, so the search through its cells has to find
  // `inner` and prevent a cycle.
  container.takeOut(1, 1)
  expect(accepts(table)).toBe(false)
})

test('the number of nested texts is limited', () => {
  const container = textContainer('a')
  let inner = container
  for (let i = 0; i < 600; i++) {
    const table = new Table(undefined, oneCell)
    addElement(inner, 0, table)
    // A container at depth 499 still accepts a table with one level of cells. At depth 500 the sum
    // is 501, so the table is left out and gets no parent.
    if (table.parent !== inner) break
    inner = table.getContainers()[0]!
  }
  expect(depthOf(inner)).toBe(500)
  recalculateContainer(inner)
  expect(inner.columns.map(({ first, last }) => last - first)).toEqual([-1])
})

test('distributes elements over several texts, none of which stays without a paragraph', () => {
  const contents: string[] = []
  const owner = (id: string): ContainerOwner & { claimContent(content: CBlockContainer): void } => ({
    id,
    containerKind: 'shape',
    onContentChanged() {},
    claimContent: content => void contents.push(describe(content, { withMarks: false })),
  })
  // The share is floor(3 / 2) = 1, so the first owner gets "a" and the last one gets the other
  // two.
  splitIntoTextBodies(textContainer('a¶b¶c'), {}, [owner('1'), owner('2')])
  // Here the share is floor(1 / 2) = 0. The first owner gets no elements, only the paragraph that
  // `fill` adds.
  splitIntoTextBodies(textContainer('a'), {}, [owner('3'), owner('4')])
  expect(contents).toEqual(['a', 'b¶c', '', 'a'])
})

test('draws tables with their own position once and above the text, and nothing on pages that do not exist', () => {
  const container = textContainer('a¶<b>¶<c>¶d')
  const drawn: number[] = []
  container.content.forEach((element, index) => {
    Object.defineProperty(element, 'drawPart', { value: () => drawn.push(index) })
  })
  // The table at index 1 gets its own position before the layout runs, so it is drawn last, after
  // 0, 2 and 3.
  Object.assign(container.content[1]!, { isInline: false })
  recalculateContainer(container)
  const renderer = new BoundsCollector({ width: 100, height: 100, widthMm: 100, heightMm: 100 })
  for (const page of [-1, 0, 1]) drawPage(container, page, renderer)
  expect(drawn).toEqual([0, 2, 3, 1])
  const { bottom } = getFullBounds(container, 0)
  expect(getFullBounds(container, 5).bottom).toBe(bottom)
})
