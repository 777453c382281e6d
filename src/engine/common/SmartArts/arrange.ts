import { shapeFields, drawingFields } from '../drawing/objects/drawing-props'
import { hasGroupFrame } from '../drawing/objects/drawing-transform'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { Shape } from '../drawing/objects/shape/shape'
import { addToGroup, removeFromGroup } from '../drawing/objects/shape/shape-group'
import { CTransform2D } from '../drawing/format/transform'
import { CSmartArtDrawingGroup } from './drawing-part'
import { createDrawingShape, geometryOf, textTransformOf, transformOf } from './layout/drawing-shapes'
import type { CSmartArtPresNode } from './layout/presentation-tree'
import { layOutDiagram, type LayoutSize } from './layout/run'
import { writePresTreeBack } from './layout/write-back'
import { AlgorithmType } from './model/codes'
import type { CSmartArtDrawing } from './smartart-drawing'
import { smartArtFields, type CSmartArtProps } from './smartart-props'

/** Largest difference between equal lengths, in mm. Smaller differences are rounding errors. */
const sameLength = 1e-6

/**
 * Returns the frame of the drawing part. It covers the whole diagram, and so does the coordinate space of its shapes.
 */
function wholeFrame({ width, height }: LayoutSize): CTransform2D {
  const frame = { offX: 0, offY: 0, extX: width, extY: height }
  return new CTransform2D({ ...frame, chOffX: 0, chOffY: 0, chExtX: width, chExtY: height })
}

/** Returns the size at which a diagram is laid out, in mm. */
export function sizeOf(diagram: CSmartArtDrawing): LayoutSize {
  const { extX = 0, extY = 0 } = diagram.getFrame()
  return { width: extX, height: extY }
}

/**
 * Lays out a diagram again at its current size, as part of the current undo step. Shapes that remain are the same
 * objects, so that they stay selected. Returns false without changing anything if there is no usable layout.
 */
export function arrange(diagram: CSmartArtDrawing): boolean {
  const size = sizeOf(diagram)
  const laidOut = layOutDiagram(diagram.art, size)
  const { dataPart } = diagram.art
  const model = dataPart?.dataModel
  if (!laidOut || !model) return false
  const { model: next, ids, labelPlaces } = writePresTreeBack(model, laidOut.root)
  if (next.ptLst?.some((point, index) => point !== model.ptLst?.[index]) || !next.isEqual(model)) {
    smartArtFields.dataPart.set(diagram, Object.assign(dataPart.copy(), { dataModel: next }))
  }
  const part = partOf(diagram, size)
  const before = new Map(part.spTree.map(drawing => [drawing.props.modelId, drawing]))
  const shownIds = new Set(laidOut.drawn.map(node => ids.get(node)))
  for (const [id, drawing] of before) if (id !== undefined && !shownIds.has(id)) removeShape(part, drawing)
  const context = diagram.parent?.colorContext ?? {}
  laidOut.drawn.forEach((node, position) => {
    const id = ids.get(node) ?? ''
    const known = before.get(id)
    const looks = { art: diagram.art, context }
    const labelPlace = labelPlaces.get(node) ?? { index: 0, count: 1 }
    const drawing = known ?? createDrawingShape(node, id, labelPlace, looks)
    if (known) placeShape(known, node)
    if (part.spTree[position] === drawing) return
    if (known) removeFromGroup(part, known)
    addToGroup(part, drawing, Math.min(position, part.spTree.length))
  })
  return true
}

function partOf(diagram: CSmartArtDrawing, size: LayoutSize): CSmartArtDrawingGroup {
  const part = diagram.drawingPart ?? new CSmartArtDrawingGroup()
  // On a sheet, the diagram can have been stretched with its cells since it was last laid out.
  const { xfrm } = diagram.props.spPr
  const unstretched = Object.assign(xfrm.copy(), { chExtX: size.width, chExtY: size.height })
  if (hasGroupFrame(xfrm) && !xfrm.isEqual(unstretched)) shapeFields.xfrm.set(diagram, unstretched)
  const frame = wholeFrame(size)
  if (!part.props.spPr.xfrm.isEqual(frame)) shapeFields.xfrm.set(part, frame)
  if (part.group) return part
  addToGroup(diagram, part, 0)
  drawingFields.deleted.set(part, false)
  return part
}

