/**
 * Drawings of annotations that are lines, outlines, texts or pictures. With them, these annotations can be edited like
 * other drawings.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { noFill } from '../../common/drawing/format/fills'
import { GeometryBuilder, type Geometry } from '../../common/drawing/geometry/geometry'
import { PathCommandId } from '../../common/drawing/geometry/path-commands'
import { CConnectorShape } from '../../common/drawing/objects/shape/connector-shape'
import { setLock } from '../../common/drawing/objects/drawing-locks'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { FlatteningPen } from '../../common/graphics/line-ends'
import type { Point } from '../../common/graphics/matrix-2d'
import type { CPdfAnnotation } from '../annotations/annotation'
import { annotationFields } from '../annotations/annotation-props'
import { cloudyBorder } from '../annotations/cloudy-border'
import { PdfAnnotationType } from '../module/pdf-codes'
import { boxGeometry, cloudOf, innerBox, marginsOf } from './annotation-box'
import { endOf, fillOf, lineOf, applyLook } from './annotation-look'
import { applyCallout } from './callout-changes'
import { fillFreeText, applyTextBox } from './free-text-drawing'
import { fillLine, applyLine } from './line-drawing'
import { boxAround, framePlaces, inPoints, numbersOf, placeDrawing, placesOf, type Box } from './places'
import { fillStamp, applyStamp } from './stamp-drawing'

const { FreeText, Line, Square, Circle, Polygon, PolyLine, Ink, Stamp } = PdfAnnotationType
const drawn: ReadonlySet<PdfAnnotationType> = new Set([FreeText, Line, Square, Circle, Polygon, PolyLine, Ink, Stamp])

/**
 * Whether the annotation has a drawing. All others are painted from their fields, or shown with their picture from the
 * file.
 */
export function hasDrawing({ type }: CPdfAnnotation): boolean {
  return drawn.has(type)
}

const boxes: ReadonlySet<PdfAnnotationType> = new Set([Square, Circle, FreeText, Stamp])

/**
 * Creates the drawing of an annotation, which is not on the page yet. It stays the same object when the annotation's
 * fields change.
 */
export function createAnnotationDrawing(annotation: CPdfAnnotation): GraphicObjectBase {
  const { type, props } = annotation
  const drawing =
    type === Line
      ? new CConnectorShape()
      : type === FreeText && (props.callout?.length ?? 0) >= 4
        ? new CShapeGroup()
        : new Shape()
  // Files store only an upright rectangle for these types. Only stamps can be rotated in it.
  runWithoutHistory(() => {
    if (boxes.has(type)) setLock(drawing, 'noEditPoints', true)
    if (boxes.has(type) && type !== Stamp) setLock(drawing, 'noRot', true)
  })
  return drawing
}

/** Updates the drawing from the annotation's fields, without undo. */
export function fillAnnotationDrawing(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  runWithoutHistory(() => fillDrawing(annotation, drawing))
}

function fillDrawing(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  const { type, props } = annotation
  if (type === FreeText) return fillFreeText(annotation, drawing)
  if (type === Line) return fillLine(annotation, drawing)
  if (type === Stamp) return fillStamp(annotation, drawing)
  const fill = fillOf(props.interiorColor, props.opacity ?? 1)
  const ln = lineOf(annotation)
  if (type === Square || type === Circle) {
    const box = innerBox(annotation)
    const geometry = boxGeometry(annotation, box, type === Square ? 'rect' : 'ellipse')
    return placeDrawing(drawing, box, { geometry, fill, ln })
  }
  ln.headEnd = endOf(props.startEnding)
  ln.tailEnd = endOf(props.endEnding)
  const paths = type === Ink ? (props.inkPaths ?? []).map(placesOf) : [placesOf(props.points)]
  const filled = paths.filter(path => path.length > 0)
  const box = filled.length > 0 ? boxAround(filled.flat()) : innerBox(annotation)
  const isClosed = type === Polygon
  const cloud = isClosed && filled[0] ? cloudOf(annotation) : 0
  const geometry = cloud > 0 ? cloudyBorder(filled[0]!, box, cloud) : geometryOf(filled, box, isClosed)
  // The outline of a cloudy polygon consists of arcs, whose points are not those of the polygon.
  if (isClosed) setLock(drawing, 'noEditPoints', cloud > 0)
  placeDrawing(drawing, box, { geometry, fill: isClosed ? fill : noFill(), ln })
}

/** Width and height of the box around the points, in units of the outline. */
const pathSize = 1_000_000

