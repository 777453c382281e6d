/*
 * Checks which links can lead out of the document, which go to a place inside it and how typed
 * addresses are completed. `platform.openAddress` is replaced before each test by a recorder, so
 * `opened` holds the exact addresses passed on.
 */
import { beforeEach, expect, test } from 'vitest'
import { completeAddress, openLink, registerPlaceOpener } from './links'
import { platform } from './platform'

let opened: string[]

beforeEach(() => {
  opened = []
  platform.openAddress = url => void opened.push(url)
})

test.each([
  ['https://example.com/a b?q=ü#top', 'https://example.com/a%20b?q=%C3%BC#top'],
  [' HTTP://Example.com ', 'http://example.com/'],
  ['www.example.com', 'http://www.example.com/'],
  ['mailto:ann@example.com', 'mailto:ann@example.com'],
  ['tel:+49123', 'tel:+49123'],
])('opens %s as %s', (link, address) => {
  expect(openLink(link)).toBe(true)
  expect(opened).toEqual([address])
})

// Addresses without a scheme, such as 'page.html', fail to parse because no base is given. The URL
// parser drops a line break inside a scheme, so the check still sees "javascript:", and it takes a
// drive letter for a scheme.
test.each([
  'vbscript:msgbox(1)',
  ' java\nscript:alert(1)',
  '\u0001javascript:alert(1)',
  'data:text/html,<script>alert(1)</script>',
  'file:///etc/passwd',
  'C:\\notes.txt',
  'intent://scan/#Intent;end',
  'page.html',
  '//example.com',
  '',
])('refuses to open %j', link => {
  expect(openLink(link)).toBe(false)
  expect(opened).toEqual([])
})

test('asks the editor to open a place in the document and returns whether it exists', () => {
  expect(openLink('#Sheet2!A1')).toBe(false)
  registerPlaceOpener(placeName => placeName === 'Sheet2!A1')
  expect(openLink('#Sheet2!A1')).toBe(true)
  expect(openLink('#Sheet3!A1')).toBe(false)
  expect(openLink('ppaction://program')).toBe(false)
  expect(opened).toEqual([])
})

test.each([
  ['example.com/a', 'http://example.com/a'],
  [' https://example.com ', 'https://example.com'],
  ['joan@example.com', 'mailto:joan@example.com'],
  ['tel:+49123', 'tel:+49123'],
  ['', undefined],
  ['example', undefined],
  ['vbscript:x', undefined],
])('completes the typed address %j to %j', (typed, address) => {
  expect(completeAddress(typed)).toBe(address)
})
