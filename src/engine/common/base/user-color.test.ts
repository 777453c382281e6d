import { expect, test } from 'vitest'
import { userColorFromText } from './user-color'

test('an author has one colour, as a number and as a text', () => {
  expect(userColorFromText('ann')).toBe(`#${userColorFromText('ann', true).toString(16).padStart(6, '0')}`)
  expect(userColorFromText('ann')).not.toBe(userColorFromText('bob'))
})
