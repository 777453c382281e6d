import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { InlineDFH } from '../containers/inline-dfh'
import { RunElementKind } from '../item-contract'
import { registerRunElement } from '../run/element-registry'
import type { CopyOptions } from '../run/run-copy'
import { CRunElement } from '../run/run-element'
import { CTextMark } from './text-mark'

/** The start or end of text that was moved while changes were tracked. */
interface MoveMarkGiven {
  readonly isStart: boolean
  /** Whether the mark is where the text was taken from, not where it was moved to. */
  readonly isFrom: boolean
  /** Name of the move, which the marks at both places share. */
  readonly name: string
}

/** A move mark between the items of a paragraph. */
export class CMoveMark extends CTextMark implements MoveMarkGiven {
  readonly classNumber = InlineDFH.MoveMark
  readonly itemKind = 'moveMark'
  isStart: boolean
  isFrom: boolean
  name: string

  constructor({ isStart, isFrom, name }: MoveMarkGiven, id?: string) {
    super(id)
    this.isStart = isStart
    this.isFrom = isFrom
    this.name = name
  }

  copy({ withReviewInfo }: CopyOptions): CMoveMark | undefined {
    return withReviewInfo ? new CMoveMark(this) : undefined
  }

  writeRecord(stream: MemoryStream): void {
    writeMoveMark(stream, this)
  }

  readRecord(stream: BinaryStreamReader): void {
    Object.assign(this, readMoveMark(stream))
  }
}

/** A move mark inside a run, before the paragraph's end mark. It is used if the end mark was moved too. */
export class CRunMoveMark extends CRunElement implements MoveMarkGiven {
  readonly isStart: boolean
  readonly isFrom: boolean
  readonly name: string

  constructor({ isStart, isFrom, name }: MoveMarkGiven) {
    super()
    this.isStart = isStart
    this.isFrom = isFrom
    this.name = name
  }

  get kind(): number {
    return RunElementKind.MoveMark
  }

  /** False, so that deleting skips the mark. */
  override get isInline(): boolean {
    return false
  }

  copy(): CRunMoveMark {
    return new CRunMoveMark(this)
  }

  override writeBody(stream: MemoryStream): void {
    writeMoveMark(stream, this)
  }
}

function writeMoveMark(stream: MemoryStream, { isStart, isFrom, name }: MoveMarkGiven): void {
  stream.writeBool(isStart)
  stream.writeBool(isFrom)
  stream.writeString(name)
}

function readMoveMark(stream: BinaryStreamReader): MoveMarkGiven {
  return { isStart: stream.readBool(), isFrom: stream.readBool(), name: stream.readString() }
}

registerObjectClass(InlineDFH.MoveMark, id => new CMoveMark({ isStart: true, isFrom: true, name: '' }, id))
registerRunElement(RunElementKind.MoveMark, stream => new CRunMoveMark(readMoveMark(stream)))
