import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { Change } from '../../../common/base/history/change'
import { makeChange } from '../../../common/base/history/history'
import { registerChange } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { reference } from '../../../common/base/records/records'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import type { CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import type { LineMarker } from './cell-places'
import { anchorOf, SheetDrawings, SheetDrawingsDFH } from './sheet-drawings'

/** The two ends of a drawing along the rows, or along the columns. */
export interface AnchorSpan {
  readonly from: LineMarker
  readonly to: LineMarker
}

/** A drawing that is tied to other lines from now on. */
export interface MovedAnchor {
  readonly drawing: GraphicObjectBase
  readonly before: AnchorSpan
  readonly now: AnchorSpan
}

const drawingKind = reference(object => object instanceof GraphicObjectBase)

/** Only what differs is set: rows that come in front of thousands of drawings change two numbers of each. */
function withSpan(
  coords: Readonly<CAnchorCoords>,
  areRows: boolean,
  { from, to }: AnchorSpan,
): Readonly<CAnchorCoords> {
  const next = coords.copy()
  if (areRows) {
    if (next.fromRow !== from.line) next.fromRow = from.line
    if ((next.fromRowOff ?? 0) !== from.offset) next.fromRowOff = from.offset
    if (next.toRow !== to.line) next.toRow = to.line
    if ((next.toRowOff ?? 0) !== to.offset) next.toRowOff = to.offset
  } else {
    if (next.fromCol !== from.line) next.fromCol = from.line
    if ((next.fromColOff ?? 0) !== from.offset) next.fromColOff = from.offset
    if (next.toCol !== to.line) next.toCol = to.line
    if ((next.toColOff ?? 0) !== to.offset) next.toColOff = to.offset
  }
  return next.share()
}

/** Rows or columns move all drawings behind them at once. */
class AnchorsChange implements Change<SheetDrawings> {
  readonly type = SheetDrawingsDFH.Anchors
  readonly target: SheetDrawings
  private areRows: boolean
  private moved: readonly MovedAnchor[]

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

  private put(when: 'before' | 'now'): void {
    for (const { drawing, [when]: span } of this.moved) {
      const anchor = anchorOf(drawing)
      anchor.coords = withSpan(anchor.coords, this.areRows, span)
      anchor.outdate()
    }
    this.target.workbook.eventBus.trigger('drawWS')
  }

  needsRecalc(): boolean {
    return false
  }

  writeBody(stream: MemoryStream): void {
    stream.writeBool(this.areRows)
    stream.writeInt32(this.moved.length)
    for (const { drawing, before, now } of this.moved) {
      drawingKind.write(stream, drawing)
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

/** Ties drawings to other rows or columns, as one change. */
export function moveAnchors(drawings: SheetDrawings, areRows: boolean, moved: readonly MovedAnchor[]): void {
  if (moved.length > 0) makeChange(new AnchorsChange(drawings, areRows, moved))
}
