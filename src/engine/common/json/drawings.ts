/** JSON formats of the drawings that all editors support. */
import { double, enumeration, type PlainObject } from '../base/records/records'
import { CSignatureLine } from '../drawing/format/signature-line'
import { CConnectorShape } from '../drawing/objects/shape/connector-shape'
import {
  CClientData,
  CDrawingProps,
  CPixelSize,
  deepestNesting,
  drawingFields,
  OleType,
} from '../drawing/objects/drawing-props'
import { CEmbeddedObjectShape } from '../drawing/objects/embedded-object'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { CLockedCanvasGroup } from '../drawing/objects/shape/locked-canvas-group'
import { CPictureShape } from '../drawing/objects/picture/picture-shape'
import { Shape } from '../drawing/objects/shape/shape'
import { CShapeGroup } from '../drawing/objects/shape/shape-group'
import { CTableFrame } from '../drawing/objects/table-frame'
import { fillFromWordShape, toWordShape } from '../drawing/shape-text/text-conversion'
import { readDrawing, registerDrawingForm, writeDrawing } from './drawing-forms'
import { blipFill } from './fills'
import { emu, isObject, jsonObject, asList } from './json-forms'
import type { CJsonReader } from './json-reader'
import type { CJsonWriter } from './json-writer'
import { nonVisualName, readNvProps, writeNvProps } from './non-visual'
import { shapeStyle, spPr, xfrm } from './shape-properties'
import { bodyPr } from './text/body-props'
import { readDocContent, readTable, writeBlock, writeDocContent } from './text/content'
import { readTextBody, writeTextBody } from './text/text-body'

/** Properties that all kinds of drawings have. Text, group members and tables are written separately. */
const common = jsonObject(CDrawingProps, {
  isWordShape: 'bWordShape',
  blipFill,
  spPr,
  style: shapeStyle,
  bodyPr,
  modelId: 'modelId',
  txXfrm: xfrm,
  useBgFill: 'useBgFill',
  signatureLine: jsonObject(CSignatureLine, {}),
  macro: 'macro',
  textlink: 'textlink',
  fLocksText: 'fLocksText',
  clientData: jsonObject(CClientData, {}),
  applicationId: 'appId',
  data: 'data',
  objectFile: 'objFile',
  oleType: enumeration(OleType),
  binaryData: 'binaryData',
  tableDirection: 'tableDirection',
  pixelSize: false,
  // Objects of the model, which are written separately. Equations in embedded objects aren't written yet.
  parent: false,
  group: false,
  nonVisual: false,
  txBody: false,
  textBox: false,
  table: false,
  equation: false,
  // Values that only files contain, or that are set when the drawing is inserted.
  isSecondKind: false,
  keptRecords: false,
  deleted: false,
})

/** Returns the JSON of the properties that all kinds of drawings have. */
export function writeCommon(drawing: GraphicObjectBase): PlainObject {
  // These two values are written for other readers of the JSON, since readCommon has no fields for
  // them and takes the size from spPr. A drawing without a size gets 0.
  const { extX = 0, extY = 0 } = drawing.getFrame()
  return {
    extX: emu.toPlain(extX),
    extY: emu.toPlain(extY),
    ...common.toPlain(drawing.props),
    [nonVisualName(drawing)]: writeNvProps(drawing),
  }
}

/** Reads the properties that all kinds of drawings have. They aren't shared yet, so that the caller can add others. */
export function readCommon(
  reader: CJsonReader,
  plain: Readonly<PlainObject>,
  drawing: GraphicObjectBase,
): CDrawingProps {
  // The result is never undefined, even if the JSON has none of these properties.
  const props = common.fromPlain(plain) ?? new CDrawingProps()
  // JSON can contain the properties of any drawing under the name for connectors.
  const nonVisual = plain[nonVisualName(drawing)] ?? plain.nvCxnSpPr
  // The drawing must already have its final class here, because nonVisualName depends on it.
  props.nonVisual = readNvProps(reader, nonVisual, drawing)
  props.deleted = false
  return props
}

// Shapes

export function writeShape(writer: CJsonWriter, shape: Shape): PlainObject {
  // A text box takes precedence over txBody. Without text, content is null and not left out.
  const { textBox, txBody } = shape.props
  return {
    ...writeCommon(shape),
    content: (textBox ? writeDocContent(writer, textBox) : writeTextBody(writer, txBody)) ?? null,
  }
}

/**
 * Serves shapes and connectors. The returned shape isn't always the one created first, because
 * converting its text can create another. Callers must therefore go on with the result.
 */
export function readShape(reader: CJsonReader, plain: Readonly<PlainObject>): Shape {
  const shape = plain.type === 'connectShape' ? new CConnectorShape() : new Shape()
  const props = readCommon(reader, plain, shape)
  const { content } = plain
  if (isObject(content)) {
    if (content.type === 'docContent') props.textBox = readDocContent(reader, content, shape)
    else props.txBody = readTextBody(reader, content)
  }
  // The properties must be complete before the next steps, which get just the shape.
  shape.props = props.share()
  shape.adoptText()
  // Connections are resolved later and put into the connector that was given to readTies, so a
  // connector must stay the same object and its text isn't converted.
  if (shape.kind === 'connector') return shape
  // Shapes in a text document use its kind of text, and all other shapes use the text of drawings.
  if (reader.document && props.txBody) return toWordShape(shape)
  // For example, a shape with docContent that is read without a document is copied into a new
  // shape with drawing text.
  return !reader.document && props.textBox ? fillFromWordShape(shape, new Shape()) : shape
}

