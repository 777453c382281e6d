/*
 * Checks that slide and presentation properties survive the edit history, and pins the exact bytes
 * in which show settings and transitions are stored. The first test goes through the field list of
 * a record class and sets and clears values on a live object by way of its recorded setters. The
 * other two compare written bytes with literal arrays, so a change of field order or flags makes
 * them fail.
 */
import { expect, test } from 'vitest'
import { historyBytes, recordWith, undoneSteps } from '../../../../test/random-records'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { RecordedField } from '../../common/base/records/recorded-fields'
import type { Field, FieldRecord } from '../../common/base/records/records'
import { CSlidePageProps, pageFields } from './page-props'
import { CPresentation } from './presentation'
import { CPresentationProps, presentationFields } from './presentation-props'
import { CKioskShow, CShownSlides, CShowPr, CSlideRange } from './show-properties'
import { Slide } from './slide'
import { CZylSlideTransition } from './slide-transition'

type Recorded = [
  name: string,
  type: { new (): FieldRecord; readonly fields: readonly Field[] },
  holder: { readonly props: FieldRecord },
  fields: { readonly [name: string]: RecordedField<never, unknown> },
]

/** Fields that refer to other objects or hold animations, which can't be created from bytes alone. */
const references = new Set(['layout', 'notes', 'theme', 'notesMaster', 'timing'])

test.each<Recorded>([
  ['page', CSlidePageProps, new Slide(), pageFields],
  ['presentation', CPresentationProps, new CPresentation(), presentationFields],
])('%s properties other than references and animations can be set, cleared and undone', (_, type, holder, fields) => {
  for (const field of type.fields) {
    // A field without a setter of the same name is passed over silently, so it gets no coverage
    // here.
    const setter: RecordedField<never, unknown> | undefined = fields[field.name]
    if (!setter || references.has(field.name)) continue
    const record = recordWith(type, field)
    // The holder parameter has type `never`, which rules out a direct call. `Reflect.apply` avoids
    // that and keeps `setter` as `this`.
    const put = (value: unknown) => Reflect.apply(setter.set, setter, [holder, value])
    const [set, cleared] = undoneSteps(() => holder.props, [() => put(field.get(record)), () => put(undefined)])
    // Equal values may be distinct objects, so the field's kind compares them if they aren't
    // identical.
    expect(field.get(set!) === field.get(record) || field.kind.isSame(field.get(set!), field.get(record), true)).toBe(
      true,
    )
    expect(field.get(cleared!)).toBeUndefined()
  }
})

const bytesOf = (record: FieldRecord): number[] => [...historyBytes(record)]

// The first four bytes are flags, lowest byte first. With a range they are 48 = 16 + 32, then come
// 0 for `present`, 0 for `showAll`, and 2 and 3 as four bytes each. `custShow: 7` leaves no trace.
test.each<[string, CShowPr, readonly number[]]>([
  ['only the required field', new CShowPr({ present: true }), [0, 0, 0, 0, 1]],
  [
    'no range if all slides are shown',
    new CShowPr({ show: new CShownSlides({ showAll: true, range: new CSlideRange({ start: 2, end: 3 }) }) }),
    [16, 0, 0, 0, 0, 1],
  ],
  [
    'a range rather than a custom list',
    new CShowPr({ show: new CShownSlides({ range: new CSlideRange({ start: 2, end: 3 }), custShow: 7 }) }),
    [48, 0, 0, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0],
  ],
  ['kiosk mode without a restart time', new CShowPr({ kiosk: new CKioskShow() }), [2, 0, 0, 0, 0]],
])('the history stores show settings with %s', (_, show, expected) => {
  const bytes = historyBytes(show)
  expect([...bytes]).toEqual(expected)
  // Compares bytes rather than objects, since the dropped range or custom list can't come back.
  expect(bytesOf(new CShowPr().read(new BinaryStreamReader(bytes)))).toEqual(expected)
})

test('each field of a transition is stored with a flag that says whether it is set', () => {
  const transition = new CZylSlideTransition({ duration: 300, advanceOnClick: false })
  // Unset fields take a single 0, even those with defaults. The duration is flag 1, then 44 + 1 ×
  // 256 = 300; `advanceOnClick` is flag 1, then 0 for false.
  expect(bytesOf(transition)).toEqual([0, 0, 1, 44, 1, 0, 0, 1, 0, 0, 0, 0])
})
