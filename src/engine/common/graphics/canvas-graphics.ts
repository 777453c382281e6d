import { millimetresPerPixel } from '../base/constants/units'
import { platform } from '../base/platform'
import type { FontRecord, FontSlot, FontStyle, TextFonts } from '../libfont/font-types'
import { FontFaceManager } from '../libfont/glyphs/font-face-manager'
import type { PixelRect } from '../libfont/glyphs/glyph-bitmap'
import type { SymbolRemapping } from '../libfont/selection/symbol-fonts'
import * as decorations from './canvas-decorations'
import * as lines from './canvas-lines'
import * as paths from './canvas-paths'
import * as text from './canvas-text'
import { fillGradient, strokeGradient } from './gradient-fill'
import { Matrix2D, type Point } from './matrix-2d'
import { invertBrightness, paintColor, type PaintColor } from './paint-color'
import type { PaintContext } from './paint-context'
import type {
  DrawingPurpose,
  GradientFill,
  LabelBox,
  LineAlignment,
  LineShape,
  LockMarkKind,
  PageArea,
  PaintShadow,
  PatternFill,
  PixelBounds,
  RendererBase,
  RendererKind,
  TextureFill,
  TwoColors,
} from './renderer-base'

/** Size of a drawing on its canvas. */
export interface DrawingSize {
  /** Width in device pixels. */
  readonly width: number
  /** Height in device pixels. */
  readonly height: number
  /** Width in mm of the drawn content. The ratio of `width` to it is the zoom. */
  readonly widthMm: number
  /** Height in mm of the drawn content. */
  readonly heightMm: number
}

/**
 * Returns the drawing size of a view that fills its canvas, whose size `sizeCanvas` has set. It is computed from the
 * whole pixels of the canvas. With the slightly different size of the canvas element, lines would be painted a pixel
 * beside their position.
 */
export function drawingSizeOf({ width, height }: HTMLCanvasElement, zoom = 1): DrawingSize {
  const pixelsPerMm = (zoom * platform.screen.pixelRatio) / millimetresPerPixel
  return { width, height, widthMm: width / pixelsPerMm, heightMm: height / pixelsPerMm }
}

interface SavedState {
  readonly transform: Matrix2D
  readonly integerGrid: boolean
  readonly shadowDistance: number
}

/** Minimum distance from the canvas, in device pixels, of objects that are painted beside it for their shadow. */
const farAside = 1000

/**
 * Renderer that paints on a canvas. While the integer grid is on, this class moves points to device pixels and the
 * context has no transform. While it is off, the context has the whole transform. Pen, brush and alpha are set on the
 * context only when something is painted, so other code can change them in between.
 */
export class CanvasGraphics<Context extends PaintContext = CanvasRenderingContext2D> implements RendererBase {
  readonly kind: RendererKind = 'canvas'
  readonly purpose: DrawingPurpose
  readonly size: DrawingSize
  private readonly openContext: () => Context
  private ownContext: Context | undefined

  visibleArea: PageArea | undefined
  objectDrawer: ((object: object) => void) | undefined
  globalAlpha = 1
  pathPoints: Point[] | undefined
  pageTurn: Readonly<Matrix2D> | undefined
  /** Whether colours that are set from now on have inverted brightness, for dark pages. */
  invertsColors = false
  /** Colour that `tintPage` paints over the page. */
  tintColor = paintColor(255, 255, 255, 140)

  skipsText = false
  /** Additional factor for the alpha of text. */
  textAlpha = 1
  /**
   * Area, in device pixels, outside of which text is cut off. Much faster than a clip of the context for each text, as
   * every cell needs one.
   */
  glyphClip: PixelRect | undefined

