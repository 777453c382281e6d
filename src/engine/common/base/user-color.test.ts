/*
 * Checks that both forms of a colour agree. With twelve colours, other pairs of names may share
 * one.
 */
import { expect, test } from 'vitest'
import { userColorFromText } from './user-color'

test('returns the same colour for an author as number and as text', () => {
  expect(userColorFromText('ann')).toBe(`#${userColorFromText('ann', true).toString(16).padStart(6, '0')}`)
  expect(userColorFromText('ann')).not.toBe(userColorFromText('bob'))
})
