/** The binary form of drawings on top of a chart. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { childRecords, propertyList } from '../../base/records/forms'
import { Kind } from '../../base/records/records'
import { BinaryCommonReader, BinaryCommonWriter, ReadResult } from '../../base/records/type-length-records'
import { CRelativePoint, CUserShape } from '../../charts/model/chart-space'
import { deepestNesting } from '../../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { readEmbeddedDrawing, writeEmbeddedDrawing } from '../drawing/embedded-drawings'
import { readStateOf, writeStateOf } from '../drawing/form-states'
import { numbered } from '../stored-fields'
import { AnchorKind, anchorNumbers, pointNumbers } from './record-numbers'

class OverlaidDrawing extends Kind<GraphicObjectBase> {
  write(stream: MemoryStream, drawing: GraphicObjectBase): void {
    writeEmbeddedDrawing(writeStateOf(stream), drawing)
  }

  /**
   * Returns undefined if the kind of drawing is unknown, or if the drawing is nested too deeply in groups and other
   * charts.
   */
  read(stream: BinaryStreamReader, length = stream.bytesLeft): GraphicObjectBase | undefined {
    const state = readStateOf(stream)
    if (state.depth >= deepestNesting) return undefined
    state.depth++
    try {
      return stream.readWithin(length, () => readEmbeddedDrawing(state))
    } finally {
      state.depth--
    }
  }
}

const point = propertyList(CRelativePoint, pointNumbers)
const anchor = childRecords(
  CUserShape,
  numbered(anchorNumbers, { from: point, to: point, ext: point, object: new OverlaidDrawing() }),
)

/**
 * A drawing on top of a chart. The type of its anchor record tells whether it ends at a second point or has a fixed
 * size.
 */
class UserShapeKind extends Kind<CUserShape> {
  write(stream: MemoryStream, shape: CUserShape): void {
    const type = shape.to ? AnchorKind.Relative : AnchorKind.Absolute
    new BinaryCommonWriter(stream).writeValue(type, anchor, shape)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CUserShape | undefined {
    let shape: CUserShape | undefined
    new BinaryCommonReader(stream).readRecords(length, (type, size) => {
      if (type !== AnchorKind.Relative && type !== AnchorKind.Absolute) return ReadResult.ReadUnknown
      shape = anchor.read(stream, size)
      return ReadResult.ReadOk
    })
    return shape
  }
}

export const userShape: Kind<CUserShape> = new UserShapeKind()
