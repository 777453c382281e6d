/*
 * Checks that records survive the way into file bytes or XML attributes and back. Three binary
 * formats build on the same numbers for `Props` and go through the same tests, where a form writes
 * a record to a stream and reads it again, intact, altered or cut off. Later tests pair differing
 * declarations of one record to pin down how unknown fields, cleared fields, wrong counts and
 * repeated records are handled.
 */
import { describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { BinaryStreamReader } from '../binary-stream-reader'
import { MemoryStream } from '../memory-stream'
import {
  attributeBlock,
  attributes,
  countedRecords,
  propertyList,
  recordList,
  recordsOf,
  SharedReading,
  type Form,
} from './forms'
import {
  bool,
  clearable,
  double,
  enumeration,
  int32,
  list,
  nested,
  nullable,
  part,
  record,
  scaled,
  string,
  type Kind,
} from './records'

const Jc = { Right: 0, Left: 1, Center: 2 } as const
class Indent extends record({ Left: double, FirstLine: double }) {}
class TabStop extends record({ Pos: double, Name: string }) {}
class Props extends record({
  Jc: enumeration(Jc).default(Jc.Left),
  KeepNext: bool,
  Level: int32,
  Width: double,
  Style: string,
  Indent: part(Indent),
  Tabs: list(nested(TabStop)),
}) {}

/**
 * Converts to whole numbers when writing: 25.4 becomes 1440 here and 914400 with `emu`. Values
 * that don't scale to a whole number would not come back exactly, so the round trips use 25.4 or 0
 * for these fields.
 */
const twips = scaled(int32, 1440 / 25.4)
const emu = scaled(int32, 36000)
const indentProperties = propertyList(Indent, { Left: [0, twips], FirstLine: [4, twips] })
const tabRecords = recordList(TabStop, { Pos: 1, Name: 2 })
const simple = { Jc: 2, KeepNext: 5, Level: 6, Width: 7, Style: 8 }

const forms: [name: string, form: Form<Props>][] = [
  [
    'propertyList',
    propertyList(Props, { ...simple, Indent: [0, indentProperties], Tabs: [1, recordsOf(0, tabRecords)] }),
  ],
  ['recordList', recordList(Props, { ...simple, Indent: [0, indentProperties], Tabs: [1, recordsOf(9, tabRecords)] })],
  [
    'attributeBlock',
    attributeBlock(Props, simple, {
      Indent: [0, attributeBlock(Indent, { Left: [0, emu], FirstLine: [1, emu] })],
      Tabs: [1, countedRecords(tabRecords)],
    }),
  ],
]

/**
 * Forms are kinds too, so this serves single records as well as lists of records. The result is
 * the bare body, without a length before it.
 */
function written<Value>(kind: Kind<Value, unknown>, value: Value): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  kind.write(stream, value)
  return stream.getData()
}

/**
 * Picks zero, false and the empty string as well as undefined, because a format must keep a set
 * but falsy value apart from an unset one. An `Indent` whose `Left` is undefined has no content
 * and counts as unset.
 */
function randomProps(random: Random): Props {
  const pick = random.pick.bind(random)
  return new Props({
    Jc: pick(Jc.Right, Jc.Center, undefined),
    KeepNext: pick(true, false, undefined),
    Level: pick(0, -1, undefined),
    Width: pick(0, 1.25, undefined),
    Style: pick('', 'é€', undefined),
    Indent: new Indent({ Left: pick(25.4, 0, undefined) }),
    Tabs: pick([new TabStop({ Pos: 1 }), new TabStop({ Name: 'a' })], undefined),
  })
}

// Each declaration is wrapped in a function so that it throws inside `expect`. In the second case
// `Name` isn't listed and keeps its own name, which collides with the one given to `Pos`. In the
// third, `Indent` is neither excluded nor storable as text.
test.each([
  ['a number that is given twice', () => propertyList(TabStop, { Pos: 1, Name: 1 }), 'Pos and Name'],
  ['a name that is given twice', () => attributes(TabStop, { Pos: 'Name' }), 'Pos and Name'],
  ['a record as an attribute', () => attributes(Props), 'Indent'],
])('%s throws when the module loads', (_name, declare, fields) => {
  expect(declare).toThrow(fields)
})

describe.each(forms)('%s', (_name, form) => {
  test('reads back random records', () => {
    const random = new Random(4)
    for (let round = 0; round < 500; round++) {
      const props = randomProps(random)
      const reader = new BinaryStreamReader(written(form, props))
      expect(form.read(reader).toObject()).toEqual(props.toObject())
      // A correct result isn't enough: the form must also use up all bytes and not report intact
      // data as damaged.
      expect([reader.bytesLeft, reader.damaged]).toEqual([0, false])
    }
  })

  test('reads damaged data to its end and reports cut-off data', () => {
    const random = new Random(5)
    for (let round = 0; round < 1000; round++) {
      const bytes = written(form, randomProps(random))
      // Passes if reading neither throws nor hangs; the values read don't matter. A body without
      // set fields can have no bytes at all, and writing past the end of a typed array changes
      // nothing.
      bytes[random.below(bytes.length)] = random.below(256)
      form.read(new BinaryStreamReader(bytes))
    }
    // Only `Style` is set, so the cut falls inside its text, even in the attribute block, where
    // the last byte is the end mark 0xfb.
    const cut = new BinaryStreamReader(written(form, new Props({ Style: 'Heading' })).subarray(0, -3))
    form.read(cut)
    expect(cut.damaged).toBe(true)
  })
})

