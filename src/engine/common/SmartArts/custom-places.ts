/** Stores where the user has placed shapes in the data of a diagram. */
import type { CTransform2D } from '../drawing/format/transform'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { placeInDiagram } from './arrange'
import { ChangedData } from './changed-data'
import { layOutDiagram } from './layout/run'
import type { CSmartArtPresProps } from './model/presentation-properties'
import type { CSmartArtDrawing } from './smartart-drawing'

interface Box {
  readonly middleX: number
  readonly middleY: number
  readonly width: number
  readonly height: number
}

/**
 * Returns the box of a shape before rotation. Rotating a shape doesn't move its middle, and layouts ignore angles that
 * the user has chosen.
 */
function boxOf({ offX = 0, offY = 0, extX: width = 0, extY: height = 0 }: Readonly<CTransform2D>): Box {
  return { middleX: offX + width / 2, middleY: offY + height / 2, width, height }
}

const fullTurn = 2 * Math.PI
/** Largest difference that is treated as a rounding error. */
const rounding = 1e-9

/**
 * Stores by how much a shape that was moved, resized, rotated or flipped differs from its layout. `known` contains the
 * properties that applied to its previous position.
 */
export function keepPlace(
  props: CSmartArtPresProps,
  known: Readonly<CSmartArtPresProps>,
  before: Readonly<CTransform2D>,
  after: Readonly<CTransform2D>,
): void {
  const [oldAngle, angle] = [before.rot ?? 0, after.rot ?? 0]
  if (oldAngle !== angle) props.custAng = customAngle(known.custAng ?? 0, oldAngle, angle)
  if ((before.flipH ?? false) !== (after.flipH ?? false)) props.custFlipHor = !known.custFlipHor
  if ((before.flipV ?? false) !== (after.flipV ?? false)) props.custFlipVert = !known.custFlipVert
  const [old, now] = [boxOf(before), boxOf(after)]
  const width = old.width / (known.custScaleX || 1)
  const height = old.height / (known.custScaleY || 1)
  if (width > 0 && isOther(now.width, old.width)) props.custScaleX = now.width / width
  if (height > 0 && isOther(now.height, old.height)) props.custScaleY = now.height / height
  if (width > 0 && isOther(now.middleX, old.middleX)) {
    props.custLinFactNeighborX = undefined
    const offset = (known.custLinFactNeighborX ?? 0) + (known.custLinFactX ?? 0)
    props.custLinFactX = offset + (now.middleX - old.middleX) / width
  }
  if (height > 0 && isOther(now.middleY, old.middleY)) {
    props.custLinFactNeighborY = undefined
    const offset = (known.custLinFactNeighborY ?? 0) + (known.custLinFactY ?? 0)
    props.custLinFactY = offset + (now.middleY - old.middleY) / height
  }
}

const isOther = (one: number, other: number): boolean => Math.abs(one - other) > rounding

/** Returns the angle by which a shape is rotated in addition to the angle from the layout. */
function customAngle(known: number, before: number, after: number): number {
  const base = (before < known ? before + fullTurn : before) - known
  return (after < base ? after + fullTurn : after) - base
}

/**
 * Makes the next layout keep shapes where the user has placed them, whatever changes around them. They are moved only
 * if they would leave the frame of the diagram. Belongs to the current undo step.
 */
export function holdPlaces(diagram: CSmartArtDrawing, placed: readonly GraphicObjectBase[]): void {
  const { art, drawingPart: part } = diagram
  const frame = diagram.getFrame()
  const { extX: width = 0, extY: height = 0 } = frame
  const nodes = new Map(layOutDiagram(art, { width, height })?.drawn.map(node => [node.known?.modelId, node]))
  const changes = new ChangedData(diagram)
  for (const { props } of placed) {
    const shape = nodes.get(props.modelId)?.shape
    if (!part || !shape) continue
    const box = placeInDiagram(props.spPr.xfrm, frame, part.getFrame())
    // A line has no width or no height, and keeps its position in that direction.
    const across = scrollDistance(box.x + box.width / 2, shape.x, shape.width, width) / (shape.baseWidth || Infinity)
    const down = scrollDistance(box.y + box.height / 2, shape.y, shape.height, height) / (shape.baseHeight || Infinity)
    changes.changeProps(props.modelId, next => {
      if (isOther(across, 0)) next.custLinFactX = (next.custLinFactX ?? 0) + across
      if (isOther(down, 0)) next.custLinFactY = (next.custLinFactY ?? 0) + down
    })
  }
  changes.write()
}

/**
 * Returns the distance by which something that begins at `start` must move, so that its middle is at `middle`. It stays
 * between 0 and `room`.
 */
function scrollDistance(middle: number, start: number, length: number, room: number): number {
  return Math.max(Math.min(middle - length / 2, room - length), 0) - start
}
