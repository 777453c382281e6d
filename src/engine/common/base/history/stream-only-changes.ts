import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import { objectRegistry, type RecordedObject } from '../object-registry'
import type { Change } from './change'
import { createObject, registerChange, ZylDFH } from './zyl-dfh'

/**
 * Base class of records that contain information but change nothing. Undo and redo ignore them. Their target is the
 * object registry.
 */
export abstract class StreamOnlyChange implements Change {
  readonly target = objectRegistry
  abstract readonly type: number
  abstract writeBody(stream: MemoryStream): void
  abstract readBody(stream: BinaryStreamReader): void
  undo(): void {}
  redo(): void {}
  needsRecalc(): boolean {
    return false
  }
}

/** Contains a new object as it was before the first change that refers to it. Recorded before that change. */
export class NewObjectChange extends StreamOnlyChange {
  readonly type = ZylDFH.NewObject
  /** The new object. Undefined after reading if its class is unknown or the object already exists. */
  object: RecordedObject | undefined

  constructor(object?: RecordedObject) {
    super()
    this.object = object
  }

  writeBody(stream: MemoryStream): void {
    const { object } = this
    if (!object) return
    stream.writeInt32(object.classNumber)
    stream.writeString(object.id)
    object.writeRecord(stream)
  }

  /**
   * Creates the empty object. Its record is read later, because the records of several new objects can refer to each
   * other.
   */
  readBody(stream: BinaryStreamReader): void {
    const classNumber = stream.readInt32()
    const id = stream.readString()
    this.object = objectRegistry.get(id) ? undefined : createObject(classNumber, id)
  }
}

/** Tells other users which action a history point belongs to. It is the first item of that point. */
export class PointDescriptionChange extends StreamOnlyChange {
  /** Size of the body in bytes: nine numbers. */
  static readonly bodySize = 36
  readonly type = ZylDFH.PointDescription
  valueA = 0
  valueB = 0
  description = 0
  itemCount = 0
  pointIndex = 0
  further: readonly [number, number, number, number] = [0, 0, 0, 0]

  writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.valueA)
    stream.writeInt32(this.valueB)
    stream.writeInt32(this.description)
    stream.writeInt32(this.itemCount)
    stream.writeInt32(this.pointIndex)
    for (const value of this.further) stream.writeInt32(value)
  }

  readBody(stream: BinaryStreamReader): void {
    this.valueA = stream.readInt32()
    this.valueB = stream.readInt32()
    this.description = stream.readInt32()
    this.itemCount = stream.readInt32()
    this.pointIndex = stream.readInt32()
    this.further = [stream.readInt32(), stream.readInt32(), stream.readInt32(), stream.readInt32()]
  }
}

/**
 * Marks the start or the end of provisional text, which an input method inserted during a `ComposeText` action and
 * replaced later. The typing checks ignore such text.
 */
export class InputGroupMark extends StreamOnlyChange {
  readonly type: typeof ZylDFH.InputGroupStart | typeof ZylDFH.InputGroupEnd

  constructor(type: InputGroupMark['type']) {
    super()
    this.type = type
  }

  writeBody(): void {}
  readBody(): void {}
}

registerChange(ZylDFH.NewObject, () => new NewObjectChange())
registerChange(ZylDFH.PointDescription, () => new PointDescriptionChange())
registerChange(ZylDFH.InputGroupStart, () => new InputGroupMark(ZylDFH.InputGroupStart))
registerChange(ZylDFH.InputGroupEnd, () => new InputGroupMark(ZylDFH.InputGroupEnd))
