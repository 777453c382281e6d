/*
 * Records drawing calls as PDF operators. Points pass through the current matrix when they are
 * added to the path, so the path and the operators are in mm of the page, and `content` puts a
 * single conversion to points in front of them. Colours and line settings are only kept in fields
 * until something is filled or stroked. Opacities and pictures are collected in lists, to which
 * the operators refer by index. What operators can't express is painted on a canvas with the same
 * settings and then placed like any other picture.
 */
import { decodeBase64 } from '../../common/base/base64'
import { millimetresPerInch, millimetresPerPoint } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { OutlineFont } from '../../common/drawing/text-path/outline-font'
import { PathRecording, replayPath, TransformingPen } from '../../common/drawing/text-path/path-recording'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import { PaperRenderer, thinnestLine } from '../../common/graphics/paper-renderer'
import type { PathPen } from '../../common/graphics/path-pen'
import type {
  FillColor,
  GradientFill,
  LineShape,
  PaintShadow,
  PatternFill,
  RendererBase,
  RendererKind,
  TextureFill,
  TwoColors,
} from '../../common/graphics/renderer-base'
import { imageLoader } from '../../common/images/image-loader'
import { largestPicture } from '../../common/images/shown-pictures'
import type { FontStyle } from '../../common/libfont/font-types'
import { isPhotoName, photoQuality, type ContentPaint, type PdfContent } from './pdf-content'

/**
 * `target` compares with this very object to find out whether points need transforming. An equal
 * matrix from `transform` gives the same result with an extra step.
 */
const identity: Readonly<Matrix2D> = Object.freeze(new Matrix2D())
const black: FillColor = { red: 0, green: 0, blue: 0, alpha: 255 }
const plainLine: LineShape = { join: 'miter', cap: 'butt', miterLimit: 10 }
const caps = { butt: 0, round: 1, square: 2 } as const
const joins = { miter: 0, round: 1, bevel: 2 } as const
const micrometresPerMm = 1000
/** Resolution of drawings that become pictures: 200 dots per inch. */
const pixelsPerMm = 200 / millimetresPerInch
/** Largest width and height of a drawing that becomes a picture, in pixels. */
const longestSide = 2048

/** A rectangle in mm of the page. */
interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

/**
 * Writes drawings as the operators of a PDF page. Letters become outlines, so that every program shows them. Effects
 * without an operator, such as shadows and gradients, become pictures.
 */
export class PdfContentWriter extends PaperRenderer implements RendererBase {
  readonly kind: RendererKind = 'commandStream'
  private readonly width: number
  private readonly height: number
  private readonly operators: string[] = []
  private readonly origin: Point
  /**
   * The index of an entry is part of its name in the operators, such as `/G0`, so entries must not
   * be moved or removed.
   */
  private readonly paints: ContentPaint[] = []
  private isMultiplied = false
  /**
   * As with `paints`, the index is part of the name: `/P0` is the first picture.
   */
  private readonly pictures: Uint8Array[] = []

  /**
   * The object is replaced and never modified, so `strokeLine` can keep the old one and put it
   * back. Width and dashes are in mm before the matrix is applied.
   */
  private pen = { color: black, width: 0, dashes: [] as readonly number[], shape: plainLine }
  private brush = black
  private shadow: Readonly<PaintShadow> | undefined = undefined
  private matrix = identity
  /**
   * Colours, line width and dashes are not saved here, so they survive `restoreState`. That
   * doesn't conflict with the `Q` operator, because each fill and stroke writes its own settings
   * again.
   */
  private readonly states: {
    readonly matrix: Readonly<Matrix2D>
    readonly shadow: Readonly<PaintShadow> | undefined
    readonly shape: LineShape
    readonly integerGrid: boolean
    readonly isMultiplied: boolean
  }[] = []
  /** Current path, in mm of the page. */
  private path = new PathRecording()
  private readonly font = new OutlineFont()

  /** The size is in mm. `origin` is the point that is drawn in the upper left corner. */
  constructor(width: number, height: number, origin: Point = { x: 0, y: 0 }) {
    super()
    this.origin = origin
    this.width = width
    this.height = height
  }

