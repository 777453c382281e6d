/*
 * Tests the building blocks of the JSON formats on small records: renamed and nested fields,
 * units, cleared and invalid values, and the choice of a record type by name. Two shared formats,
 * one nested in the other, serve the first two tests.
 */
import { expect, test } from 'vitest'
import { bool, clearable, double, enumeration, list, nested, record, string } from '../base/records/records'
import { jsonObject, oneOf, textOrNumber, twips } from './json-forms'

class Indent extends record({ Left: clearable(double), FirstLine: double }) {}
class Props extends record({ name: string, keepNext: bool, Indent: nested(Indent), tabs: list(double) }) {}

/**
 * FirstLine is left out of JSON altogether, so it wouldn't survive a round trip.
 */
const indent = jsonObject(Indent, { Left: ['start.w', twips], FirstLine: false })
const form = jsonObject(Props, { Indent: ['ind', indent], keepNext: 'flags.next' }, 'props')

test('fields can have different names and units in JSON, and be part of nested objects', () => {
  // 25.4 mm are one inch, or 1440 twips. The name is unset and must not appear in the object.
  const props = new Props({ keepNext: false, Indent: new Indent({ Left: 25.4 }), tabs: [1] })
  const object = form.toPlain(props)
  expect(object).toEqual({ ind: { start: { w: 1440 } }, flags: { next: false }, tabs: [1], type: 'props' })
  expect(form.fromPlain(JSON.parse(JSON.stringify(object)))?.isEqual(props)).toBe(true)
})

test('null clears fields that can be cleared, and is ignored elsewhere like other invalid values', () => {
  const cleared = new Indent({ Left: null })
  expect(indent.toPlain(cleared)).toEqual({ start: { w: null } })
  expect(indent.fromPlain({ start: { w: null } })?.isEqual(cleared)).toBe(true)
  // Of these values only the 1 among the tabs is usable. The type isn't compared when reading, so
  // "other" doesn't prevent the rest from being read.
  const plain = { name: 7, flags: null, ind: 'wide', tabs: [{}, 1, null, 'x'], type: 'other' }
  expect(form.fromPlain(plain)?.isEqual(new Props({ tabs: [1] }))).toBe(true)
  expect([form.fromPlain(null), form.fromPlain('x'), twips.fromPlain(1e300)]).toEqual([undefined, undefined, undefined])
})

test('a name distinguishes several kinds of records, and a text that is written like a number becomes one', () => {
  class Dot extends record({ type: enumeration({ dot: 1 }), size: double }) {
    override readonly type = 1
  }
  // The inner format leaves out the numeric type, since oneOf writes its name under objType.
  const shapes = oneOf<Dot>({ dot: [1, jsonObject(Dot, { type: false })] }, 'objType')
  expect(shapes.toPlain(new Dot({ size: 2 }))).toEqual({ size: 2, objType: 'dot' })
  expect([shapes.fromPlain({ size: 2, objType: 'dot' })?.size, shapes.fromPlain({ objType: 'line' })]).toEqual([
    2,
    undefined,
  ])
  // "07" stays text because the number 7 would not turn back into the same string.
  expect(['w', '7', '07', ''].map(text => textOrNumber.toPlain(text))).toEqual(['w', 7, '07', ''])
})
