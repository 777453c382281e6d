import { expect, test } from 'vitest'
import { addElement, removeElements } from './container-content'
import { CBlockContainer } from './block-container'
import '../text/registrations'

test('a new container holds one empty paragraph', () => {
  const container = new CBlockContainer()
  const [only] = container.content
  expect(container.content).toHaveLength(1)
  expect([only?.parent, only?.previous, only?.next, only?.index]).toEqual([container, undefined, undefined, 0])
  removeElements(container, 0)
  expect(container.content).toHaveLength(1)
  expect(container.content[0]).not.toBe(only)
  addElement(container, 2, container.createParagraph())
  expect(container.content).toHaveLength(1)
})
