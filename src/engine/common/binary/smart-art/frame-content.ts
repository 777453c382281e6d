/** Diagrams in the frames of drawings. Importing this is what makes them real: until then they are only kept. */
import type { DrawingReadState, DrawingWriteState } from '../drawing/drawing-states'
import { CSmartArtDrawingGroup } from '../../SmartArts/drawing-part'
import { completeFrames, CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { CSmartArtProps } from '../../SmartArts/smartart-props'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { readDrawingObject, writeDrawingObject } from '../drawing/drawing-objects'
import { readWithState, writeWithState } from '../drawing/form-states'
import { FrameContent, registerFrameContent } from '../drawing/frame-records'
import { readGroup, writeGroup } from '../drawing/group-records'
import { readForm, readKnownChildren } from '../drawing/object-children'
import { writeUnread } from '../../base/records/forms'
import { storedData } from './data-records'
import { storedColorDefinition, storedLayoutDefinition, storedStyleDefinition } from './definition-records'

const child = { DrawingPart: 0, Data: 1, Colors: 2, Layout: 3, Style: 4 } as const

function writeArt(state: DrawingWriteState, { art, drawingPart }: CSmartArtDrawing): void {
  const { writer, stream } = state
  const { dataPart, colorsDef, layoutDef, styleDef } = art
  writer.writeChild(child.DrawingPart, drawingPart, part =>
    writeGroup(state, part, member => writeDrawingObject(state, member)),
  )
  writer.writeChild(child.Data, dataPart, data => storedData.write(stream, data))
  writer.writeChild(child.Colors, colorsDef, colors => storedColorDefinition.write(stream, colors))
  writer.writeChild(child.Layout, layoutDef, layout => storedLayoutDefinition.write(stream, layout))
  writer.writeChild(child.Style, styleDef, style => storedStyleDefinition.write(stream, style))
  writeUnread(stream, art)
}

/** In documents too, the shapes hold text like those of slides: it follows the diagram, and not the styles of the document. */
function readPart(outer: DrawingReadState): CSmartArtDrawingGroup | undefined {
  const state = { ...outer, isDocument: false }
  return outer.stream.readWithin(outer.stream.readUInt32(), () =>
    readGroup(state, new CSmartArtDrawingGroup(), () => readDrawingObject(state)),
  )
}

function readArt(state: DrawingReadState, drawing: CSmartArtDrawing): void {
  const art = new CSmartArtProps()
  const unread = readKnownChildren(state, type => {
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
  unread.addTo(art)
  drawing.art = art.share()
}

registerFrameContent(FrameContent.SmartArt, {
  create: () => new CSmartArtDrawing(),
  isHeldBy: drawing => drawing instanceof CSmartArtDrawing,
  write(state, drawing) {
    if (drawing instanceof CSmartArtDrawing) writeWithState(state, () => writeArt(state, drawing))
  },
  read(state, drawing) {
    if (drawing instanceof CSmartArtDrawing) readWithState(state, () => readArt(state, drawing))
  },
  complete(drawing) {
    if (drawing instanceof CSmartArtDrawing) completeFrames(drawing)
  },
})
