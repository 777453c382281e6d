/*
 * Checks the operations of records, mostly on one type that mixes scalar, nested, listed and
 * clearable fields. For random records, the expected merge and intersection are computed
 * separately on the plain objects from `toObject`, so records and plain objects must agree on the
 * rules. The other tests cover what random values don't reach: damaged or endlessly nested bytes,
 * read-only values, defaults, unsuitable input, tables longer than a 32-bit mask and the exact
 * bytes of the "flags" form.
 */
import { describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { BinaryStreamReader } from '../binary-stream-reader'
import { MemoryStream } from '../memory-stream'
import {
  bool,
  byte,
  clearable,
  double,
  enumeration,
  int32,
  later,
  list,
  nested,
  nullable,
  part,
  record,
  string,
  type AnyRecord,
  type FieldRecord,
  type PlainObject,
} from './records'

const Align = { Baseline: 0, Super: 1, Sub: 2 } as const
class Color extends record({ r: byte, g: byte, Auto: bool }) {}
class Fonts extends record({ Latin: clearable(string), EastAsia: clearable(string), Hint: int32.default(3) }) {}
class TabStop extends record({ Pos: double, Kind: int32 }) {}
/**
 * Color and Fonts are both records, but Color is `nested` and is merged or compared as one value,
 * while Fonts is a `part` that is merged field by field and reads as an empty record when unset.
 */
class Format extends record({
  Bold: bool.default(false),
  Size: double.default(10),
  Color: nested(Color),
  Align: enumeration(Align),
  Fonts: part(Fonts),
  Tabs: list(nested(TabStop)),
  Spacing: clearable(double),
  Note: string.aside,
}) {}

function randomFormat(random: Random): Format {
  const pick = random.pick.bind(random)
  // Undefined is listed twice to leave many fields unset. Size can be 10, its default, because a
  // set default must stay distinct from an unset field.
  return new Format({
    Bold: pick(true, false, undefined, undefined),
    Size: pick(10, 10.5, undefined, undefined),
    Color: pick(new Color({ r: pick(1, 2) }), new Color(), undefined, undefined),
    Align: pick(Align.Baseline, Align.Sub, undefined, undefined),
    Fonts: new Fonts({ Latin: pick('Arimo', 'Tinos', null, undefined), Hint: pick(0, 1, undefined, undefined) }),
    Tabs: pick([], [new TabStop({ Pos: pick(1, 2) }), new TabStop({ Kind: 1 })], undefined, undefined),
    Spacing: pick(1, 2, null, undefined),
    Note: pick('a', 'b', undefined, undefined),
  })
}

function bytesOf(value: FieldRecord): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  value.write(stream)
  return stream.getData()
}

/** Merges plain objects by the same rule as records, field by field. */
function mergedFields(lower: PlainObject, upper: PlainObject): PlainObject {
  const merged = { ...lower }
  for (const [name, value] of Object.entries(upper)) {
    // A null in `upper` is skipped: Spacing 2 merged with null stays 2. The recursion applies the
    // same rule to the fields of Fonts.
    if (value !== null) merged[name] = name === 'Fonts' ? mergedFields(asFields(lower.Fonts), asFields(value)) : value
  }
  return withoutEmptyPart(merged)
}

function commonFields(a: PlainObject, b: PlainObject): PlainObject {
  const common: PlainObject = {}
  for (const [name, value] of Object.entries(a)) {
    // A field that only `a` has is dropped, because `JSON.stringify(undefined)` is undefined and
    // equals no text. Two nulls are equal and stay.
    if (name === 'Fonts') common[name] = commonFields(asFields(value), asFields(b[name]))
    else if (JSON.stringify(value) === JSON.stringify(b[name])) common[name] = value
  }
  return withoutEmptyPart(common)
}

function asFields(value: unknown): PlainObject {
  return Object.fromEntries(Object.entries(value ?? {}))
}

/**
 * `toObject` leaves out a part without set fields, so the expected objects must do so too.
 */
function withoutEmptyPart({ Fonts: fonts, ...others }: PlainObject): PlainObject {
  return Object.keys(asFields(fonts)).length === 0 ? others : { ...others, Fonts: fonts }
}

