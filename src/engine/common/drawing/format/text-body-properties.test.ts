/*
 * Pins the byte layout in which the history stores text body properties.
 */
import { expect, test } from 'vitest'
import { historyBytes } from '../../../../../test/random-records'
import { TextWrap } from '../../base/constants/drawing-codes'
import { CTextBodyProps } from './text-body-properties'

test('text body properties are stored with a flag before each value', () => {
  const props = new CTextBodyProps({ wrap: TextWrap.square })
  // The 19 fields before `wrap` are unset, so each stores a 0 flag and not its default.
  expect([...historyBytes(props)]).toEqual([...new Array(19).fill(0), 1, TextWrap.square, 0, 0, 0, 0, 0])
})
