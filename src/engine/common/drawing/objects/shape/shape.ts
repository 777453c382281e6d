import type { CBlockContainer } from '../../../../word/blocks/block-container'
import type { ContainerDocument, ContainerOwner } from '../../../../word/blocks/container-owner'
import { paragraphsOf } from '../../../../word/blocks/container-selection'
import { isTextEmpty } from '../../../../word/blocks/text-queries'
import type { CParagraph } from '../../../../word/text/paragraph/paragraph'
import type { Bounds } from '../../../../word/text/layout/layout-records'
import type { TextSurroundings } from '../../../../word/text/paragraph/text-surroundings'
import type { CTextRun } from '../../../../word/text/run/text-run'
import type { BinaryStreamReader } from '../../../base/binary-stream-reader'
import { registerObjectClass } from '../../../base/history/zyl-dfh'
import type { RendererBase } from '../../../graphics/renderer-base'
import type { ViewPort } from '../../../page/view-port'
import type { RGBA } from '../../format/rgba'
import type { CTransform2D } from '../../format/transform'
import type { DrawingBounds } from '../../geometry/drawing-bounds'
import type { Geometry } from '../../geometry/geometry'
import type { LaidOutText } from '../../shape-text/laid-out-text'
import { placeholderChain } from '../../shape-text/placeholder-chain'
import type { CShapeTextBody } from '../../shape-text/shape-text-body'
import { ShapeTextCommands } from '../../shape-text/shape-text-commands'
import { getShapeSurroundings } from '../../shape-text/shape-text-styles'
import { keepToSize } from '../../shape-text/text-autofit'
import { findShownSize, isSizedByText } from '../../shape-text/text-fitting'
import type { DrawingCopyOptions } from '../copy-options'
import { drawShape } from './draw-shape'
import { DrawingObjectDFH } from '../drawing-object-dfh'
import { drawingRules } from '../drawing-rules'
import { Stale, StaleAfter } from '../drawing-staleness'
import { hasFrame } from '../drawing-transform'
import type { ResizedSides } from '../drawing-size'
import { GraphicObjectBase, type DrawingKind } from '../graphic-object-base'
import type { DrawingText } from '../group-walks'
import { getColorBehindText, type ShapeShadow } from './shape-appearance'
import { copyInto, copyResolved } from './shape-copy'
import { recalculateLook, recalculateText } from './shape-recalculation'
import '../wrap/wrap-contour'

/**
 * Drawing with an outline, a fill, a line and text inside. On sheets and slides the text is in `textBody`. In text
 * documents it is in `textBox`, which is part of the document's text and is owned by the shape.
 */
export class Shape extends GraphicObjectBase implements ContainerOwner {
  get kind(): DrawingKind {
    return 'shape'
  }

  get classNumber(): number {
    return DrawingObjectDFH.Shape
  }

  get containerKind(): 'shape' {
    return 'shape'
  }

  get growsWithText(): boolean {
    return isSizedByText(this)
  }

  get canBeWatermark(): boolean {
    return true
  }

  get isFixedForm(): boolean {
    return this.props.parent?.holdsForm === true
  }

  /** Empty text for the cursor, used while the shape has no text of its own. It isn't part of the document. */
  draftText: CBlockContainer | undefined = undefined

  // Results of the last `recalculate`

  shadow: ShapeShadow | undefined = undefined
  shownText: LaidOutText | undefined = undefined
  /** Laid out prompt of an empty placeholder. */
  shownPrompt: LaidOutText | undefined = undefined
  private knownSurroundings: TextSurroundings | undefined = undefined

  get textBody(): CShapeTextBody | undefined {
    return this.props.txBody
  }

  get textBox(): CBlockContainer | undefined {
    return this.props.textBox
  }

  /** Text of the shape in the document, wherever it is stored. Undefined if the shape has none. */
  get ownText(): CBlockContainer | undefined {
    return this.props.isWordShape ? this.textBox : this.textBody?.content
  }

  /** Text that can be shown and edited: that of the document, or else `draftText`. Undefined if there is neither. */
  get textContent(): CBlockContainer | undefined {
    return this.ownText ?? this.draftText
  }

  /** Whether text can be added to the shape. */
  get acceptsText(): boolean {
    return this.kind === 'shape'
  }

  /** Area for the text in the shape's own coordinates. Undefined if the outline defines it. */
  get textRoom(): Bounds | undefined {
    return undefined
  }

