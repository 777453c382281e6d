/** Annotations that are lines, outlines, texts or pictures have a drawing, by which they are changed as any other. */
import {
  c_oDashType,
  HorizontalOverflow,
  LineEndType,
  TextAnchor,
  VerticalOverflow,
  VerticalText,
} from '../../common/base/constants/drawing-codes'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { noFill, solidFillFromRgb, type CFillSpec } from '../../common/drawing/format/fills'
import { CLineEndSpec, CLineSpec } from '../../common/drawing/format/lines'
import { CShapeProps } from '../../common/drawing/format/shape-properties'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { GeometryBuilder, type Geometry } from '../../common/drawing/geometry/geometry'
import { PathCommandId } from '../../common/drawing/geometry/path-commands'
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import { CConnectorShape } from '../../common/drawing/objects/connector-shape'
import { setLock } from '../../common/drawing/objects/drawing-locks'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape'
import { addToGroup, CShapeGroup } from '../../common/drawing/objects/shape-group'
import { CShapeTextBody, CShapeTextBodyProps, textBodyFields } from '../../common/drawing/shape-text/shape-text-body'
import { dashPresets } from '../../common/graphics/dash-presets'
import { isVisible, type OwnLine } from '../../common/graphics/shape-painter'
import { FlatteningPen } from '../../common/graphics/line-ends'
import type { Point } from '../../common/graphics/matrix-2d'
import {
  annotationFields,
  CPdfBorder,
  PdfRichTextSegment,
  type CPdfAnnotationProps,
} from '../annotations/annotation-props'
import type { CPdfAnnotation } from '../annotations/annotation'
import { movedBy, wayBetween } from '../annotations/moved-picture'
import { cloudyBorder } from '../annotations/cloudy-border'
import { pdfColorToRgb, rgbToPdfColor } from '../annotations/pdf-colors'
import { plainTextOf, segmentsOfText, textOfSegments } from '../annotations/rich-contents'
import { PdfAlignment, PdfAnnotationType, PdfBorderEffect, PdfBorderStyle, PdfLineEnding } from '../module/pdf-codes'

const { FreeText, Line, Square, Circle, Polygon, PolyLine, Ink, Stamp } = PdfAnnotationType
const drawn: ReadonlySet<PdfAnnotationType> = new Set([FreeText, Line, Square, Circle, Polygon, PolyLine, Ink, Stamp])

/** All others are seen as their fields or their file say. */
export function hasDrawing({ type }: CPdfAnnotation): boolean {
  return drawn.has(type)
}

const mm = (points: number): number => points * millimetresPerPoint
const points = (millimetres: number): number => millimetres / millimetresPerPoint
const emuPerPoint = 12_700
const opaque = 255

/** x and y in turn, in points, as places in mm. */
function placesOf(numbers: readonly number[] = []): readonly Point[] {
  return Array.from({ length: numbers.length >> 1 }, (_, index) => ({
    x: mm(numbers[2 * index]!),
    y: mm(numbers[2 * index + 1]!),
  })).filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y))
}

const numbersOf = (places: readonly Point[]): readonly number[] => places.flatMap(({ x, y }) => [points(x), points(y)])

