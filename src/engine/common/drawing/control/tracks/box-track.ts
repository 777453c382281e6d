import { Matrix2D } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import { isHidden } from '../../objects/drawing-hit-tests'
import { frameTransform, type DrawingFrame } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { leavesOf } from '../../objects/shape/shape-group'
import type { DrawingPlace } from '../connectors/connection-sites'
import { writeFrame } from '../commands/written-frame'
import { boundsOfPreviews, drawPreviews, previewOf, type TrackPreview } from './preview'
import type { DrawingTrack, TrackBounds } from './track'

/** Box of a drawing that changes during a drag. */
export type ChangingFrame = { -readonly [Name in keyof DrawingFrame]: DrawingFrame[Name] }

export function copyFrame({ x, y, extX, extY, rot, flipH, flipV }: DrawingFrame): ChangingFrame {
  return { x, y, extX, extY, rot, flipH, flipV }
}

/**
 * A drawing that is displayed during the drag: the dragged one, or a member of it. `inside` is its transform within the
 * dragged drawing.
 */
interface Part {
  readonly drawing: GraphicObjectBase
  readonly preview: TrackPreview
  readonly inside: Readonly<Matrix2D>
}

/** Drag that moves, rotates or resizes the box of a drawing. Subclasses change `frame` and then call place(). */
export abstract class BoxTrack implements DrawingTrack {
  readonly drawing: GraphicObjectBase
  /** Box when the drag began. */
  readonly before: DrawingFrame
  /** Current box as displayed, relative to the drawing's group or place in a text. */
  readonly frame: ChangingFrame
  /** Current transform from the drawing to the page. */
  readonly transform = new Matrix2D()
  page: number
  protected isMoved = false
  /** Transform from the drawing's group, or its place in a text, to the page. */
  protected readonly outer: Readonly<Matrix2D>
  /** Displayed drawings. For a group, these are its members. */
  protected readonly parts: readonly Part[]

  constructor(drawing: GraphicObjectBase) {
    this.drawing = drawing
    this.before = copyFrame(drawing)
    this.frame = copyFrame(drawing)
    this.transform.copyFrom(drawing.transform)
    this.page = drawing.selected ? drawing.selectionPage : drawing.page
    this.outer = outerTransform(drawing)
    const inverse = drawing.invertTransform ?? new Matrix2D()
    this.parts = leavesOf(drawing)
      .filter(part => !part.deleted && !isHidden(part))
      .map(part => ({
        drawing: part,
        preview: previewOf(part),
        inside: part.transform.copy().multiply(inverse),
      }))
  }

  /** Updates the transform and the previews. Must be called after each change of `frame`. */
  protected place(): void {
    const { transform, frame, outer } = this
    this.isMoved = true
    setFrameTransform(transform, frame).multiply(outer)
    this.showParts()
  }

  /** Moves the previews to the current position of the drawing. */
  protected showParts(): void {
    const { parts, transform } = this
    for (const { preview, inside } of parts) preview.transform.copyFrom(inside).multiply(transform)
  }

  /** Returns the current position of the dragged drawing, or of one inside it. */
  placeOf(drawing: GraphicObjectBase): DrawingPlace {
    const { transform, frame, drawing: draggedDrawing } = this
    if (drawing === draggedDrawing) return { transform, extX: frame.extX, extY: frame.extY }
    const inside = drawing.transform.copy().multiply(draggedDrawing.invertTransform ?? new Matrix2D())
    return { transform: inside.multiply(transform), extX: drawing.extX, extY: drawing.extY }
  }

  end(): void {
    if (this.isMoved) writeFrame(this.drawing, this.frame)
  }

  private get previews(): readonly TrackPreview[] {
    return this.parts.map(({ preview }) => preview)
  }

  draw(drawer: TrackDrawer): void {
    drawPreviews(drawer, this.page, this.previews)
  }

  getBounds(): TrackBounds {
    return boundsOfPreviews(this.previews, this.frame, this.transform)
  }
}

/** Returns the transform from the drawing's group, or its place in a text, to the page. */
export function outerTransform(drawing: GraphicObjectBase): Matrix2D {
  // The transform of a box can always be inverted, because even an empty box has no scaling by 0.
  const inverse = frameTransform(drawing).inverse() ?? new Matrix2D()
  return inverse.multiply(drawing.transform)
}

/**
 * Sets an existing matrix to the result of frameTransform(). Creating no objects matters, because this is called at
 * every step of a drag for all selected drawings.
 */
export function setFrameTransform(matrix: Matrix2D, { x, y, extX, extY, rot, flipH, flipV }: DrawingFrame): Matrix2D {
  const [cos, sin] = [Math.cos(rot), Math.sin(rot)]
  const [halfX, halfY] = [extX / 2, extY / 2]
  const [wide, high] = [flipH ? -1 : 1, flipV ? -1 : 1]
  const [a, b, c, d] = [wide * cos, wide * sin, -high * sin, high * cos]
  return matrix.set(a, b, c, d, x + halfX - a * halfX - c * halfY, y + halfY - b * halfX - d * halfY)
}