  override get boundsWithText(): Readonly<DrawingBounds> {
    const { bounds, parent, shownPrompt, shownText, textContent } = this
    const shown = textContent && !isTextEmpty(textContent) ? shownText : (shownPrompt ?? shownText)
    if (!shown?.isTooLarge) return bounds
    // While the text is edited, all of it is visible.
    const isCut = (shown.clip ?? shown.warp) && !parent?.isTextTarget?.(this)
    return isCut ? bounds : shown.getBounds().add(bounds)
  }

  override getParagraphs(): readonly CParagraph[] {
    const { textContent: text } = this
    return text ? paragraphsOf(text) : []
  }

  override getText(): DrawingText | undefined {
    const { textContent: text } = this
    return text && new ShapeTextCommands(this, text)
  }

  override resetAutoFit(sides: ResizedSides): void {
    keepToSize(this, sides)
  }

  /** Makes this shape the owner of its text body or text box. */
  adoptText(): void {
    const { txBody, textBox } = this.props
    if (txBody) txBody.shape = this
    if (textBox) textBox.owner = this
  }

  override onTextReplaced(): void {
    this.adoptText()
    super.onTextReplaced()
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.adoptText()
  }

  // Information for the text

  get viewPort(): ViewPort | undefined {
    return this.parent?.viewPort
  }

  get document(): ContainerDocument | undefined {
    return this.parent?.document
  }

  get outerContainer(): CBlockContainer | undefined {
    return this.parent?.outerContainer
  }

  get holder(): CTextRun | undefined {
    return this.parent?.run
  }

  get surroundings(): TextSurroundings | undefined {
    return (this.knownSurroundings ??= getShapeSurroundings(this))
  }

  /**
   * Colour behind the text, which decides on the automatic text colour. Undefined if the fill is missing or more than
   * half transparent, and on sheets and slides, where text has explicit colours.
   */
  get textBackground(): Readonly<RGBA> | undefined {
    return this.props.isWordShape ? getColorBehindText(this) : undefined
  }

  /**
   * Replaces the formatting that the text inherits, for example to try out a font size. The caller must then lay out
   * the text. Undefined restores the shape's own.
   */
  showTextWith(surroundings: TextSurroundings | undefined): void {
    this.knownSurroundings = surroundings
  }

  pageOfColumn(): number {
    return this.page
  }

  /** Called when the text has changed. */
  onContentChanged(): void {
    this.invalidate(StaleAfter.Text)
  }

  /** Called when the frame or the styles of the text have changed. */
  onTextFrameChanged(): void {
    this.invalidate(StaleAfter.Text)
  }

  override markStale(stale: number): void {
    if (stale & Stale.Content) this.knownSurroundings = undefined
    super.markStale(stale)
  }

  // Derived values

  override recalculate(): void {
    const { recalculateShape } = drawingRules
    if (recalculateShape && this.staleParts !== 0) recalculateShape(this, () => super.recalculate())
    else super.recalculate()
  }

  /** Returns the position and size. A placeholder without its own frame inherits it from its layout or master. */
  override getFrame(): Readonly<CTransform2D> {
    if (hasFrame(this.props.spPr.xfrm)) return this.props.spPr.xfrm
    const placed = placeholderChain(this).find(({ props }) => hasFrame(props.spPr.xfrm))
    return placed?.props.spPr.xfrm ?? super.getFrame()
  }

  override getGeometry(): Readonly<Geometry> | undefined {
    const ownGeometry = super.getGeometry()
    if (ownGeometry || !this.props.nonVisual.nvPr.ph) return ownGeometry
    return placeholderChain(this).find(({ props }) => props.spPr.geometry)?.props.spPr.geometry
  }

  protected override recalculateColors(stale: number): void {
    recalculateLook(this, stale)
  }

  protected override recalculateText(): void {
    recalculateText(this)
    if (!this.shownText || !isSizedByText(this)) return
    const { width, height } = findShownSize(this, this.shownText)
    this.showAtSize(width, height)
    recalculateText(this)
  }

  override updateTransformMatrix(): void {
    super.updateTransformMatrix()
    this.shownText?.follow(this)
    this.shownPrompt?.follow(this)
  }

  /** Returns an empty shape of the same class. */
  createAlike(): Shape {
    return new Shape()
  }

  copy(options?: DrawingCopyOptions): Shape {
    return options?.bakeFormatting ? copyResolved(this, options) : copyInto(this, this.createAlike(), options)
  }

  draw(renderer: RendererBase): void {
    drawShape(this, renderer)
  }
}

registerObjectClass(DrawingObjectDFH.Shape, id => new Shape(id))
