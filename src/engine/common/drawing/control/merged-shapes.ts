/*
 * Turns the outlines of several drawings into new shapes by a boolean operation on paths. Each
 * drawing is first reduced to one figure in page coordinates, the figures are combined, and every
 * resulting piece that has a box becomes a shape of its own. Looks come from the first drawing
 * alone, even where a piece covers the area of another. The shapes are only built here; the caller
 * has to insert them.
 */
import { runWithoutHistory } from '../../base/history/run-without-history'
import { CFillSpec, type CPictureFillSpec, CRelativeRect, CStretch } from '../format/fills'
import { CNonVisualProps } from '../format/non-visual-properties'
import { CTransform2D } from '../format/transform'
import type { DrawingBounds } from '../geometry/drawing-bounds'
import { CDrawingProps } from '../objects/drawing-props'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { Shape } from '../objects/shape'
import { CShapeTextBody, CShapeTextBodyProps } from '../shape-text/shape-text-body'
import { areaOf, combinePaths, type MergeOperation, outlineOfPath, pathToCompoundPath, uniteAll } from './boolean-paths'
import { figureOf } from './merge-shapes'
import { boundsOfOutline, type EditedOutline, toGeometry } from './tracks/edited-outline'

/** Implements buildMergedShapes(). */
export function createMergedShapes(
  drawings: readonly GraphicObjectBase[],
  operation: MergeOperation,
): readonly Shape[] {
  const [first] = drawings
  if (!first) return []
  // Overlapping paths of one drawing, such as letters, are united first, so that each drawing
  // enters the operation as a single figure. One that yields no figure drops out.
  const figures = drawings.flatMap(
    drawing => uniteAll(figureOf(drawing).map(({ path, transform }) => pathToCompoundPath(path, transform))) ?? [],
  )
  const pieces = combinePaths(figures, operation)
  const largest = Math.max(...pieces.map(areaOf))
  const isWordShape = drawings.some(({ props }) => props.isWordShape)
  return pieces.flatMap(piece => {
    const outline = outlineOfPath(piece)
    const box = boundsOfOutline(outline)
    return box ? createPiece(first, { outline, box, isWordShape, isMain: areaOf(piece) === largest }) : []
  })
}

/** Description of one new shape. */
interface Piece {
  readonly outline: EditedOutline
  /** Bounds of the shape, in mm on the page. */
  readonly box: DrawingBounds
  readonly isWordShape: boolean
  /** Whether this is the largest piece, which gets the name and the text. */
  readonly isMain: boolean
}

/** Creates a shape with the appearance of `source`, which is the first selected drawing. */
function createPiece(source: GraphicObjectBase, { outline, box, isWordShape, isMain }: Piece): Shape {
  const { spPr, style, nonVisual, blipFill } = source.props
  const look = spPr.copy()
  // The outline already contains the transform of its drawing, so the new frame is just its box,
  // without rotation.
  look.xfrm = new CTransform2D({ offX: box.left, offY: box.top, extX: box.w, extY: box.h })
  look.geometry = toGeometry(outline, box)
  if (blipFill) look.fill = pictureBehind(source, blipFill, box)
  const props = new CDrawingProps({ spPr: look, style, isWordShape: isWordShape || undefined })
  // Made anew for each piece, so that no two shapes take their text from the same copy. Pictures
  // have none.
  const copy = source instanceof Shape ? runWithoutHistory(() => source.copy()).props : undefined
  props.bodyPr = copy?.bodyPr
  if (isMain) {
    props.nonVisual = new CNonVisualProps({ cNvPr: nonVisual.cNvPr })
    Object.assign(props, { txBody: copy?.txBody, textBox: copy?.textBox })
  } else if (copy?.txBody) {
    // Smaller pieces keep the text settings but not the words, which would otherwise appear
    // several times.
    const { bodyPr, lstStyle } = copy.txBody.props
    props.txBody = new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, lstStyle }))
  }
  const shape = new Shape()
  shape.props = props.share()
  shape.takeText()
  return shape
}

/** Returns a fill that shows the picture at its old position on the page, even if its frame was there only partly. */
function pictureBehind(
  { x, y, posX, posY, extX, extY }: GraphicObjectBase,
  blipFill: Readonly<CPictureFillSpec>,
  box: DrawingBounds,
): CFillSpec {
  // From the corner of the new box to that of the old picture, negative where the picture begins
  // outside the box.
  const [left, top] = [x + posX - box.left, y + posY - box.top]
  // All four are percentages from the left or top edge of the box, `r` and `b` too. A picture from
  // 10 to 50 mm behind a box from 20 to 40 mm has `left` -10, which gives `l` -50 and `r` 150.
  const fillRect = new CRelativeRect({
    ...{ l: (100 * left) / box.w, r: (100 * (left + extX)) / box.w },
    ...{ t: (100 * top) / box.h, b: (100 * (top + extY)) / box.h },
  })
  const fill = Object.assign(blipFill.copy(), { stretch: new CStretch({ fillRect }), tile: undefined })
  return new CFillSpec({ fill })
}
