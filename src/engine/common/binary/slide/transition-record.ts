import { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { UnreadRecords, writeUnread } from '../../base/records/forms'
import { bool, byte, int32, Kind, string } from '../../base/records/records'
import {
  c_oZylSlideTransitionTypes as Type,
  CZylSlideTransition,
  transitionOptions as Option,
  type SlideTransitionType,
  type TransitionOption,
} from '../../../slide/model/slide-transition'

/** XML element of a transition in the published file format, with the attributes that define its effect. */
interface TransitionElement {
  readonly name: string
  readonly attributes: Readonly<Record<string, string>>
}

interface Row extends TransitionElement {
  readonly type: SlideTransitionType
  readonly option: TransitionOption
}

/**
 * Directions of a transition in the file, by the side or corner where the new slide appears first. "r" means to the
 * right, "lu" to the left and up.
 */
const directions: readonly (readonly [TransitionOption, string])[] = [
  [Option.left, 'r'],
  [Option.top, 'd'],
  [Option.right, 'l'],
  [Option.bottom, 'u'],
  [Option.topLeft, 'rd'],
  [Option.topRight, 'ld'],
  [Option.bottomLeft, 'ru'],
  [Option.bottomRight, 'lu'],
]
const sides = directions.slice(0, 4)
const corners = directions.slice(4)

function moving(type: SlideTransitionType, name: string, among: typeof directions): Row[] {
  return among.map(([option, dir]) => ({ type, option, name, attributes: { dir } }))
}

const row = (
  type: SlideTransitionType,
  option: TransitionOption,
  name: string,
  attributes: Row['attributes'] = {},
): Row => ({ type, option, name, attributes })

/** The XML element for each transition type and option. If several rows match, the first one is used. */
const rows: readonly Row[] = [
  row(Type.Fade, Option.smoothly, 'p:fade'),
  row(Type.Fade, Option.throughBlack, 'p:fade', { thruBlk: '1' }),
  ...moving(Type.Push, 'p:push', sides),
  ...moving(Type.Wipe, 'p:wipe', sides),
  ...moving(Type.Wipe, 'p:strips', corners),
  row(Type.Split, Option.verticalIn, 'p:split', { orient: 'vert', dir: 'in' }),
  row(Type.Split, Option.verticalOut, 'p:split', { orient: 'vert', dir: 'out' }),
  row(Type.Split, Option.horizontalIn, 'p:split', { orient: 'horz', dir: 'in' }),
  row(Type.Split, Option.horizontalOut, 'p:split', { orient: 'horz', dir: 'out' }),
  ...moving(Type.UnCover, 'p:pull', directions),
  ...moving(Type.Cover, 'p:cover', directions),
  row(Type.Clock, Option.clockwise, 'p:wheel', { spokes: '1' }),
  row(Type.Clock, Option.counterclockwise, 'p14:wheelReverse', { spokes: '1' }),
  row(Type.Clock, Option.wedge, 'p:wedge'),
  row(Type.Zoom, Option.zoomIn, 'p:zoom', { dir: 'in' }),
  row(Type.Zoom, Option.zoomOut, 'p:zoom', { dir: 'out' }),
  row(Type.Zoom, Option.zoomAndTurn, 'p:newsflash'),
  row(Type.Morph, Option.byObject, 'p159:morph', { option: 'byObject' }),
  row(Type.Morph, Option.byWord, 'p159:morph', { option: 'byWord' }),
  row(Type.Morph, Option.byCharacter, 'p159:morph', { option: 'byChar' }),
]

/** Values of attributes that are missing in a file. */
const defaults: ReadonlyMap<string, Row['attributes']> = new Map<string, Row['attributes']>([
  ['p:strips', { dir: 'lu' }],
  ['p:split', { dir: 'out', orient: 'horz' }],
  ['p:zoom', { dir: 'out' }],
  ['p159:morph', { option: 'byObject' }],
])
const usualDirection = 'l'
const isOn = (value: string | undefined): boolean => value === '1' || value === 'true'

/** Returns the type and option of an XML element, or undefined if they are unknown. */
export function findTransition(name: string, elementAttributes: ReadonlyMap<string, string>): Row | undefined {
  const valueOf = (key: string): string | undefined =>
    elementAttributes.get(key) ?? defaults.get(name)?.[key] ?? (key === 'dir' ? usualDirection : undefined)
  const matches = ({ attributes }: Row): boolean =>
    name === 'p:fade'
      ? isOn(attributes.thruBlk) === isOn(elementAttributes.get('thruBlk'))
      : // The number of spokes of a wheel makes no difference here.
        Object.entries(attributes).every(([key, value]) => key === 'spokes' || valueOf(key) === value)
  return rows.find(found => found.name === name && matches(found))
}

export function transitionElement({ type, option }: Readonly<CZylSlideTransition>): TransitionElement | undefined {
  const ofType = rows.filter(found => found.type === type)
  return ofType.find(found => found.option === option) ?? ofType[0]
}

const attribute = { OnClick: 0, AfterTime: 1, Duration: 2, Speed: 3 } as const
const elementChild = 0
const elementAttribute = { Name: 0, AttributeName: 1, AttributeValue: 2 } as const

/** Default duration of a transition, in ms. */
const usualDuration = 500
const durationOfSpeed = [usualDuration, 750, 1000] as const
/** Transitions with a shorter duration, in ms, count as fast. */
const fastest = 250
/** Transitions with a longer duration, in ms, count as slow. */
const slowest = 1000
/** Duration that is written if a slide has no transition and doesn't advance by itself, in ms. */
const durationWithout = 2000

/**
 * Reads and writes the transition of a slide. A transition of an unknown type is read as none. Its element is kept as
 * it was read and saved again, unless the user chooses another transition. The same goes for elements with attributes
 * that have no meaning here, such as a wheel with several spokes.
 */
class TransitionRecord extends Kind<CZylSlideTransition> {
  write(stream: MemoryStream, transition: CZylSlideTransition): void {
    const { type = Type.None, duration = usualDuration, advanceOnClick = true, unread } = transition
    const { advanceAfterTime, advanceTime = 0 } = transition
    const writer = new DrawingBinaryWriter(stream)
    const isKept = unread !== undefined && isSameEffect(transition, findEffect(new BinaryStreamReader(unread)))
    writer.startAttributes()
    writer.writeAttribute(attribute.OnClick, bool, advanceOnClick)
    writer.writeAttribute(attribute.AfterTime, int32, advanceAfterTime ? advanceTime : undefined)
    if (type === Type.None && !isKept) {
      writer.writeAttribute(attribute.Duration, int32, advanceAfterTime ? 0 : durationWithout)
      writer.endAttributes()
      return
    }
    writer.writeAttribute(attribute.Duration, int32, duration)
    writer.writeAttribute(attribute.Speed, byte, duration < fastest ? 0 : duration > slowest ? 2 : 1)
    writer.endAttributes()
    if (isKept) writeUnread(stream, transition)
    else writer.writeChild(elementChild, transitionElement(transition), element => writeElement(writer, element))
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CZylSlideTransition {
    const transition = new CZylSlideTransition()
    stream.readWithin(length, () => readTransition(stream, transition))
    return transition
  }
}

function writeElement(writer: DrawingBinaryWriter, { name, attributes }: TransitionElement): void {
  writer.startAttributes()
  writer.writeAttribute(elementAttribute.Name, string, name)
  const entries = Object.entries(attributes)
  for (const [key] of entries) writer.writeAttribute(elementAttribute.AttributeName, string, key)
  for (const [, value] of entries) writer.writeAttribute(elementAttribute.AttributeValue, string, value)
  writer.endAttributes()
}

function readTransition(stream: BinaryStreamReader, transition: CZylSlideTransition): void {
  if (stream.bytesLeft === 0) return
  const reader = new DrawingBinaryReader(stream)
  let duration: number | undefined
  let ofSpeed: number | undefined
  reader.readAttributes(index => {
    if (index === attribute.OnClick) transition.advanceOnClick = stream.readBool()
    else if (index === attribute.AfterTime) {
      transition.advanceTime = stream.readInt32()
      transition.advanceAfterTime = true
    } else if (index === attribute.Duration) duration = stream.readInt32()
    else if (index === attribute.Speed) ofSpeed = durationOfSpeed[stream.readByte()] ?? usualDuration
    else return false
    return true
  })
  const unread = new UnreadRecords(stream)
  let effect: Row | undefined
  reader.readChildren(type => {
    const start = stream.pos
    const { known, isComplete = false } = type === elementChild ? readElement(reader) : {}
    effect ??= known
    if (isComplete) return
    stream.seek(start)
    unread.add()
  })
  if (effect) Object.assign(transition, { type: effect.type, option: effect.option })
  unread.addTo(transition)
  // The duration in a file has no meaning if there is no effect.
  if (effect || transition.unread) transition.duration = duration ?? ofSpeed
}

/** Returns the effect in the children of a transition, or undefined if there is none or it is unknown. */
function findEffect(stream: BinaryStreamReader): Row | undefined {
  const reader = new DrawingBinaryReader(stream)
  let effect: Row | undefined
  reader.readChildren(type => {
    if (type === elementChild) effect ??= readElement(reader).known
  })
  return effect
}

const isSameEffect = ({ type = Type.None, option }: Readonly<CZylSlideTransition>, effect: Row | undefined): boolean =>
  type === (effect?.type ?? Type.None) && (effect === undefined || option === effect.option)

interface ReadElement {
  /** The transition type and option of the element, or undefined if they are unknown. */
  readonly known: Row | undefined
  /** Whether type and option say everything that the element says. */
  readonly isComplete: boolean
}

function readElement(reader: DrawingBinaryReader): ReadElement {
  const { stream } = reader
  let name = ''
  const [keys, values]: [string[], string[]] = [[], []]
  reader.readRecord({
    attribute(index) {
      if (index === elementAttribute.Name) name = stream.readString()
      else if (index === elementAttribute.AttributeName) keys.push(stream.readString())
      else if (index === elementAttribute.AttributeValue) values.push(stream.readString())
      else return false
      return true
    },
  })
  const elementAttributes = new Map(keys.map((key, index) => [key, values[index] ?? '']))
  const known = findTransition(name, elementAttributes)
  const written: ReadonlyMap<string, string> = new Map(Object.entries(known?.attributes ?? {}))
  const isComplete = known !== undefined && [...elementAttributes].every(([key, value]) => written.get(key) === value)
  return { known, isComplete }
}

export const storedTransition: Kind<CZylSlideTransition> = new TransitionRecord()
