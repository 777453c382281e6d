/*
 * Checks both ways of replacing escapes, with and without numeric references, and the reading of
 * booleans.
 */
import { expect, test } from 'vitest'
import { decodeXmlText, parseXmlBool, unescapeXmlText } from './xml-text'

// Replacement is a single pass: "&amp;#65;" becomes "&#65;" and is not decoded again to "A".
// Numbers of 0 or above 0x10ffff stay as written.
test.each([
  ['a_b &', 'a_b &'],
  ['&lt;&gt;&quot;&apos;&amp;', `<>"'&`],
  ['&amp;lt; &unknown; &lt', '&lt; &unknown; &lt'],
  ['_x0041__x00e9_', 'Aé'],
  ['_x005F_x0041_ _x004g_ _x41_', '_x0041_ _x004g_ _x41_'],
  ['&#65;&#x1F600;', '&#65;&#x1F600;', 'A😀'],
  ['&amp;#65; &#95;x0041_', '&#65; &#95;x0041_', '&#65; _x0041_'],
  ['&#0;&#x110000;&#99999999999999999999;', '&#0;&#x110000;&#99999999999999999999;'],
])('%s', (text, unescaped, decoded = unescaped) => {
  expect([unescapeXmlText(text), decodeXmlText(text)]).toEqual([unescaped, decoded])
})

test('truth in attributes', () => {
  expect(['1', 'true', 'on', '0', 'false', 'off', ''].map(parseXmlBool)).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
    false,
  ])
})
