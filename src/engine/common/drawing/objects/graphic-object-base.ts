import type { AnchoredGraphic } from '../../../word/text/floating/anchored-graphic'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { DerivedGeometryOwner } from '../../base/history/recalc-data'
import { Matrix2D, type Point } from '../../graphics/matrix-2d'
import type { LockMarkKind, RendererBase } from '../../graphics/renderer-base'
import type { GraphicObjectsController } from '../control/controller'
import type { PointerAnswer, PressPlace } from '../control/pointer-state'
import type { CFillSpec } from '../format/fills'
import { CFormatObjectBase } from '../format/format-object-base'
import type { CLineSpec } from '../format/lines'
import type { CTransform2D, TransformOwner } from '../format/transform'
import { CalculatedGeometry } from '../geometry/calculated-geometry'
import { DrawingBounds } from '../geometry/drawing-bounds'
import type { Geometry } from '../geometry/geometry'
import type { DrawingCopyOptions } from './copy-options'
import type { DrawingParent } from './drawing-parent'
import { CDrawingProps, drawingFields } from './drawing-props'
import { drawingRules } from './drawing-rules'
import { Stale, StaleAfter } from './drawing-staleness'
import { defaultFrame, hasFrame, recalculateBounds, recalculateTransform, updateTransform } from './drawing-transform'
import type { DrawingText } from './group-walks'
import type { InnerSelection } from './inner-selection'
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
  | 'control'
  | 'kept'

const identity: Readonly<Matrix2D> = Object.freeze(new Matrix2D())
const noBounds: Readonly<DrawingBounds> = Object.freeze(new DrawingBounds())
const noProps = new CDrawingProps().share()

/**
 * A picture, a shape, a group or whatever else people place on a page. What it holds stands in `props` and changes through
 * the recorded setters of `drawing-props`; the rest follows from that in `recalculate`. Lengths are in mm, angles in radians,
 * clockwise. The work is done by functions in the modules beside this one, which take the drawing first.
 */
