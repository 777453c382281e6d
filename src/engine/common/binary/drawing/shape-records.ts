/*
 * Converts shapes and connectors to and from the body of a drawing record, including their text.
 * Text exists in two forms: a text body, and a document's text box, which needs the callbacks of
 * the read or write state. Writing chooses the form by those callbacks and by whether the target
 * is the clipboard. Reading collects all children first and settles the kind of text afterwards,
 * because that depends on which children were found. The caller must know whether the record is a
 * connector, as only other shapes begin with attributes.
 */
import { runWithoutHistory } from '../../base/history/run-without-history'
import { attributeBlock } from '../../base/records/forms'
import { bool } from '../../base/records/records'
import { CSignatureLine } from '../../drawing/format/signature-line'
import { CConnectorShape } from '../../drawing/objects/shape/connector-shape'
import { CDrawingProps } from '../../drawing/objects/drawing-props'
import { Shape } from '../../drawing/objects/shape/shape'
import { getCompiledFill } from '../../drawing/objects/shape/shape-appearance'
import { fillFromWordShape, toWordShape } from '../../drawing/shape-text/text-conversion'
import { CBlockContainer } from '../../../word/blocks/block-container'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { readNonVisual, writeNonVisual } from './non-visual-records'
import { readChildren, readForm, writeExtensions } from './object-children'
import { shapePropsForFile, storedShapeProps, storedStyle, storedTransform } from './shape-properties'
import { readTextBody, writeTextBody } from './text-bodies'
import { storedBodyProps } from './text-body-records'

/**
 * Number of an attribute, counted apart from the child records, so it doesn't clash with
 * `NonVisual`.
 */
const useBackgroundFill = 0

const child = {
  NonVisual: 0,
  ShapeProps: 1,
  Style: 2,
  TextBody: 3,
  /** Text of a document's text box, with everything that documents can have in their text. */
  TextBox: 4,
  /** Properties of the frame around the text of a document's text box. */
  TextBoxProps: 5,
  TextTransform: 6,
  SignatureLine: 7,
  ModelId: 8,
  LocksText: 9,
} as const

const storedSignatureLine = attributeBlock(CSignatureLine, {
  addlXml: 0,
  allowComments: 1,
  ext: 2,
  id: 3,
  isSignatureLine: 4,
  provId: 5,
  showDate: 6,
  instructions: 7,
  instructionsSet: 8,
  provUrl: 9,
  signer: 10,
  signer2: 11,
  email: 12,
})

/** Writes the body of the record of a shape or a connector. */
export function writeShape(state: DrawingWriteState, shape: Shape): void {
  const { writer, stream } = state
  const { props } = shape
  const { spPr, style, txXfrm, signatureLine, modelId, fLocksText } = props
  // `readShape` makes the same distinction. If the two disagreed, the bytes of a child would be
  // taken for attributes, or the other way round.
  if (shape.kind !== 'connector') {
    writer.startAttributes()
    writer.writeAttribute(useBackgroundFill, bool, props.useBgFill)
    writer.endAttributes()
  }
  writer.writeChild(child.NonVisual, shape, () => writeNonVisual(state, shape))
  // The visible fill is worked out only if the shape's own fill has no content. A fill with
  // nothing but an opacity of 128 is thus stored as the visible fill. A model id marks a point of
  // a diagram, which gets no added rectangle.
  const shown = shapePropsForFile(spPr, {
    computedFill: spPr.fill && !spPr.fill.fill ? getCompiledFill(shape) : undefined,
    isDiagramPoint: modelId !== undefined,
  })
  writer.writeChild(child.ShapeProps, shown, () => storedShapeProps.write(stream, shown))
  writer.writeChild(child.Style, style, refs => storedStyle.write(stream, refs))
  if (props.isWordShape) writeTextBox(state, shape)
  else writer.writeChild(child.TextBody, props.txBody, body => writeTextBody(state, body))
  if (txXfrm.hasAny()) writer.writeChild(child.TextTransform, txXfrm, () => storedTransform.write(stream, txXfrm))
  writer.writeChild(child.SignatureLine, signatureLine, line => {
    const stored = line.copy()
    // Fills in a missing flag but leaves false alone. It works on a copy, so saving doesn't change
    // the shape.
    stored.isSignatureLine ??= true
    storedSignatureLine.write(stream, stored)
  })
  writer.writeChild(child.ModelId, modelId, id => {
    // The number in front of the value, which `readValue` skips.
    stream.writeByte(0)
    stream.writeString(id)
  })
  writer.writeChild(child.LocksText, fLocksText, locks => {
    stream.writeByte(0)
    stream.writeBool(locks)
  })
  writeExtensions(state, shape)
}