  // The following fields are public for the other modules of this folder.
  /** Pen width in mm, or 0 for one device pixel. */
  penWidth = 0
  penColor = paintColor(0, 0, 0)
  brushColor = paintColor(0, 0, 0)
  dashPattern: readonly number[] = []
  /** Maps millimetres to device pixels. */
  readonly coordinateTransform: Matrix2D
  readonly currentTransform = new Matrix2D()
  /** Current transform, followed by `coordinateTransform`. */
  readonly fullTransform: Matrix2D
  /** Current path, if it is only a rectangle on whole pixels. */
  pixelRect: paths.PixelBox | undefined
  readonly faces = new FontFaceManager()
  font: text.CurrentFont | undefined
  textProps: TextFonts = {}
  remapping: SymbolRemapping | undefined

  /** Glyph pictures that still have to be painted, or undefined if letters aren't being collected. */
  waitingPictures: text.PlacedPicture[] | undefined
  private integerGrid = true
  /**
   * Distance, in device pixels, by which everything is painted further left so that only its shadow is on the canvas.
   */
  private shadowDistance = 0
  private readonly states: SavedState[] = []

  /**
   * `context` can be a function that returns the context. It is called when something is first painted, and the context
   * that it returns must have no transform.
   */
  constructor(context: Context | (() => Context), size: DrawingSize, purpose: DrawingPurpose = {}) {
    if (typeof context === 'function') {
      this.openContext = context
    } else {
      this.openContext = () => context
      this.ownContext = context
      context.setTransform(1, 0, 0, 1, 0, 0)
    }
    this.size = size
    this.purpose = purpose
    this.coordinateTransform = new Matrix2D(size.width / size.widthMm, 0, 0, size.height / size.heightMm)
    this.fullTransform = this.coordinateTransform.copy()
  }

  /** Canvas context. All collected letters are painted before it is returned. */
  get context(): Context {
    const isNew = !this.ownContext
    const context = (this.ownContext ??= this.openContext())
    if (this.waitingPictures?.length) text.paintPictures(context, this.waitingPictures.splice(0))
    if (isNew) this.updateContextTransform()
    return context
  }

  /** Whether nothing has been painted and the context hasn't been used yet. */
  get isUntouched(): boolean {
    return !this.ownContext && !this.waitingPictures?.length
  }

  /**
   * Calls `draw` and paints successive letters together, which is much faster than one by one if some glyphs are new.
   */
  collectLetters(draw: () => void): void {
    this.waitingPictures = []
    try {
      draw()
    } finally {
      const { waitingPictures } = this
      this.waitingPictures = undefined
      if (waitingPictures.length > 0) text.paintPictures(this.context, waitingPictures)
    }
  }

  /** Sets the position on the canvas where the drawing begins, in device pixels. */
  setOrigin(x: number, y: number): void {
    this.coordinateTransform.e = x
    this.coordinateTransform.f = y
    this.updateTransform()
  }

  setPenColor(red: number, green: number, blue: number, alpha: number): void {
    this.penColor = this.shownColor(red, green, blue, alpha)
  }

  setPenWidth(micrometres: number): void {
    this.penWidth = micrometres / 1000
  }

  setDashPattern(lengths: readonly number[]): void {
    this.dashPattern = lengths
  }

  setBrushColor(red: number, green: number, blue: number, alpha: number): void {
    this.brushColor = this.shownColor(red, green, blue, alpha)
  }

  setBrushTexture(): void {}

  setBlendMode(mode: 'normal' | 'multiply'): void {
    this.context.globalCompositeOperation = mode === 'multiply' ? 'multiply' : 'source-over'
  }

  transform(a: number, b: number, c: number, d: number, e: number, f: number): void {
    this.currentTransform.set(a, b, c, d, e, f)
    if (this.pageTurn) this.currentTransform.multiply(this.pageTurn)
    this.updateTransform()
  }

  setTransformMatrix(matrix: Readonly<Matrix2D>): void {
    this.transform(matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f)
  }

  saveState(): void {
    const { integerGrid, shadowDistance } = this
    this.states.push({ transform: this.currentTransform.copy(), integerGrid, shadowDistance })
    this.context.save()
  }

