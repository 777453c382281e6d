/** The binary form of a diagram: its shapes, its data and its definitions. */
import { writeUnread } from '../../base/records/forms'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { CSmartArtDrawingGroup } from '../../SmartArts/drawing-part'
import type { CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { CSmartArtProps } from '../../SmartArts/smartart-props'
import { readDrawingObject, writeDrawingObject } from '../drawing/drawing-objects'
import type { DrawingReadState, DrawingWriteState } from '../drawing/drawing-states'
import { readWithState, writeWithState } from '../drawing/form-states'
import { readGroup, writeGroup } from '../drawing/group-records'
import { readForm, readKnownChildren } from '../drawing/object-children'
import { storedData } from './data-records'
import { storedColorDefinition, storedLayoutDefinition, storedStyleDefinition } from './definition-records'

/**
 * Writing and reading share these record types. If a number changes, diagrams saved with the old
 * one are no longer recognised.
 */
const child = { DrawingPart: 0, Data: 1, Colors: 2, Layout: 3, Style: 4 } as const

/**
 * Writes the group of laid out shapes as one record, with each member going through the general
 * writer for drawing objects. It stays apart from the definitions, so that stored text can hold
 * the two halves as separate lines.
 */
export function writePart(state: DrawingWriteState, { drawingPart }: CSmartArtDrawing): void {
  state.writer.writeChild(child.DrawingPart, drawingPart, part =>
    writeGroup(state, part, member => writeDrawingObject(state, member)),
  )
}

export function writeDefinitions(state: DrawingWriteState, { art }: CSmartArtDrawing): void {
  writeWithState(state, () => writeArt(state, art))
}

function writeArt({ writer, stream }: DrawingWriteState, art: Readonly<CSmartArtProps>): void {
  const { dataPart, colorsDef, layoutDef, styleDef } = art
  // Each of the four goes into a record of its own type. The reader chooses by type and not by
  // position.
  writer.writeChild(child.Data, dataPart, data => storedData.write(stream, data))
  writer.writeChild(child.Colors, colorsDef, colors => storedColorDefinition.write(stream, colors))
  writer.writeChild(child.Layout, layoutDef, layout => storedLayoutDefinition.write(stream, layout))
  writer.writeChild(child.Style, styleDef, style => storedStyleDefinition.write(stream, style))
  // Records that `readArt` didn't recognise were kept in `art`. Writing them here means that a
  // diagram which is read and saved again doesn't lose them.
  writeUnread(stream, art)
}

/**
 * Reads the shapes of a diagram. Even in documents, their text is like that of slides: it follows the diagram, not the
 * document's styles.
 */
function readPart(outer: DrawingReadState): CSmartArtDrawingGroup | undefined {
  // The copy leaves the caller's flag as it is for the drawings that follow. Both states still
  // share one stream, so its position moves on for the caller too.
  const state = { ...outer, isDocument: false }
  // The length is an argument, so it is read before the limit applies: the limit counts from the
  // first byte after it.
  return outer.stream.readWithin(outer.stream.readUInt32(), () =>
    readGroup(state, new CSmartArtDrawingGroup(), () => readDrawingObject(state)),
  )
}

/** Reads all records of a diagram into `drawing`, up to the end of the stream. */
export function readDiagram(state: DrawingReadState, drawing: CSmartArtDrawing): void {
  readWithState(state, () => readArt(state, drawing))
}

function readArt(state: DrawingReadState, drawing: CSmartArtDrawing): void {
  const art = new CSmartArtProps()
  const unread = readKnownChildren(state, type => {
    // Only one group of shapes is accepted. A second one matches no branch below and ends at
    // `return false`, just like an unknown type.
    if (type === child.DrawingPart && drawing.spTree.length === 0) {
      const part = readPart(state)
      if (!part) return false
      drawing.spTree.push(part)
      drawingFields.group.put(part, drawing)
    } else if (type === child.Data) art.dataPart = readForm(state, storedData)
    else if (type === child.Colors) art.colorsDef = readForm(state, storedColorDefinition)
    else if (type === child.Layout) art.layoutDef = readForm(state, storedLayoutDefinition)
    else if (type === child.Style) art.styleDef = readForm(state, storedStyleDefinition)
    else return false
    return true
  })
  // This has to happen while `art` is still being built, before it is shared on the next line. The
  // new `art` replaces the old one completely, so a definition that isn't in the stream is
  // undefined afterwards.
  unread.addTo(art)
  drawing.art = art.share()
}