interface Box {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

function boxAround(places: readonly Point[]): Box {
  const [xs, ys] = [places.map(({ x }) => x), places.map(({ y }) => y)]
  const least = (values: readonly number[]): number => values.reduce((a, b) => Math.min(a, b), Infinity)
  const most = (values: readonly number[]): number => values.reduce((a, b) => Math.max(a, b), -Infinity)
  const [x, y] = [least(xs), least(ys)]
  return { x, y, width: most(xs) - x, height: most(ys) - y }
}

// The look

function fillOf(color: readonly number[] | undefined, opacity: number): CFillSpec {
  if (!color || color.length === 0) return noFill()
  const { r, g, b } = pdfColorToRgb(color)
  const fill = solidFillFromRgb(r, g, b)
  fill.transparent = opacity * opaque
  return fill
}

/** Nothing of it is seen, and it can be touched. */
export function clearFill(): CFillSpec {
  const fill = solidFillFromRgb(opaque, opaque, opaque)
  fill.transparent = 0
  return fill
}

const noLine = (): CLineSpec => new CLineSpec({ fill: noFill() })

const black = [0]

/** Half a point for a callout without a border. */
function lineOf({ props, type }: CPdfAnnotation, isCallout = false): CLineSpec {
  const { border, opacity = 1, strokeColor } = props
  const width = border?.width ?? 1
  const isClosed = type === Square || type === Circle || type === Polygon
  const color = strokeColor?.length || isClosed ? strokeColor : black
  const isSeen = width > 0 || isCallout
  return new CLineSpec({ fill: isSeen ? fillOf(color, opacity) : noFill(), w: (width || 0.5) * emuPerPoint })
}

/** Of borders that don't say, in points. */
const usualDashes = [3]

/** Its dashes are as long as the file says, and its closed ends have the interior colour. */
export function ownLineOf({ border, interiorColor, opacity = 1 }: Readonly<CPdfAnnotationProps>): OwnLine {
  const { style, dashes } = border ?? {}
  const { r: red, g: green, b: blue } = pdfColorToRgb(interiorColor)
  return {
    dashes: style === PdfBorderStyle.Dashed ? (dashes?.length ? dashes : usualDashes).map(mm) : [],
    endFill: interiorColor?.length ? { red, green, blue, alpha: opacity * opaque } : undefined,
  }
}

const endTypes = new Map<PdfLineEnding | undefined, LineEndType>([
  [PdfLineEnding.None, LineEndType.none],
  [PdfLineEnding.OpenArrow, LineEndType.arrow],
  [PdfLineEnding.ClosedArrow, LineEndType.triangle],
  [PdfLineEnding.Diamond, LineEndType.diamond],
  [PdfLineEnding.Square, LineEndType.square],
  [PdfLineEnding.Circle, LineEndType.oval],
  [PdfLineEnding.Butt, LineEndType.butt],
  [PdfLineEnding.ROpenArrow, LineEndType.reverseArrow],
  [PdfLineEnding.RClosedArrow, LineEndType.reverseTriangle],
  [PdfLineEnding.Slash, LineEndType.slash],
])

function endOf(ending: PdfLineEnding | undefined): CLineEndSpec | undefined {
  return ending === undefined || ending === PdfLineEnding.None
    ? undefined
    : new CLineEndSpec({ type: endTypes.get(ending) ?? LineEndType.arrow })
}

const endingOf = (end: Readonly<CLineEndSpec> | undefined): PdfLineEnding =>
  [...endTypes].find(([, type]) => type === (end?.type ?? LineEndType.none))?.[0] ?? PdfLineEnding.OpenArrow

/** Of the box around the points, in the units of the outline. */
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
    path.forEach((place, index) =>
      builder.addCommand({ id: index === 0 ? PathCommandId.moveTo : PathCommandId.lnTo, values: at(place) }),
    )
    if (isClosed) builder.addCommand({ id: PathCommandId.close, values: [] })
  }
  return builder.build()
}

function place(
  drawing: GraphicObjectBase,
  box: Box,
  look: Partial<CShapeProps>,
  flips: Partial<CTransform2D> = {},
): void {
  const { x: offX, y: offY, width: extX, height: extY } = box
  const xfrm = new CTransform2D({ offX, offY, extX, extY, ...flips })
  drawingFields.spPr.put(drawing, new CShapeProps({ xfrm, ...look }).share())
  drawingFields.deleted.put(drawing, false)
}

function placeLine(drawing: GraphicObjectBase, from: Point, to: Point, ln: CLineSpec): void {
  const box = boxAround([from, to])
  place(drawing, box, { geometry: presetGeometry('line'), ln }, { flipH: to.x < from.x, flipV: to.y < from.y })
}

// From the fields to the drawing

/** Left, top, right, bottom: from the rectangle to the outline in it. Lines lie on both sides of an outline, and inside of the rectangle. */
function marginsOf({ props, type }: CPdfAnnotation): readonly [number, number, number, number] {
  const [left = 0, top = 0, right = 0, bottom = 0] = props.differences ?? []
  const half = type === Square || type === Circle ? (props.border?.width ?? 1) / 2 : 0
  return [left + half, top + half, right + half, bottom + half]
}

function innerBox(annotation: CPdfAnnotation): Box {
  const { rect } = annotation
  const [left, top, right, bottom] = marginsOf(annotation)
  return {
    x: mm(rect.left + left),
    y: mm(rect.top + top),
    width: Math.max(0, mm(rect.right - rect.left - left - right)),
    height: Math.max(0, mm(rect.bottom - rect.top - top - bottom)),
  }
}

