import { attributeBlock, UnreadRecords } from '../../base/records/forms'
import { record, string, type Kind } from '../../base/records/records'
import { CDrawingProps, drawingFields } from '../../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { scopeOf } from './drawing-ids'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'

/** The macro and the linked text of a drawing on a sheet. */
class CSheetActions extends record({ macro: string, textlink: string }) {}
const sheetActions = attributeBlock(CSheetActions, { macro: 0, textlink: 1 })
const sheetActionsChild = 161

/** Writes the records at the end of every drawing's record. */
export function writeExtensions({ writer, stream }: DrawingWriteState, { props }: GraphicObjectBase): void {
  const { macro, textlink, keptRecords } = props
  if (macro !== undefined || textlink !== undefined) {
    const actions = new CSheetActions({ macro, textlink })
    writer.writeChild(sheetActionsChild, actions, () => sheetActions.write(stream, actions))
  }
  if (keptRecords) stream.writeBytes(keptRecords)
}

/**
 * Reads a record inside another one, beginning with its length. Returns false, without reading, if the type is unknown.
 */
type ReadChild = (type: number) => boolean

/**
 * Reads the records inside a drawing's record and gives `props` to the drawing. Unknown records are kept with the
 * drawing. Afterwards the drawing has its parent, but is in no group.
 */
export function readChildren(
  state: DrawingReadState,
  drawing: GraphicObjectBase,
  props: CDrawingProps,
  readChild: ReadChild,
): void {
  const { stream } = state
  const unread = readKnownChildren(state, type => {
    if (type !== sheetActionsChild) return readChild(type)
    const { macro, textlink } = sheetActions.read(stream, stream.readUInt32())
    props.macro = macro
    props.textlink = textlink
    return true
  })
  props.keptRecords = unread.bytes
  if (props.keptRecords) state.pictures.keepAll()
  props.deleted = false
  drawing.props = props.share()
  numberDrawing(state, drawing)
  drawingFields.parent.put(drawing, state.parent)
}

/** Reads the records inside another one and returns those that `readChild` doesn't know. */
export function readKnownChildren({ stream, reader }: DrawingReadState, readChild: ReadChild): UnreadRecords {
  const unread = new UnreadRecords(stream)
  reader.readChildren(type => {
    const start = stream.pos
    if (readChild(type)) return
    stream.seek(start)
    unread.add()
  })
  return unread
}

function numberDrawing({ numbers, parent }: DrawingReadState, drawing: GraphicObjectBase): void {
  const number = numbers.numberOf(drawing, scopeOf(parent))
  const { nonVisual } = drawing.props
  if (nonVisual.cNvPr.id === number) return
  const common = nonVisual.cNvPr.copy()
  common.id = number
  const changed = nonVisual.copy()
  changed.cNvPr = common
  drawingFields.nonVisual.put(drawing, changed.share())
}

/** Reads the record at the stream's position, beginning with its length. */
export function readForm<Value>({ stream }: DrawingReadState, form: Kind<Value, unknown>): Value | undefined {
  return stream.readWithin(stream.readUInt32(), () => form.read(stream, stream.bytesLeft))
}
