import { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { DrawingWithAlternative } from '../../drawing/objects/drawing-with-alternative'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { CPictureShape } from '../../drawing/objects/picture/picture-shape'
import { Shape } from '../../drawing/objects/shape/shape'
import { CShapeGroup } from '../../drawing/objects/shape/shape-group'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { readFrame, writeFrame } from './frame-records'
import { readGroup, writeGroup } from './group-records'
import { PictureType, pictureType, readPicture, writePicture } from './picture-records'
import { readShape, writeShape } from './shape-records'

const objectType = { Shape: 1, Connector: 3, Group: 4, Frame: 5, SecondGroup: 9 } as const
/** Record with a substitute for the drawing before it, for programs that can't read that drawing. */
const alternativeContent = 153

/**
 * Writes a drawing as a record whose type is the kind of the drawing. Its substitute for other programs follows, if
 * there is one.
 */
export function writeDrawingObject(state: DrawingWriteState, drawing: GraphicObjectBase): void {
  const { writer, stream } = state
  const write = (type: number, writeBody: () => void): void => writer.writeChild(type, drawing, writeBody)
  if (drawing instanceof Shape) {
    write(drawing.kind === 'connector' ? objectType.Connector : objectType.Shape, () => writeShape(state, drawing))
  } else if (drawing instanceof CPictureShape) write(pictureType(drawing), () => writePicture(state, drawing))
  else if (drawing instanceof CShapeGroup && drawing.kind !== 'smartArt') {
    write(drawing.props.isSecondKind ? objectType.SecondGroup : objectType.Group, () =>
      writeGroup(state, drawing, member => writeDrawingObject(state, member)),
    )
  } else write(objectType.Frame, () => writeFrame(state, drawing))
  if (drawing instanceof DrawingWithAlternative && drawing.alternative) {
    useAlternativePictures(state, drawing)
    stream.writeBytes(drawing.alternative)
  }
}

/**
 * Asks for the names of the pictures in the drawing's substitute, because the document only keeps pictures whose names
 * were asked for.
 */
function useAlternativePictures(state: DrawingWriteState, { picture }: DrawingWithAlternative): void {
  if (!picture) return
  const scratch = new MemoryStream()
  scratch.pictures = state.stream.pictures
  writeDrawingObject({ ...state, stream: scratch, writer: new DrawingBinaryWriter(scratch) }, picture)
}

/**
 * Reads a drawing, beginning with the type of its record. A drawing of an unknown kind is replaced by its substitute.
 * Returns undefined at the end of the stream, and for an unknown drawing without a substitute.
 */
export function readDrawingObject(state: DrawingReadState): GraphicObjectBase | undefined {
  const { stream } = state
  if (stream.bytesLeft === 0) return undefined
  const type = stream.readByte()
  const drawing = stream.readWithin(stream.readUInt32(), () => readOfType(state, type))
  return readAlternative(state, drawing)
}

function readOfType(state: DrawingReadState, type: number): GraphicObjectBase | undefined {
  switch (type) {
    case objectType.Shape:
    case objectType.Connector:
      return readShape(state, type === objectType.Connector)
    case PictureType.Picture:
    case PictureType.EmbeddedObject:
    case PictureType.FirstMedia:
    case PictureType.SecondMedia:
      return readPicture(state, type)
    case objectType.Group:
    case objectType.SecondGroup:
      return readGroup(state, new CShapeGroup(), () => readDrawingObject(state), {
        isSecondKind: type === objectType.SecondGroup,
      })
    case objectType.Frame:
      return readFrame(state)
    case alternativeContent:
      return readDrawingObject(state)
    default:
      return undefined
  }
}

/**
 * Reads the substitute that may follow a drawing. It replaces a drawing that couldn't be read, and is shown for one
 * that can't be displayed.
 */
function readAlternative(
  state: DrawingReadState,
  drawing: GraphicObjectBase | undefined,
): GraphicObjectBase | undefined {
  const { stream } = state
  const start = stream.pos
  if (stream.bytesLeft === 0) return drawing
  if (stream.readByte() !== alternativeContent) {
    stream.seek(start)
    return drawing
  }
  const length = stream.readUInt32()
  if (drawing && !(drawing instanceof DrawingWithAlternative)) {
    stream.skip(length)
    return drawing
  }
  const alternative = stream.readWithin(length, () => readDrawingObject(state))
  if (!drawing) return alternative
  const end = stream.pos
  stream.seek(start)
  drawing.setAlternative(stream.readBytes(end - start), alternative)
  return drawing
}
