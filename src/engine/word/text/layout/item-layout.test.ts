import { expect, test } from 'vitest'
import { TestContainer } from '../paragraph/container.test-model'
import { textParagraph } from '../paragraph/paragraph.test-model'
import { isSoleContentAt } from './item-layout'

test('an item has its line for itself between breaks and the ends of a paragraph, but for the one with the list marker', () => {
  const parent = new TestContainer()
  const isAlone = (notation: string, isInList = false): boolean => {
    const paragraph = textParagraph(notation, { parent })
    if (isInList) paragraph.setNumPr(parent.addList({}).id)
    return isSoleContentAt(
      paragraph,
      paragraph.content.find(item => item.itemKind === 'hyperlink')!,
    )
  }
  expect(['{a}', 'x{a}', '{a} x', 'x\n{a}\nx', 'x\n {a}'].map(notation => isAlone(notation))).toEqual([
    ...[true, false, false, true, false],
  ])
  expect(['{a}', 'x\n{a}'].map(notation => isAlone(notation, true))).toEqual([false, true])
})
