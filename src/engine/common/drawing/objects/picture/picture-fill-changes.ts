/*
 * Changes the picture fill of a drawing in a way that can be undone, redone and written to a
 * stream. `setBlipFill` has the steps recorded and then applies the fill through `putFill`, which
 * the steps call as well. While steps are replayed, the pieces of the picture id gather in a list
 * kept per drawing: one end of the sequence opens the list, the other joins it and puts the id
 * into the fill. Undo runs the sequence backwards, so the start and end steps swap these roles.
 */
import type { BinaryStreamReader } from '../../../base/binary-stream-reader'
import type { Change } from '../../../base/history/change'
import { history } from '../../../base/history/history'
import { addLargeValueChanges } from '../../../base/history/large-value-changes'
import { registerChange, type IsTarget } from '../../../base/history/zyl-dfh'
import type { MemoryStream } from '../../../base/memory-stream'
import { nested } from '../../../base/records/records'
import { readOptional, writeOptional } from '../../format/field-kinds'
import { CPictureFillSpec } from '../../format/fills'
import { DrawingObjectDFH } from '../drawing-object-dfh'
import { StaleAfter } from '../drawing-staleness'
import { GraphicObjectBase } from '../graphic-object-base'

type PictureFill = Readonly<CPictureFillSpec> | undefined

/**
 * Sets the picture of a drawing and records the change. The id of a picture can contain all of its data. It is
 * therefore recorded in parts, between a start and an end, and separately from the rest of the fill.
 */
export function setBlipFill(drawing: GraphicObjectBase, fill: PictureFill): void {
  const before = drawing.props.blipFill
  // An equal fill returns before anything is recorded, so setting the same picture twice adds no
  // step and makes nothing stale.
  if (before === fill || (before && fill && before.isEqual(fill, true))) return
  if (history.isOn()) {
    addLargeValueChanges(history, drawing, before?.rasterImageId ?? '', fill?.rasterImageId ?? '', {
      start: target => new PictureFillStart(target),
      value: target => new PictureFillChange(target, before, fill?.share()),
      part: (target, oldPart, newPart) => new PictureFillPart(target, oldPart, newPart),
      end: target => new PictureFillEnd(target),
    })
  }
  // This runs with history on or off; while it is off, the fill still changes but leaves no step
  // to undo.
  putFill(drawing, fill)
}

/**
 * Replaces the props with a changed copy instead of editing them in place, then invalidates what
 * depends on the fill. It records nothing, so undo and redo can call it.
 */
function putFill(drawing: GraphicObjectBase, fill: PictureFill): void {
  const props = drawing.props.copy()
  props.blipFill = fill
  drawing.props = props.share()
  drawing.invalidate(StaleAfter.Fill)
}

abstract class PictureFillStep implements Change<GraphicObjectBase> {
  abstract readonly type: number
  readonly target: GraphicObjectBase

  constructor(target: GraphicObjectBase) {
    this.target = target
  }

  abstract undo(): void
  abstract redo(): void
  /**
   * The start and end steps have no data beyond their target, so they keep these empty bodies.
   */
  writeBody(_stream: MemoryStream): void {}
  readBody(_stream: BinaryStreamReader): void {}
}

const fillForm = nested(CPictureFillSpec)

class PictureFillChange extends PictureFillStep {
  readonly type = DrawingObjectDFH.PictureFill
  private before: PictureFill
  private now: PictureFill

  constructor(target: GraphicObjectBase, before?: PictureFill, now?: PictureFill) {
    super(target)
    this.before = before
    this.now = now
  }

  undo(): void {
    putFill(this.target, this.before)
  }

  redo(): void {
    putFill(this.target, this.now)
  }

  override writeBody(stream: MemoryStream): void {
    // Both fills are written without their id, because the parts carry it. A fill that is read
    // back has no id until `finish` adds it. The new fill comes first, and `readBody` depends on
    // that order.
    for (const fill of [this.now, this.before]) writeOptional(stream, fillForm, withPicture(fill, undefined))
  }

  override readBody(stream: BinaryStreamReader): void {
    this.now = readOptional(stream, fillForm)
    this.before = readOptional(stream, fillForm)
  }
}

/** Parts of the picture id received since `PictureFillStart`. */
const parts = new WeakMap<GraphicObjectBase, string[]>()

function begin(drawing: GraphicObjectBase): void {
  parts.set(drawing, [])
}

function finish(drawing: GraphicObjectBase): void {
  const id = parts.get(drawing)?.join('') ?? ''
  parts.delete(drawing)
  const fill = drawing.props.blipFill
  // When the steps still hold the original fills, the id is already there and equals the joined
  // parts, so nothing is put again. After reading from a stream it is undefined, which counts as
  // empty and differs from a joined "abcd".
  if (fill && (fill.rasterImageId ?? '') !== id) putFill(drawing, withPicture(fill, id))
}

function withPicture(fill: PictureFill, id: string | undefined): CPictureFillSpec | undefined {
  const changed = fill?.copy()
  if (changed) changed.rasterImageId = id
  return changed
}

class PictureFillStart extends PictureFillStep {
  readonly type = DrawingObjectDFH.PictureFillStart

  undo(): void {
    finish(this.target)
  }

  redo(): void {
    begin(this.target)
  }
}

class PictureFillPart extends PictureFillStep {
  readonly type = DrawingObjectDFH.PictureFillPart
  private before: string
  private now: string

  constructor(target: GraphicObjectBase, before = '', now = '') {
    super(target)
    this.before = before
    this.now = now
  }

  undo(): void {
    // Undo meets the last part first, so each goes to the front: for "ab" and "cd", "cd" is added,
    // then "ab" before it, which joins to "abcd". Redo meets them in order and appends.
    parts.get(this.target)?.unshift(this.before)
  }

  redo(): void {
    parts.get(this.target)?.push(this.now)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeString(this.now)
    stream.writeString(this.before)
  }

  override readBody(stream: BinaryStreamReader): void {
    this.now = stream.readString()
    this.before = stream.readString()
  }
}

class PictureFillEnd extends PictureFillStep {
  readonly type = DrawingObjectDFH.PictureFillEnd

  undo(): void {
    begin(this.target)
  }

  redo(): void {
    finish(this.target)
  }
}

/**
 * All four step types share this check, because `putFill` and the list of parts work on drawings.
 */
const isDrawing: IsTarget = object => object instanceof GraphicObjectBase
registerChange(
  DrawingObjectDFH.PictureFillStart,
  (target: GraphicObjectBase) => new PictureFillStart(target),
  isDrawing,
)
registerChange(DrawingObjectDFH.PictureFill, (target: GraphicObjectBase) => new PictureFillChange(target), isDrawing)
registerChange(DrawingObjectDFH.PictureFillPart, (target: GraphicObjectBase) => new PictureFillPart(target), isDrawing)
registerChange(DrawingObjectDFH.PictureFillEnd, (target: GraphicObjectBase) => new PictureFillEnd(target), isDrawing)
