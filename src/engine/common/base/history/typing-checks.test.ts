/*
 * Checks when a typed character still counts as the latest typing, which depends on the action's
 * description, its age, the position and the marks around provisional text. The `type` helper
 * creates one point per letter at a chosen time, and the tests then query the resulting history.
 */
import { beforeEach, expect, test } from 'vitest'
import { objectRegistry } from '../object-registry'
import { platform } from '../platform'
import { History, useHistory } from './history'
import { Heading, letters } from './outline.test-model'
import { InputGroupMark } from './stream-only-changes'
import { isLastTypedItem, isTypingAt } from './typing-checks'
import { ActionDescription, ZylDFH } from './zyl-dfh'

const { TypeSpace, ComposeText, AutoCorrectText, Unnamed } = ActionDescription
let history: History
let heading: Heading

beforeEach(() => {
  history = useHistory(new History())
  heading = objectRegistry.whileLoading(() => new Heading())
})

const codeOf = (letter: string) => letter.charCodeAt(0)

function type(letter: string, description: number, time = 1000): void {
  // The replaced clock stays in place, so later checks measure age from the time of the latest
  // call.
  platform.now = () => time
  history.createPoint(description)
  letters.insert(heading, heading.letters.length, [letter])
}

test('finds the last typed item several actions back, if it is recent enough', () => {
  type(' ', TypeSpace, 1000)
  type('a', Unnamed, 1400)
  expect(isLastTypedItem(history, codeOf(' '), 1)).toBe(true)
  // The space is 1400 - 1000 = 400 ms old, and an age equal to the limit is still accepted.
  expect(isLastTypedItem(history, codeOf(' '), 1, 400)).toBe(true)
  expect(isLastTypedItem(history, codeOf(' '), 1, 399)).toBe(false)
  expect(isLastTypedItem(history, codeOf('a'), 0)).toBe(false)
  expect(isLastTypedItem(history, codeOf(' '), 2)).toBe(false)
  // The description counts as typing, but the last content change is a removal.
  history.createPoint(TypeSpace)
  letters.remove(heading, 1)
  expect(isLastTypedItem(history, codeOf('a'), 0)).toBe(false)
})

test('ignores provisional text of an input method', () => {
  type('x', ComposeText)
  history.add(new InputGroupMark(ZylDFH.InputGroupStart))
  letters.insert(heading, 1, ['y'])
  letters.remove(heading, 1)
  history.add(new InputGroupMark(ZylDFH.InputGroupEnd))
  // Searching backwards, the end mark hides the changes to 'y' until the start mark is reached,
  // which leaves the insertion of 'x'.
  expect(isLastTypedItem(history, codeOf('x'), 0)).toBe(true)
  letters.remove(heading, 0)
  expect(isLastTypedItem(history, codeOf('x'), 0)).toBe(false)
})

test('typing continues only at its own position in the latest action', () => {
  type('a', TypeSpace)
  type('b', AutoCorrectText)
  // 'b' was inserted at 1, so typing continues at 2.
  expect(isTypingAt(history, heading, 2)).toBe(true)
  expect(isTypingAt(history, heading, 2, codeOf('b'))).toBe(true)
  expect(isTypingAt(history, heading, 2, codeOf('a'))).toBe(false)
  expect(isTypingAt(history, heading, 1)).toBe(false)
  expect(isTypingAt(history, objectRegistry, 2)).toBe(false)
  history.undo()
  // Position 1 would fit 'a', but a point that can be redone follows it, so it isn't the latest
  // action.
  expect(isTypingAt(history, heading, 1)).toBe(false)
})