// `Style` is written last, so it only comes back if the reader skipped exactly the bytes of
// `Width` and of the wider `Level` before it.
test("a property list skips fields that its table doesn't contain or stores in another size", () => {
  const newer = propertyList(Props, { Width: 7, Level: [5, double], Style: 8 })
  const older = propertyList(Props, { Level: 5, Style: 8 })
  const read = older.read(new BinaryStreamReader(written(newer, new Props({ Width: 1, Level: 2, Style: 'a' }))))
  expect(read.toObject()).toEqual({ Style: 'a' })
})

test('a file contains no cleared fields, and set ones are stored like ordinary fields', () => {
  const clearing = {
    Width: clearable(double),
    Level: nullable(int32),
    Style: nullable(string),
    Indent: nullable(nested(Indent)),
  }
  class Clearing extends record(clearing) {}
  class Plain extends record({ Width: double, Level: int32, Style: string, Indent: nested(Indent) }) {}
  const cleared = new Clearing({ Width: null, Level: null, Style: null, Indent: null })
  const set = { Width: 25.4, Level: 3, Style: 'a', Indent: new Indent({ Left: 1 }) }
  const numbers = { Width: [1, twips], Level: 2, Style: 3 } as const
  const indent = { Indent: [4, indentProperties] } as const
  const blockOf = (type: typeof Clearing | typeof Plain) => attributeBlock(type, numbers, indent)
  expect(written(propertyList(Clearing, { ...numbers, ...indent }), cleared)).toHaveLength(0)
  expect(written(recordList(Clearing, { ...numbers, ...indent }), cleared)).toHaveLength(0)
  expect([...written(blockOf(Clearing), cleared)]).toEqual([0xfa, 0xfb])
  expect(attributes(Clearing, { Indent: false }).write(cleared).size).toBe(0)
  // On its own, a clearable kind writes a flag before the value. Its `inFiles` kind drops the
  // flag, so both classes must produce identical bytes.
  expect(written(blockOf(Clearing), new Clearing(set))).toEqual(written(blockOf(Plain), new Plain(set)))
})

test('a list ends with its record, whatever count it declares', () => {
  class Counts extends record({ Numbers: list(int32), After: int32 }) {}
  const form = propertyList(Counts, { Numbers: 1, After: 2 })
  const bytes = written(form, new Counts({ Numbers: [5, 6], After: 7 }))
  // The count comes after the type, the value type and the length.
  bytes[6] = 3
  const reader = new BinaryStreamReader(bytes)
  // The declared count is now 3, but the bytes of the field end after 5 and 6. The list stops
  // there and marks the stream as damaged, and `After` is still read from its own place.
  expect([form.read(reader).toObject(), reader.damaged]).toEqual([{ Numbers: [5, 6], After: 7 }, true])
})

// `Left` precedes the unknown attribute 9 because entries follow the field order of the record.
// The rest of the first record is skipped, and the second starts at its own length.
test('an unknown attribute ends only its own record', () => {
  const newer = attributeBlock(Indent, { Left: 0, FirstLine: 9 })
  const older = attributeBlock(Indent, { Left: 0 })
  const indents = written(countedRecords(newer), [new Indent({ Left: 1, FirstLine: 2 }), new Indent({ Left: 3 })])
  const read = countedRecords(older).read(new BinaryStreamReader(indents))
  expect(read?.map(indent => indent.Left)).toEqual([1, 3])
})

test('SharedReading returns the same record for equal bytes', () => {
  const records = [25.4, 50.8, 25.4].map(left => written(indentProperties, new Indent({ Left: left })))
  const reader = new BinaryStreamReader(new Uint8Array(records.flatMap(bytes => [...bytes])))
  const shared = new SharedReading(indentProperties)
  const [first, second, third] = records.map(bytes => shared.read(reader, bytes.length))
  expect(third).toBe(first)
  // No bytes may be left, so the reader has to advance even when an earlier record is returned.
  expect([first?.Left, second?.Left, reader.bytesLeft]).toEqual([25.4, 50.8, 0])
})

test('XML attributes omit defaults and can use other names, words and units', () => {
  // A string renames a field, a pair also replaces its kind, and false leaves it out. `Level` and
  // `Style` aren't listed and keep their own names.
  const form = attributes(Props, {
    Jc: ['jc', enumeration({ start: Jc.Left, end: Jc.Right, center: Jc.Center })],
    KeepNext: 'keepNext',
    Width: ['w', twips],
    Indent: false,
    Tabs: false,
  })
  const props = new Props({ Jc: Jc.Center, KeepNext: true, Width: 25.4, Style: 'a' })
  const texts = form.write(props)
  expect(Object.fromEntries(texts)).toEqual({ jc: 'center', keepNext: '1', w: '1440', Style: 'a' })
  expect(form.read(texts).isEqual(props)).toBe(true)
  expect(form.write(new Props({ Jc: Jc.Left })).size).toBe(0)
  const foreign = { w: 'wide', Level: '', keepNext: 'off' }
  // Text that isn't a number leaves `Width` and `Level` unset, while the missing `jc` yields the
  // default, shown under its name in `Props`.
  expect(form.read(new Map(Object.entries(foreign))).toObject()).toEqual({ Jc: 'Left', KeepNext: false })
})