  get content(): PdfContent {
    const { operators, origin, paints, pictures } = this
    // The operators use mm from the top, and the file uses points from the bottom.
    const scale = 1 / millimetresPerPoint
    const [width, height] = [this.width * scale, this.height * scale]
    // The negative scale turns the y axis around. With a height of 25.4 mm, which is 72 points,
    // and no origin, y = 0 mm becomes 72 points and y = 25.4 mm becomes 0.
    const toPoints = `${numbers(scale, 0, 0, -scale, -origin.x * scale, height + origin.y * scale)} cm`
    return { width, height, operators: ['q', toPoints, ...operators, 'Q'].join('\n'), paints, pictures }
  }

  private write(operator: string, ...values: readonly number[]): void {
    this.operators.push(values.length > 0 ? `${numbers(...values)} ${operator}` : operator)
  }

  // Colours and state

  setPenColor(red: number, green: number, blue: number, alpha: number): void {
    this.pen = { ...this.pen, color: { red, green, blue, alpha } }
  }

  setPenWidth(micrometres: number): void {
    this.pen = { ...this.pen, width: micrometres / micrometresPerMm }
  }

  setDashPattern(dashes: readonly number[]): void {
    this.pen = { ...this.pen, dashes }
  }

  setLineShape(shape: Readonly<LineShape>): void {
    this.pen = { ...this.pen, shape }
  }

  setBrushColor(red: number, green: number, blue: number, alpha: number): void {
    this.brush = { red, green, blue, alpha }
  }

  /** Does nothing. Only renderers that write commands for the app use it. */
  setBrushTexture(): void {}

  setShadow(shadow?: Readonly<PaintShadow>): void {
    this.shadow = shadow
  }

  transform(a: number, b: number, c: number, d: number, e: number, f: number): void {
    // The new matrix replaces the old one instead of being combined with it. No operator is
    // written, because the points of the path are transformed before they get there.
    this.matrix = new Matrix2D(a, b, c, d, e, f)
  }

  saveState(): void {
    const { matrix, shadow, pen, integerGrid, isMultiplied } = this
    this.states.push({ matrix, shadow, shape: pen.shape, integerGrid, isMultiplied })
    this.write('q')
  }

  restoreState(): void {
    const state = this.states.pop()
    // Without a saved state, no `Q` is written either, so that the operators stay balanced.
    if (!state) return
    const { shape, ...others } = state
    Object.assign(this, others)
    // The shape is part of the pen, so it can't be assigned with the other fields. The rest of the
    // pen stays as it is.
    this.pen = { ...this.pen, shape }
    this.write('Q')
  }

  setBlendMode(mode: 'normal' | 'multiply'): void {
    this.isMultiplied = mode === 'multiply'
  }

  private setOpacity(alpha: number): void {
    const { paints, isMultiplied } = this
    // An alpha of 51 with a `globalAlpha` of 0.5 gives 0.1. The result is limited to the range
    // from 0 to 1.
    const opacity = Math.max(0, Math.min((alpha / 255) * this.globalAlpha, 1))
    let index = paints.findIndex(known => known.opacity === opacity && known.isMultiplied === isMultiplied)
    // `push` returns the new length, so the index of the added entry is one less.
    if (index < 0) index = paints.push({ opacity, isMultiplied }) - 1
    this.write(`/G${index} gs`)
  }

  // Paths

  private get target(): PathPen {
    return this.matrix === identity ? this.path : new TransformingPen(this.path, this.matrix)
  }

  beginPath(): void {
    this.path = new PathRecording()
  }

  moveTo(x: number, y: number): void {
    // `pathPoints` gets the point as it was passed, while the path gets the transformed one.
    this.pathPoints?.push({ x, y })
    this.target.moveTo(x, y)
  }

  lineTo(x: number, y: number): void {
    this.pathPoints?.push({ x, y })
    this.target.lineTo(x, y)
  }

  quadTo(controlX: number, controlY: number, x: number, y: number): void {
    this.pathPoints?.push({ x: controlX, y: controlY }, { x, y })
    this.target.quadTo(controlX, controlY, x, y)
  }

  curveTo(aX: number, aY: number, bX: number, bY: number, x: number, y: number): void {
    this.pathPoints?.push({ x: aX, y: aY }, { x: bX, y: bY }, { x, y })
    this.target.curveTo(aX, aY, bX, bY, x, y)
  }

  closePath(): void {
    this.path.closePath()
  }

  endPath(): void {
    this.beginPath()
  }

