/*
 * Checks the escapes for XML content and attributes by writing the same text in both forms to one
 * stream and decoding each part.
 */
import { expect, test } from 'vitest'
import { MemoryStream } from './memory-stream'
import { utf8Decode } from './utf8'
import { writeXmlAttributeText, writeXmlContent } from './xml-escapes'

// In the fourth case, the control character becomes `_x0001_`, whose first underscore would
// complete `_x0041_`, so the earlier underscore is escaped too.
test.each<[text: string, content: string, attribute: string]>([
  ['a < "b" & \'c\'', 'a &lt; "b" &amp; &apos;c&apos;', "a &lt; &quot;b&quot; &amp; 'c'"],
  ['\0\t\n\r', '_x0000_\t\n_x000D_', '_x0000__x0009__x000A__x000D_'],
  ['_x0041_', '_x005F_x0041_', '_x005F_x0041_'],
  ['_x0041\x01', '_x005F_x0041_x0001_', '_x005F_x0041_x0001_'],
  ['_x_x00g1_', '_x_x00g1_', '_x_x00g1_'],
  ['\ud83d\ude00\ud83d\uffff', '😀_xD83D__xFFFF_', '😀_xD83D__xFFFF_'],
])('%j is written as %j in XML content, and as %j in an attribute', (text, content, attribute) => {
  const stream = new MemoryStream()
  writeXmlContent(stream, text)
  const end = stream.pos
  writeXmlAttributeText(stream, text)
  expect(utf8Decode(stream.getData(), 0, end)).toBe(content)
  expect(utf8Decode(stream.getData(), end)).toBe(attribute)
})