function boxGeometry(annotation: CPdfAnnotation, box: Box, preset: string): Readonly<Geometry> {
  const { style, intensity = 0 } = annotation.props.borderEffect ?? {}
  if (style !== PdfBorderEffect.Cloudy || intensity <= 0) return presetGeometry(preset)
  const corners = preset === 'ellipse' ? ellipsePoints(box) : cornersOf(box)
  return cloudyBorder(corners, box, intensity)
}

const cornersOf = ({ x, y, width, height }: Box): readonly Point[] => [
  { x, y },
  { x: x + width, y },
  { x: x + width, y: y + height },
  { x, y: y + height },
]

const ellipseSides = 36

const ellipsePoints = ({ x, y, width, height }: Box): readonly Point[] =>
  Array.from({ length: ellipseSides }, (_, index) => {
    const angle = (2 * Math.PI * index) / ellipseSides
    return { x: x + (width / 2) * (1 + Math.cos(angle)), y: y + (height / 2) * (1 + Math.sin(angle)) }
  })

const withoutTurn: ReadonlySet<PdfAnnotationType> = new Set([Square, Circle, FreeText, Stamp])

/** A new drawing, which stands nowhere yet. It keeps being the same object, whatever the fields become. */
export function createAnnotationDrawing(annotation: CPdfAnnotation): GraphicObjectBase {
  const { type, props } = annotation
  const drawing =
    type === Line
      ? new CConnectorShape()
      : type === FreeText && (props.callout?.length ?? 0) >= 4
        ? new CShapeGroup()
        : new Shape()
  if (withoutTurn.has(type)) runWithoutHistory(() => setLock(drawing, 'noRot', true))
  return drawing
}

/** Brings the drawing up to date with the fields. Nothing is recorded. */
export function fillAnnotationDrawing(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  runWithoutHistory(() => fillDrawing(annotation, drawing))
}

function fillDrawing(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  const { type, props } = annotation
  const { opacity = 1, interiorColor } = props
  const ln = lineOf(annotation)
  const fill = fillOf(interiorColor, opacity)
  if (type === FreeText) return fillFreeText(annotation, drawing)
  if (type === Stamp) {
    // The file shows it. What is clear can be touched all the same.
    return place(drawing, innerBox(annotation), { geometry: presetGeometry('rect'), fill: clearFill(), ln: noLine() })
  }
  if (type === Square || type === Circle) {
    const box = innerBox(annotation)
    return place(drawing, box, {
      geometry: boxGeometry(annotation, box, type === Square ? 'rect' : 'ellipse'),
      fill,
      ln,
    })
  }
  ln.headEnd = endOf(props.startEnding)
  ln.tailEnd = endOf(props.endEnding)
  if (type === Line) {
    const [from = { x: 0, y: 0 }, to = from] = placesOf(props.points)
    return placeLine(drawing, from, to, ln)
  }
  const paths = type === Ink ? (props.inkPaths ?? []).map(placesOf) : [placesOf(props.points)]
  const filled = paths.filter(path => path.length > 0)
  const box = filled.length > 0 ? boxAround(filled.flat()) : innerBox(annotation)
  const isClosed = type === Polygon
  const { style, intensity = 0 } = props.borderEffect ?? {}
  const isCloudy = isClosed && style === PdfBorderEffect.Cloudy && intensity > 0 && filled[0] !== undefined
  const geometry = isCloudy ? cloudyBorder(filled[0]!, box, intensity) : geometryOf(filled, box, isClosed)
  place(drawing, box, { geometry, fill: isClosed ? fill : noFill(), ln })
}

// Free texts

/** In mm, on all sides. */
const textInset = 0.5
/** Of free texts that don't say, in points. */
const usualTextSize = 12

function fillFreeText(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  const { props } = annotation
  const { opacity = 1, callout = [] } = props
  const box = innerBox(annotation)
  const [textBox = drawing, pointer, link] = drawing instanceof CShapeGroup ? membersOf(drawing, callout) : []
  place(textBox, box, {
    geometry: boxGeometry(annotation, box, 'rect'),
    fill: fillOf(props.interiorColor, opacity),
    ln: lineOf(annotation),
  })
  if (textBox instanceof Shape) fillText(annotation, textBox)
  if (!(drawing instanceof CShapeGroup)) return
  const [tip, knee, end = knee] = placesOf(callout)
  if (tip && knee && end && pointer) {
    const ln = lineOf(annotation, true)
    ln.tailEnd = endOf(props.startEnding)
    placeLine(pointer, knee, tip, ln)
    if (link) placeLine(link, end, knee, lineOf(annotation, true))
  }
  const all = boxAround([...cornersOf(box), ...placesOf(callout)])
  const space = { chOffX: all.x, chOffY: all.y, chExtX: all.width, chExtY: all.height }
  place(drawing, all, {}, space)
}