// This format is also the fallback of writeDrawing for shapes whose kind has none, so it must be
// able to write any Shape.
registerDrawingForm('shape', {
  type: 'shape',
  write: (writer, drawing) => (drawing instanceof Shape ? writeShape(writer, drawing) : undefined),
  read: readShape,
})
// Differs from the format above just in its type, by which readShape chooses the class.
registerDrawingForm('connector', {
  type: 'connectShape',
  write: (writer, drawing) => (drawing instanceof Shape ? writeShape(writer, drawing) : undefined),
  read: readShape,
})

// Pictures

const twipsPerPixel = 15

/**
 * The original size is written in twips, so 100 pixels become 1500. Without a known size both
 * fields are undefined.
 */
export function writeOleObject(drawing: GraphicObjectBase): PlainObject {
  const { width, height } = drawing.props.pixelSize ?? {}
  return {
    ...writeCommon(drawing),
    dxaOrig: width === undefined ? undefined : width * twipsPerPixel,
    dyaOrig: height === undefined ? undefined : height * twipsPerPixel,
  }
}

export function readOleObject(reader: CJsonReader, plain: Readonly<PlainObject>): CEmbeddedObjectShape {
  const drawing = new CEmbeddedObjectShape()
  const props = readCommon(reader, plain, drawing)
  // Values that can't be read as numbers count as 0 and thus as no size.
  const [width = 0, height = 0] = [plain.dxaOrig, plain.dyaOrig].map(size => double.fromPlain(size) ?? 0)
  // Both sides must be positive, as a size with one side missing would be of no use. A width of
  // 1510 twips gives 101 pixels.
  if (width > 0 && height > 0) {
    props.pixelSize = new CPixelSize({
      width: Math.round(width / twipsPerPixel),
      height: Math.round(height / twipsPerPixel),
    })
  }
  drawing.props = props.share()
  return drawing
}

registerDrawingForm('picture', {
  type: 'image',
  // Type and id are missing here because writeDrawing adds them.
  write: (_, drawing) => writeCommon(drawing),
  read(reader, plain) {
    const picture = new CPictureShape()
    picture.props = readCommon(reader, plain, picture).share()
    return picture
  },
})
registerDrawingForm('embeddedObject', {
  type: 'oleObject',
  write: (_, drawing) => writeOleObject(drawing),
  read: readOleObject,
})

// Groups

const lockedCanvas = 'lockedCanvas'

/** Reads the members of a group and adds them to `group`. */
export function readMembers(reader: CJsonReader, plain: unknown, group: CShapeGroup): void {
  // The reader counts the nesting and skips this function when groups lie too deep, so such a
  // group stays without members.
  reader.fillGroup(deepestNesting, () => {
    for (const plainMember of asList(plain)) {
      const member = readDrawing(reader, plainMember)
      // A member of an unknown type is left out, and the others keep their order.
      if (!member) continue
      group.spTree.push(member)
      // This must follow readDrawing, since a text conversion may have replaced the member with
      // another shape.
      drawingFields.group.put(member, group)
    }
  })
}

// Both classes of groups share this kind, so the second type is registered just for reading.
registerDrawingForm(
  'group',
  {
    type: 'groupShape',
    // The type is returned here because it depends on the class, and it overrides the one that
    // writeDrawing puts in. Deleted members and those without a format are left out.
    write: (writer, drawing) =>
      drawing instanceof CShapeGroup
        ? {
            ...writeCommon(drawing),
            spTree: drawing.spTree.flatMap(member => (member.deleted ? [] : (writeDrawing(writer, member) ?? []))),
            type: drawing instanceof CLockedCanvasGroup ? lockedCanvas : 'groupShape',
          }
        : undefined,
    read(reader, plain) {
      const group = plain.type === lockedCanvas ? new CLockedCanvasGroup() : new CShapeGroup()
      // The group gets its own properties before its members, which are linked to it while they
      // are read.
      group.props = readCommon(reader, plain, group).share()
      readMembers(reader, plain.spTree, group)
      return group
    },
  },
  [lockedCanvas],
)

// Tables on slides

registerDrawingForm('tableFrame', {
  type: 'graphicFrame',
  // A frame without a table is still written, with graphic undefined.
  write: (writer, drawing) => ({
    ...writeCommon(drawing),
    graphic: drawing.props.table && writeBlock(writer, drawing.props.table),
  }),
  // The frame must exist before its table, because readTable needs its content. The table is
  // adopted last, when it's part of the properties.
  read(reader, plain) {
    const frame = new CTableFrame()
    const props = readCommon(reader, plain, frame)
    props.table = readTable(reader, plain.graphic, frame.content)
    frame.props = props.share()
    frame.adoptTable()
    return frame
  },
})