function removeShape(part: CSmartArtDrawingGroup, drawing: GraphicObjectBase): void {
  removeFromGroup(part, drawing)
  drawingFields.deleted.set(drawing, true)
}

/** Moves an existing shape to its place in the layout. Its colours and text stay the same. */
function placeShape(drawing: GraphicObjectBase, node: CSmartArtPresNode): void {
  const frame = transformOf(node)
  const geometry = geometryOf(node.shape)
  const hasOwnForm = node.known?.spPr?.geometry !== undefined
  if (!isSamePlace(drawing.props.spPr.xfrm, frame)) shapeFields.xfrm.set(drawing, frame)
  if (!hasOwnForm && drawing.props.spPr.geometry?.isEqual(geometry) !== true)
    shapeFields.geometry.set(drawing, geometry)
  if (!(drawing instanceof Shape) || !drawing.textBody || node.type !== AlgorithmType.tx) return
  const text = textTransformOf(node, geometry)
  if (!isSamePlace(drawing.props.txXfrm, text)) drawingFields.txXfrm.set(drawing, text)
}

function isSamePlace(one: Readonly<CTransform2D>, other: Readonly<CTransform2D>): boolean {
  const isSame = (a = 0, b = 0): boolean => Math.abs(a - b) <= sameLength
  return (
    (['offX', 'offY', 'extX', 'extY', 'rot'] as const).every(name => isSame(one[name], other[name])) &&
    (one.flipH ?? false) === (other.flipH ?? false) &&
    (one.flipV ?? false) === (other.flipV ?? false)
  )
}

/** Largest difference between equal positions, as a share of the diagram's size. */
const tolerance = 0.02

/**
 * A diagram as it was drawn: its data, its frame, the frame of its drawing part, and the frames of the shapes in that
 * part.
 */
export interface DrawnDiagram {
  readonly art: Readonly<CSmartArtProps>
  readonly frame: Readonly<CTransform2D>
  readonly part: Readonly<CTransform2D>
  readonly shapeFrames: ReadonlyMap<string, Readonly<CTransform2D>>
}

/**
 * Whether the layout places all shapes where they were drawn. If not, the diagram was made with another layout and is
 * left as it is. The frame doesn't matter, because a diagram on a sheet can be stretched with its cells.
 */
export function isDrawnAsLaidOut({ art, part, shapeFrames }: Omit<DrawnDiagram, 'frame'>): boolean {
  const { chOffX = 0, chOffY = 0, chExtX: width, chExtY: height } = part
  const laidOut = width && height ? layOutDiagram(art, { width, height }) : undefined
  if (!width || !height || laidOut?.drawn.length !== shapeFrames.size) return false
  const isNear = (drawn = 0, expected: number, whole: number): boolean =>
    Math.abs(drawn - expected) <= tolerance * whole
  return laidOut.drawn.every(({ known, shape }) => {
    const drawnFrame = shapeFrames.get(known?.modelId ?? '')
    return (
      drawnFrame !== undefined &&
      isNear(drawnFrame.offX, shape.x + chOffX, width) &&
      isNear(drawnFrame.offY, shape.y + chOffY, height) &&
      isNear(drawnFrame.extX, shape.width, width) &&
      isNear(drawnFrame.extY, shape.height, height)
    )
  })
}

/**
 * Returns the position and size of a shape in its diagram, in mm. The last parameter is the frame of the drawing part.
 */
export function placeInDiagram(
  { offX = 0, offY = 0, extX = 0, extY = 0 }: Readonly<CTransform2D>,
  frame: Readonly<CTransform2D>,
  { chOffX = 0, chOffY = 0, chExtX = 1, chExtY = 1 }: Readonly<CTransform2D>,
): { readonly x: number; readonly y: number; readonly width: number; readonly height: number } {
  const [scaleX, scaleY] = [(frame.extX ?? 0) / chExtX, (frame.extY ?? 0) / chExtY]
  return { x: (offX - chOffX) * scaleX, y: (offY - chOffY) * scaleY, width: extX * scaleX, height: extY * scaleY }
}
