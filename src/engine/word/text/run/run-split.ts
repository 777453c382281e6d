import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import type { Change } from '../../../common/base/history/change'
import { ContentChange } from '../../../common/base/history/content-change'
import { makeChange } from '../../../common/base/history/history'
import { ofClass, registerChange } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../../common/base/object-registry'
import { isTextRun } from '../cursor/content-pos'
import { CCollabMarks } from './collab-marks'
import { runElements } from './run-changes'
import { RunDFH } from './run-dfh'
import type { CTextRun } from './text-run'

/**
 * Moves the elements from a position on into a new run of the same kind, formatting and review state. The caller
 * inserts the new run after this one. Cursor, selection and held positions move with their elements.
 */
export function splitRun(run: CTextRun, requestedPosition: number): CTextRun {
  const position = Math.max(0, Math.min(requestedPosition, run.elements.length))
  const right = run.createAlike(position === 0)
  const { cursor, isSelected, selectionStart, selectionEnd } = run
  const marks = run.collabMarks?.from(position)
  const behind = (oldPosition: number): number => Math.max(oldPosition - position, 0)

  moveElements(run, position, right)
  if (position === 0) run.math?.releaseStart(run)

  right.collabMarks = marks
  right.cursor = cursor >= position ? cursor - position : 0
  if (isSelected) right.select(behind(selectionStart), behind(selectionEnd))
  return right
}

/**
 * Moves all elements of `right`, the next run, to the end of `run`, with the positions held there. The cursor and
 * selection of `run` stay the same. Returns false if the runs can't be joined: their formatting differs, or a position
 * is held between them that would change sides when this is undone.
 */
export function joinRuns(run: CTextRun, right: CTextRun): boolean {
  const { length } = run.elements
  if (!run.looksLike(right) || coEditing.positions.isHeldBetween(run, length, right)) return false
  const { cursor, selectionStart, selectionEnd } = run
  const marks = right.collabMarks?.ranges ?? []

  moveElements(right, 0, run)

  Object.assign(run, { cursor, selectionStart, selectionEnd })
  if (marks.length > 0) run.collabMarks ??= new CCollabMarks()
  for (const { start, end, color } of marks) run.collabMarks?.mark(length + start, length + end, color)
  return true
}

/** Moves the elements from `position` on to the end of another run, with the positions held there. */
function moveElements(from: CTextRun, position: number, to: CTextRun): void {
  const end = to.elements.length
  if (coEditing.isSingleUser()) {
    makeChange(new RunMove(from, position, to, end))
    return
  }
  // These changes can be merged with what other users change at the same time.
  makeChange(new RunSplitBegin(from, position))
  runElements.insert(to, end, runElements.remove(from, position, from.elements.length - position))
  makeChange(new RunSplitEnd(from, to, end))
}

/**
 * Moves elements to another run. The change doesn't contain the elements, because formatting a letter of a long run
 * would then write all of them.
 */
class RunMove implements Change<CTextRun> {
  readonly type = RunDFH.Move
  readonly target: CTextRun
  private position: number
  private to: CTextRun
  private end: number

  constructor(target: CTextRun, position: number, to: CTextRun, end: number) {
    this.target = target
    this.position = position
    this.to = to
    this.end = end
  }

  redo(): void {
    move(this.target, this.position, this.to, this.end)
  }

  undo(): void {
    move(this.to, this.end, this.target, this.position)
  }

  writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.position)
    objectRegistry.writeReference(stream, this.to)
    stream.writeInt32(this.end)
  }

  /** Reads the change. If the other run is missing, nothing is moved. */
  readBody(stream: BinaryStreamReader): void {
    this.position = Math.min(stream.readUInt32(), this.target.elements.length)
    const to = objectRegistry.readReference(stream)
    this.to = to && isTextRun(to) ? to : this.target
    this.end = Math.min(stream.readUInt32(), this.to.elements.length)
  }
}

function move(from: CTextRun, position: number, to: CTextRun, end: number): void {
  if (from === to) return
  const { list } = runElements
  const moved = from.elements.slice(position)
  coEditing.positions.lift(from, position)
  new ContentChange(list, from, false, position, moved).redo()
  new ContentChange(list, to, true, end, moved).redo()
  coEditing.positions.settle(to, end)
}

/**
 * Precedes the changes that move elements to another run. Lifts out the positions held after the split, which would
 * otherwise stay at the end of the first run.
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

/** Follows the changes that move elements to another run. Puts the held positions where the elements are now. */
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

  /** Reads the change. If the other run is missing, the held positions stay in this one. */
  readBody(stream: BinaryStreamReader): void {
    this.other = objectRegistry.readReference(stream) ?? this.target
    this.position = stream.readUInt32()
  }
}

registerChange(RunDFH.Move, (run: CTextRun) => new RunMove(run, 0, run, 0), ofClass(RunDFH.Run))
registerChange(RunDFH.SplitBegin, (run: CTextRun) => new RunSplitBegin(run, 0), ofClass(RunDFH.Run))
registerChange(RunDFH.SplitEnd, (run: CTextRun) => new RunSplitEnd(run, run), ofClass(RunDFH.Run))