test('random records are merged, intersected, compared and read back by the same rules as plain objects', () => {
  const random = new Random(1)
  for (let round = 0; round < 3000; round++) {
    const a = randomFormat(random)
    const b = randomFormat(random)
    const fieldsOfA = a.toObject()
    const fieldsOfB = b.toObject()

    // `merge` and `intersect` change the record they are called on, hence the copies. The last
    // expectation of the round checks that `a` and `b` are untouched.
    expect(a.copy().merge(b).toObject()).toEqual(mergedFields(fieldsOfA, fieldsOfB))
    expect(a.copy().intersect(b).toObject()).toEqual(commonFields(fieldsOfA, fieldsOfB))
    // Note is marked "aside", and `isEqual` ignores such fields unless its second argument is
    // true.
    const compared = [fieldsOfA, fieldsOfB].map(({ Note: _, ...fields }) => JSON.stringify(fields))
    expect(a.isEqual(b)).toBe(compared[0] === compared[1])
    expect(new Format().read(new BinaryStreamReader(bytesOf(a))).toObject()).toEqual(fieldsOfA)
    expect(new Format().setFromObject(fieldsOfA).isEqual(a, true)).toBe(true)
    expect([a.toObject(), b.toObject()]).toEqual([fieldsOfA, fieldsOfB])
  }
})

test("a field can't have the name of an operation", () => {
  // @ts-expect-error: it would hide the operation
  record({ copy: bool })
})

test('reads a record from damaged data', () => {
  const random = new Random(2)
  for (let round = 0; round < 3000; round++) {
    const bytes = bytesOf(randomFormat(random))
    for (let i = 0; i < 3; i++) bytes[random.below(bytes.length)] = random.below(256)
    const damaged = new Format().read(new BinaryStreamReader(bytes, random.below(bytes.length)))
    // The values are unpredictable here, so this only requires that reading doesn't throw and that
    // the result can be copied and compared.
    expect(damaged.copy().isEqual(damaged)).toBe(true)
  }
})

test('limits how deeply a record can be nested in itself', () => {
  class Endless extends record({ Before: later((): AnyRecord => Endless) }) {
    /**
     * `declare` emits no code. A real class field could hide the accessor on the prototype.
     */
    declare Before: Readonly<Endless> | undefined
  }
  const masks = new MemoryStream()
  // Before is row 0, so a mask of 1 announces one more nested record: 100,000 levels, which must
  // end as damaged data and not as a stack overflow.
  for (let i = 0; i < 100_000; i++) masks.writeInt32(1)
  const reader = new BinaryStreamReader(masks.getData())
  new Endless().read(reader)
  expect(reader.damaged).toBe(true)
})

describe('values inside a record are read-only', () => {
  test('changing a record that another one contains throws, and changing its copy does not', () => {
    const color = new Color({ r: 1 })
    const format = new Format({ Color: color, Tabs: [new TabStop()] })
    expect(() => (color.r = 2)).toThrow('Color is held elsewhere')
    // If Tabs were unset, the assignment to the fresh array would succeed and this expectation
    // would fail.
    expect(() => Object.assign(format.Tabs ?? [], { 0: null })).toThrow(TypeError)
    const changed = color.copy()
    changed.r = 2
    expect([changed.r, format.Color?.r]).toEqual([2, 1])
  })

  test('an empty part is read-only too', () => {
    const format = new Format()
    // An unset part is read as the `empty` record of its kind, which all records of this type
    // share. Writing to it would show up in each of them.
    expect(() => {
      // @ts-expect-error: the compiler refuses it too
      format.Fonts.Hint = 1
    }).toThrow('held elsewhere')
    expect([format.Fonts.Hint, format.isEmpty()]).toEqual([undefined, true])
    const fonts = new Fonts()
    format.Fonts = fonts
    expect(() => (fonts.Hint = 1)).toThrow('held elsewhere')
  })
})

test('setDefaults also sets the defaults in parts, and leaves fields without a default unset', () => {
  // Align.Sub is missing from the result: a value without a default is removed, not kept.
  expect(new Format({ Align: Align.Sub }).setDefaults().toObject()).toEqual({
    Bold: false,
    Size: 10,
    Fonts: { Hint: 3 },
  })
})

