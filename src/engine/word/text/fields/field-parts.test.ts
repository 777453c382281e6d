/*
 * Selects the parts of a field made of characters, replaces its instruction and removes its code,
 * comparing the paragraph as a short text after each step. Every test starts from `open`, which
 * puts the field between the letters a and b.
 */
import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { CParagraph } from '../paragraph/paragraph'
import { describe } from '../paragraph/paragraph.test-model'
import type { CFieldCharGroup } from './complex-field'
import { createFieldRuns } from './field-char'
import { TestFieldDocument } from './field-document.test-model'
import { removeFieldCode, selectFieldPart, setInstruction } from './field-parts'
import { createTextRun } from './field-result'

let history: History

// Each test gets its own history, so that undoing can't reach into the changes of another test.
beforeEach(() => {
  history = useHistory(new History())
})

function open(instruction: string): { readonly paragraph: CParagraph; readonly field: CFieldCharGroup } {
  const paragraph = new CParagraph()
  paragraph.fill([createTextRun('a'), ...createFieldRuns(instruction, { result: '12' }), createTextRun('b')])
  const document = new TestFieldDocument([paragraph])
  const [field] = document.fields.fields
  // Only a field made of characters has `begin`, so this check also narrows the type for the
  // callers.
  if (!field || !('begin' in field)) throw new Error('The field is made of characters')
  return { paragraph, field }
}

/**
 * Writes each field character as `#` and each character of the instruction as `i`, so `REF` with
 * the result 12 gives `a#iii#12#b`. Square brackets mark the selection.
 */
function look(paragraph: CParagraph): string {
  return describe(paragraph).replaceAll('|', '').replaceAll('<13>', '#').replaceAll('<14>', 'i')
}

test.each([
  ['field', 'a[#iii#12#]b'],
  ['instruction', 'a#[iii]#12#b'],
  ['result', 'a#iii#[12]#b'],
] as const)('selects the %s', (part, expected) => {
  const { paragraph, field } = open('REF')
  expect(selectFieldPart(field, part)).toBe(true)
  expect(look(paragraph)).toBe(expected)
})

test.each(['REF x', 'PAGE'])('replaces the instruction %s and keeps the result', instruction => {
  const { paragraph, field } = open(instruction)
  const before = look(paragraph)
  history.createPoint()
  setInstruction(field, 'SEQ')
  // The three signs of `SEQ` replace the old ones, while 12 stays, because setting an instruction
  // doesn't calculate the result again.
  expect([field.instructionText, look(paragraph)]).toEqual(['SEQ', 'a#iii#12#b'])
  history.undo()
  expect([field.instructionText, look(paragraph)]).toEqual([instruction, before])
})

test('removing the code of a field leaves ordinary text', () => {
  const { paragraph, field } = open('HYPERLINK "x"')
  removeFieldCode(field)
  expect(look(paragraph)).toBe('a12b')
})
