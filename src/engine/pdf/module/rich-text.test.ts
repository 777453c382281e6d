/*
 * Checks how formatted annotation texts are read and written. The first test compares the joined
 * segment texts with the expected lines, where `|` stands for a carriage return. The second
 * follows the vertical position of a text through reading, writing as markup, and copying as a
 * binary record.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import { CPdfAnnotationProps } from '../annotations/annotation-props'
import { readAnnotationRecord, writeAnnotationRecord } from '../annotations/annotation-record'
import { PdfAnnotationType } from './pdf-codes'
import { readRichText, writeRichText } from './rich-text'

// The third case shows that empty paragraphs count as lines: `<p/>` before `one` gives a leading
// break, and the two empty ones after it give three breaks in a row.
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

// Each row has the style value, the offset read from it, and the word written back. Only the sign
// of a length counts, so `+3pt` comes back as `super`.
test.each([
  ['super', 0, 'super'],
  ['+3pt', 0, 'super'],
  ['sub', -0.01, 'sub'],
  ['-3pt', -0.01, 'sub'],
  ['baseline', undefined, undefined],
  ['0pt', undefined, undefined],
])('reads and writes text with the vertical alignment %s', (value, vertical, written) => {
  // The surrounding paragraph is superscript, so `baseline` and `0pt` pass only if the inner style
  // clears the inherited value.
  const markup = `<p style="vertical-align:super"><span style="vertical-align:${value}">text</span></p>`
  const segments = readRichText(markup)!
  expect(segments.map(segment => segment.vertical)).toEqual([vertical])
  expect(/vertical-align:(\w+)/.exec(writeRichText(segments))?.[1]).toBe(written)

  // Annotations are copied and saved as records.
  const stream = new MemoryStream()
  const props = new CPdfAnnotationProps({ type: PdfAnnotationType.FreeText, richContents: segments }).share()
  writeAnnotationRecord(stream, { type: PdfAnnotationType.FreeText, page: 0, AP: { i: 1 }, props })
  // Reading begins at the type byte, so the kind byte and the four bytes of the length are cut
  // off.
  const copy = readAnnotationRecord(new BinaryStreamReader(stream.getData().slice(5)))
  expect(copy?.props.richContents?.map(segment => segment.vertical)).toEqual([vertical])
})
