/*
 * Paints highlights, underlines, strikeouts and squiggly lines from the quads of an annotation.
 * Number lists first become checked shapes; fillQuads then fills them as areas, while strokeQuads
 * draws a line through the points that a trace function returns for each shape. Geometry stays in
 * points until it is handed to the renderer, which takes millimetres. The painters save and
 * restore the renderer's state around their work.
 */
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CPdfAnnotation } from './annotation'
import type { AnnotationKind } from './annotation-kind'
import { pdfColorToRgb } from './pdf-colors'

/** Piece of marked text. Its corners are in points. */
interface QuadShape {
  /**
   * The order is row by row, not around the shape. Code that draws an outline has to swap the last
   * two corners, or the edges would cross.
   */
  readonly corners: readonly [upperLeft: Point, upperRight: Point, lowerLeft: Point, lowerRight: Point]
  /** Rotation in radians, or 0 for horizontal text. */
  readonly angle: number
  /**
   * Length of the left edge, from which strokeQuads derives the width of the pen.
   */
  readonly height: number
}

/** Returns the shape of a piece of marked text, or undefined if the numbers don't describe a quadrilateral. */
function quadShape(quad: readonly number[]): QuadShape | undefined {
  // Numbers after the eighth are ignored. One value that isn't finite rejects the whole quad.
  if (quad.length < 8 || !quad.every(Number.isFinite)) return undefined
  const [x1, y1, x2, y2, x3, y3, x4, y4] = quad as unknown as readonly [
    ...[number, number, number, number],
    ...[number, number, number, number],
  ]
  // The direction of the upper edge alone decides the angle. From (40, 90) to (100, 90) it is
  // atan2(0, 60) = 0.
  const angle = Math.atan2(y2 - y1, x2 - x1)
  return {
    corners: [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
      { x: x3, y: y3 },
      { x: x4, y: y4 },
    ],
    angle,
    height: angle === 0 ? Math.abs(y3 - y1) : Math.hypot(x3 - x1, y3 - y1),
  }
}

/**
 * A rejected quad becomes an empty list, which flatMap drops, so the other quads are still drawn.
 */
const quadShapes = ({ props }: CPdfAnnotation): readonly QuadShape[] =>
  (props.quads ?? []).flatMap(quad => quadShape(quad) ?? [])

/** Returns the corners of each piece of text, in their order around it. */
export function quadOutlines(annotation: CPdfAnnotation): readonly (readonly Point[])[] {
  return quadShapes(annotation).map(({ corners: [upperLeft, upperRight, lowerLeft, lowerRight] }) => [
    upperLeft,
    upperRight,
    lowerRight,
    lowerLeft,
  ])
}

const inMillimetres = ({ x, y }: Point): readonly [number, number] => [x * millimetresPerPoint, y * millimetresPerPoint]

/** Fills each piece of marked text. Horizontal ones are aligned to whole pixels. */
export function fillQuads(annotation: CPdfAnnotation, renderer: RendererBase): void {
  // This changes the integer grid and doesn't restore it, so callers wrap it in saveState and
  // restoreState. They also set the brush first.
  for (const { corners, angle } of quadShapes(annotation)) {
    const positions = corners.map(inMillimetres)
    // Only an angle of exactly 0 takes this way, which fills the box around all four corners. Text
    // that is slightly tilted or upside down is filled as a path.
    if (angle === 0) {
      const [xs, ys] = [positions.map(([x]) => x), positions.map(([, y]) => y)]
      const [left, top] = [Math.min(...xs), Math.min(...ys)]
      renderer.setIntegerGrid(true)
      renderer.fillRect(left, top, Math.max(...xs) - left, Math.max(...ys) - top)
      continue
    }
    renderer.setIntegerGrid(false)
    renderer.beginPath()
    const [first, second, third, fourth] = positions as [Place, Place, Place, Place]
    renderer.moveTo(...first)
    // The lower right corner comes before the lower left one, so that the path runs around the
    // quad.
    for (const position of [second, fourth, third]) renderer.lineTo(...position)
    renderer.closePath()
    renderer.fill()
    renderer.endPath()
  }
}

type Place = readonly [x: number, y: number]

/**
 * Opacity is limited to 0 to 1 and counts as 1 if unset. 0.5 gives an alpha of 127.5.
 */
