/** Writes and reads one drawing inside a record of another format: of a sheet, a document or a chart. */
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { readDrawingObject, writeDrawingObject } from './drawing-objects'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'

const outerRecord = 0
const innerRecord = 1

/** Writes a drawing inside two nested records that contain nothing else. */
export function writeEmbeddedDrawing(state: DrawingWriteState, drawing: GraphicObjectBase): void {
  const { writer } = state
  writer.startRecord(outerRecord)
  writer.startRecord(innerRecord)
  writeDrawingObject(state, drawing)
  writer.endRecord()
  writer.endRecord()
}

/** Returns undefined if the record is empty, or if its drawing is of an unknown kind and has no substitute. */
export function readEmbeddedDrawing(state: DrawingReadState): GraphicObjectBase | undefined {
  const { stream } = state
  stream.skip(1)
  return stream.readWithin(stream.readUInt32(), () => {
    if (stream.bytesLeft === 0) return undefined
    stream.skip(1)
    return stream.readWithin(stream.readUInt32(), () => readDrawingObject(state))
  })
}
