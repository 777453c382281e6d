/*
 * Checks that the parser hands elements to records in document order, reports damaged texts, and
 * replaces escapes in two ways. The recorder returns itself for nested elements, so one log holds
 * the calls of all levels.
 */
import { expect, test } from 'vitest'
import { XmlSaxParser, type XmlRecord, decodeXmlText, parseXmlBool, unescapeXmlText } from './xml-sax-parser'

/** Returns a record that logs all elements and skips the content of elements named "skipped". */
function recorder(log: string[]): XmlRecord {
  const record: XmlRecord = {
    onStartNode(name, attributes, unescape) {
      const found = attributes()
      log.push(found ? `${name} ${[...found].map(([key, value]) => `${key}=${unescape(value)}`).join()}` : name)
      // Returning undefined makes the parser skip the content, so c never reaches the log and
      // `onEndNode` gets no child.
      return name === 'skipped' ? undefined : record
    },
    onEndNode(child, name) {
      log.push(`/${name}${child ? '' : ' passed over'}`)
    },
  }
  return record
}

test('passes the elements inside a record to that record', () => {
  const log: string[] = []
  const text = '<a><b x="1&amp;&#50;" y=""/><skipped z="3"><c/></skipped>text<d></d></a>'
  expect(new XmlSaxParser().parse(text, recorder(log))).toBe(true)
  expect(log).toEqual(['a', 'b x=1&2,y=', '/b', 'skipped z=3', '/skipped passed over', 'd', '/d', '/a'])
})

test('stops reading a damaged text and reports it as incomplete', () => {
  const deep = '<a>'.repeat(100_000)
  const log: string[] = []
  expect(new XmlSaxParser().parse(deep, recorder(log))).toBe(false)
  expect(log).toHaveLength(100_000)
  // The empty root record has no `onStartNode`, so the outermost element is skipped in a loop over
  // all 200,000 tags.
  expect(new XmlSaxParser().parse(deep + '</a>'.repeat(100_000), {})).toBe(true)
  // The end tag of "skipped" does not match the open b, so reading stops within the skipped
  // element.
  expect(new XmlSaxParser().parse('<a><skipped><b></skipped></a>', recorder([]))).toBe(false)
})

// The third column is the result of `decodeXmlText`, given only where it differs from that of
// `unescapeXmlText`.
test.each([
  ['a_b &', 'a_b &'],
  ['&lt;&gt;&quot;&apos;&amp;', `<>"'&`],
  ['&amp;lt; &unknown; &lt', '&lt; &unknown; &lt'],
  ['_x0041__x00e9_', 'Aé'],
  ['_x005F_x0041_ _x004g_ _x41_', '_x0041_ _x004g_ _x41_'],
  ['&#65;&#x1F600;', '&#65;&#x1F600;', 'A😀'],
  ['&amp;#65; &#95;x0041_', '&#65; &#95;x0041_', '&#65; _x0041_'],
  ['&#0;&#x110000;&#99999999999999999999;', '&#0;&#x110000;&#99999999999999999999;'],
])('unescapes %s', (text, unescaped, decoded = unescaped) => {
  expect([unescapeXmlText(text), decodeXmlText(text)]).toEqual([unescaped, decoded])
})

test('parseXmlBool reads "1", "true" and "on" as true', () => {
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
