import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { ContainerDocument, ContainerOwner } from '../../../word/blocks/container-owner'
import { paragraphsOf } from '../../../word/blocks/container-selection'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import type { Bounds } from '../../../word/text/layout/layout-records'
import type { TextSurroundings } from '../../../word/text/paragraph/text-surroundings'
import type { CTextRun } from '../../../word/text/run/text-run'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { RendererBase } from '../../graphics/renderer-base'
import type { ViewPort } from '../../page/view-port'
import type { RGBA } from '../format/rgba'
import type { CTransform2D } from '../format/transform'
import type { Geometry } from '../geometry/geometry'
import type { LaidOutText } from '../shape-text/laid-out-text'
import { placeholderChain } from '../shape-text/placeholder-chain'
import type { CShapeTextBody } from '../shape-text/shape-text-body'
import { ShapeTextCommands } from '../shape-text/shape-text-commands'
import { getShapeSurroundings } from '../shape-text/shape-text-styles'
import { keepToSize } from '../shape-text/text-autofit'
import type { DrawingCopyOptions } from './copy-options'
import { drawShape } from './draw-shape'
import { DrawingObjectDFH } from './drawing-object-dfh'
import { drawingRules } from './drawing-rules'
import { Stale, StaleAfter } from './drawing-staleness'
import { hasFrame } from './drawing-transform'
import { GraphicObjectBase, type DrawingKind } from './graphic-object-base'
import type { DrawingText } from './group-walks'
import { getColorBehindText, type ShapeShadow } from './shape-appearance'
import { copyInto, copyResolved } from './shape-copy'
import { recalculateLook, recalculateText } from './shape-recalculation'
import './wrap-contour'

/**
 * A drawing with an outline, a fill, a line, and text inside. On sheets and slides the text stands in a `textBody`; a shape of
 * a word document has a `textBox`, which is a part of the document's text, and the shape is its owner.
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

  get canBeWatermark(): boolean {
    return true
  }

  get isFixedForm(): boolean {
    return this.props.parent?.holdsForm === true
  }

  // As of the last `recalculate`

  shadow: ShapeShadow | undefined = undefined
  shownText: LaidOutText | undefined = undefined
  /** What asks for text in an empty placeholder. */
  shownPrompt: LaidOutText | undefined = undefined
  private knownSurroundings: TextSurroundings | undefined = undefined

  get textBody(): CShapeTextBody | undefined {
    return this.props.txBody
  }

  get textBox(): CBlockContainer | undefined {
    return this.props.textBox
  }

  /** The text, whoever holds it. Undefined while nobody has written any. */
  get textContent(): CBlockContainer | undefined {
    return this.props.isWordShape ? this.textBox : this.textBody?.content
  }

  /** People can write in it, though nobody has yet. */
  get takesText(): boolean {
    return this.kind === 'shape'
  }

  /** Where the text stands in the shape's own coordinates; undefined where the outline says it. */
  get textRoom(): Bounds | undefined {
    return undefined
  }

  override getParagraphs(): readonly CParagraph[] {
    const { textContent: text } = this
    return text ? paragraphsOf(text) : []
  }

  override getText(): DrawingText | undefined {
    const { textContent: text } = this
    return text && new ShapeTextCommands(this, text)
  }

  override resetAutoFit(): void {
    keepToSize(this)
  }

  /** Text bodies and text boxes know the shape that holds them. */
  takeText(): void {
    const { txBody, textBox } = this.props
    if (txBody) txBody.shape = this
    if (textBox) textBox.owner = this
  }

  override onTextReplaced(): void {
    this.takeText()
    super.onTextReplaced()
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.takeText()
  }

  // What the text asks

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

  /** On sheets and slides, text says its colour itself. */
  get textBackground(): Readonly<RGBA> | undefined {
    return this.props.isWordShape ? getColorBehindText(this) : undefined
  }

  /** Tries other surroundings for the text; undefined goes back to its own. */
  showTextWith(surroundings: TextSurroundings | undefined): void {
    this.knownSurroundings = surroundings
  }

  absolutePage(): number {
    return this.page
  }

  /** The text has changed. */
  onContentChanged(): void {
    this.invalidate(StaleAfter.Text)
  }

  /** The frame of the text or its styles have changed. */
  onTextFrameChanged(): void {
    this.invalidate(StaleAfter.Text)
  }

  override markStale(stale: number): void {
    if (stale & Stale.Content) this.knownSurroundings = undefined
    super.markStale(stale)
  }

  // What follows from the props

  override recalculate(): void {
    const { recalculateShape } = drawingRules
    if (recalculateShape && this.staleParts !== 0) recalculateShape(this, () => super.recalculate())
    else super.recalculate()
  }

  /** Placeholders without a place of their own stand where that of their layout or master does. */
  override getFrame(): Readonly<CTransform2D> {
    if (hasFrame(this.props.spPr.xfrm)) return this.props.spPr.xfrm
    const placed = placeholderChain(this).find(({ props }) => hasFrame(props.spPr.xfrm))
    return placed?.props.spPr.xfrm ?? super.getFrame()
  }

  override getGeometry(): Readonly<Geometry> | undefined {
    const own = super.getGeometry()
    if (own || !this.props.nonVisual.nvPr.ph) return own
    return placeholderChain(this).find(({ props }) => props.spPr.geometry)?.props.spPr.geometry
  }

  protected override recalculateColors(stale: number): void {
    recalculateLook(this, stale)
  }

  protected override recalculateText(): void {
    recalculateText(this)
  }

  override updateTransformMatrix(): void {
    super.updateTransformMatrix()
    this.shownText?.follow(this)
    this.shownPrompt?.follow(this)
  }

  /** An empty shape of the same class. */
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
