import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import type { Change } from '../../../common/base/history/change'
import { history } from '../../../common/base/history/history'
import { registerChange } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../../common/base/object-registry'
import { runElements } from './run-changes'
import { RunDFH } from './run-dfh'
import type { CTextRun } from './text-run'

/**
 * Moves the elements from a position on into a new run of the same kind, formatting and review state, which the caller
 * puts behind this one. Cursor, selection and places that somebody holds go along with their elements.
 */
export function splitRun(run: CTextRun, given: number): CTextRun {
  const position = Math.max(0, Math.min(given, run.elements.length))
  const right = run.createAlike()
  const { cursor, isSelected, selectionStart, selectionEnd } = run
  const marks = run.collabMarks?.from(position)
  const behind = (held: number): number => Math.max(held - position, 0)

  make(new RunSplitBegin(run, position))
  runElements.insert(right, 0, runElements.remove(run, position, run.elements.length - position))
  make(new RunSplitEnd(run, right))

  right.collabMarks = marks
  right.cursor = cursor >= position ? cursor - position : 0
  if (isSelected) right.select(behind(selectionStart), behind(selectionEnd))
  return right
}

function make(change: Change): void {
  history.add(change)
  change.redo()
}

/**
 * Stands in front of the changes that move the elements. It lifts out what is held behind the position, which would
 * otherwise stay at the end of the run.
 */
class RunSplitBegin implements Change<CTextRun> {
  readonly type = RunDFH.SplitBegin
  readonly target: CTextRun
  private position: number

  constructor(target: CTextRun, position: number) {
    this.target = target
    this.position = position
  }

  redo(): void {
    coEditing.positions.lift(this.target, this.position)
  }

  undo(): void {
    coEditing.positions.settle(this.target, this.position)
  }

  writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.position)
  }

  readBody(stream: BinaryStreamReader): void {
    this.position = stream.readUInt32()
  }
}

/** Stands behind them, and puts what was held into the new run. */
class RunSplitEnd implements Change<CTextRun> {
  readonly type = RunDFH.SplitEnd
  readonly target: CTextRun
  private right: RegisteredObject

  constructor(target: CTextRun, right: RegisteredObject) {
    this.target = target
    this.right = right
  }

  redo(): void {
    coEditing.positions.settle(this.right, 0)
  }

  undo(): void {
    coEditing.positions.lift(this.right, 0)
  }

  writeBody(stream: MemoryStream): void {
    objectRegistry.writeReference(stream, this.right)
  }

  /** Without the new run, what was held stays in this one. */
  readBody(stream: BinaryStreamReader): void {
    this.right = objectRegistry.readReference(stream) ?? this.target
  }
}

registerChange(RunDFH.SplitBegin, (run: CTextRun) => new RunSplitBegin(run, 0))
registerChange(RunDFH.SplitEnd, (run: CTextRun) => new RunSplitEnd(run, run))