/** The text, the line to what it points at, and the one before its knee. */
function membersOf(group: CShapeGroup, callout: readonly number[]): readonly GraphicObjectBase[] {
  const count = callout.length >= 6 ? 3 : 2
  while (group.spTree.length < count) {
    const member = group.spTree.length === 0 ? new Shape() : new CConnectorShape()
    setLock(member, 'noRot', true)
    drawingFields.deleted.put(member, false)
    addToGroup(group, member)
  }
  return group.spTree
}

/** What the file says of the text without formatting: its colour and size. */
function usualLook({ props }: CPdfAnnotation): Readonly<PdfRichTextSegment> {
  const { defaultAppearance = '', justification = PdfAlignment.Left } = props
  const size = Number(/([\d.]+)\s+Tf/.exec(defaultAppearance)?.[1]) || usualTextSize
  return new PdfRichTextSegment({
    size,
    color: colorOfAppearance(defaultAppearance) ?? black,
    alignment: justification,
  })
}

/** The last colour that the operators set. */
function colorOfAppearance(operators: string): readonly number[] | undefined {
  const found = [...operators.matchAll(/((?:-?[\d.]+\s+)+)(g|rg|k)\b/g)].at(-1)
  const color = found?.[1]?.trim().split(/\s+/).map(Number)
  if (!color?.every(Number.isFinite)) return undefined
  const { r, g, b } = pdfColorToRgb(color)
  return rgbToPdfColor({ r, g, b })
}

/** What stands in the shape, as the annotation has it. */
const knownTexts = new WeakMap<Shape, readonly Readonly<PdfRichTextSegment>[]>()

/** All kinds of line breaks part paragraphs. */
const inParagraphs = (text = ''): string => text.replaceAll(/\r\n|\n/g, '\r').replace(/\r$/, '')

function fillText(annotation: CPdfAnnotation, shape: Shape): void {
  const { props } = annotation
  const words = inParagraphs(props.comment.text)
  const { rotation = 0 } = props
  const bodyPr = new CTextBodyProps({
    ...{ lIns: textInset, tIns: textInset, rIns: textInset, bIns: textInset },
    ...{ horzOverflow: HorizontalOverflow.clip, vertOverflow: VerticalOverflow.clip },
    vert: rotation === 90 ? VerticalText.vert270 : rotation === 270 ? VerticalText.vert : undefined,
    ...(rotation === 180 && { rot: halfTurn, anchor: TextAnchor.t }),
  })
  const { textBody, textContent } = shape
  // What is written there goes on being the same text.
  if (textBody && textContent && plainTextOf(segmentsOfText(textContent)) === words) {
    if (!textBody.props.bodyPr.isEqual(bodyPr)) textBodyFields.bodyPr.put(textBody, bodyPr.share())
    return
  }
  const segments = props.richContents ?? [new PdfRichTextSegment({ text: words }).share()]
  const content = textOfSegments(segments, usualLook(annotation))
  drawingFields.txBody.put(shape, new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, content })))
  knownTexts.set(shape, segmentsOfText(content))
}

function takeText(annotation: CPdfAnnotation, shape: GraphicObjectBase): void {
  if (!(shape instanceof Shape) || !shape.textContent) return
  const segments = segmentsOfText(shape.textContent)
  const known = knownTexts.get(shape) ?? []
  if (segments.length === known.length && segments.every((segment, index) => segment.isEqual(known[index]!))) return
  knownTexts.set(shape, segments)
  const comment = annotation.props.comment.copy()
  const text = plainTextOf(segments)
  if (text !== inParagraphs(comment.text)) {
    comment.text = text
    comment.utcTime = String(Date.now())
    annotationFields.comment.set(annotation, comment.share())
  }
  annotationFields.richContents.set(annotation, segments)
}

/** In 1/60,000 degree. */
const halfTurn = -10_800_000

// From the drawing to the fields

/** In mm. */
const [samePlace, leastCallout] = [0.01, 10]
const isSame = (one: number, other: number): boolean => Math.abs(one - other) < samePlace
const isAt = (one: Point, other: Point): boolean => isSame(one.x, other.x) && isSame(one.y, other.y)

