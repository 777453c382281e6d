/*
 * Checks how key presses are recognised as undo, redo or clipboard commands, and how Apple's text
 * keys are translated. Each case starts from a press without modifiers and adds those that are
 * held.
 */
import { expect, test } from 'vitest'
import { clipboardLetterOf, type CommandKey, undoStepOf, usualTextKey } from './command-keys'

const press = (key: string, details: Partial<CommandKey>): CommandKey => ({
  key,
  shiftKey: false,
  ctrlKey: false,
  metaKey: false,
  ...details,
})

// A Latin letter in `key` counts before the position in `code`, so the French Z at KeyW undoes.
// The position decides only for other scripts, as with "я" at KeyZ.
test.each<[key: string, held: Partial<CommandKey>, step: 'undo' | 'redo' | undefined]>([
  ['z', { ctrlKey: true }, 'undo'],
  ['z', { metaKey: true }, 'undo'],
  ['y', { ctrlKey: true }, 'redo'],
  ['Z', { metaKey: true, shiftKey: true }, 'redo'],
  // A Russian and a French keyboard.
  ['я', { code: 'KeyZ', ctrlKey: true }, 'undo'],
  ['z', { code: 'KeyW', ctrlKey: true }, 'undo'],
  // AltGr on a Polish keyboard types a letter.
  ['ż', { code: 'KeyZ', ctrlKey: true, altKey: true }, undefined],
  ['z', {}, undefined],
  ['a', { ctrlKey: true }, undefined],
])('undo and redo have the same keys on all keyboards: "%s" with %j is %s', (key, details, step) => {
  expect(undoStepOf(press(key, details))).toBe(step)
})

test('the keys of the clipboard are found by their letter', () => {
  // "X" is found as "x", because letters are compared in lower case.
  const letters = ['c', 'X', 'v', 'b', 'Enter'].map(key => clipboardLetterOf(press(key, { ctrlKey: true })))
  expect(letters).toEqual(['c', 'x', 'v', undefined, undefined])
  expect(clipboardLetterOf(press('c', {}))).toBeUndefined()
})

test.each<[key: string, held: Partial<CommandKey>, usual: string]>([
  ['ArrowLeft', { metaKey: true }, 'Home'],
  ['ArrowDown', { metaKey: true, shiftKey: true }, 'Ctrl+Shift+End'],
  ['ArrowRight', { altKey: true }, 'Ctrl+ArrowRight'],
  ['Backspace', { altKey: true }, 'Ctrl+Backspace'],
  ['ArrowUp', { ctrlKey: true }, 'Ctrl+ArrowUp'],
  ['l', { altKey: true }, 'l'],
])('the key "%s" of an Apple keyboard with %j is %s on others', (key, held, usual) => {
  const { ctrlKey, metaKey, shiftKey, key: name } = usualTextKey(press(key, held))
  // Control and the command key are written alike, because usualTextKey leaves the command key as
  // it is unless an arrow is pressed with it.
  expect(`${ctrlKey || metaKey ? 'Ctrl+' : ''}${shiftKey ? 'Shift+' : ''}${name}`).toBe(usual)
})
