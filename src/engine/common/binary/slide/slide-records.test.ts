/*
 * Checks that slide transitions and show settings survive being written to bytes and read back.
 * Most transition cases go through `stored` and `read`, which wrap `storedTransition`; show
 * settings go through `storedPresentation` instead. Some cases compare exact bytes, and others
 * feed the reader hand-made records with missing, unsupported or unknown details. The tests share
 * no state, since each call creates its own stream.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import type { Kind } from '../../base/records/records'
import { CPresentationProps } from '../../../slide/model/presentation-props'
import { CShownSlides, CShowPr, CSlideRange } from '../../../slide/model/show-properties'
import {
  c_oZylSlideTransitionTypes as Type,
  CZylSlideTransition,
  transitionOptions as Option,
} from '../../../slide/model/slide-transition'
import { storedPresentation } from './presentation-records'
import { storedTransition } from './transition-record'

function bytesOf<Value>(kind: Kind<Value, unknown>, value: Value): Uint8Array {
  const stream = new MemoryStream()
  kind.write(stream, value)
  return stream.getData().slice()
}

const stored = (transition: CZylSlideTransition) => bytesOf(storedTransition, transition)
const read = (bytes: Uint8Array): CZylSlideTransition =>
  storedTransition.read(new BinaryStreamReader(bytes)) as CZylSlideTransition

test('every transition is the same after writing and reading', () => {
  const { None, Fade, Push, Wipe, Split, UnCover, Cover, Clock, Zoom, Morph } = Type
  // Picks options by their numeric value, both ends included, so the ranges below depend on how
  // the options are numbered. Push stops at 5 because it has elements only for the four sides; a
  // corner would be written as the first push element and come back as another option.
  const between = (first: number, last: number) =>
    Object.values(Option).filter(option => first <= option && option <= last)
  const kinds: [(typeof Type)[keyof typeof Type], readonly (typeof Option)[keyof typeof Option][]][] = [
    [Fade, between(0, 1)],
    [Push, between(2, 5)],
    [Wipe, between(2, 9)],
    [Split, between(10, 13)],
    [UnCover, between(2, 9)],
    [Cover, between(2, 9)],
    [Clock, between(14, 16)],
    [Zoom, between(17, 19)],
    [Morph, between(20, 22)],
  ]
  for (const [type, options] of kinds) {
    for (const option of options) {
      // A duration of 300 gets speed 1, which alone would be read as 750 ms. Equality therefore
      // also shows that the exact duration wins over the speed.
      const transition = new CZylSlideTransition({ type, option, duration: 300, advanceOnClick: true })
      expect(read(stored(transition)).isEqual(transition), `${type} ${option}`).toBe(true)
    }
  }
  const timed = new CZylSlideTransition({
    type: None,
    advanceOnClick: false,
    advanceAfterTime: true,
    advanceTime: 3000,
  })
  // Without an effect a duration of 0 is written, but the reader ignores it, so neither type nor
  // duration appears in the object.
  expect(read(stored(timed)).toObject()).toEqual({ advanceOnClick: false, advanceAfterTime: true, advanceTime: 3000 })
  // The time is written only if advancing is switched on, so the 3000 ms are dropped here and the
  // flag comes back undefined, not false.
  const off = new CZylSlideTransition({ advanceAfterTime: false, advanceTime: 3000 })
  expect(read(stored(off)).advanceAfterTime).toBeUndefined()
})

/**
 * Low byte first, with the upper two bytes fixed at 0, so it suits values from 0 to 65535: 2000
 * becomes 208, 7, 0, 0.
 */
const integer = (value: number): number[] => [value & 255, (value >> 8) & 255, 0, 0]

test.each([
  ['2000 ms if it has no advance time', { advanceOnClick: true }, [0, 1, 2, ...integer(2000)]],
  [
    '0 ms if it has an advance time',
    { advanceAfterTime: true, advanceTime: 3000 },
    [0, 1, 1, ...integer(3000), 2, ...integer(0)],
  ],
])('a transition without an effect is written with a duration of %s', (_, settings, expected) => {
  // 0xfa and 0xfb enclose the attributes. The pair 0, 1 is the click setting, which is written as
  // true even if the settings leave it out, as in the second case.
  expect([...stored(new CZylSlideTransition(settings))]).toEqual([0xfa, ...expected, 0xfb])
})

