/*
 * Checks the recorded setters of object properties, one table row for each kind of object. Each
 * row joins a kind with its record type and its setters, and the test walks through the fields of
 * the type, so a new field without a setter fails. `undoneSteps` runs the changes and supplies the
 * properties after each of them for comparison.
 */
import { beforeEach, expect, test } from 'vitest'
import { recordWith, undoneSteps } from '../../../../../test/random-records'
import type { RecordedField } from '../../../common/base/records/recorded-fields'
import { resetEngine } from '../../../common/base/reset-engine'
import '../all-math'
import { MathKind } from '../math-kinds'
import { buildMathObject } from './math-object'
import * as props from './object-props'

beforeEach(resetEngine)

/** Fields that only give the number of slots of a new object, and never change. */
const counts = new Set(['rowCount', 'slotCount'])

type Recorded = readonly [
  kind: keyof typeof MathKind,
  type: Parameters<typeof recordWith>[0] & { readonly fields: readonly Parameters<typeof recordWith>[1][] },
  fields: { readonly [name: string]: RecordedField<never, unknown> },
]

test.each<Recorded>([
  ['Fraction', props.CMathFractionProps, props.fractionFields],
  ['Script', props.CMathScriptsProps, props.scriptFields],
  ['SubSup', props.CMathSubSupProps, props.subSupFields],
  ['Matrix', props.CMathMatrixProps, props.matrixFields],
  ['EquationArray', props.CMathEquationArrayProps, props.equationArrayFields],
  ['Limit', props.CMathLimitProps, props.limitFields],
  ['NaryOperator', props.CMathNaryProps, props.naryFields],
  ['Radical', props.CMathRootProps, props.radicalFields],
  ['Delimiter', props.CMathFenceProps, props.delimiterFields],
  ['GroupCharacter', props.CMathGroupCharProps, props.groupCharFields],
  ['Accent', props.CMathAccentProps, props.accentFields],
  ['BorderBox', props.CMathBorderBoxProps, props.borderBoxFields],
  ['Bar', props.CMathBarProps, props.barFields],
  ['Box', props.CMathBoxProps, props.boxFields],
  ['Phantom', props.CMathPhantomProps, props.phantomFields],
])('sets, clears and undoes every property of objects of the kind %s', (kind, type, fields) => {
  // The new object proves that the row names the record type which this kind really uses.
  const object = buildMathObject(MathKind[kind])
  expect(object.props).toBeInstanceOf(type)
  for (const field of type.fields) {
    // These fields have no entry among the setters, so they must be skipped before the lookup
    // below throws.
    if (counts.has(field.name)) continue
    const setter = fields[field.name]
    if (!setter) throw new Error(`${field.name} has no recorded setter`)
    const record = recordWith(type, field)
    // The table types the objects of its setters as `never`, so a direct call would not compile.
    // `Reflect.apply` passes the setter as `this` and takes the arguments unchecked.
    const put = (value: unknown) => Reflect.apply(setter.set, setter, [object, value])
    const [set, cleared] = undoneSteps(() => object.props, [() => put(field.get(record)), () => put(undefined)])
    // Equality with a record made for this one field also shows that the setter left the other
    // properties unset.
    expect(set!.isEqual(record)).toBe(true)
    // Putting undefined must remove the property rather than store a value, so the record is empty
    // again.
    expect(cleared!.isEmpty()).toBe(true)
  }
})
