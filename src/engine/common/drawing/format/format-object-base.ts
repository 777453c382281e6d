import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { HistoryTarget } from '../../base/history/change'
import type { MemoryStream } from '../../base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../base/object-registry'
import type { Place } from '../../base/records/recorded-fields'
import type { FieldRecord } from '../../base/records/records'

/**
 * An object of the drawing format with an identity: changes name it by its id. What it holds stands in one record, whose
 * fields are changed by recorded setters: `recordedFields(Props, propsPlace(after), { … })`.
 */
export abstract class CFormatObjectBase<Props extends FieldRecord> implements RecordedObject, HistoryTarget {
  abstract readonly classNumber: number
  readonly id: string
  /** Shared: the recorded setters put a changed copy here. */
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

/** The place of an object's record. `after` follows every change, undo and redo included. */
export function propsPlace<Props extends FieldRecord, Target extends CFormatObjectBase<Props>>(
  after: (target: Target) => void,
): Place<Target, Props> {
  return {
    get: target => target.props,
    put(target, props) {
      target.props = props
    },
    after,
  }
}
