import { expect, test } from 'vitest'
import { readRichText } from './rich-text'

test.each([
  ['<p>one</p><p>two</p>', 'one|two'],
  ['\n  <p>one\n  <b>two</b> <i>three</i></p>\n  <p>four</p>\n', 'one two three|four'],
  ['<p/><p>one</p><p></p><p/><p>two</p>', '|one|||two'],
  ['<p>one<br/>two</p><p><br/></p><p>three</p>', 'one|two||three'],
  ['<p>one &#13;two</p>', 'one |two'],
])('reads the paragraphs and line breaks of %j', (markup, lines) => {
  const segments = readRichText(`<?xml version="1.0"?><body>${markup}</body>`) ?? []
  expect(segments.map(({ text }) => text).join('')).toBe(lines.replaceAll('|', '\r'))
})
