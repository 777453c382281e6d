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

/** See `buildMergedShapes`. */
export function createMergedShapes(
  drawings: readonly GraphicObjectBase[],
  operation: MergeOperation,
): readonly Shape[] {
  const [first] = drawings
  if (!first) return []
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

interface Piece {
  readonly outline: EditedOutline
  /** In mm on the page. */
  readonly box: DrawingBounds
  readonly isWordShape: boolean
  /** Only one of several has the name and the text. */
  readonly isMain: boolean
}

/** Looks as the drawing that was selected first. */
function createPiece(source: GraphicObjectBase, { outline, box, isWordShape, isMain }: Piece): Shape {
  const { spPr, style, nonVisual, blipFill } = source.props
  const look = spPr.copy()
  look.xfrm = new CTransform2D({ offX: box.left, offY: box.top, extX: box.w, extY: box.h })
  look.geometry = toGeometry(outline, box)
  if (blipFill) look.fill = pictureBehind(source, blipFill, box)
  const props = new CDrawingProps({ spPr: look, style, isWordShape: isWordShape || undefined })
  const copy = source instanceof Shape ? runWithoutHistory(() => source.copy()).props : undefined
  props.bodyPr = copy?.bodyPr
  if (isMain) {
    props.nonVisual = new CNonVisualProps({ cNvPr: nonVisual.cNvPr })
    Object.assign(props, { txBody: copy?.txBody, textBox: copy?.textBox })
  } else if (copy?.txBody) {
    const { bodyPr, lstStyle } = copy.txBody.props
    props.txBody = new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, lstStyle }))
  }
  const shape = new Shape()
  shape.props = props.share()
  shape.takeText()
  return shape
}

/** The picture stays where it was, also where its frame has gone. */
function pictureBehind(
  { x, y, posX, posY, extX, extY }: GraphicObjectBase,
  blipFill: Readonly<CPictureFillSpec>,
  box: DrawingBounds,
): CFillSpec {
  const [left, top] = [x + posX - box.left, y + posY - box.top]
  const fillRect = new CRelativeRect({
    ...{ l: (100 * left) / box.w, r: (100 * (left + extX)) / box.w },
    ...{ t: (100 * top) / box.h, b: (100 * (top + extY)) / box.h },
  })
  const fill = Object.assign(blipFill.copy(), { stretch: new CStretch({ fillRect }), tile: undefined })
  return new CFillSpec({ fill })
}