/**
 * What became of a callout, of which somebody has dragged an end: the tip, perhaps the knee, and the end at the box. It never points
 * into its own box, and the line to its knee stays upright or level.
 */
function draggedCallout(
  box: Box,
  [tip, ...line]: readonly [Point, Point, ...Point[]],
  [, knee, end]: readonly Point[],
): readonly Point[] {
  const isInside = tip.x > box.x && tip.x < box.x + box.width && tip.y > box.y && tip.y < box.y + box.height
  const isUpper = tip.y < box.y + box.height / 2
  const y = isUpper ? box.y - leastCallout : box.y + box.height + leastCallout
  const kept = isInside ? { x: tip.x, y } : tip
  const [moved] = line
  if (!knee || !end || !moved || isAt(moved, knee)) return [kept, ...line]
  const isBeside = isSame(end.x, box.x) || isSame(end.x, box.x + box.width)
  return [kept, isBeside ? { x: moved.x, y: knee.y } : { x: knee.x, y: moved.y }, end]
}

/** What a step did to the drawing becomes a change of the fields. Part of that step. */
export function takeDrawing(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  drawing.recalculate()
  const { type } = annotation
  const [left, top, right, bottom] = marginsOf(annotation)
  const setRect = ({ x, y, width, height }: Box, margin = 0): void =>
    annotationFields.rect.set(annotation, [
      ...[points(x) - left - margin, points(y) - top - margin],
      ...[points(x + width) + right + margin, points(y + height) + bottom + margin],
    ])
  if (drawing instanceof CShapeGroup) {
    const [box, pointer, link] = drawing.spTree
    const [knee, tip] = pointer ? endsOf(pointer) : []
    const [end, joint] = link ? endsOf(link) : []
    if (!box || !knee || !tip) return
    const frame = boxAround(framePlaces(box))
    const before = placesOf(annotation.props.callout)
    const ownBox = innerBox(annotation)
    const isBoxThere = isAt(frame, ownBox) && isSame(frame.width, ownBox.width) && isSame(frame.height, ownBox.height)
    // Either line can have been dragged at the knee.
    const bend = joint && before[1] && isAt(knee, before[1]) ? joint : knee
    const drawn = [tip, bend, ...(end ? [end] : [])] as const
    const callout = isBoxThere ? draggedCallout(frame, drawn, before) : drawn
    const all = boxAround([...cornersOf(frame), ...callout])
    annotationFields.callout.set(annotation, numbersOf(callout))
    annotationFields.rect.set(annotation, numbersOf([all, { x: all.x + all.width, y: all.y + all.height }]))
    annotationFields.differences.set(annotation, [
      ...[points(frame.x - all.x), points(frame.y - all.y)],
      ...[points(all.x + all.width - frame.x - frame.width), points(all.y + all.height - frame.y - frame.height)],
    ])
    takeLook(annotation, box)
    takeText(annotation, box)
    return
  }
  if (type === Line) {
    const ends = endsOf(drawing)
    const { rect, points: before } = annotation.props
    const way = wayBetween(before, numbersOf(ends))
    annotationFields.points.set(annotation, numbersOf(ends))
    // Its leader lines and its caption go along.
    if (way && rect) annotationFields.rect.set(annotation, movedBy(rect, way))
    else setRect(boxOfLine(annotation, ends))
  } else if (type === Ink || type === Polygon || type === PolyLine) {
    const paths = pathsOf(drawing)
    if (type === Ink) annotationFields.inkPaths.set(annotation, paths.map(numbersOf))
    else annotationFields.points.set(annotation, numbersOf(paths[0] ?? []))
    setRect(boxAround(paths.flat()), endMargin(annotation))
  } else setRect(boxAround(framePlaces(drawing)))
  if (type === Stamp) return
  takeLook(annotation, drawing)
  if (type === FreeText) takeText(annotation, drawing)
}

const { None, ROpenArrow, RClosedArrow } = PdfLineEnding

/** The sides of the box that an end takes, in widths of the line. */
function sizeOfEnding(ending: PdfLineEnding = None): number {
  if (ending === None) return 1
  return ending === ROpenArrow || ending === RClosedArrow ? 8 : 6
}