test('setFromObject sets suitable values and clears missing ones on request', () => {
  const values = {
    Bold: 'yes',
    Size: '12',
    Color: { r: 300, g: 7 },
    Align: 2,
    Fonts: { Latin: null },
    Tabs: [{ Pos: 1 }, 5],
  }
  // Bold was true but ends up unset, because 'yes' is no boolean; '12' is converted to 12. Within
  // values, only the unsuitable piece is lost: r, as 300 exceeds a byte, and the 5 among the tabs.
  // Spacing is missing from the input and loses its 4.
  const format = new Format({ Bold: true, Spacing: 4 }).setFromObject(values)
  expect(format.toObject()).toEqual({
    Size: 12,
    Color: { g: 7 },
    Align: 'Sub',
    Fonts: { Latin: null },
    Tabs: [{ Pos: 1 }],
  })
  // Only Spacing becomes null. The other direct fields aren't clearable, and the missing Fonts
  // stays empty although its Latin is.
  expect(new Format().setFromObject({}, 'cleared').toObject()).toEqual({ Spacing: null })
})

describe('a table with more than 32 fields', () => {
  // With Note there are 41 fields, so rows 0 to 30 are stored directly and F31 to F39 and Note in
  // a nested record at bit 31. F30 and F31 lie on either side of that border.
  const rows = Object.fromEntries(Array.from({ length: 40 }, (_, i) => [`F${i}`, int32.default(i)]))
  class Wide extends record({ ...rows, Note: string.aside }) {}
  const set = (fields: PlainObject) => new Wide().setFromObject(fields)

  test('reads, merges and compares all fields alike', () => {
    const wide = set({ F3: 3, F31: 31, F39: 39 })
    expect(new Wide().read(new BinaryStreamReader(bytesOf(wide))).toObject()).toEqual({ F3: 3, F31: 31, F39: 39 })
    expect(
      wide
        .copy()
        .intersect(set({ F3: 3, F39: 39 }))
        .toObject(),
    ).toEqual({ F3: 3, F39: 39 })
    expect(new Wide().setDefaults().toObject()).toMatchObject({ F30: 30, F31: 31, F39: 39 })
  })

  test('ignores a field marked "aside" beyond the 32nd in comparisons', () => {
    const noted = set({ Note: 'a' })
    // Note makes the nested record set, so `hasAny` is true, but comparisons must look inside it
    // to find nothing that counts.
    expect([noted.isEqual(new Wide()), noted.isEmpty(), noted.hasAny()]).toEqual([true, true, true])
    expect(noted.isEqual(new Wide(), true)).toBe(false)
  })
})

test('merging replaces a value by null if the field is nullable', () => {
  class Cell extends record({ Caption: nullable(string), Spacing: clearable(double) }) {}
  // For Caption, null is a value like any other; for Spacing, it means cleared and doesn't replace
  // the 2.
  const cell = new Cell({ Caption: 'a', Spacing: 2 }).merge(new Cell({ Caption: null, Spacing: null }))
  expect(cell.toObject()).toEqual({ Caption: null, Spacing: 2 })
})

test('a part whose only set fields are marked "aside" equals an empty one', () => {
  class Inner extends record({ Note: string.aside }) {}
  class Outer extends record({ Inner: part(Inner) }) {}
  const noted = new Outer({ Inner: new Inner({ Note: 'a' }) })
  expect([noted.isEqual(new Outer()), noted.isEmpty(), noted.Inner.Note]).toEqual([true, true, 'a'])
})

test('the history form "flags" has a flag before every field', () => {
  class Frame extends record({ Top: double, Upright: bool, Wrap: int32 }, 'flags') {}
  const bytes = bytesOf(new Frame({ Wrap: 1 }))
  // Flags 0 and 0 for Top and Upright, then flag 1 and the four bytes of Wrap, lowest first.
  expect([...bytes]).toEqual([0, 0, 1, 1, 0, 0, 0])
  // A flag of 0 also removes an existing value, so Top loses its 9.
  expect(new Frame({ Top: 9 }).read(new BinaryStreamReader(bytes)).toObject()).toEqual({ Wrap: 1 })
})
