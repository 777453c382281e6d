/*
 * Checks `aboutLines` with incomplete data: an empty mail and a number as `info` give no line, and
 * a web address without a scheme gets one in its link but not in its text.
 */
import { expect, test } from 'vitest'
import { aboutLines } from './about-page'

test('the About page lists the customer, then the maker, and leaves out missing information', () => {
  const customer = { name: 'Boats', mail: '', phone: '+49 1', info: 7, www: 'boats.example' }
  const maker = { name: 'Editors', address: '', www: 'HTTPS://editors.example/' }
  expect(aboutLines(customer, maker)).toEqual([
    { text: '+49 1', link: 'tel:+49 1' },
    { text: 'Boats' },
    { text: 'boats.example', link: 'http://boats.example' },
    { text: 'Editors' },
    { text: 'editors.example', link: 'HTTPS://editors.example/' },
  ])
  expect(aboutLines(undefined, { name: '', address: '', www: '' })).toEqual([])
})
