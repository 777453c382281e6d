import type { ColorContext } from '../../drawing/format/colors'
import { noFill } from '../../drawing/format/fills'
import { CLineEndSpec, CLineSpec } from '../../drawing/format/lines'
import { normalizeAngle } from '../../drawing/format/rotation'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { createDefaultShapeStyle, type CShapeStyleRefs } from '../../drawing/format/shape-styles'
import { CTransform2D } from '../../drawing/format/transform'
import { textRectOf } from '../../drawing/geometry/calculated-geometry'
import { GeometryBuilder, type Geometry } from '../../drawing/geometry/geometry'
import { presetDefinition, presetGeometry } from '../../drawing/geometry/preset-geometries'
import { emuPerMillimetre } from '../../base/constants/units'
import { LineEndType } from '../../base/constants/drawing-codes'
import { CDrawingProps } from '../../drawing/objects/drawing-props'
import { Shape } from '../../drawing/objects/shape/shape'
import { buildText, textRotation } from '../algorithms/text'
import { AlgorithmType } from '../model/codes'
import type { CSmartArtProps } from '../smartart-props'
import type { CSmartArtPresNode } from './presentation-tree'
import type { CSmartArtShadowShape } from './shadow-shape'
import { getColorForShape, type LabelPlace } from './shape-colours'

/** Definitions and colours that determine the appearance of a diagram's shapes. */
interface ShapeLooks {
  readonly art: Readonly<CSmartArtProps>
  readonly context: ColorContext
}

/** Preset geometries measure angles in 1/60,000 degrees. */
const unitsPerDegree = 60_000
/** Preset geometries measure fractions in 1/100,000. */
const unitsPerWhole = 100_000

/** Names of presets with the numbers, from 1, of those adjustments that are angles. */
const angles: ReadonlyMap<string, ReadonlySet<number>> = new Map([
  ['arc', new Set([1, 2])],
  ['pie', new Set([1, 2])],
  ['chord', new Set([1, 2])],
  ['blockArc', new Set([1, 2])],
  ['circularArrow', new Set([2, 3, 4])],
  ['leftCircularArrow', new Set([2, 3, 4])],
  ['leftRightCircularArrow', new Set([2, 3, 4])],
])

/** Converts an adjustment, in degrees or as a fraction, to the units of preset geometries. */
export function adjustmentToPreset(preset: string, index: number, value: number): number {
  if (!angles.get(preset)?.has(index)) return Math.round(value * unitsPerWhole)
  return Math.round((((value % 360) + 360) % 360) * unitsPerDegree)
}

/** Returns the outline of a shape, from its preset or its path. */
export function geometryOf(shape: CSmartArtShadowShape): Readonly<Geometry> {
  const { type = 'rect', adjustments } = shape
  if (type === 'path') return pathGeometry(shape)
  if (adjustments.size === 0) return presetGeometry(type)
  const names = presetDefinition(type)?.adjustments ?? []
  const builder = new GeometryBuilder(presetGeometry(type))
  for (const [index, value] of adjustments) {
    const { name } = names[index - 1] ?? {}
    if (name !== undefined) builder.setAdjValue(name, String(adjustmentToPreset(type, index, value)))
  }
  return builder.build()
}

const pathCommand = { move: 1, line: 2, arc: 3 } as const

/** Returns the geometry of a path, which scales with its shape. */
function pathGeometry({ path, width, height }: CSmartArtShadowShape): Readonly<Geometry> {
  const inEmu = (length: number): string => String(Math.trunc(length * emuPerMillimetre))
  const inUnits = (angle: number): string => String(Math.trunc((angle * 180 * unitsPerDegree) / Math.PI))
  const builder = new GeometryBuilder()
  const size = (length: number): number | undefined => Math.trunc(length * emuPerMillimetre) || undefined
  builder.startPath({ fill: 'none', pathW: size(width), pathH: size(height) })
  for (const step of path) {
    if (step.kind === 'arc') {
      const { radius, start, swing } = step
      builder.addPathCommand(
        pathCommand.arc,
        inEmu(radius),
        inEmu(radius),
        inUnits(normalizeAngle(start)),
        inUnits(swing),
      )
    } else builder.addPathCommand(pathCommand[step.kind], inEmu(step.x), inEmu(step.y))
  }
  return builder.build()
}

