/*
 * Converts pictures, embedded objects, sounds and videos to and from the body of a drawing record.
 * The body doesn't tell which of these it holds: `pictureType` chooses the record type, and
 * `readPicture` must get that same type back to create the right class. Writing emits numbered
 * child records straight from the picture's properties. Reading collects the children in a fresh
 * `CDrawingProps` and attaches a media file only after the last child.
 */
import { attributeBlock } from '../../base/records/forms'
import { int32, nested, record, string } from '../../base/records/records'
import { bytes } from '../../drawing/format/bytes-kind'
import { CFillSpec, CPictureFillSpec } from '../../drawing/format/fills'
import { CMediaRecord } from '../../drawing/format/non-visual-properties'
import { CDrawingProps, CPixelSize, OleType } from '../../drawing/objects/drawing-props'
import { CEmbeddedObjectShape } from '../../drawing/objects/embedded-object'
import { CPictureShape } from '../../drawing/objects/picture/picture-shape'
import { copyFields } from '../stored-fields'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { storedFill } from './fill-records'
import { oneAttribute } from './kind-records'
import { readNonVisual, writeNonVisual } from './non-visual-records'
import { readChildren, readForm, writeExtensions } from './object-children'
import { shapePropsForFile, storedShapeProps, storedStyle } from './shape-properties'

/**
 * Record types of pictures, embedded objects, sounds and videos. The record of a sound or video has the type of its
 * `CMediaRecord`.
 */
export const PictureType = { Picture: 2, EmbeddedObject: 6, FirstMedia: 7, SecondMedia: 8 } as const

/**
 * These numbers are the file format, so changing one makes stored pictures unreadable.
 * `readPicture` doesn't depend on the order of the children.
 */
const child = { NonVisual: 0, Fill: 1, ShapeProps: 2, Style: 3, EmbeddedObject: 4, Media: 5 } as const

/** Stored data of an embedded object. Other programs only know the attributes and `binaryData`. */
class CStoredObject extends record({
  applicationId: string,
  pictureRatio: int32,
  objectFile: string,
  binaryData: bytes,
  pixelSize: nested(CPixelSize),
  data: string,
  oleType: int32,
}) {}

/**
 * Attributes and child records are numbered separately, so `applicationId` and `binaryData` can
 * both be 0.
 */
const storedObject = attributeBlock(
  CStoredObject,
  { applicationId: 0, pictureRatio: 1, objectFile: 2 },
  {
    binaryData: 0,
    pixelSize: [1, attributeBlock(CPixelSize, { width: 0, height: 1 })],
    data: [2, oneAttribute(string)],
    oleType: [3, oneAttribute(int32)],
  },
)

const mediaFile = oneAttribute(string)

/**
 * Gives the media only if its type is one of the two media record types and its file name isn't
 * empty. Otherwise the picture is stored as a plain one.
 */
function mediaOf({ props }: CPictureShape): Readonly<CMediaRecord> | undefined {
  const { media } = props.nonVisual.nvPr
  const isMedia = media?.type === PictureType.FirstMedia || media?.type === PictureType.SecondMedia
  return isMedia && media.fileName ? media : undefined
}

/**
 * An embedded object wins over media, in step with `writePicture`, which stores no media child for
 * an object.
 */
export function pictureType(picture: CPictureShape): number {
  if (picture instanceof CEmbeddedObjectShape) return PictureType.EmbeddedObject
  return mediaOf(picture)?.type ?? PictureType.Picture
}

