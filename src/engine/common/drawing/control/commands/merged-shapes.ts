import { runWithoutHistory } from '../../../base/history/run-without-history'
import { CFillSpec, type CPictureFillSpec, CRelativeRect, CStretch } from '../../format/fills'
import { CNonVisualProps } from '../../format/non-visual-properties'
import { CTransform2D } from '../../format/transform'
import type { DrawingBounds } from '../../geometry/drawing-bounds'
import { CDrawingProps } from '../../objects/drawing-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { Shape } from '../../objects/shape/shape'
import { getBodyProps } from '../../shape-text/body-props'
import { CShapeTextBody, CShapeTextBodyProps, textBodyFields } from '../../shape-text/shape-text-body'
import { areaOf, combinePaths, type MergeOperation, outlineOfPath, pathToCompoundPath, uniteAll } from './boolean-paths'
import { figureOf } from './merge-shapes'
import { boundsOfOutline, type EditedOutline, toGeometry } from '../tracks/edited-outline'

/** Implements buildMergedShapes(). */
export function createMergedShapes(
  drawings: readonly GraphicObjectBase[],
  operation: MergeOperation,
): readonly Shape[] {
  const [first] = drawings
  const toFirst = first?.invertTransform
  if (!first || !toFirst) return []
  const figures = drawings.flatMap(
    drawing => uniteAll(figureOf(drawing).map(({ path, transform }) => pathToCompoundPath(path, transform))) ?? [],
  )
  const pieces = combinePaths(figures, operation)
  const largest = Math.max(...pieces.map(areaOf))
  const isWordShape = drawings.some(({ props }) => props.isWordShape)
  return pieces.flatMap(piece => {
    const outline = outlineOfPath(piece, toFirst)
    const box = boundsOfOutline(outline)
    return box ? createPiece(first, { outline, box, isWordShape, isMain: areaOf(piece) === largest }) : []
  })
}

/** Description of one new shape. */
interface Piece {
  /** Outline in the coordinates of the first selected drawing, whose rotation and flips the shape gets. */
  readonly outline: EditedOutline
  /** Bounds of the outline, in the same coordinates. */
  readonly box: DrawingBounds
  readonly isWordShape: boolean
  /** Whether this is the largest piece, which gets the name and the text. */
  readonly isMain: boolean
}

/** Creates a shape with the appearance of `source`, which is the first selected drawing. */
function createPiece(source: GraphicObjectBase, { outline, box, isWordShape, isMain }: Piece): Shape {
  const { style, nonVisual, blipFill } = source.props
  const copy = source instanceof Shape ? copiedProps(source) : undefined
  const look = (copy ?? source.props).spPr.copy()
  const { rot, flipH, flipV } = source.getFrame()
  const [middleX, middleY] = [(box.left + box.right) / 2, (box.top + box.bottom) / 2]
  const offX = source.transform.mapX(middleX, middleY) - box.w / 2
  const offY = source.transform.mapY(middleX, middleY) - box.h / 2
  look.xfrm = new CTransform2D({ offX, offY, extX: box.w, extY: box.h, rot, flipH, flipV })
  look.geometry = toGeometry(outline, box)
  if (blipFill) look.fill = pictureBehind(source, blipFill, box)
  const props = new CDrawingProps({ spPr: look, style, isWordShape: isWordShape || undefined })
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
  shape.adoptText()
  return shape
}

/** Returns copied properties of a shape, with what it inherits from a layout. Merged shapes are no placeholders. */
function copiedProps(source: Shape): Readonly<CDrawingProps> {
  return runWithoutHistory(() => {
    if (!source.props.nonVisual.nvPr.ph) return source.copy().props
    const { props } = source.copy({ bakeFormatting: true, followsTheme: true })
    if (props.txBody) textBodyFields.bodyPr.set(props.txBody, getBodyProps(source))
    return props
  })
}

/**
 * Returns a fill that shows the picture at its old position on the page, even if the picture covers only a part of the
 * new shape.
 */
function pictureBehind(
  { extX, extY }: GraphicObjectBase,
  blipFill: Readonly<CPictureFillSpec>,
  { left, top, w, h }: DrawingBounds,
): CFillSpec {
  const fillRect = new CRelativeRect({
    l: (100 * (0 - left)) / w,
    r: (100 * (extX - left)) / w,
    t: (100 * (0 - top)) / h,
    b: (100 * (extY - top)) / h,
  })
  const fill = Object.assign(blipFill.copy(), { stretch: new CStretch({ fillRect }), tile: undefined })
  return new CFillSpec({ fill })
}
