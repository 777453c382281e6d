/*
 * Checks that secrets disappear from texts and page parameters while the rest stays readable.
 */
import { expect, test } from 'vitest'
import { shareableParameters, withoutSecrets } from './shareable-text'

// In the second text, `:20:7` is a position at the end of the address and stays. In the third,
// `:1b` isn't a number, so it goes with the query.
test.each([
  ['Failed: https://ann:pw@docs.test/a/b.pdf?token=abc#page=2 (404)', 'Failed: https://docs.test/a/b.pdf (404)'],
  ['at open (https://app.test/page.js?key=1:20:7)', 'at open (https://app.test/page.js:20:7)'],
  ['{"url":"http://docs.test/x?token=a:1b","n":1}', '{"url":"http://docs.test/x","n":1}'],
  ['What? 1/2 #3', 'What? 1/2 #3'],
])('only secrets are removed from the text "%s"', (text, expected) => {
  expect(withoutSecrets(text)).toBe(expected)
})

test('removes secrets and addresses from page parameters, however often they are encoded', () => {
  // `file`, `fileuri` and `dockey` are dropped for their names, `callback` for the slash in its
  // value.
  const query =
    'lang=zh-CN&file=a.pdf&fileuri=https%253A%252F%252Fdocs.test%252Fa&callback=%2Fsave%3Ftoken%3D1&dockey=1&type=mobile'
  expect(shareableParameters(new URLSearchParams(query))).toEqual([
    ['lang', 'zh-CN'],
    ['type', 'mobile'],
  ])
})