  restoreState(): void {
    const state = this.states.pop()
    if (!state) return
    this.context.restore()
    this.integerGrid = state.integerGrid
    this.coordinateTransform.e += this.shadowDistance - state.shadowDistance
    this.shadowDistance = state.shadowDistance
    this.currentTransform.copyFrom(state.transform)
    this.updateTransform()
  }

  setIntegerGrid(on: boolean): void {
    this.integerGrid = on
    this.updateContextTransform()
  }

  getIntegerGrid(): boolean {
    return this.integerGrid
  }

  /** Calls `paint` while the context uses device pixels, or, if `on` is false, the units of the current transform. */
  withIntegerGrid(on: boolean, paint: () => void): void {
    const before = this.integerGrid
    if (on === before) return paint()
    this.setIntegerGrid(on)
    try {
      paint()
    } finally {
      this.setIntegerGrid(before)
    }
  }

  beginPath(): void {
    this.context.beginPath()
    this.pixelRect = undefined
  }

  moveTo(x: number, y: number): void {
    this.pathPoints?.push({ x, y })
    paths.moveTo(this, x, y)
  }

  lineTo(x: number, y: number): void {
    this.pathPoints?.push({ x, y })
    paths.lineTo(this, x, y)
  }

  quadTo(controlX: number, controlY: number, x: number, y: number): void {
    this.pathPoints?.push({ x: controlX, y: controlY }, { x, y })
    paths.quadTo(this, controlX, controlY, x, y)
  }

  curveTo(control1X: number, control1Y: number, control2X: number, control2Y: number, x: number, y: number): void {
    this.pathPoints?.push({ x: control1X, y: control1Y }, { x: control2X, y: control2Y }, { x, y })
    paths.curveTo(this, control1X, control1Y, control2X, control2Y, x, y)
  }

  closePath(): void {
    this.context.closePath()
  }

  endPath(): void {
    this.beginPath()
  }

  stroke(): void {
    paths.stroke(this)
  }

  fill(): void {
    paths.fill(this)
  }

  rect(x: number, y: number, width: number, height: number): void {
    paths.rect(this, x, y, width, height)
  }

  fillRect(x: number, y: number, width: number, height: number): void {
    paths.fillRect(this, x, y, width, height)
  }

  addClipRect(x: number, y: number, width: number, height: number): void {
    paths.rect(this, x, y, width, height)
    this.endClipPath()
  }

  beginClipPath(): void {
    this.beginPath()
  }

  endClipPath(): void {
    this.context.clip()
    this.beginPath()
  }

  drawImage(image: string, x: number, y: number, width: number, height: number, colors?: TwoColors): void {
    paths.drawImage(this, image, { x, y, width, height }, colors)
  }

  fillTexture(texture: Readonly<TextureFill>): void {
    paths.fillTexture(this, texture)
  }

  fillGradient(gradient: Readonly<GradientFill>): void {
    fillGradient(this, gradient)
  }

  strokeGradient(gradient: Readonly<GradientFill>): void {
    strokeGradient(this, gradient)
  }

  fillPattern(fill: Readonly<PatternFill>): void {
    paths.fillPattern(this, fill)
  }

  setLineShape({ join, cap, miterLimit }: Readonly<LineShape>): void {
    const { context } = this
    context.lineJoin = join
    context.lineCap = cap
    context.miterLimit = miterLimit
  }

  setShadow(shadow?: Readonly<PaintShadow>): void {
    const { context, coordinateTransform, size } = this
    // The object that casts the shadow is painted beside the canvas.
    const aside = shadow && this.kind !== 'bounds' ? 2 * size.width + farAside : 0
    coordinateTransform.e += this.shadowDistance - aside
    this.shadowDistance = aside
    this.updateTransform()
    const { x = 0, y = 0, blur = 0, color } = shadow ?? {}
    context.shadowOffsetX = x * coordinateTransform.a + aside
    context.shadowOffsetY = y * coordinateTransform.d
    context.shadowBlur = blur * coordinateTransform.a
    context.shadowColor = color ? paintColor(color.red, color.green, color.blue, color.alpha).style : 'transparent'
  }