const alphaOf = ({ props }: CPdfAnnotation): number => Math.max(0, Math.min(props.opacity ?? 1, 1)) * 255

function paintHighlight(annotation: CPdfAnnotation, renderer: RendererBase): void {
  const { r, g, b } = pdfColorToRgb(annotation.props.strokeColor)
  renderer.saveState()
  // This blend mode keeps the text below readable.
  renderer.setBlendMode?.('multiply')
  renderer.setBrushColor(r, g, b, alphaOf(annotation))
  fillQuads(annotation, renderer)
  renderer.restoreState()
}

/** Draws a line for each piece of marked text. `trace` returns the points of the line. All lengths are in points. */
function strokeQuads(
  annotation: CPdfAnnotation,
  renderer: RendererBase,
  trace: (shape: QuadShape, penWidth: number) => readonly Point[],
): void {
  const { r, g, b } = pdfColorToRgb(annotation.props.strokeColor)
  renderer.saveState()
  renderer.setIntegerGrid(false)
  renderer.setPenColor(r, g, b, alphaOf(annotation))
  renderer.setDashPattern([])
  renderer.setLineShape({ join: 'round', cap: 'butt', miterLimit: 10 })
  for (const shape of quadShapes(annotation)) {
    // A tenth of the height in whole points, but at least 1: a height of 25 gives 2, and 8 gives
    // 1.
    const width = Math.max(1, Math.trunc(0.1 * shape.height))
    // The pen width is passed in thousandths of a millimetre, unlike the positions.
    renderer.setPenWidth(width * millimetresPerPoint * 1000)
    renderer.beginPath()
    trace(shape, width).forEach((point, index) =>
      index === 0 ? renderer.moveTo(...inMillimetres(point)) : renderer.lineTo(...inMillimetres(point)),
    )
    renderer.stroke()
    renderer.endPath()
  }
  renderer.restoreState()
}

/** Returns the lower edge of the text, moved up into the text by `distance`, in points. */
function lineAbove({ corners: [, , left, right], angle }: QuadShape, distance: number): readonly [Point, Point] {
  // The shift is at a right angle to the text. Since y grows downwards, horizontal text with a
  // distance of 3 moves by x + 0 and y - 3.
  const [x, y] = [Math.sin(angle) * distance, Math.cos(angle) * distance]
  return [
    { x: left.x + x, y: left.y - y },
    { x: right.x + x, y: right.y - y },
  ]
}

const paintUnderline: AnnotationKind['paint'] = (annotation, renderer) =>
  strokeQuads(annotation, renderer, (shape, width) => lineAbove(shape, 1.5 * width))

const middle = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

const paintStrikeout: AnnotationKind['paint'] = (annotation, renderer) =>
  strokeQuads(annotation, renderer, ({ corners: [upperLeft, upperRight, lowerLeft, lowerRight] }) => [
    middle(upperLeft, lowerLeft),
    middle(upperRight, lowerRight),
  ])

/** Length of a wave, in widths of the pen. */
const waveLength = 4

const paintSquiggly: AnnotationKind['paint'] = (annotation, renderer) =>
  strokeQuads(annotation, renderer, (shape, width) => {
    // The points alternate between these two lines, beginning on the lower one.
    const [low, high] = [lineAbove(shape, width), lineAbove(shape, 2.5 * width)]
    const length = Math.hypot(low[1].x - low[0].x, low[1].y - low[0].y)
    // Each step is half a wave. A length of 80 and a pen width of 2 give 160 / 8 = 20 steps, so 21
    // points. At least one step avoids a division by zero below.
    const count = Math.min(Math.max(Math.round((2 * length) / (waveLength * width)), 1), mostTurns)
    return Array.from({ length: count + 1 }, (_, index) => {
      const [from, to] = index % 2 === 0 ? low : high
      const share = index / count
      return { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }
    })
  })

/**
 * Limits the number of points for very long or huge quads.
 */
const mostTurns = 2000

const markup = { outlines: quadOutlines, marksText: true }

export const highlight: AnnotationKind = { ...markup, paint: paintHighlight }
export const underline: AnnotationKind = { ...markup, paint: paintUnderline }
export const strikeout: AnnotationKind = { ...markup, paint: paintStrikeout }
export const squiggly: AnnotationKind = { ...markup, paint: paintSquiggly }