/** Writes the body of a picture's record. */
export function writePicture(state: DrawingWriteState, picture: CPictureShape): void {
  const { writer, stream } = state
  const { blipFill, spPr, style } = picture.props
  if (picture instanceof CEmbeddedObjectShape) {
    writer.writeChild(child.EmbeddedObject, picture, () => {
      const stored = copyFields(CStoredObject, picture.props)
      const { width = 0, height = 0 } = picture.props.pixelSize ?? {}
      // The ratio is width to height in units of 1/100,000: 300 by 200 pixels gives 150,000. With
      // a missing or zero side it isn't computed, which also avoids a division by zero.
      if (width > 0 && height > 0) stored.pictureRatio = Math.round((100_000 * width) / height)
      storedObject.write(stream, stored)
    })
  } else {
    // Only the file name goes into the body, because the record type already holds the media type.
    writer.writeChild(child.Media, mediaOf(picture)?.fileName, fileName => mediaFile.write(stream, fileName))
  }
  writer.writeChild(child.NonVisual, picture, () => writeNonVisual(state, picture))
  // The child uses the general fill form, so the picture fill is wrapped here and unwrapped again
  // in `readPicture`.
  writer.writeChild(child.Fill, blipFill, fill => storedFill.write(stream, new CFillSpec({ fill })))
  // A picture with a fill or a line fill but no geometry is stored with a rectangle. The change is
  // made on a copy, so the picture keeps its own properties.
  const shown = shapePropsForFile(spPr)
  writer.writeChild(child.ShapeProps, shown, () => storedShapeProps.write(stream, shown))
  writer.writeChild(child.Style, style, refs => storedStyle.write(stream, refs))
  writeExtensions(state, picture)
}

/** Reads a picture up to the end of the stream. `type` is the type of its record. */
export function readPicture(state: DrawingReadState, type: number): CPictureShape {
  const { stream } = state
  const isObject = type === PictureType.EmbeddedObject
  const picture = isObject ? new CEmbeddedObjectShape() : new CPictureShape()
  const props = new CDrawingProps()
  // Held back until all children are read. `writePicture` puts the media child before the
  // non-visual one, and reading the latter replaces `props.nonVisual`, which would lose media set
  // earlier.
  let fileName: string | undefined
  readChildren(state, picture, props, childType => {
    switch (childType) {
      case child.NonVisual:
        // The argument is evaluated first, so the length prefix is consumed before the body is
        // read within that length.
        stream.readWithin(stream.readUInt32(), () => (props.nonVisual = readNonVisual(state, picture)))
        break
      case child.Fill: {
        const fill = readForm(state, storedFill)?.fill
        // A fill of another kind is dropped, since `blipFill` can only hold a picture fill.
        if (fill instanceof CPictureFillSpec) props.blipFill = fill
        break
      }
      case child.ShapeProps:
        props.spPr = readForm(state, storedShapeProps) ?? props.spPr
        break
      case child.Style:
        props.style = readForm(state, storedStyle)
        break
      case child.EmbeddedObject: {
        const stored = readForm(state, storedObject)
        // The child is read before this check, so the stream has passed it even if the record
        // isn't an embedded object.
        if (!isObject || !stored) break
        const { applicationId, objectFile, binaryData, pixelSize, data, oleType } = stored
        // `pictureRatio` is left out because the writer derives it from `pixelSize`.
        Object.assign(props, { applicationId, objectFile, binaryData, pixelSize, data })
        props.unread = stored.unread
        // A number that isn't among the values of `OleType` becomes undefined.
        props.oleType = Object.values(OleType).find(known => known === oleType)
        break
      }
      case child.Media:
        fileName = readForm(state, mediaFile)
        break
      default:
        return false
    }
    return true
  })
  if (fileName && !isObject && type !== PictureType.Picture) addMedia(picture, new CMediaRecord({ type, fileName }))
  return picture
}

/**
 * Copies each level down to `nvPr` before changing it, so objects that `picture.props` held before
 * stay as they were. The finished copy is then set in one step.
 */
function addMedia(picture: CPictureShape, media: CMediaRecord): void {
  const props = picture.props.copy()
  const nonVisual = props.nonVisual.copy()
  const application = nonVisual.nvPr.copy()
  application.media = media
  nonVisual.nvPr = application
  props.nonVisual = nonVisual
  picture.props = props.share()
}
