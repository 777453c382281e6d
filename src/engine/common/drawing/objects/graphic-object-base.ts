import type { AnchoredGraphic } from '../../../word/text/floating/anchored-graphic'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { DerivedGeometryOwner } from '../../base/history/recalc-data'
import { Matrix2D, type Point } from '../../graphics/matrix-2d'
import type { LockMarkKind, RendererBase } from '../../graphics/renderer-base'
import type { GraphicObjectsController } from '../control/controller'
import type { PointerAnswer, PressPlace } from '../control/gestures/pointer-state'
import type { CFillSpec } from '../format/fills'
import { CFormatObjectBase } from '../format/format-object-base'
import type { CLineSpec } from '../format/lines'
import type { CTransform2D, TransformOwner } from '../format/transform'
import { CalculatedGeometry } from '../geometry/calculated-geometry'
import { DrawingBounds } from '../geometry/drawing-bounds'
import type { Geometry } from '../geometry/geometry'
import type { DrawingCopyOptions } from './copy-options'
import type { DrawingParent } from './drawing-parent'
import type { ResizedSides } from './drawing-size'
import { CDrawingProps, drawingFields } from './drawing-props'
import { drawingRules } from './drawing-rules'
import { Stale, StaleAfter } from './drawing-staleness'
import { defaultFrame, hasFrame, recalculateBounds, recalculateTransform, updateTransform } from './drawing-transform'
import type { DrawingText } from './group-walks'
import type { InnerSelection } from './inner-selection'
import type { PreviewImage } from './picture/preview-image'
import type { CShapeGroup } from './shape/shape-group'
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
  | 'control'
  /** A drawing of an unknown kind, which is written back unchanged. */
  | 'kept'

const identity: Readonly<Matrix2D> = Object.freeze(new Matrix2D())
const noBounds: Readonly<DrawingBounds> = Object.freeze(new DrawingBounds())
const noProps = new CDrawingProps().share()

/**
 * Base class of pictures, shapes, groups and everything else that can be placed on a page. The stored properties are in
 * `props` and change through the recorded fields of `drawing-props`. Everything else is derived from them in
 * `recalculate`. Lengths are in mm, angles in radians, clockwise. Most operations are functions in neighbouring modules
 * that take the drawing as first parameter.
 */
