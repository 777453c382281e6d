import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import { objectRegistry, type RecordedObject } from '../object-registry'
import type { Change } from './change'
import { createObject, registerChange, ZylDFH } from './zyl-dfh'

/** A record that changes nothing here: undo and redo pass over it. Its target is the object registry. */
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

/** Stands in front of the first change that names a new object, and holds the object as it was before that change. */
export class NewObjectChange extends StreamOnlyChange {
  readonly type = ZylDFH.NewObject
  /** Missing when the class is unknown here, or the object was here already. */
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

  /** Builds the object empty, with the reader in front of its record: objects may name each other in theirs. */
  readBody(stream: BinaryStreamReader): void {
    const classNumber = stream.readInt32()
    const id = stream.readString()
    this.object = objectRegistry.get(id) ? undefined : createObject(classNumber, id)
  }
}

/** Says at the front of a point, for other instances, which action it was. */
export class PointDescriptionChange extends StreamOnlyChange {
  /** The bytes of the body: nine numbers. */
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
 * Brackets what an input method only tried in the midst of a `ComposeText` action: the typing checks look past it.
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
