/*
 * Turns short notations into paragraphs and asks `isSoleContentAt` about the hyperlink in each,
 * first in plain paragraphs and then in list items.
 */
import { expect, test } from 'vitest'
import { TestContainer } from '../paragraph/container.test-model'
import { textParagraph } from '../paragraph/paragraph.test-model'
import { isSoleContentAt } from './item-layout'

test('an item between line breaks or paragraph ends is alone in its line, except beside a list marker', () => {
  const parent = new TestContainer()
  const isAlone = (notation: string, isInList = false): boolean => {
    const paragraph = textParagraph(notation, { parent })
    if (isInList) paragraph.setNumPr(parent.addList({}).id)
    return isSoleContentAt(
      paragraph,
      paragraph.content.find(item => item.itemKind === 'hyperlink')!,
    )
  }
  // The last case is false because even a single space between the break and the link counts as
  // content.
  expect(['{a}', 'x{a}', '{a} x', 'x\n{a}\nx', 'x\n {a}'].map(notation => isAlone(notation))).toEqual([
    true,
    false,
    false,
    true,
    false,
  ])
  // The marker matters only if the backward walk reaches the paragraph's start; in the second case
  // it stops at the break.
  expect(['{a}', 'x\n{a}'].map(notation => isAlone(notation, true))).toEqual([false, true])
})
