import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { HistoryTarget } from '../../base/history/change'
import type { MemoryStream } from '../../base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../base/object-registry'
import type { Accessor } from '../../base/records/recorded-fields'
import type { FieldRecord } from '../../base/records/records'

/**
 * Base class of drawing format objects that changes refer to by id. All content is in one record, whose fields are
 * changed by recorded setters: `recordedFields(Props, propsAccessor(after), { … })`.
 */
export abstract class CFormatObjectBase<Props extends FieldRecord> implements RecordedObject, HistoryTarget {
  abstract readonly classNumber: number
  readonly id: string
  /** The content of the object. It is read-only: the recorded setters replace it with a modified copy. */
  props: Props

  constructor(props: Props, id: string = objectRegistry.newId()) {
    this.id = id
    this.props = props.share()
    objectRegistry.register(this)
  }

  writeRecord(stream: MemoryStream): void {
    this.props.write(stream)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.props = this.props.copy().read(stream).share()
  }
}

/**
 * Returns the accessor of an object's record for recorded setters. `after` is called after every change, including undo
 * and redo.
 */
export function propsAccessor<Props extends FieldRecord, Target extends CFormatObjectBase<Props>>(
  after: (target: Target) => void,
): Accessor<Target, Props> {
  return {
    get: target => target.props,
    put(target, props) {
      target.props = props
    },
    after,
  }
}