export abstract class GraphicObjectBase
  extends CFormatObjectBase<CDrawingProps>
  implements AnchoredGraphic, TransformOwner, DerivedGeometryOwner
{
  abstract readonly kind: DrawingKind

  /** Parts that have to be recalculated; see `Stale`. */
  staleParts: number = StaleAfter.Everything
  /** Whether the parent has been notified that something is stale. */
  isAnnounced = false
  /** Anchor that ties the drawing to the cells of its sheet. */
  drawingBase: SheetAnchor | undefined = undefined

  // Position and size calculated by `recalculate`: the upper left corner before rotation, in the coordinates of the
  // parent or group

  x = 0
  y = 0
  extX = 0
  extY = 0
  rot = 0
  flipH = false
  flipV = false
  /** Horizontal position on the page of the origin of the drawing's coordinates, in mm, for drawings in text. */
  posX = 0
  /** Vertical position on the page of the origin of the drawing's coordinates, in mm, for drawings in text. */
  posY = 0
  /** The parent's `drawingTransform` at the last call of `moveTo`. */
  private parentTransform: DrawingParent['drawingTransform'] = undefined
  page = 0
  /** Bounding box on the page. */
  bounds = noBounds
  /** Maps the drawing to the coordinates of its parent, through all groups around it. */
  localTransform = identity
  /** Maps the drawing to the page. */
  transform = identity
  private inverse: Readonly<Matrix2D> | undefined = undefined

  /** Fill with which the drawing is painted, after applying theme, style and group. */
  brush: Readonly<CFillSpec> | undefined = undefined
  /** Line with which the drawing is painted, after applying theme, style and group. */
  pen: Readonly<CLineSpec> | undefined = undefined
  private outline: CalculatedGeometry | undefined = undefined
  /** Cached picture of the drawing. Removed by every visible change, also of members. */
  previewImage: PreviewImage | undefined = undefined

  selected = false
  /** Page on which the drawing is selected. A drawing in a header is shown on many pages. */
  selectionPage = 0
  /** The whole picture, while this drawing is being cropped. */
  cropObject: GraphicObjectBase | undefined = undefined
  /** Lock that shows who edits the drawing. */
  lock: LockMarkKind = 'none'

  constructor(id?: string) {
    super(noProps, id)
  }

  /** Object that contains the drawing or, for a member of a group, the outermost group. */
  get parent(): DrawingParent | undefined {
    const { parent, group } = this.props
    return parent ?? group?.parent
  }

  get group(): CShapeGroup | undefined {
    return this.props.group
  }

  get deleted(): boolean {
    return this.props.deleted ?? true
  }

  /** Maps the page to the drawing. Undefined if the drawing is flattened to a line or a point. */
  get invertTransform(): Readonly<Matrix2D> | undefined {
    return (this.inverse ??= this.transform.inverse())
  }

  setTransform(local: Readonly<Matrix2D>, transform: Readonly<Matrix2D>): void {
    this.localTransform = local
    this.transform = transform
    this.inverse = undefined
  }

  /** Marks parts that have to be recalculated, and notifies the group or the parent. */
  invalidate(stale: number): void {
    if (stale === 0) return
    this.markStale(stale)
    const { group } = this
    if (group) group.onMemberChanged(stale)
    else this.announce()
  }

  /** Marks parts that have to be recalculated. Groups mark their members too. */
  markStale(stale: number): void {
    this.staleParts |= stale
    this.previewImage = undefined
  }

  protected announce(): void {
    const { parent } = this
    if (this.isAnnounced || !parent) return
    this.isAnnounced = true
    parent.onDrawingChanged(this)
  }

  /** Called when the parent of the drawing, or the theme of the parent, has changed. */
  onParentChanged(): void {
    this.isAnnounced = false
    this.invalidate(StaleAfter.Everything)
  }

  /** Called when the text of the drawing has been replaced or removed. */
  onTextReplaced(): void {
    this.invalidate(StaleAfter.Text)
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

  /**
   * Called when the rotation has changed. The parent is always notified again, because the drawing may need different
   * space in a line of text.
   */
  updateRotation(): void {
    this.isAnnounced = false
    this.invalidate(StaleAfter.Rotation)
  }

  /** Called when the coordinates of the members have changed. Only groups have such coordinates. */
  updateChildOffset(): void {}
  updateChildExtents(): void {}

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    // Damaged data can name a group that is inside this drawing.
    drawingFields.group.put(this, this.props.group)
  }

  // Derived values

  /** Recalculates all stale parts. Deleted drawings are not recalculated. */
  recalculate(): void {
    const stale = this.staleParts
    if (stale === 0 || this.deleted) return
    if (stale & Stale.Transform) recalculateTransform(this)
    if (stale & Stale.Geometry) this.outline = undefined
    if (stale & (Stale.Brush | Stale.Pen)) this.recalculateColors(stale)
    if (stale & (Stale.Content | Stale.TextTransform)) this.recalculateText(stale)
    if (stale & Stale.Bounds) this.updateBounds()
    this.staleParts = 0
    this.isAnnounced = false
  }

  // For connectors, placeholders and members of groups, whose position depends on other drawings

  get derivedGeometry(): readonly number[] {
    const { x, y, extX, extY, rot } = this
    return [x, y, extX, extY, rot, Number(this.flipH), Number(this.flipV)]
  }

  recomputeDerivedGeometry(): void {
    recalculateTransform(this)
  }

  derivedGeometryChanged(): void {
    this.invalidate(StaleAfter.Extents)
  }

  /** Returns the position and size in the coordinates of the group or parent. */
  getFrame(): Readonly<CTransform2D> {
    const { xfrm } = this.props.spPr
    return hasFrame(xfrm) ? xfrm : defaultFrame
  }

  /** Returns the outline, or undefined if the drawing is just a box. */
  getGeometry(): Readonly<Geometry> | undefined {
    return this.props.spPr.geometry
  }

  /**
   * Outline at the current size. It is calculated on demand, because most drawings of a large sheet are never
   * displayed.
   */
  get calculatedGeometry(): CalculatedGeometry | undefined {
    const geometry = this.outline ? undefined : this.getGeometry()
    if (geometry) this.outline = new CalculatedGeometry(geometry, this.extX, this.extY)
    return this.outline
  }

  protected recalculateColors(_stale: number): void {
    const { fill, ln } = this.props.spPr
    const context = this.parent?.colorContext ?? {}
    this.brush = fill?.calculate(context).share()
    this.pen = ln?.calculate(context).share()
  }

  protected recalculateText(_stale: number): void {}

  protected recalculateBounds(): void {
    recalculateBounds(this)
  }

  protected updateBounds(): void {
    this.recalculateBounds()
    const { getBounds } = drawingRules
    if (getBounds) this.bounds = getBounds(this, this.bounds)
  }

  /** Sets the parent without recording a change, because it follows from the drawing's position in the text. */
  setHolder(holder: DrawingParent | undefined): void {
    drawingFields.parent.put(this, holder)
  }

  moveTo(x: number, y: number, page: number): void {
    this.recalculate()
    const [posX, posY] = [x - this.x, y - this.y]
    const parentTransform = this.parent?.drawingTransform
    const isOnSamePage = page === this.page
    if (posX === this.posX && posY === this.posY && isOnSamePage && parentTransform === this.parentTransform) return
    this.parentTransform = parentTransform
    this.posX = posX
    this.posY = posY
    this.page = page
    this.updateTransformMatrix()
    if (!isOnSamePage) drawingRules.setPage?.(this, page)
  }

  /** Shows the drawing at another size than the stored one, in mm, with its upper left corner in the same place. */
  protected showAtSize(width: number, height: number): void {
    if (width === this.extX && height === this.extY) return
    this.extX = width
    this.extY = height
    this.outline = undefined
    this.updateTransformMatrix()
  }

  /** Updates the transform after the parent has moved. Subclasses with further matrices update them too. */
  updateTransformMatrix(): void {
    updateTransform(this)
    this.updateBounds()
  }

  select(page: number): void {
    this.selected = true
    this.selectionPage = page
  }

  /** Bounding box on the page including visible text that extends beyond the drawing. */
  get boundsWithText(): Readonly<DrawingBounds> {
    return this.bounds
  }

  /** Whether a press anywhere in the box hits the drawing, regardless of what is painted there. */
  get isSolid(): boolean {
    return false
  }

  /**
   * Whether users hide rows with this drawing, as with a slicer. It then keeps its size if rows under it are hidden.
   */
  get hidesRows(): boolean {
    return false
  }

  /** Selection of parts inside the drawing, if it has such parts, as charts do. */
  get innerSelection(): InnerSelection | undefined {
    return undefined
  }

  /**
   * Handles a press near the drawing before anything else does, whether the drawing is selected or not, for example on
   * a slider or a part of a chart. Returns undefined for a press on the whole drawing, and false for a press that is
   * passed to what lies behind. If only the cursor is asked for (`eventMode`), nothing may change.
   */
  press?(controller: GraphicObjectsController, place: PressPlace): PointerAnswer | undefined

  // Optional members for some kinds of drawings

  /**
   * Called on sheets when the drawing has been added to the workbook or removed from it, alone or with its sheet, also
   * by undo and redo. While a workbook is loaded, the call is delayed until everything is there.
   */
  onPlaced?(isThere: boolean): void
  /**
   * Called inside an undo step when a copy has been pasted into a sheet. `isFromHere` is false if it was copied in
   * another workbook, so that cell references can mean different cells.
   */
  onPasted?(isFromHere: boolean): void
  /**
   * Called when the mouse moves over the drawing without a press. `point` is the place on the page, or undefined when
   * the mouse has left the drawing.
   */
  onHovered?(point: Point | undefined): void
  /** Returns the paragraphs of the text inside the drawing. */
  getParagraphs?(): readonly CParagraph[]
  /**
   * Returns the editable text inside the drawing, or undefined if there is none. For charts it is the text of the
   * selected part.
   */
  getText?(): DrawingText | undefined
  /**
   * Called before a command that may change members of the drawing. The returned function is called after the command,
   * in the same undo step. Diagrams use it to transfer changes of their shapes to their data.
   */
  watchMembers?(): (() => void) | undefined
  /**
   * Called inside an undo step when the theme has other fonts than before. Diagrams choose the sizes of their texts
   * again.
   */
  onThemeFontsChanged?(): void
  /** Turns off resizing to fit the text if the user has set the side that the text would change. */
  resetAutoFit?(sides: ResizedSides): void
  /**
   * Whether the data shown by the drawing was removed for good, so that the drawing is no longer saved. Only used on
   * sheets.
   */
  get isLost(): boolean {
    return false
  }

  /** Returns the address of a picture that represents the drawing better than a rendered one. */
  getOwnPictureUrl?(): string | undefined

  abstract copy(options?: DrawingCopyOptions): GraphicObjectBase
  abstract draw(renderer: RendererBase): void
}