  rect(x: number, y: number, width: number, height: number): void {
    // This discards the current path. Methods that must not lose it, such as `fillRect`, keep a
    // reference and put it back. That is enough, because `beginPath` creates a new recording
    // instead of emptying the old one.
    this.beginPath()
    const { target } = this
    target.moveTo(x, y)
    target.lineTo(x + width, y)
    target.lineTo(x + width, y + height)
    target.lineTo(x, y + height)
    target.closePath()
  }

  addClipRect(x: number, y: number, width: number, height: number): void {
    const { path } = this
    this.rect(x, y, width, height)
    this.endClipPath()
    this.path = path
  }

  beginClipPath(): void {
    this.beginPath()
  }

  /** Clips to the current path. If the path is empty, nothing is visible afterwards. */
  endClipPath(): void {
    // An empty rectangle leaves no visible area. Without any path, `W` would have nothing to clip
    // to.
    if (!this.writePath()) this.write('re', 0, 0, 0, 0)
    // `n` ends the path without painting it, and the clip applies to what follows.
    this.write('W n')
    this.beginPath()
  }

  /** Writes the operators of a path. Returns false if there is nothing to paint. */
  private writePath({ numbers: steps } = this.path): boolean {
    // A single NaN or infinite value would make the operators unreadable, so the whole path is
    // left out.
    if (steps.length === 0 || !steps.every(Number.isFinite)) return false
    return replayPath(
      { numbers: steps, x: 0, y: 0, isFilled: true, isStroked: false },
      {
        moveTo: (...point) => this.write('m', ...point),
        lineTo: (...point) => this.write('l', ...point),
        // Recorded paths don't contain quadratic curves.
        quadTo() {},
        curveTo: (...points) => this.write('c', ...points),
        closePath: () => this.write('h'),
      },
    )
  }

  fill(): void {
    const { brush, path, shadow } = this
    // Shadows have no operator. The canvas paints the shape together with its shadow.
    if (shadow) return this.paintPicture(graphics => graphics.fill())
    if (brush.alpha <= 0 || path.numbers.length === 0) return
    this.setOpacity(brush.alpha)
    this.write('rg', brush.red / 255, brush.green / 255, brush.blue / 255)
    if (this.writePath()) this.write('f')
  }

  stroke(): void {
    const { pen, path, matrix, shadow } = this
    if (shadow) return this.paintPicture(graphics => graphics.stroke())
    if (pen.color.alpha <= 0 || path.numbers.length === 0) return
    // The points are already transformed, but the pen is not, so its width and dashes need the
    // average scale of the matrix. Scales of 2 across and 8 down give √16 = 4, so a line of 0.5 mm
    // becomes 2 mm wide in all directions.
    const scale = Math.sqrt(Math.abs(matrix.a * matrix.d - matrix.b * matrix.c))
    const { red, green, blue, alpha } = pen.color
    this.setOpacity(alpha)
    this.write('RG', red / 255, green / 255, blue / 255)
    // In a PDF file, width 0 means the thinnest line of the device, which can be almost invisible
    // in print. So it is replaced.
    this.write('w', pen.width * scale || thinnestLine)
    this.write('J', caps[pen.shape.cap])
    this.write('j', joins[pen.shape.join])
    // PDF files don't allow limits below 1.
    this.write('M', Math.max(pen.shape.miterLimit, 1))
    const dashes = pen.dashes.map(length => length * scale)
    // Dashes that are all 0 are not allowed either, so they become a solid line. The operator is
    // written even without dashes, because the pattern of an earlier stroke would still apply.
    this.write(`[${dashes.some(length => length > 0) ? numbers(...dashes) : ''}] 0 d`)
    if (this.writePath()) this.write('S')
  }

  fillRect(x: number, y: number, width: number, height: number): void {
    const { path } = this
    this.rect(x, y, width, height)
    this.fill()
    this.path = path
  }

  // Pictures