/** Returns the position, size, rotation and flips of a node's shape in the diagram. */
export function transformOf(node: CSmartArtPresNode): CTransform2D {
  const { x, y, width, height, rotation } = node.shape
  const { custFlipHor, custFlipVert } = node.known?.prSet ?? {}
  return new CTransform2D({
    offX: x,
    offY: y,
    extX: width,
    extY: height,
    rot: rotation === 0 ? undefined : normalizeAngle(rotation),
    flipH: custFlipHor || undefined,
    flipV: custFlipVert || undefined,
  })
}

/**
 * Returns the separate position of a text that can't simply follow its shape, because the shape is rotated or is a
 * level of a pyramid. Empty for all other texts.
 */
export function textTransformOf(node: CSmartArtPresNode, geometry: Readonly<Geometry>): CTransform2D {
  const { x, y, width, height, rotation, textArea } = node.shape
  if (rotation === 0 && !textArea) return new CTransform2D()
  const turn = textRotation(node)
  const { l, t, r, b } = textArea
    ? { l: textArea.left * width, t: textArea.top * height, r: textArea.right * width, b: textArea.bottom * height }
    : textRectOf(geometry, width, height)
  const [dx, dy] = [(l + r - width) / 2, (t + b - height) / 2]
  const middleX = x + width / 2 + dx * Math.cos(rotation) - dy * Math.sin(rotation)
  const middleY = y + height / 2 + dx * Math.sin(rotation) + dy * Math.cos(rotation)
  const isSideways = Math.abs(Math.sin(turn)) > 0.5
  const [wide, high] = isSideways ? [b - t, r - l] : [r - l, b - t]
  return new CTransform2D({ offX: middleX - wide / 2, offY: middleY - high / 2, extX: wide, extY: high, rot: turn })
}

/** Creates the drawing for a layout node. It has no parent yet. */
export function createDrawingShape(
  node: CSmartArtPresNode,
  modelId: string,
  place: LabelPlace,
  looks: ShapeLooks,
): Shape {
  const { shape, sources, type, shapeReference } = node
  const geometry = geometryOf(shape)
  const spPr = new CShapeProps({ xfrm: transformOf(node), geometry })
  const isPath = shape.type === 'path'
  const isTextOnly =
    type === AlgorithmType.tx &&
    (shapeReference?.type === undefined || shapeReference.type === 'none' || shapeReference.hideGeom === true)
  if (isTextOnly || isPath) spPr.fill = noFill()
  if (isTextOnly) spPr.ln = new CLineSpec({ fill: noFill() })
  else if (shape.hasHeadArrow || shape.hasTailArrow) {
    const arrow = new CLineEndSpec({ type: LineEndType.arrow })
    spPr.ln = new CLineSpec({
      headEnd: shape.hasHeadArrow ? arrow : undefined,
      tailEnd: shape.hasTailArrow ? arrow : undefined,
    })
  }
  // Properties of the shape's own point override those of the point whose text it shows.
  for (const point of [sources[0]?.point, node.known]) if (point?.spPr) spPr.merge(point.spPr)
  const props = new CDrawingProps({ spPr, modelId, style: styleOf(node, place, looks), deleted: false })
  if (type === AlgorithmType.tx) {
    props.txBody = buildText(node)
    props.txXfrm = textTransformOf(node, geometry)
  }
  const drawing = new Shape()
  drawing.props = props.share()
  drawing.adoptText()
  return drawing
}

/**
 * Returns the style that the node's style label selects, in the colours for this shape. Styles of the node's points
 * override it.
 */
function styleOf(node: CSmartArtPresNode, place: LabelPlace, { art, context }: ShapeLooks): CShapeStyleRefs {
  const label = node.styleLabel ?? 'node1'
  const style = art.styleDef?.styleLbl?.find(({ name }) => name === label)?.style?.copy() ?? createDefaultShapeStyle()
  const colors = art.colorsDef?.styleLbl?.find(({ name }) => name === label)
  for (const [name, list] of [
    ['fillRef', colors?.fillClrLst],
    ['lnRef', colors?.linClrLst],
    ['effectRef', colors?.effectClrLst],
    ['fontRef', colors?.txFillClrLst],
  ] as const) {
    const color = list && getColorForShape(list, place, context)
    if (!color) continue
    if (name === 'fontRef') style.fontRef = Object.assign(style.fontRef.copy(), { color })
    else style[name] = Object.assign(style[name].copy(), { color })
  }
  for (const point of [node.sources[0]?.point, node.known]) if (point?.prSet?.style) style.merge(point.prSet.style)
  return style
}
