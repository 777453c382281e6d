import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { Change } from '../../../common/base/history/change'
import { makeChange } from '../../../common/base/history/history'
import { registerChange } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { nested, reference } from '../../../common/base/records/records'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { anchorOf, SheetDrawings, SheetDrawingsDFH } from './sheet-drawings'

/** A drawing that is tied to other cells from now on. */
export interface MovedAnchor {
  readonly drawing: GraphicObjectBase
  readonly before: Readonly<CAnchorCoords>
  readonly now: Readonly<CAnchorCoords>
}

const coordsKind = nested(CAnchorCoords)
const drawingKind = reference(object => object instanceof GraphicObjectBase)

/** Rows and columns move all drawings behind them at once. */
class AnchorsChange implements Change<SheetDrawings> {
  readonly type = SheetDrawingsDFH.Anchors
  readonly target: SheetDrawings
  private moved: readonly MovedAnchor[]

  constructor(target: SheetDrawings, moved: readonly MovedAnchor[]) {
    this.target = target
    this.moved = moved
  }

  undo(): void {
    this.put('before')
  }

  redo(): void {
    this.put('now')
  }

  private put(when: 'before' | 'now'): void {
    for (const { drawing, [when]: coords } of this.moved) {
      const anchor = anchorOf(drawing)
      anchor.coords = coords
      anchor.outdate()
    }
    this.target.workbook.eventBus.trigger('drawWS')
  }

  needsRecalc(): boolean {
    return false
  }

  writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.moved.length)
    for (const { drawing, before, now } of this.moved) {
      drawingKind.write(stream, drawing)
      coordsKind.write(stream, before)
      coordsKind.write(stream, now)
    }
  }

  readBody(stream: BinaryStreamReader): void {
    const moved: MovedAnchor[] = []
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      const drawing = drawingKind.read(stream)
      const before = coordsKind.read(stream)
      const now = coordsKind.read(stream)
      if (drawing && before && now) moved.push({ drawing, before, now })
    }
    this.moved = moved
  }
}

registerChange(
  SheetDrawingsDFH.Anchors,
  (target: SheetDrawings) => new AnchorsChange(target, []),
  object => object instanceof SheetDrawings,
)

/** Ties drawings to other cells, as one change. */
export function moveAnchors(drawings: SheetDrawings, moved: readonly MovedAnchor[]): void {
  if (moved.length > 0) makeChange(new AnchorsChange(drawings, moved))
}