  drawImage(image: string, x: number, y: number, width: number, height: number, colors?: TwoColors): void {
    const picture = imageLoader.findForPainting(image)
    if (!picture) return
    if (this.shadow || colors) {
      // `paintPicture` takes the size of its canvas from the current path, so the area of the
      // image has to be the path.
      this.rect(x, y, width, height)
      return this.paintPicture(graphics => graphics.drawImage(image, x, y, width, height, colors))
    }
    const shown = largestPicture(picture)
    const canvas = platform.createCanvas(shown.width, shown.height)
    canvas.getContext('2d')?.drawImage(shown.source, 0, 0)
    this.setOpacity(255)
    const { a, b, c, d, e, f } = this.matrix
    // The unit square is first stretched to the requested rectangle, and then the current matrix
    // is applied.
    const matrix = new Matrix2D(width, 0, 0, height, x, y).multiply(new Matrix2D(a, b, c, d, e, f))
    this.writePicture(canvas, matrix, isPhotoName(image))
  }

  /** Writes a picture. The matrix maps the unit square, with y pointing down, to mm of the page. */
  private writePicture(canvas: HTMLCanvasElement, { a, b, c, d, e, f }: Matrix2D, isPhoto = false): void {
    // JPEG has no transparency, so it is only for photos. Pictures from `paintPicture` need PNG,
    // because they are transparent outside the painted shape.
    const address = isPhoto ? canvas.toDataURL('image/jpeg', photoQuality) : canvas.toDataURL('image/png')
    const [, data = ''] = address.split(',')
    // Data that can't be decoded still gets an entry, so that the index in the operator exists.
    const index = this.pictures.push(decodeBase64(data) ?? new Uint8Array()) - 1
    // `q` and `Q` limit the matrix to this picture. For a picture of 30 × 20 mm at (5, 7), the
    // matrix becomes `30 0 0 -20 5 27`: its lower edge is at 27 mm and its upper edge at 7 mm.
    this.write('q')
    // Pictures are upright if y points up.
    this.write('cm', a, b, -c, -d, e + c, f + d)
    this.write(`/P${index} Do`)
    this.write('Q')
  }

  fillTexture(texture: Readonly<TextureFill>): void {
    this.paintPicture(graphics => graphics.fillTexture(texture))
  }

  fillGradient(gradient: Readonly<GradientFill>): void {
    this.paintPicture(graphics => graphics.fillGradient(gradient))
  }

  strokeGradient(gradient: Readonly<GradientFill>): void {
    this.paintPicture(graphics => graphics.strokeGradient(gradient))
  }

  fillPattern(fill: Readonly<PatternFill>): void {
    this.paintPicture(graphics => graphics.fillPattern(fill))
  }

  /** Paints the current path on a canvas, and writes the result as a picture. */
  private paintPicture(paint: (graphics: CanvasGraphics) => void): void {
    const { path, matrix, pen, brush, shadow } = this
    const box = this.pictureBox()
    // The canvas gets the matrix itself, so that it also transforms pens and fills. The recorded
    // path already contains the matrix, so it is traced through the inverse to avoid applying it
    // twice. A matrix without an inverse squeezes everything into a line or point, and nothing is
    // painted.
    const back = matrix.inverse()
    if (!box || !back) return
    const [widthMm, heightMm] = [box.right - box.left, box.bottom - box.top]
    // A shape 300 mm long would need 2363 pixels at the usual resolution. It gets 2048 instead,
    // which is about 6.8 pixels per mm.
    const dots = Math.min(pixelsPerMm, longestSide / Math.max(widthMm, heightMm))
    // Very thin shapes still get a canvas of at least one pixel.
    const [width, height] = [Math.max(Math.ceil(widthMm * dots), 1), Math.max(Math.ceil(heightMm * dots), 1)]
    const canvas = platform.createCanvas(width, height)
    const context = canvas.getContext('2d')
    if (!context) return
    const graphics = new CanvasGraphics(context, { width, height, widthMm, heightMm }, { hasFixedScale: true })
    graphics.globalAlpha = this.globalAlpha
    // Moves the upper left corner of the box to that of the canvas, which is only as large as the
    // box.
    graphics.setTransformMatrix(matrix.copy().translate(-box.left, -box.top))
    graphics.setBrushColor(brush.red, brush.green, brush.blue, brush.alpha)
    graphics.setPenColor(pen.color.red, pen.color.green, pen.color.blue, pen.color.alpha)
    // The setter expects micrometres, but the pen here is in mm.
    graphics.setPenWidth(pen.width * micrometresPerMm)
    graphics.setDashPattern(pen.dashes)
    graphics.setLineShape(pen.shape)
    if (shadow) graphics.setShadow(shadow)
    graphics.beginPath()
    const isTraced = replayPath(
      { numbers: path.numbers, x: 0, y: 0, isFilled: true, isStroked: false },
      new TransformingPen(graphics, back),
    )
    if (!isTraced) return
    paint(graphics)
    this.setOpacity(255)
    this.writePicture(canvas, new Matrix2D(widthMm, 0, 0, heightMm, box.left, box.top))
  }

