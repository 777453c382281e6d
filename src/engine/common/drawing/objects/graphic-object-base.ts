import { Matrix2D } from '../../graphics/matrix-2d'
import type { LockMarkKind, RendererBase } from '../../graphics/renderer-base'
import type { AnchoredGraphic } from '../../../word/text/floating/anchored-graphic'
import type { CFillSpec } from '../format/fills'
import { CFormatObjectBase } from '../format/format-object-base'
import type { CLineSpec } from '../format/lines'
import type { TransformOwner } from '../format/transform'
import type { CalculatedGeometry } from './calculated-geometry'
import type { DrawingCopyOptions } from './copy-options'
import { DrawingBounds } from './drawing-bounds'
import type { DrawingParent } from './drawing-parent'
import { CDrawingProps } from './drawing-props'
import { StaleAfter } from './drawing-staleness'
import type { PreviewImage } from './preview-image'
import type { CShapeGroup } from './shape-group'
import type { SheetAnchor } from './sheet-anchor'

export type DrawingKind =
  | 'shape'
  | 'picture'
  | 'embeddedObject'
  | 'connector'
  | 'group'
  | 'tableFrame'
  | 'chart'
  | 'smartArt'
  | 'slicer'
  | 'kept'

const identity: Readonly<Matrix2D> = Object.freeze(new Matrix2D())
const noProps = new CDrawingProps().share()

/**
 * A picture, a shape, a group or whatever else people place on a page. What it holds stands in `props` and changes through
 * the recorded setters of `drawing-props`; the rest follows from that in `recalculate`. Lengths are in mm, angles in radians,
 * clockwise. The work is done by functions in the modules beside this one, which take the drawing first.
 */
export abstract class GraphicObjectBase
  extends CFormatObjectBase<CDrawingProps>
  implements AnchoredGraphic, TransformOwner
{
  abstract readonly kind: DrawingKind

  /** See `Stale`. */
  staleParts: number = StaleAfter.Everything
  /** The parent knows that something is stale. */
  isAnnounced = false
  /** Ties the drawing to the cells of its sheet. */
  drawingBase: SheetAnchor | undefined = undefined

  // Where it is, as of the last `recalculate`: the upper left corner before turning, in the space of the parent or group

  x = 0
  y = 0
  extX = 0
  extY = 0
  rot = 0
  flipH = false
  flipV = false
  /** Where the drawing's own coordinates start on the page, for drawings in text. */
  posX = 0
  posY = 0
  page = 0
  /** On the page. */
  bounds: Readonly<DrawingBounds> = new DrawingBounds()
  /** From the drawing to the space of its parent, through all groups around it. */
  localTransform = identity
  /** From the drawing to the page. */
  transform = identity
  private inverse: Readonly<Matrix2D> | undefined = undefined

  /** What it is painted with: theme, style and group are considered. */
  brush: Readonly<CFillSpec> | undefined = undefined
  pen: Readonly<CLineSpec> | undefined = undefined
  calculatedGeometry: CalculatedGeometry | undefined = undefined
  previewImage: PreviewImage | undefined = undefined

  selected = false
  /** While a picture is cropped, the whole of it. */
  cropObject: GraphicObjectBase | undefined = undefined
  /** Who edits it. */
  lock: LockMarkKind = 'none'

  constructor(id?: string) {
    super(noProps, id)
  }

  get parent(): DrawingParent | undefined {
    return this.props.parent
  }

  get group(): CShapeGroup | undefined {
    return this.props.group
  }

  get deleted(): boolean {
    return this.props.deleted ?? true
  }

  /** From the page to the drawing; undefined while that is flattened to a line or a point. */
  get invertTransform(): Readonly<Matrix2D> | undefined {
    return (this.inverse ??= this.transform.inverse())
  }

  setTransform(local: Readonly<Matrix2D>, transform: Readonly<Matrix2D>): void {
    this.localTransform = local
    this.transform = transform
    this.inverse = undefined
  }

  /** Marks what has to be calculated again, and tells the parent. */
  invalidate(stale: number): void {
    this.staleParts |= stale
    this.previewImage = undefined
    if (this.group) this.group.onMemberChanged()
    else this.announce()
  }

  protected announce(): void {
    const { parent } = this
    if (this.isAnnounced || !parent) return
    this.isAnnounced = true
    parent.onDrawingChanged(this)
  }

  /** The drawing stands elsewhere, or the theme there is another one. */
  onParentChanged(): void {
    this.isAnnounced = false
    this.invalidate(StaleAfter.Everything)
  }

  updatePosition(): void {
    this.invalidate(StaleAfter.Position)
  }

  updateExtents(): void {
    this.invalidate(StaleAfter.Extents)
  }

  updateFlip(): void {
    this.invalidate(StaleAfter.Rotation)
  }

  updateRotation(): void {
    this.invalidate(StaleAfter.Rotation)
  }

  /** Only groups have a space of their own. */
  updateChildOffset(): void {}
  updateChildExtents(): void {}

  abstract moveTo(x: number, y: number, page: number): void
  abstract copy(options?: DrawingCopyOptions): GraphicObjectBase
  abstract recalculate(): void
  abstract draw(renderer: RendererBase): void
}