export abstract class GraphicObjectBase
  extends CFormatObjectBase<CDrawingProps>
  implements AnchoredGraphic, TransformOwner, DerivedGeometryOwner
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
  /** Where the text is, or whatever else it stands in, that has a space of its own. */
  private space: DrawingParent['drawingTransform'] = undefined
  page = 0
  /** On the page. */
  bounds = noBounds
  /** From the drawing to the space of its parent, through all groups around it. */
  localTransform = identity
  /** From the drawing to the page. */
  transform = identity
  private inverse: Readonly<Matrix2D> | undefined = undefined

  /** What it is painted with: theme, style and group are considered. */
  brush: Readonly<CFillSpec> | undefined = undefined
  pen: Readonly<CLineSpec> | undefined = undefined
  private outline: CalculatedGeometry | undefined = undefined
  /** Gone with every visible change, also of what is inside. */
  previewImage: PreviewImage | undefined = undefined

  selected = false
  /** Where it is selected: a drawing in a header stands on many pages. */
  selectionPage = 0
  /** While a picture is cropped, the whole of it. */
  cropObject: GraphicObjectBase | undefined = undefined
  /** Who edits it. */
  lock: LockMarkKind = 'none'

  constructor(id?: string) {
    super(noProps, id)
  }

  /** What the drawing stands on, or the group that it is in. */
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

  /** From the page to the drawing; undefined while that is flattened to a line or a point. */
  get invertTransform(): Readonly<Matrix2D> | undefined {
    return (this.inverse ??= this.transform.inverse())
  }

  setTransform(local: Readonly<Matrix2D>, transform: Readonly<Matrix2D>): void {
    this.localTransform = local
    this.transform = transform
    this.inverse = undefined
  }

  // Changes

  /** Marks what has to be calculated again, and tells those around. */
  invalidate(stale: number): void {
    if (stale === 0) return
    this.markStale(stale)
    const { group } = this
    if (group) group.onMemberChanged(stale)
    else this.announce()
  }

  /** Groups mark their members too. */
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

  /** The drawing stands elsewhere, or the theme there is another one. */
  onParentChanged(): void {
    this.isAnnounced = false
    this.invalidate(StaleAfter.Everything)
  }

  /** The drawing has another text, or none any more. */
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

  /** In a line of text, the drawing takes other room now: who has measured it before hears of it again. */
  updateRotation(): void {
    this.isAnnounced = false
    this.invalidate(StaleAfter.Rotation)
  }

  /** Only groups have a space of their own. */
  updateChildOffset(): void {}
  updateChildExtents(): void {}

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    // Damaged bytes can name a group that stands in the drawing itself.
    drawingFields.group.put(this, this.props.group)
  }

  // What follows from the props

  /** Brings everything up to date that is stale. A deleted drawing stays as it is. */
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

  // Of connectors, placeholders and members of groups, which follow others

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

  /** Place and size, in the space that the drawing stands in. */
  getFrame(): Readonly<CTransform2D> {
    const { xfrm } = this.props.spPr
    return hasFrame(xfrm) ? xfrm : defaultFrame
  }

  /** The outline; undefined for drawings that are just a box. */
  getGeometry(): Readonly<Geometry> | undefined {
    return this.props.spPr.geometry
  }

  /** The outline at the present size. It is made when somebody asks: most drawings of a large sheet are never looked at. */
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

  /** Follows from where the drawing stands in its text, and is no change of its own. */
  setHolder(holder: DrawingParent | undefined): void {
    drawingFields.parent.put(this, holder)
  }

  moveTo(x: number, y: number, page: number): void {
    this.recalculate()
    const [posX, posY] = [x - this.x, y - this.y]
    const space = this.parent?.drawingTransform
    const isOnSamePage = page === this.page
    if (posX === this.posX && posY === this.posY && isOnSamePage && space === this.space) return
    this.space = space
    this.posX = posX
    this.posY = posY
    this.page = page
    this.updateTransformMatrix()
    if (!isOnSamePage) drawingRules.setPage?.(this, page)
  }

  /** What the drawing stands in has moved. Whoever has further matrices brings them along. */
  updateTransformMatrix(): void {
    updateTransform(this)
    this.updateBounds()
  }

  // Pointers

  select(page: number): void {
    this.selected = true
    this.selectionPage = page
  }

  /** The whole box takes a press, whatever is painted in it. */
  get isSolid(): boolean {
    return false
  }

  /** People use it to hide rows of its sheet, and want to see it afterwards: it keeps its size when they are under it. */
  get hidesRows(): boolean {
    return false
  }

  /** Only of drawings with parts that can be selected, such as charts. */
  get innerSelection(): InnerSelection | undefined {
    return undefined
  }

  /**
   * A press near the drawing, which takes it before anything else does, selected or not: a slider, or a part of a chart.
   * Undefined: the press is one on the whole. False: it goes through, to what lies behind. While only the cursor is asked for
   * (`eventMode`), nothing changes.
   */
  press?(controller: GraphicObjectsController, place: PressPlace): PointerAnswer | undefined

  // What kinds of drawings add

  /**
   * Only on sheets: the drawing has come to the workbook or left it, alone or with its sheet, in undo and redo too. While a workbook
   * is read, that waits until all is there.
   */
  onPlaced?(isThere: boolean): void
  /** A copy has come to a sheet. Unless it was copied in this workbook, cells that it names may be others here. Part of a step. */
  onPasted?(isFromHere: boolean): void
  /** The mouse is over this place of the page, without a press; undefined when it has left the drawing. */
  onHovered?(point: Point | undefined): void
  /** The paragraphs of the text inside. */
  getParagraphs?(): readonly CParagraph[]
  /** The text that can be edited inside; charts have that of their selected part. */
  getText?(): DrawingText | undefined
  /**
   * Called before a command that may change what stands in the drawing. What it answers is called behind the command, as a part of
   * its step: diagrams then take over into their data what was done to their shapes.
   */
  watchMembers?(): (() => void) | undefined
  /** The user gives the drawing a size, to which its text has to keep. */
  resetAutoFit?(): void
  /** Only on sheets: what the drawing shows has gone for good, and files don't have it any more. */
  get isLost(): boolean {
    return false
  }

  /** The address of a picture that stands for the drawing better than a drawn one. */
  getOwnPictureUrl?(): string | undefined

  abstract copy(options?: DrawingCopyOptions): GraphicObjectBase
  abstract draw(renderer: RendererBase): void
}