function geometryOf(paths: readonly (readonly Point[])[], box: Box, isClosed: boolean): Readonly<Geometry> {
  const builder = new GeometryBuilder()
  const at = ({ x, y }: Point): readonly number[] => [
    box.width > 0 ? Math.round(((x - box.x) * pathSize) / box.width) : 0,
    box.height > 0 ? Math.round(((y - box.y) * pathSize) / box.height) : 0,
  ]
  for (const path of paths) {
    const size = { pathW: box.width > 0 ? pathSize : 0, pathH: box.height > 0 ? pathSize : 0 }
    builder.startPath({ fill: isClosed ? undefined : 'none', ...size })
    path.forEach((point, index) =>
      builder.addCommand({ id: index === 0 ? PathCommandId.moveTo : PathCommandId.lnTo, values: at(point) }),
    )
    if (isClosed) builder.addCommand({ id: PathCommandId.close, values: [] })
  }
  return builder.build()
}

/**
 * Applies changes of the drawing to the annotation's fields. Must be called in the action that has changed the drawing.
 */
export function applyDrawing(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  drawing.recalculate()
  const { type } = annotation
  if (type === Stamp) return applyStamp(annotation, drawing)
  if (drawing instanceof CShapeGroup) return applyCallout(annotation, drawing)
  applyLook(annotation, drawing)
  if (type === Line) return applyLine(annotation, drawing)
  if (type === FreeText) return applyTextBox(annotation, drawing)
  if (type === Square || type === Circle) {
    return setRect(annotation, boxAround(framePlaces(drawing)), marginsOf(annotation))
  }
  const paths = pathsOf(drawing)
  // A drawing without points has no paths.
  const points = paths.length > 0 ? paths.flat() : framePlaces(drawing)
  if (type === Ink) annotationFields.inkPaths.set(annotation, paths.map(numbersOf))
  else {
    const isCloudy = type === Polygon && cloudOf(annotation) > 0
    const corners = isCloudy ? movedCorners(annotation, drawing) : withoutEnd(paths[0] ?? [], type === Polygon)
    annotationFields.points.set(annotation, numbersOf(corners))
  }
  const margin = endMargin(annotation)
  setRect(annotation, boxAround(points), [margin, margin, margin, margin])
}

/** Returns the corners of a polygon after its frame was moved, resized or rotated. */
function movedCorners({ props }: CPdfAnnotation, { extX, extY, transform }: GraphicObjectBase): readonly Point[] {
  const corners = placesOf(props.points)
  const box = boxAround(corners)
  return corners.map(corner => {
    const x = box.width > 0 ? ((corner.x - box.x) / box.width) * extX : 0
    const y = box.height > 0 ? ((corner.y - box.y) / box.height) * extY : 0
    return { x: transform.mapX(x, y), y: transform.mapY(x, y) }
  })
}

/** Removes the last point of a closed path if it repeats the first. Files don't repeat it. */
function withoutEnd(path: readonly Point[], isClosed: boolean): readonly Point[] {
  const [first, last] = [path[0], path.at(-1)]
  const isRepeated = isClosed && path.length > 1 && first?.x === last?.x && first?.y === last?.y
  return isRepeated ? path.slice(0, -1) : path
}

/** Sets the annotation's rectangle to a box in mm, enlarged by margins in points. */
function setRect(
  annotation: CPdfAnnotation,
  { x, y, width, height }: Box,
  [left, top, right, bottom]: ReturnType<typeof marginsOf>,
): void {
  annotationFields.rect.set(annotation, [
    inPoints(x) - left,
    inPoints(y) - top,
    inPoints(x + width) + right,
    inPoints(y + height) + bottom,
  ])
}

/** Returns the room that a line needs around its points, in points. Line endings need more than the line itself. */
function endMargin({ props }: CPdfAnnotation): number {
  const { border, startEnding, endEnding } = props
  const hasEnd = Boolean(startEnding) || Boolean(endEnding)
  return (border?.width ?? 1) * (hasEnd ? 4 : 1)
}

/** Returns the outline of a drawing as points on the page, in mm. Curves become short straight lines. */
function pathsOf({ calculatedGeometry, transform }: GraphicObjectBase): readonly (readonly Point[])[] {
  const pen = new FlatteningPen(piecesOfCurve)
  for (const path of calculatedGeometry?.paths ?? []) path.replay(pen)
  return pen.parts.map(part => part.points.map(({ x, y }) => ({ x: transform.mapX(x, y), y: transform.mapY(x, y) })))
}

const piecesOfCurve = 8
