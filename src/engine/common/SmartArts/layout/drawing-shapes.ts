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
import { Shape } from '../../drawing/objects/shape'
import { buildText, textRotation } from '../algorithms/text'
import { AlgorithmType } from '../model/codes'
import type { CSmartArtProps } from '../smartart-props'
import type { CSmartArtPresNode } from './presentation-tree'
import type { CSmartArtShadowShape } from './shadow-shape'
import { getColorForShape, type LabelPlace } from './shape-colours'

/** What the definitions of a graphic say of the look of its shapes. */
interface ShapeLooks {
  readonly art: Readonly<CSmartArtProps>
  readonly context: ColorContext
}

const unitsPerDegree = 60_000
/** What angles and parts of 1 are in presets. */
const unitsPerWhole = 100_000

/** Of these presets some adjustments are angles. */
const angles: ReadonlyMap<string, ReadonlySet<number>> = new Map([
  ['arc', new Set([1, 2])],
  ['pie', new Set([1, 2])],
  ['chord', new Set([1, 2])],
  ['blockArc', new Set([1, 2])],
  ['circularArrow', new Set([2, 3, 4])],
  ['leftCircularArrow', new Set([2, 3, 4])],
  ['leftRightCircularArrow', new Set([2, 3, 4])],
])

/** An adjustment as presets have it. */
export function adjustmentToPreset(preset: string, index: number, value: number): number {
  if (!angles.get(preset)?.has(index)) return Math.round(value * unitsPerWhole)
  return Math.round((((value % 360) + 360) % 360) * unitsPerDegree)
}

/** The outline of a shape: that of a preset, or a path. */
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

/** The path grows with its shape. */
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

/** Where the shape stands on the graphic. */
export function transformOf(node: CSmartArtPresNode): CTransform2D {
  const { x, y, width, height, rotation } = node.shape
  const { custFlipHor, custFlipVert } = node.known?.prSet ?? {}
  return new CTransform2D({
    ...{ offX: x, offY: y, extX: width, extY: height },
    rot: rotation === 0 ? undefined : normalizeAngle(rotation),
    flipH: custFlipHor || undefined,
    flipV: custFlipVert || undefined,
  })
}

/** Where the text stands that has a place of its own: in a turned shape it stays upright. */
export function textTransformOf(node: CSmartArtPresNode, geometry: Readonly<Geometry>): CTransform2D {
  const { x, y, width, height, rotation, adjustments } = node.shape
  const isLevel = node.parent?.type === AlgorithmType.pyra
  if (rotation === 0 && !isLevel) return new CTransform2D()
  const turn = textRotation(node)
  // The text of a level is as wide as that is half way up, or the tip would make all letters tiny.
  const slant = ((adjustments.get(1) ?? 0) * Math.min(width, height)) / 2
  const { l, t, r, b } = isLevel ? { l: slant, t: 0, r: width - slant, b: height } : textRectOf(geometry, width, height)
  const [dx, dy] = [(l + r - width) / 2, (t + b - height) / 2]
  const middleX = x + width / 2 + dx * Math.cos(rotation) - dy * Math.sin(rotation)
  const middleY = y + height / 2 + dx * Math.sin(rotation) + dy * Math.cos(rotation)
  const isSideways = Math.abs(Math.sin(turn)) > 0.5
  const [wide, high] = isSideways ? [b - t, r - l] : [r - l, b - t]
  return new CTransform2D({ offX: middleX - wide / 2, offY: middleY - high / 2, extX: wide, extY: high, rot: turn })
}

/** A new drawing for a node of the layout, in nothing yet. */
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
  // The shape's own point goes over that of the text.
  for (const point of [sources[0]?.point, node.known]) if (point?.spPr) spPr.merge(point.spPr)
  const props = new CDrawingProps({ spPr, modelId, style: styleOf(node, place, looks), deleted: false })
  if (type === AlgorithmType.tx) {
    props.txBody = buildText(node)
    props.txXfrm = textTransformOf(node, geometry)
  }
  const drawing = new Shape()
  drawing.props = props.share()
  drawing.takeText()
  return drawing
}

/** The style of the label, in the colours that the label has for this shape; then what the points say themselves. */
function styleOf(node: CSmartArtPresNode, place: LabelPlace, { art, context }: ShapeLooks): CShapeStyleRefs {
  const label = node.definition.styleLbl ?? 'node1'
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
