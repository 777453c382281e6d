/**
 * Registers diagrams as content of frames. Until this module is imported, diagrams are not read, but saved again
 * unchanged.
 */
import { completeFrames, CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { FrameContent, registerFrameContent } from '../drawing/frame-records'
import { readDiagram, writeDefinitions, writePart } from './diagram-records'

registerFrameContent(FrameContent.SmartArt, {
  create: () => new CSmartArtDrawing(),
  isHeldBy: drawing => drawing instanceof CSmartArtDrawing,
  write(state, drawing) {
    if (!(drawing instanceof CSmartArtDrawing)) return
    writePart(state, drawing)
    writeDefinitions(state, drawing)
  },
  read(state, drawing) {
    if (drawing instanceof CSmartArtDrawing) readDiagram(state, drawing)
  },
  complete(drawing) {
    if (drawing instanceof CSmartArtDrawing) completeFrames(drawing)
  },
})
