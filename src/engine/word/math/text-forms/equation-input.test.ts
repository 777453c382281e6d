/*
 * Inserts several inputs into one slot in turn, so each step depends on the content, cursor and
 * format left by the one before.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import '../all-math'
import { createMathSlot } from '../slot/math-slot'
import { addText } from '../../text/run/run-content'
import { isTextRun } from '../../text/cursor/content-pos'
import { insertEquationInput } from './equation-input'
import { describeSlot } from './text-forms.test-model'

beforeEach(resetEngine)

test('inserts equations at the cursor, in the format that was named last', () => {
  const slot = createMathSlot()
  const [run] = slot.content.filter(isTextRun)
  addText(run!, 'xy')
  run!.cursor = 1
  insertEquationInput({ type: 'UnicodeEquation', body: 'a/b' }, slot)
  expect(describeSlot(slot)).toBe('xFraction[a; b]y')
  // The nested body is flattened to three texts, and each is parsed on its own.
  insertEquationInput({ type: 'LaTeXEquation', body: ['\\sqrt{c}', ['+', 'd']] }, slot)
  // Without a type, this is read as LaTeX because the previous call named that format.
  insertEquationInput({ body: '\\frac12' }, slot)
  expect(describeSlot(slot)).toContain('Radical[; c]+d')
  expect(describeSlot(slot)).toContain('Fraction[1; 2]')
  insertEquationInput('a/b', slot)
  expect(describeSlot(slot)).toContain('a/b')
})
