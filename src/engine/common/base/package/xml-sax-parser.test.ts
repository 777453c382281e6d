import { expect, test } from 'vitest'
import { XmlSaxParser, type XmlRecord } from './xml-sax-parser'

/** Takes every element but those that are named "skipped". */
function recorder(log: string[]): XmlRecord {
  const record: XmlRecord = {
    onStartNode(name, attributes, unescape) {
      const found = attributes()
      log.push(found ? `${name} ${[...found].map(([key, value]) => `${key}=${unescape(value)}`).join()}` : name)
      return name === 'skipped' ? undefined : record
    },
    onEndNode(child, name) {
      log.push(`/${name}${child ? '' : ' passed over'}`)
    },
  }
  return record
}

test('records get the elements inside of them', () => {
  const log: string[] = []
  const text = '<a><b x="1&amp;&#50;" y=""/><skipped z="3"><c/></skipped>text<d></d></a>'
  expect(new XmlSaxParser().parse(text, recorder(log))).toBe(true)
  expect(log).toEqual(['a', 'b x=1&2,y=', '/b', 'skipped z=3', '/skipped passed over', 'd', '/d', '/a'])
})

test('damaged texts end, and count as incomplete', () => {
  const deep = '<a>'.repeat(100_000)
  const log: string[] = []
  expect(new XmlSaxParser().parse(deep, recorder(log))).toBe(false)
  expect(log).toHaveLength(100_000)
  expect(new XmlSaxParser().parse(deep + '</a>'.repeat(100_000), {})).toBe(true)
  expect(new XmlSaxParser().parse('<a><skipped><b></skipped></a>', recorder([]))).toBe(false)
})
