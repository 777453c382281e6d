import { Matrix2D } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import { isHidden } from '../../objects/drawing-hit-tests'
import { frameTransform, type DrawingFrame } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup } from '../../objects/shape-group'
import type { DrawingPlace } from '../connection-sites'
import { writeFrame } from '../written-frame'
import { boundsOfPreviews, drawPreviews, previewOf, type TrackPreview } from './preview'
import type { DrawingTrack, TrackBounds } from './track'

/** A box that a drag changes from step to step. */
export type ChangingFrame = { -readonly [Name in keyof DrawingFrame]: DrawingFrame[Name] }

export function copyFrame({ x, y, extX, extY, rot, flipH, flipV }: DrawingFrame): ChangingFrame {
  return { x, y, extX, extY, rot, flipH, flipV }
}

/** A drawing that is dragged or stands in one that is, and where it is in that. */
interface Part {
  readonly drawing: GraphicObjectBase
  readonly preview: TrackPreview
  readonly inside: Readonly<Matrix2D>
}

/**
 * Drags the box of a drawing: it is moved, turned or gets another size. `frame` is the box in the space that the drawing stands
 * in, as it is shown there. A drag calls `place` after each change of it.
 */
export abstract class BoxTrack implements DrawingTrack {
  readonly drawing: GraphicObjectBase
  /** As of the press. */
  readonly before: DrawingFrame
  readonly frame: ChangingFrame
  /** From the drawing to the page, as the drag shows it. */
  readonly transform = new Matrix2D()
  page: number
  protected isMoved = false
  /** From the space that the drawing stands in to the page. */
  protected readonly outer: Readonly<Matrix2D>
  /** Groups are shown as their members. */
  protected readonly parts: readonly Part[]

  constructor(drawing: GraphicObjectBase) {
    this.drawing = drawing
    this.before = copyFrame(drawing)
    this.frame = copyFrame(drawing)
    this.transform.copyFrom(drawing.transform)
    this.page = drawing.selected ? drawing.selectionPage : drawing.page
    this.outer = outerTransform(drawing)
    const inverse = drawing.invertTransform ?? new Matrix2D()
    const shown = drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]
    this.parts = shown
      .filter(part => !part.deleted && !isHidden(part))
      .map(part => ({
        drawing: part,
        preview: previewOf(part),
        inside: part.transform.copy().multiply(inverse),
      }))
  }

  /** `frame` has changed. */
  protected place(): void {
    const { transform, frame, outer } = this
    this.isMoved = true
    setFrameTransform(transform, frame).multiply(outer)
    this.showParts()
  }

  /** Brings the previews to where the drawing is now. */
  protected showParts(): void {
    const { parts, transform } = this
    for (const { preview, inside } of parts) preview.transform.copyFrom(inside).multiply(transform)
  }

  /** Of the drawing itself, or of one inside of it. */
  placeOf(drawing: GraphicObjectBase): DrawingPlace {
    const { transform, frame, drawing: own } = this
    if (drawing === own) return { transform, extX: frame.extX, extY: frame.extY }
    const inside = drawing.transform.copy().multiply(own.invertTransform ?? new Matrix2D())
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

/** From the space that a drawing stands in, its group or its place in a text, to the page. */
export function outerTransform(drawing: GraphicObjectBase): Matrix2D {
  // Boxes are never flattened by their own transform: only their sides have no length.
  const inverse = frameTransform(drawing).inverse() ?? new Matrix2D()
  return inverse.multiply(drawing.transform)
}

/** What `frameTransform` makes, in a matrix that is there: a drag does so at every step, for all selected drawings. */
export function setFrameTransform(matrix: Matrix2D, { x, y, extX, extY, rot, flipH, flipV }: DrawingFrame): Matrix2D {
  const [cos, sin] = [Math.cos(rot), Math.sin(rot)]
  const [halfX, halfY] = [extX / 2, extY / 2]
  const [wide, high] = [flipH ? -1 : 1, flipV ? -1 : 1]
  const [a, b, c, d] = [wide * cos, wide * sin, -high * sin, high * cos]
  return matrix.set(a, b, c, d, x + halfX - a * halfX - c * halfY, y + halfY - b * halfX - d * halfY)
}