  setFont(font: Readonly<FontRecord>): void {
    text.setFont(this, font)
  }

  setTextProps(props: TextFonts): void {
    this.textProps = props
  }

  setFontSlot(slot: FontSlot, scale?: number): void {
    text.setFontSlot(this, slot, scale)
  }

  setFontByName(name: string, size: number, style: FontStyle): void {
    text.setFontByName(this, name, size, style)
  }

  fillChar(x: number, y: number, characters: string): void {
    text.fillChar(this, x, y, characters)
  }

  fillCodePoint(x: number, y: number, codePoint: number): void {
    text.fillCodePoint(this, x, y, codePoint)
  }

  fillGlyph(glyph: number, x: number, y: number): void {
    text.fillGlyph(this, glyph, x, y)
  }

  fillText(characters: string, x: number, y: number, wantBounds = false): PixelBounds | undefined {
    const bounds = text.fillText(this, characters, x, y)
    return wantBounds ? bounds : undefined
  }

  fillCharSized(x: number, y: number, characters: string, width: number, height: number): void {
    text.fillCharSized(this, x, y, characters, width, height)
  }

  drawHorizontalLine(alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void {
    lines.drawHorizontalLine(this, alignment, y, x1, x2, thickness)
  }

  drawVerticalLine(alignment: LineAlignment, x: number, y1: number, y2: number, thickness: number): void {
    lines.drawVerticalLine(this, alignment, x, y1, y2, thickness)
  }

  drawDoubleHorizontalLine(_alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void {
    lines.drawDoubleHorizontalLine(this, y, x1, x2, thickness)
  }

  drawHorizontalLineExt(
    alignment: LineAlignment,
    y: number,
    x1: number,
    x2: number,
    thickness: number,
    leftExtension: number,
    rightExtension: number,
  ): void {
    lines.drawHorizontalLine(this, alignment, y, x1 - leftExtension, x2 + rightExtension, thickness)
  }

  beginCommand(): void {}

  endCommand(): void {}

  drawLockMarker(kind: LockMarkKind, x: number, y1: number, y2: number): void {
    decorations.drawLockMarker(this, kind, x, y1, y2)
  }

  drawLockFrame(kind: LockMarkKind, x: number, y: number, width: number, height: number): void {
    decorations.drawLockFrame(this, kind, x, y, width, height)
  }

  drawLockPolygons(kind: LockMarkKind, polygons: readonly (readonly Point[])[]): void {
    decorations.drawLockPolygons(this, kind, polygons)
  }

  drawAnchorIcon(x: number, y: number): void {
    decorations.drawAnchorIcon(this, x, y)
  }

  drawBracketMark(x: number, y: number, height: number, mark: { opensRight: boolean; selected: boolean }): void {
    decorations.drawBracketMark(this, x, y, height, mark)
  }

  drawBarMark(x: number, y: number, height: number): void {
    decorations.drawBarMark(this, x, y, height)
  }

  drawLabelBox(label: Readonly<LabelBox>): void {
    decorations.drawLabelBox(this, label)
  }

  tintPage(): void {
    decorations.tintPage(this)
  }

  /** Returns the colour as the page shows it. On dark pages the brightness is inverted. */
  shownColor(red: number, green: number, blue: number, alpha: number): PaintColor {
    const color = paintColor(red, green, blue, alpha)
    return this.invertsColors ? invertBrightness(color) : color
  }

  private updateTransform(): void {
    this.fullTransform.copyFrom(this.currentTransform).multiply(this.coordinateTransform)
    if (!this.integerGrid) this.updateContextTransform()
  }

  /** Updates the transform of the context. An unused context gets its transform when something is first painted. */
  private updateContextTransform(): void {
    if (this.isUntouched) return
    const { a, b, c, d, e, f } = this.fullTransform
    if (this.integerGrid) this.context.setTransform(1, 0, 0, 1, 0, 0)
    else this.context.setTransform(a, b, c, d, e, f)
  }
}
