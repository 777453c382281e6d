/** Writes and reads the actions of a field as bytes: the key of each trigger, followed by its actions. */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { PdfActionType, PdfDestinationKind, PdfTriggerType } from '../module/pdf-codes'
import { CPdfAction } from './field-props'

/** Keys of the triggers in files, in the order of `PdfTriggerType`. */
const triggerKeys = ['A', 'D', 'E', 'X', 'Fo', 'Bl', 'K', 'V', 'C', 'F'] as const

/**
 * Groups the actions by trigger, in the order in which each trigger first occurs. Actions of one
 * trigger keep their order, but those of different triggers are no longer interleaved after
 * reading. A missing trigger is written with the key "A", so it comes back as trigger 0.
 */
export function writeTriggers(stream: MemoryStream, actions: readonly Readonly<CPdfAction>[]): void {
  const triggers = new Set(actions.map(({ trigger }) => trigger))
  stream.writeInt32(triggers.size)
  for (const trigger of triggers) {
    stream.writeString(triggerKeys[trigger ?? 0]!)
    const actionsOfTrigger = actions.filter(action => action.trigger === trigger)
    actionsOfTrigger.forEach((action, index) => {
      writeAction(stream, action)
      // This byte tells whether another action of the same trigger follows. Three actions are
      // followed by 1, 1 and 0.
      stream.writeByte(index < actionsOfTrigger.length - 1 ? 1 : 0)
    })
  }
}

export function readTriggers(reader: BinaryStreamReader): readonly Readonly<CPdfAction>[] {
  const actions: Readonly<CPdfAction>[] = []
  for (let count = reader.available(reader.readUInt32()); count > 0 && !reader.damaged; count--) {
    // An unknown key gives -1, which is raised to 0, so its actions are still read but belong to
    // the first trigger.
    const trigger = Math.max((triggerKeys as readonly string[]).indexOf(reader.readString()), 0) as PdfTriggerType
    // The body runs before the first check because a written trigger has at least one action.
    do actions.push(readAction(reader, trigger))
    while (reader.readByte() === 1 && !reader.damaged)
  }
  return actions
}

const writeNames = (stream: MemoryStream, names: readonly string[] | undefined): void => {
  // A length of -1 keeps a missing list apart from an empty one, which is written as 0.
  stream.writeInt32(names ? names.length : -1)
  for (const name of names ?? []) stream.writeString(name)
}

function readNames(reader: BinaryStreamReader): readonly string[] | undefined {
  const count = reader.readInt32()
  return count < 0 ? undefined : Array.from({ length: reader.available(count) }, () => reader.readString())
}

/**
 * Must write the same values in the same order as `readAction` reads them, since nothing in the
 * bytes marks where a value begins.
 */
function writeAction(stream: MemoryStream, action: Readonly<CPdfAction>): void {
  const { kind = PdfActionType.Script, script = '', names, isExcluding, isShowing, address = '', name = '' } = action
  stream.writeByte(kind)
  if (kind === PdfActionType.Script) stream.writeString(script)
  else if (kind === PdfActionType.URI) stream.writeString(address)
  else if (kind === PdfActionType.Named) stream.writeString(name)
  else if (kind === PdfActionType.GoTo) writeGoTo(stream, action)
  else {
    // For Hide, the flag is the reverse of `isShowing`: true is written as false, while false and
    // undefined are both written as true.
    stream.writeBool(kind === PdfActionType.Hide ? isShowing !== true : isExcluding === true)
    writeNames(stream, names)
  }
}

function readAction(reader: BinaryStreamReader, trigger: PdfTriggerType): Readonly<CPdfAction> {
  const code = reader.readByte()
  // An unknown code leaves `kind` undefined, and the action is then read like the last group, as a
  // flag and names.
  const kind = Object.values(PdfActionType).find(known => known === code)
  const action = new CPdfAction({ trigger, kind })
  if (kind === PdfActionType.Script) action.script = reader.readString()
  else if (kind === PdfActionType.URI) action.address = reader.readString()
  else if (kind === PdfActionType.Named) action.name = reader.readString()
  else if (kind === PdfActionType.GoTo) readGoTo(reader, action)
  else {
    const isSet = reader.readBool()
    // `|| undefined` leaves the property unset instead of false, so a written false comes back as
    // undefined.
    if (kind === PdfActionType.Hide) action.isShowing = !isSet || undefined
    else action.isExcluding = isSet || undefined
    action.names = readNames(reader)
  }
  return action.share()
}

const { Fit, FitB, FitR } = PdfDestinationKind
/** Flag which means that left, top and zoom follow. Missing values are NaN. */
const placeFlag = 16
/**
 * The order of both lists is part of the byte format, because writer and reader loop over them.
 */
const placeKeys = ['left', 'top', 'zoom'] as const
const sides = ['left', 'bottom', 'right', 'top'] as const

function writeGoTo(stream: MemoryStream, action: Readonly<CPdfAction>): void {
  const { page = 0, destination = PdfDestinationKind.XYZ } = action
  stream.writeInt32(page)
  stream.writeByte(destination)
  if (destination === Fit || destination === FitB) return
  if (destination === FitR) {
    for (const side of sides) stream.writeDouble(action[side] ?? 0)
    return
  }
  const hasPlace = placeKeys.some(name => action[name] !== undefined)
  stream.writeInt32(hasPlace ? placeFlag : 0)
  // With only `top` = 700, this writes NaN, 700, NaN, and `readGoTo` then sets only `top`.
  if (hasPlace) for (const name of placeKeys) stream.writeDouble(action[name] ?? NaN)
}

function readGoTo(reader: BinaryStreamReader, action: CPdfAction): void {
  action.page = reader.readInt32()
  const code = reader.readByte()
  const destination = Object.values(PdfDestinationKind).find(known => known === code)
  action.destination = destination
  if (destination === Fit || destination === FitB) return
  if (destination === FitR) {
    for (const side of sides) action[side] = reader.readDouble()
    return
  }
  // Without the flag no numbers follow, so reading on would consume bytes of the next value.
  if (reader.readInt32() !== placeFlag) return
  for (const name of placeKeys) {
    const value = reader.readDouble()
    if (!Number.isNaN(value)) action[name] = value
  }
}