/**
 * With a text box writer the document form is stored, and for the clipboard the text body follows
 * it, so the target can use either. Without a writer only the text body is stored. The conversion
 * fills a new shape and leaves no history.
 */
function writeTextBox(state: DrawingWriteState, shape: Shape): void {
  const { writer, stream, writeTextBox: write, isForClipboard } = state
  const { textBox, bodyPr } = shape.props
  if (write) {
    writer.writeChild(child.TextBox, textBox, write)
    writer.writeChild(child.TextBoxProps, bodyPr, frame => storedBodyProps.write(stream, frame))
    if (!isForClipboard) return
  }
  // Sheets and slides can only read this form.
  const converted = runWithoutHistory(() => fillFromWordShape(shape, new Shape()))
  writer.writeChild(child.TextBody, converted.props.txBody, body => writeTextBody(state, body))
}

/** Reads a shape or a connector up to the end of the stream. */
export function readShape(state: DrawingReadState, isConnector: boolean): Shape {
  const { stream, reader, isDocument } = state
  const shape = isConnector ? new CConnectorShape() : new Shape()
  const props = new CDrawingProps()
  // Set by either text box child, so a box with frame properties but no text still counts as one.
  let isTextBox = false
  if (!isConnector) {
    reader.readAttributes(index => {
      if (index !== useBackgroundFill) return false
      props.useBgFill = stream.readBool()
      return true
    })
  }
  readChildren(state, shape, props, type => {
    switch (type) {
      case child.NonVisual:
        stream.readWithin(stream.readUInt32(), () => (props.nonVisual = readNonVisual(state, shape)))
        break
      case child.ShapeProps:
        props.spPr = readForm(state, storedShapeProps) ?? props.spPr
        break
      case child.Style:
        props.style = readForm(state, storedStyle)
        break
      case child.TextBody:
        // Reading is limited to the length in front of the body, which the argument consumes
        // first.
        props.txBody = stream.readWithin(stream.readUInt32(), () => readTextBody(state))
        break
      case child.TextBox:
        // Without a text box reader the child is reported as not handled, and the shape takes its
        // text from the text body instead.
        if (!state.readTextBox) return false
        isTextBox = true
        props.textBox = readText(state, shape)
        break
      case child.TextBoxProps:
        if (!state.readTextBox) return false
        isTextBox = true
        props.bodyPr = readForm(state, storedBodyProps)
        break
      case child.TextTransform:
        props.txXfrm = readForm(state, storedTransform) ?? props.txXfrm
        break
      case child.SignatureLine:
        props.signatureLine = readForm(state, storedSignatureLine)
        break
      case child.ModelId:
        props.modelId = readValue(state, () => stream.readString())
        break
      case child.LocksText:
        props.fLocksText = readValue(state, () => stream.readBool())
        break
      default:
        return false
    }
    return true
  })
  // Runs after all children, since it needs the finished properties. If clipboard data brought
  // both forms into a document, the text box wins and the text body is dropped.
  if (isTextBox) setTextBox(shape, shape.props)
  else shape.adoptText()
  // Shapes in the text of a document contain document text too.
  if (isDocument && !isConnector && !isTextBox) {
    // Reached when a document gets a shape without text box children: its text is converted to the
    // document form. Connectors are left out.
    runWithoutHistory(() => setTextBox(shape, toWordShape(shape).props))
  }
  return shape
}

/**
 * Makes the shape a document shape with the given properties, text and frame. `txBody` is cleared
 * so that only one form of text remains. `adoptText` comes last because it must see the new
 * properties.
 */
function setTextBox(shape: Shape, { spPr, textBox, bodyPr }: Readonly<CDrawingProps>): void {
  const props = shape.props.copy()
  Object.assign(props, { spPr, textBox, bodyPr, isWordShape: true, txBody: undefined, deleted: false })
  shape.props = props.share()
  shape.adoptText()
}

/** Reads a record with a number and a value, and returns the value. */
function readValue<Value>({ stream }: DrawingReadState, read: () => Value): Value | undefined {
  // Stays within the stored length, so the value can't run into the next child.
  return stream.readWithin(stream.readUInt32(), () => {
    stream.skip(1)
    return read()
  })
}

function readText({ stream, readTextBox }: DrawingReadState, shape: Shape): CBlockContainer {
  // The container gets the shape as its parent before any content is read into it.
  const text = new CBlockContainer(shape, { frame: { x: 0, y: 0, xLimit: 0, yLimit: 20_000 } })
  // `readShape` comes here only after checking that the reader exists.
  stream.readWithin(stream.readUInt32(), () => readTextBox?.(text))
  return text
}
