/*
 * Builds a small diagram for tests from plain texts. The data comes first: points, and the
 * connections from which `getRelationMaps` finds children and sources. Then one box per text is
 * put into a drawing part, tied to the data by its model id. Frames and parents follow, and the
 * recalculation comes last because it relies on all of them.
 */
import { CTransform2D } from '../drawing/format/transform'
import { drawingFields, shapeFields } from '../drawing/objects/drawing-props'
import type { DrawingParent } from '../drawing/objects/drawing-parent'
import { shapeWith, TestSheet } from '../drawing/objects/shape/shapes.test-model'
import { CSmartArtDrawingGroup } from './drawing-part'
import { ConnectionType, PointType } from './model/codes'
import { CSmartArtConnection, CSmartArtData, CSmartArtDataModel, CSmartArtPoint } from './model/data-model'
import { CSmartArtPresProps } from './model/presentation-properties'
import { completeFrames, CSmartArtDrawing } from './smartart-drawing'
import { CSmartArtProps } from './smartart-props'
import { textOfPoint } from './text-of-points'

const side = 40
const gap = 10

/**
 * Creates a row of boxes as if another program had laid it out, without a layout definition. It is 150 mm wide for
 * three boxes. The points are "1", "2" and so on, and their shapes "p1", "p2" and so on.
 */
export function diagramOf(
  texts: readonly string[],
  parent: DrawingParent & Pick<TestSheet, 'colorContext'> = new TestSheet(),
): CSmartArtDrawing {
  // Ids start at 1 because "0" is the document point and "p0" the presentation point above the
  // boxes. The first text gets id "1", shape "p1" and index 0.
  const nodes = texts.map((text, index) => ({ text, id: String(index + 1), shown: `p${index + 1}`, index }))
  const ptLst = [
    new CSmartArtPoint({ modelId: '0', type: PointType.doc }),
    ...nodes.map(
      ({ text, id }) =>
        new CSmartArtPoint({ modelId: id, prSet: new CSmartArtPresProps({ phldr: false }), t: textOfPoint(text) }),
    ),
    new CSmartArtPoint({ modelId: 'p0', type: PointType.pres, prSet: new CSmartArtPresProps({ presName: 'diagram' }) }),
    ...nodes.map(({ id, shown }) => {
      const prSet = new CSmartArtPresProps({ presName: 'node', presStyleLbl: 'node1', presAssocID: id })
      return new CSmartArtPoint({ modelId: shown, type: PointType.pres, prSet })
    }),
  ]
  // The first text gives "c1" from "0" to "1", "s1" from "1" to "p1" and "h1" from "p0" to "p1".
  // The first has no type, which `getRelationMaps` reads as `parOf`.
  const cxnLst = nodes.flatMap(({ id, shown, index: srcOrd }) => [
    new CSmartArtConnection({ modelId: `c${id}`, srcId: '0', destId: id, srcOrd, destOrd: 0 }),
    new CSmartArtConnection({
      modelId: `s${id}`,
      type: ConnectionType.presOf,
      srcId: id,
      destId: shown,
      srcOrd: 0,
      destOrd: 0,
    }),
    new CSmartArtConnection({
      modelId: `h${id}`,
      type: ConnectionType.presParOf,
      srcId: 'p0',
      destId: shown,
      srcOrd,
      destOrd: 0,
    }),
  ])
  const drawing = new CSmartArtDrawing()
  drawing.art = new CSmartArtProps({
    dataPart: new CSmartArtData({ dataModel: new CSmartArtDataModel({ ptLst, cxnLst }) }),
  }).share()
  const part = new CSmartArtDrawingGroup()
  for (const { text, shown, index } of nodes) {
    const shape = shapeWith(text, { box: [index * (side + gap), 20, side, side], size: 20 }, parent)
    drawingFields.parent.put(shape, undefined)
    // Must equal the id of the presentation point, since the data point of a shape is looked up by
    // it.
    drawingFields.modelId.put(shape, shown)
    drawingFields.group.put(shape, part)
    part.spTree.push(shape)
  }
  drawingFields.group.put(part, drawing)
  drawingFields.deleted.put(part, false)
  // With a drawing part in place, `recalculate` doesn't arrange the diagram itself, so the boxes
  // stay where they were put.
  drawing.spTree.push(part)
  // Counts a gap after the last box too: three boxes give 3 * (40 + 10) = 150, although the third
  // ends at 140.
  const extX = nodes.length * (side + gap)
  shapeFields.xfrm.put(drawing, new CTransform2D({ offX: 5, offY: 10, extX, extY: 80 }).share())
  // Needs the frame and the drawing part from above, because it derives the part's frame from the
  // diagram's size.
  completeFrames(drawing)
  // Has to come before `recalculate`, which skips the placeholder texts of a deleted diagram.
  drawingFields.deleted.put(drawing, false)
  drawingFields.parent.put(drawing, parent)
  drawing.recalculate()
  return drawing
}