test.each([
  [249, 0],
  [250, 1],
  [1000, 1],
  [1001, 2],
])('a duration of %i ms is written with speed %i, which is used if a file has no duration', (duration, speed) => {
  const bytes = stored(new CZylSlideTransition({ type: Type.Fade, duration }))
  // Byte 0 opens the block, bytes 1 and 2 hold the click setting and bytes 3 to 7 the duration, so
  // the speed attribute is at 8 and 9.
  expect([...bytes.subarray(8, 10)]).toEqual([3, speed])
  // Cuts out bytes 3 to 7, the duration's number and its four-byte value, so that only the speed
  // is left to derive a duration from.
  const withoutDuration = Uint8Array.from([...bytes.subarray(0, 3), ...bytes.subarray(8)])
  expect(read(withoutDuration).duration).toBe([500, 750, 1000][speed])
})

/** Returns the record of a transition effect with the given name and attributes. */
function effect(name: string, attributes: Readonly<Record<string, string>> = {}): Uint8Array {
  const stream = new MemoryStream()
  // Opens the attributes, sets advancing on click to true and starts the duration, whose value of
  // 700 follows.
  for (const byte of [0xfa, 0, 1, 2]) stream.writeByte(byte)
  stream.writeInt32(700)
  // Closes the attributes; the 0 is the number of the child record that holds the element.
  for (const byte of [0xfb, 0]) stream.writeByte(byte)
  stream.writeLengthPrefixed(undefined, () => {
    const entries = Object.entries(attributes)
    stream.writeByte(0xfa)
    // All keys come before all values, because the reader collects two lists and pairs them by
    // position.
    for (const [index, text] of [
      [0, name],
      ...entries.map(([key]) => [1, key]),
      ...entries.map(([, value]) => [2, value]),
    ]) {
      stream.writeByte(Number(index))
      stream.writeString(String(text))
    }
    stream.writeByte(0xfb)
  })
  return stream.getData().slice()
}

test('missing attributes of a transition get defaults, and unsupported details are kept until another effect is chosen', () => {
  const found = (name: string, attributes?: Record<string, string>) => {
    const { type, option } = read(effect(name, attributes))
    return [type, option]
  }
  // Push falls back to the general direction "l", which is the right side, while strips has its
  // own default "lu", the bottom right corner. The spokes are ignored when a wheel is looked up.
  expect([
    found('p:push'),
    found('p:strips'),
    found('p:split'),
    found('p:zoom'),
    found('p:wheel', { spokes: '4' }),
  ]).toEqual([
    [Type.Push, Option.right],
    [Type.Wipe, Option.bottomRight],
    [Type.Split, Option.horizontalOut],
    [Type.Zoom, Option.zoomOut],
    [Type.Clock, Option.clockwise],
  ])
  // A wheel is known only with one spoke, so 37 spokes make the element incomplete and its record
  // is kept beside the recognised type and option.
  const wheel = read(effect('p:wheel', { spokes: '37' }))
  const hasSpokes = (transition: CZylSlideTransition) =>
    Buffer.from(stored(transition)).includes(Buffer.from('37', 'utf16le'))
  // The new option no longer matches the effect in the kept record, so a fresh element with one
  // spoke is written.
  const turned = Object.assign(wheel.copy(), { option: Option.counterclockwise })
  expect([wheel, read(stored(wheel)), turned].map(hasSpokes)).toEqual([true, true, false])
  const unknown = effect('p14:vortex', { dir: 'r' })
  const transition = read(unknown)
  expect([transition.type, Buffer.from(stored(transition)).includes(Buffer.from('vortex', 'utf16le'))]).toEqual([
    undefined,
    true,
  ])
  const chosen = Object.assign(transition.copy(), { type: Type.Fade })
  expect(Buffer.from(stored(chosen)).includes(Buffer.from('vortex', 'utf16le'))).toBe(false)
})

test('a show of chosen slides is not read as a show of all slides', () => {
  const again = (show: CShownSlides) => {
    const props = new CPresentationProps({ showPr: new CShowPr({ show, present: true }), firstSlideNum: 3 })
    const bytes = bytesOf(storedPresentation, props)
    const back = storedPresentation.read(new BinaryStreamReader(bytes))
    // Comparing the bytes of a second save also covers the settings that the returned object
    // leaves out.
    expect([...bytesOf(storedPresentation, back)]).toEqual([...bytes])
    return back.showPr?.show?.toObject()
  }
  const range = new CSlideRange({ start: 2, end: 4 })
  expect(again(new CShownSlides({ showAll: false, range }))).toEqual({ showAll: false, range: { start: 2, end: 4 } })
  expect(again(new CShownSlides({ custShow: 5 }))).toEqual({ custShow: 5 })
  // A range beside `showAll: true` is not kept.
  expect(again(new CShownSlides({ showAll: true, range }))).toEqual({ showAll: true })
})