  /**
   * Returns the part of the page that the path covers, with its outline and shadow. Undefined if nothing is visible.
   */
  private pictureBox(): Box | undefined {
    const { path, pen, shadow, origin } = this
    const { x, y } = origin
    // Any first point replaces these limits. If there is none, the right side stays less than the
    // left, and the result is undefined.
    const box: Box = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
    // Control points of curves are included as well. A curve doesn't leave the area between its
    // control points, so the box can be too large for it, but not too small.
    const include = (...points: readonly number[]): void => {
      for (let i = 0; i + 1 < points.length; i += 2) {
        box.left = Math.min(box.left, points[i]!)
        box.right = Math.max(box.right, points[i]!)
        box.top = Math.min(box.top, points[i + 1]!)
        box.bottom = Math.max(box.bottom, points[i + 1]!)
      }
    }
    const pointCollector: PathPen = {
      moveTo: include,
      lineTo: include,
      quadTo: include,
      curveTo: include,
      closePath() {},
    }
    replayPath({ numbers: path.numbers, x: 0, y: 0, isFilled: true, isStroked: false }, pointCollector)
    const blur = shadow ? 2 * shadow.blur : 0
    const margin = pen.width + blur
    // The offset of a shadow extends the box only on the side to which the shadow falls. With a
    // pen of 0.5 mm, a blur of 1 and an offset of 3 to the right, a path from 10 to 20 mm gets a
    // box from 7.5 to 25.5 mm, as far as the page reaches.
    const [asideX, asideY] = [shadow?.x ?? 0, shadow?.y ?? 0]
    const grown = {
      left: Math.max(box.left - margin + Math.min(asideX, 0), x),
      top: Math.max(box.top - margin + Math.min(asideY, 0), y),
      right: Math.min(box.right + margin + Math.max(asideX, 0), x + this.width),
      bottom: Math.min(box.bottom + margin + Math.max(asideY, 0), y + this.height),
    }
    // Shapes that are completely outside the page end up with no width or height here, so no
    // canvas is created for them.
    return grown.right > grown.left && grown.bottom > grown.top ? grown : undefined
  }

  // Text

  setFontByName(name: string, size: number, style: FontStyle): void {
    this.font.set(name, size, style)
  }

  fillText(text: string, x: number, y: number): undefined {
    this.font.drawText(text, this, x, y)
  }

  fillGlyph(glyph: number, x: number, y: number): void {
    // The sum is finite only if both coordinates are, so one check is enough. Glyphs without an
    // outline write nothing.
    const steps = Number.isFinite(x + y) ? this.font.outline(glyph) : undefined
    if (!steps) return
    // Text can be drawn while a path is being built, so that path is put back afterwards.
    const { path } = this
    this.beginPath()
    replayPath({ numbers: steps, x, y, isFilled: true, isStroked: false }, this.target)
    this.fill()
    this.path = path
  }

  // Lines of tables and borders

  protected strokeLine(x1: number, y1: number, x2: number, y2: number, width: number): void {
    const { pen, path } = this
    // Colour and dashes stay those of the current pen. The plain shape has flat ends, so the line
    // stops exactly at its two points.
    this.pen = { ...pen, width, shape: plainLine }
    this.beginPath()
    this.target.moveTo(x1, y1)
    this.target.lineTo(x2, y2)
    this.stroke()
    this.pen = pen
    this.path = path
  }

  beginCommand(): void {}
  endCommand(): void {}
}

/** Returns the numbers without exponents, which PDF files don't support. */
function numbers(...values: readonly number[]): string {
  // Four decimals are a tenth of a micrometre in mm. Rounding comes first, because small values
  // such as 1e-7 would otherwise be written with an exponent; here they become 0. Converting back
  // to a number removes trailing zeros, so 2.50001 becomes 2.5.
  return values.map(value => String(Number(value.toFixed(4)) + 0)).join(' ')
}
