/*
 * Moves a batch of sheet drawings along rows or columns as one undoable change. Each entry holds
 * the old and the new span of a drawing, so undo and redo run the same loop and differ only in the
 * span they apply. Heights that drawings must keep are carried from the old coordinates object to
 * the new one. The change can also be written to a stream and rebuilt from it.
 */
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { Change } from '../../../common/base/history/change'
import { makeChange } from '../../../common/base/history/history'
import { registerChange } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { reference } from '../../../common/base/records/records'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { type AnchorSpan, keepHeight, type KeptHeight, keptHeightOf, type MovedAnchor, withSpan } from './anchor-spans'
import type { LineMarker } from './cell-places'
import { anchorOf, SheetDrawings, SheetDrawingsDFH } from './sheet-drawings'

const drawingKind = reference(object => object instanceof GraphicObjectBase)

/** Moves several drawings along the rows or columns in one change, for example when rows are inserted above them. */
class AnchorsChange implements Change<SheetDrawings> {
  readonly type = SheetDrawingsDFH.Anchors
  readonly target: SheetDrawings
  private areRows: boolean
  private moved: readonly MovedAnchor[]
  /** Kept height of each drawing before rows moved it, or undefined if it keeps none. */
  private readonly keptHeights: (KeptHeight | undefined)[] = []

  constructor(target: SheetDrawings, areRows: boolean, moved: readonly MovedAnchor[]) {
    this.target = target
    this.areRows = areRows
    this.moved = moved
  }

  undo(): void {
    this.put('before')
  }

  redo(): void {
    this.put('now')
  }

  /**
   * With two rows inserted at row 3, a drawing on rows 5 to 8 has 7 to 10 as `now`, and undo puts
   * 5 to 8 back.
   */
  private put(when: 'before' | 'now'): void {
    const { areRows, keptHeights } = this
    for (const [index, { drawing, [when]: span }] of this.moved.entries()) {
      const anchor = anchorOf(drawing)
      // Must come before `coords` is replaced, because a kept height is looked up by the
      // coordinates object itself.
      const keptHeight = keptHeightOf(anchor)
      const coords = withSpan(anchor.coords, areRows, span)
      if (areRows && when === 'now') keptHeights[index] = keptHeight
      const isBack = areRows && when === 'before' && keptHeights[index] !== undefined
      // A column move leaves the rows alone, so the old record stays valid. After a row move its
      // rows no longer apply, so the new coordinates take their place with the same height. Undo
      // restores the record saved by redo.
      keepHeight(
        coords,
        isBack ? keptHeights[index] : areRows && keptHeight ? { coords, height: keptHeight.height } : keptHeight,
      )
      // Without `outdate`, the anchor would go on returning the box cached for the old
      // coordinates.
      anchor.coords = coords
      anchor.outdate()
    }
    this.target.workbook.eventBus.trigger('redrawSheet')
  }

  needsRecalc(): boolean {
    return false
  }

  writeBody(stream: MemoryStream): void {
    stream.writeBool(this.areRows)
    stream.writeInt32(this.moved.length)
    for (const { drawing, before, now } of this.moved) {
      drawingKind.write(stream, drawing)
      // `readBody` relies on this order of the four markers.
      for (const { line, offset } of [before.from, before.to, now.from, now.to]) {
        stream.writeInt32(line)
        stream.writeDouble(offset)
      }
    }
  }

  readBody(stream: BinaryStreamReader): void {
    const moved: MovedAnchor[] = []
    const readMarker = (): LineMarker => {
      const [line, offset] = [stream.readInt32(), stream.readDouble()]
      return { line: Math.max(0, line), offset: Number.isFinite(offset) ? Math.max(0, offset) : 0 }
    }
    const readSpan = (): AnchorSpan => ({ from: readMarker(), to: readMarker() })
    this.areRows = stream.readBool()
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      const drawing = drawingKind.read(stream)
      const [before, now] = [readSpan(), readSpan()]
      // An entry whose drawing is not found is dropped only after its spans were read, so that the
      // next entry starts at the right position.
      if (drawing && !stream.damaged) moved.push({ drawing, before, now })
    }
    this.moved = moved
  }
}

registerChange(
  SheetDrawingsDFH.Anchors,
  (target: SheetDrawings) => new AnchorsChange(target, true, []),
  object => object instanceof SheetDrawings,
)

/** Moves drawings to other rows or columns and records it as a single change. */
export function moveAnchors(drawings: SheetDrawings, areRows: boolean, moved: readonly MovedAnchor[]): void {
  // An empty list records nothing.
  if (moved.length > 0) makeChange(new AnchorsChange(drawings, areRows, moved))
}
