import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import type { Change } from '../../../common/base/history/change'
import { makeChange } from '../../../common/base/history/history'
import { ofClass, registerChange } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../../common/base/object-registry'
import { CCollabMarks } from './collab-marks'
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

  makeChange(new RunSplitBegin(run, position))
  runElements.insert(right, 0, runElements.remove(run, position, run.elements.length - position))
  makeChange(new RunSplitEnd(run, right))

  right.collabMarks = marks
  right.cursor = cursor >= position ? cursor - position : 0
  if (isSelected) right.select(behind(selectionStart), behind(selectionEnd))
  return right
}

/**
 * Moves everything from `right`, which stands behind the run, to the run's end, with what is held there. The run's own cursor
 * and selection stay where they are. False: the runs can't be one, because they look different, or because somebody keeps a
 * place between them that would be on the other side when this is undone.
 */
export function joinRuns(run: CTextRun, right: CTextRun): boolean {
  const { length } = run.elements
  if (!run.looksLike(right) || coEditing.positions.isHeldBetween(run, length, right)) return false
  const { cursor, selectionStart, selectionEnd } = run
  const marks = right.collabMarks?.ranges ?? []

  makeChange(new RunSplitBegin(right, 0))
  runElements.insert(run, length, runElements.remove(right, 0, right.elements.length))
  makeChange(new RunSplitEnd(right, run, length))

  Object.assign(run, { cursor, selectionStart, selectionEnd })
  if (marks.length > 0) run.collabMarks ??= new CCollabMarks()
  for (const { start, end, color } of marks) run.collabMarks?.mark(length + start, length + end, color)
  return true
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

/** Stands behind them, and puts what was held where the elements are now. */
class RunSplitEnd implements Change<CTextRun> {
  readonly type = RunDFH.SplitEnd
  readonly target: CTextRun
  private other: RegisteredObject
  private position: number

  constructor(target: CTextRun, other: RegisteredObject, position = 0) {
    this.target = target
    this.other = other
    this.position = position
  }

  redo(): void {
    coEditing.positions.settle(this.other, this.position)
  }

  undo(): void {
    coEditing.positions.lift(this.other, this.position)
  }

  writeBody(stream: MemoryStream): void {
    objectRegistry.writeReference(stream, this.other)
    stream.writeInt32(this.position)
  }

  /** Without the other run, what was held stays in this one. */
  readBody(stream: BinaryStreamReader): void {
    this.other = objectRegistry.readReference(stream) ?? this.target
    this.position = stream.readUInt32()
  }
}

registerChange(RunDFH.SplitBegin, (run: CTextRun) => new RunSplitBegin(run, 0), ofClass(RunDFH.Run))
registerChange(RunDFH.SplitEnd, (run: CTextRun) => new RunSplitEnd(run, run), ofClass(RunDFH.Run))