/** With what stands at its ends, in boxes that are turned as the line. */
function boxOfLine({ props }: CPdfAnnotation, ends: readonly [Point, Point]): Box {
  const [from, to] = ends
  const length = Math.hypot(to.x - from.x, to.y - from.y) || 1
  const turned = (Math.abs(to.x - from.x) + Math.abs(to.y - from.y)) / length || 1
  const width = mm(props.border?.width ?? 1)
  const corners = ends.flatMap(({ x, y }, index) => {
    const reach = (width * turned * sizeOfEnding(index === 0 ? props.startEnding : props.endEnding)) / 2
    return [
      { x: x - reach, y: y - reach },
      { x: x + reach, y: y + reach },
    ]
  })
  return boxAround(corners)
}

/** The ends of several lines take more room than the lines. */
function endMargin({ props }: CPdfAnnotation): number {
  const { border, startEnding, endEnding } = props
  const hasEnd = Boolean(startEnding) || Boolean(endEnding)
  return (border?.width ?? 1) * (hasEnd ? 4 : 1)
}

function framePlaces(drawing: GraphicObjectBase): readonly Point[] {
  const { extX, extY, transform } = drawing
  return cornersOf({ x: 0, y: 0, width: extX, height: extY }).map(({ x, y }) => ({
    x: transform.mapX(x, y),
    y: transform.mapY(x, y),
  }))
}

function endsOf(drawing: GraphicObjectBase): readonly [Point, Point] {
  const [from, , to] = framePlaces(drawing)
  return [from!, to!]
}

/** What curves there are become many short lines. */
function pathsOf({ calculatedGeometry, transform }: GraphicObjectBase): readonly (readonly Point[])[] {
  const pen = new FlatteningPen(piecesOfCurve)
  for (const path of calculatedGeometry?.paths ?? []) path.replay(pen)
  return pen.parts.map(part => part.points.map(({ x, y }) => ({ x: transform.mapX(x, y), y: transform.mapY(x, y) })))
}

const piecesOfCurve = 8

function takeLook(annotation: CPdfAnnotation, { brush: fill, pen: ln }: GraphicObjectBase): void {
  const { opacity = 1, border, interiorColor, strokeColor } = annotation.props
  const [inside, line] = [colorOf(fill), colorOf(ln?.fill)]
  const isFilled = !lines.has(annotation.type)
  if (isFilled && !isSameColor(inside, interiorColor)) annotationFields.interiorColor.set(annotation, inside)
  if (!isSameColor(line, strokeColor?.length ? strokeColor : black)) annotationFields.strokeColor.set(annotation, line)
  const transparent = ln?.fill?.transparent ?? fill?.transparent
  if (transparent !== undefined && Math.abs(transparent - opacity * opaque) >= 1) {
    annotationFields.opacity.set(annotation, transparent / opaque)
  }
  const width = ln?.w === undefined ? undefined : ln.w / emuPerPoint
  const own = border ?? noBorder
  if (width !== undefined) {
    const isAsWide = Math.abs(width - (own.width ?? 1)) <= 0.01
    const changed = own.copy()
    Object.assign(changed, dashesOf(ln?.prstDash, width), isAsWide ? {} : { width })
    if (!changed.isEqual(own)) annotationFields.border.set(annotation, changed.share())
  }
  if (annotation.type === Line || annotation.type === PolyLine) {
    annotationFields.startEnding.set(annotation, endingOf(ln?.headEnd))
    annotationFields.endEnding.set(annotation, endingOf(ln?.tailEnd))
  }
}

const noBorder = new CPdfBorder().share()
/** Nothing is in them. */
const lines: ReadonlySet<PdfAnnotationType> = new Set([Line, PolyLine, Ink])

/** What the user has chosen; undefined when he has not. */
function dashesOf(chosen: CLineSpec['prstDash'], width: number): Pick<CPdfBorder, 'style' | 'dashes'> | undefined {
  if (typeof chosen !== 'number') return undefined
  if (chosen === c_oDashType.solid) return { style: PdfBorderStyle.Solid, dashes: undefined }
  return { style: PdfBorderStyle.Dashed, dashes: dashPresets[chosen as c_oDashType].map(length => length * width) }
}

function colorOf(fill: Readonly<CFillSpec> | undefined): readonly number[] | undefined {
  if (!fill || !isVisible(fill)) return undefined
  const { R: r, G: g, B: b } = fill.getRGBAColor()
  return rgbToPdfColor({ r, g, b })
}

function isSameColor(one: readonly number[] | undefined, other: readonly number[] | undefined): boolean {
  if (!one?.length || !other?.length) return !one?.length === !other?.length
  const [a, b] = [pdfColorToRgb(one), pdfColorToRgb(other)]
  return a.r === b.r && a.g === b.g && a.b === b.b
}
