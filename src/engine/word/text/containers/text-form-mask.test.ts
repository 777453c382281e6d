/*
 * Checks that a mask accepts unfinished text, is complete only at full length, and supplies fixed
 * characters that were left out.
 */
import { expect, test } from 'vitest'
import { TextFormMask } from './text-form-mask'

test('a mask restricts what can be typed and fills in its fixed characters', () => {
  const date = new TextFormMask('99/99')
  expect(['', '1', '12/', '12/3', '1a', '123', '12/345'].map(text => date.accepts(text))).toEqual([
    true,
    true,
    true,
    true,
    false,
    false,
    false,
  ])
  expect(['12/3', '12/34'].map(text => date.isComplete(text))).toEqual([false, true])
  expect(['1234', '12/34', '12', '1x', '12345'].map(text => date.correct(text))).toEqual([
    '12/34',
    '12/34',
    '12',
    undefined,
    undefined,
  ])
  // The question mark isn't the fixed hyphen, so the hyphen is added first and "X" takes the
  // question mark.
  expect(new TextFormMask('AO-X').correct('ä7?')).toBe('ä7-?')
})
