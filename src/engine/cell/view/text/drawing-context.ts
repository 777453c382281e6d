import { codePointsOf } from '../../../common/base/code-points'
import type { PresetPattern } from '../../../common/base/constants/drawing-codes'
import { millimetresPerInch } from '../../../common/base/constants/units'
import { onCanvasesEmptied } from '../../../common/base/kept-canvases'
import { platform } from '../../../common/base/platform'
import { CanvasGraphics, drawingSizeOf } from '../../../common/graphics/canvas-graphics'
import { HatchPatternBrush } from '../../../common/graphics/hatch-pattern-brush'
import { Matrix2D, type Point } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { FontRecord, GraphemeId } from '../../../common/libfont/font-types'
import { drawGrapheme } from '../../../common/libfont/graphemes'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { nativeText } from './native-text'

/** Unit of the lengths that a context takes and returns. */
export const ContextUnit = { Pixels: 0, Millimetres: 3 } as const
export type ContextUnit = (typeof ContextUnit)[keyof typeof ContextUnit]

interface DrawingContextOptions {
  readonly canvas?: HTMLCanvasElement | undefined
  /** Unit of lengths. The default is millimetres. */
  readonly units?: ContextUnit | undefined
  readonly font: Readonly<FontRecord> | undefined
}

/** A rectangle in pixels. */
export interface PixelArea {
  left: number
  top: number
  right: number
  bottom: number
}

/** Pixels per inch at zoom 1, on a screen with one device pixel for each layout pixel. */
export const layoutResolution = 96

const noBreakSpace = 0xa0
const space = 0x20

/**
 * Drawing context for the views of a workbook: the grid, its overlays, the cell editor and printed pages. It draws on a
 * canvas or with any other renderer. Without either it can only measure. Pixels are those of the canvas.
 */
export class DrawingContext {
  readonly units: ContextUnit
  canvas: HTMLCanvasElement | undefined
  /** Undefined until something is drawn on the canvas. */
  private ownRenderer: RendererBase | undefined
  /** Horizontal pixels per inch at zoom 1. On a screen this is 96 times the pixel ratio. */
  resolutionX = layoutResolution
  /** Vertical pixels per inch at zoom 1. On a screen this is 96 times the pixel ratio. */
  resolutionY = layoutResolution
  /** Factor that converts horizontal lengths from the context's unit to the millimetres of the renderer. */
  private scaleX = 1
  /** Factor that converts vertical lengths from the context's unit to the millimetres of the renderer. */
  private scaleY = 1
  private ownZoom = 1
  private ownFont: Readonly<FontRecord>
  private pixelWidth = 0
  private pixelHeight = 0
  private fillRgb = 0xffffff
  private fillAlpha = 255
  private readonly measurer = new FontTextMeasurer()

  constructor({ canvas, units = ContextUnit.Millimetres, font }: DrawingContextOptions) {
    if (!font) throw new Error('Can not set font in DrawingContext')
    this.units = units
    this.ownFont = font
    this.measurer.setFont(font)
    if (canvas) this.setCanvas(canvas)
    else this.updateScale()
  }

  /**
   * Sets an empty canvas to draw on. Must be called again when the size of the canvas or the pixel ratio of the screen
   * has changed.
   */
  setCanvas(canvas: HTMLCanvasElement): void {
    this.canvas = canvas
    this.resolutionX = this.resolutionY = layoutResolution * platform.screen.pixelRatio
    this.pixelWidth = canvas.width
    this.pixelHeight = canvas.height
    this.ownRenderer = undefined
    this.updateScale()
  }

  /** Sets the height of the context in device pixels, which can be less than that of its canvas. */
  setShownHeight(height: number): void {
    this.pixelHeight = height
  }

  /** Undefined if there is no area to draw on. A canvas uses no memory before this is read for the first time. */
  get renderer(): RendererBase | undefined {
    if (!this.ownRenderer) {
      this.ownRenderer = this.newCanvasRenderer()
      this.applyFillColor()
    }
    return this.ownRenderer
  }

  /** Sets the renderer to draw with. `width` and `height` are in pixels. */
  setRenderer(renderer: RendererBase, width: number, height: number, resolution = layoutResolution): void {
    this.canvas = undefined
    this.ownRenderer = renderer
    this.resolutionX = this.resolutionY = resolution
    this.pixelWidth = width
    this.pixelHeight = height
    this.updateScale()
  }

  get zoom(): number {
    return this.ownZoom
  }

  /** Sets the zoom. It changes the size of texts, but not positions in pixels. */
  setZoom(zoom: number): void {
    if (zoom === this.ownZoom) return
    this.ownZoom = zoom
    if (this.canvas && this.ownRenderer) this.ownRenderer = this.newCanvasRenderer()
    this.updateScale()
  }

  get width(): number {
    return this.units === ContextUnit.Pixels ? this.pixelWidth : this.pixelWidth * this.millimetresPerPixelX
  }

  get height(): number {
    return this.units === ContextUnit.Pixels ? this.pixelHeight : this.pixelHeight * this.millimetresPerPixelY
  }

  /** Height of the canvas in device pixels, including the part that a keyboard covers. */
  get canvasHeight(): number {
    return Math.max(this.pixelHeight, this.canvas?.height ?? 0)
  }

  /**
   * Width of a canvas pixel in the millimetres of the renderer. The zoom makes these larger or smaller on the canvas.
   */
  get millimetresPerPixelX(): number {
    return millimetresPerInch / (this.resolutionX * this.ownZoom)
  }

  /**
   * Height of a canvas pixel in the millimetres of the renderer. The zoom makes these larger or smaller on the canvas.
   */
  get millimetresPerPixelY(): number {
    return millimetresPerInch / (this.resolutionY * this.ownZoom)
  }

  /** Whether the renderer has pixels. Those for printing have none, and draw texts at exact positions. */
  get hasWholePixels(): boolean {
    return this.ownRenderer === undefined || this.ownRenderer.kind === 'canvas'
  }

  /**
   * Converts the thickness of a line from layout pixels to whole device pixels, at least 1. Lines don't become thicker
   * with the zoom.
   */
  lineWidth(layoutPixels: number): number {
    return Math.max(1, Math.round((layoutPixels * this.resolutionX) / layoutResolution))
  }

  // Colours and areas

  /** Sets the fill colour, 0xRRGGBB, and its alpha from 0 to 255. */
  setFillColor(rgb: number, alpha = 255): void {
    if (rgb === this.fillRgb && alpha === this.fillAlpha) return
    this.fillRgb = rgb
    this.fillAlpha = alpha
    this.applyFillColor()
  }

  get fillColor(): number {
    return this.fillRgb
  }

  fillRect(x: number, y: number, width: number, height: number): void {
    const { scaleX, scaleY } = this
    this.renderer?.fillRect(x * scaleX, y * scaleY, width * scaleX, height * scaleY)
  }

  /** Fills a rectangle with a pattern of two colours, 0xRRGGBB. The pattern doesn't grow with the zoom. */
  fillHatch(pattern: PresetPattern, colors: HatchColors, x: number, y: number, width: number, height: number): void {
    const { renderer, scaleX, scaleY } = this
    if (!renderer) return
    const tile = hatchTile(pattern, colors, this.lineWidth(1))
    renderer.rect(x * scaleX, y * scaleY, width * scaleX, height * scaleY)
    if (renderer instanceof CanvasGraphics) {
      const { context } = renderer
      context.globalAlpha = 1
      context.fillStyle = context.createPattern(tile, 'repeat') ?? ''
      context.fill()
    } else {
      renderer.setBrushTexture(tile.toDataURL(), tileTexture)
      renderer.fill()
      this.applyFillColor()
    }
    renderer.endPath()
  }

  fillPolygon(points: readonly Point[]): void {
    const { renderer } = this
    if (!renderer) return
    const hadGrid = renderer.getIntegerGrid()
    renderer.setIntegerGrid(false)
    this.tracePath(renderer, points)
    renderer.closePath()
    renderer.fill()
    renderer.endPath()
    renderer.setIntegerGrid(hadGrid)
  }

  /** Draws a line in the fill colour. The width and the lengths of dashes and gaps are in the context's unit. */
  strokeLine(points: readonly Point[], width: number, dashes: readonly number[] = []): void {
    const { renderer, scaleX, fillRgb, fillAlpha } = this
    if (!renderer) return
    const hadGrid = renderer.getIntegerGrid()
    renderer.setIntegerGrid(false)
    renderer.setPenColor(fillRgb >> 16, (fillRgb >> 8) & 0xff, fillRgb & 0xff, fillAlpha)
    renderer.setPenWidth(width * scaleX * 1000)
    renderer.setDashPattern(dashes.map(length => length * scaleX))
    this.tracePath(renderer, points)
    renderer.stroke()
    renderer.endPath()
    renderer.setDashPattern([])
    renderer.setIntegerGrid(hadGrid)
  }

  private tracePath(renderer: RendererBase, points: readonly Point[]): void {
    const { scaleX, scaleY } = this
    renderer.beginPath()
    points.forEach(({ x, y }, index) => {
      if (index === 0) renderer.moveTo(x * scaleX, y * scaleY)
      else renderer.lineTo(x * scaleX, y * scaleY)
    })
  }

  /** Makes the whole canvas transparent. Does nothing with other renderers. */
  clear(): void {
    this.clearRect(0, 0, this.pixelWidth, this.pixelHeight)
  }

  /** Makes a rectangle of the canvas transparent. All lengths are in pixels. */
  clearRect(x: number, y: number, width: number, height: number): void {
    const context = this.ownRenderer && this.canvas?.getContext('2d')
    if (!context) return
    context.save()
    context.setTransform(1, 0, 0, 1, 0, 0)
    context.clearRect(x, y, width, height)
    context.restore()
  }

  // Clipping and transforms

  /** Clips everything that is drawn until the matching `restore`. */
  clip(x: number, y: number, width: number, height: number): void {
    const { scaleX, scaleY } = this
    this.renderer?.saveState()
    this.renderer?.addClipRect(x * scaleX, y * scaleY, width * scaleX, height * scaleY)
  }

  /** Saves transform and clip until the matching `restore`. */
  save(): void {
    this.renderer?.saveState()
  }

  restore(): void {
    this.renderer?.restoreState()
  }

  /**
   * Clips texts until `endTextClip`. Every cell needs this, so on a canvas it only applies to letters and costs
   * nothing. Other renderers clip everything that is drawn. Lengths are in pixels.
   */
  beginTextClip(left: number, top: number, right: number, bottom: number): void {
    const { renderer } = this
    if (renderer instanceof CanvasGraphics) renderer.glyphClip = { left, top, right, bottom }
    else if (this.units === ContextUnit.Pixels) this.clip(left, top, right - left, bottom - top)
  }

  endTextClip(): void {
    const { renderer } = this
    if (renderer instanceof CanvasGraphics) renderer.glyphClip = undefined
    else if (this.units === ContextUnit.Pixels) this.restore()
  }

  /** Sets the transform. The matrix applies to lengths in the context's unit. */
  setTransform({ a, b, c, d, e, f }: Readonly<Matrix2D>): void {
    this.renderer?.transform(a, b, c, d, e * this.scaleX, f * this.scaleY)
  }

  resetTransform(): void {
    this.renderer?.transform(1, 0, 0, 1, 0, 0)
  }

  /** Returns the matrix for a drawing in millimetres whose origin is at a point of the context. */
  matrixFrom(x: number, y: number): Matrix2D {
    return new Matrix2D(1, 0, 0, 1, x * this.scaleX, y * this.scaleY)
  }

  // Text

  /** Draws texts together, which is faster than one by one if there are many. */
  collectLetters(draw: () => void): void {
    const { renderer } = this
    if (renderer instanceof CanvasGraphics) renderer.collectLetters(draw)
    else draw()
  }

  get font(): Readonly<FontRecord> {
    return this.ownFont
  }

  /** Sets the font, whose size is in points at zoom 1. */
  setFont(font: Readonly<FontRecord>): void {
    if (font === this.ownFont) return
    this.ownFont = font
    this.measurer.setFont(font)
  }

  /** Returns the width of a character in the current font, at zoom 1. */
  measureChar(codePoint: number, unit: ContextUnit = this.units): number {
    const length = this.measurer.measureCodePoint(codePoint)
    return unit === ContextUnit.Pixels ? (length * this.resolutionX) / millimetresPerInch : length
  }

  /** Draws a text whose baseline begins at the point. The text can also be a list of character codes. */
  fillText(text: string | readonly number[], x: number, y: number): this {
    const { renderer, ownFont, scaleX, scaleY, ownZoom } = this
    const native = nativeText()
    const pixel = this.units === ContextUnit.Pixels ? 1 : this.millimetresPerPixelX
    renderer?.setFont(ownFont)
    let pen = x
    for (const code of typeof text === 'string' ? codePointsOf(text) : text) {
      const codePoint = code === noBreakSpace ? space : code
      if (native) native.PD_FillText(pen, y, codePoint)
      else renderer?.fillCodePoint(pen * scaleX, y * scaleY, codePoint)
      pen += Math.round(this.measureChar(codePoint, ContextUnit.Pixels) * ownZoom) * pixel
    }
    return this
  }

  /** Draws a shaped cluster at the point. The size is in points at zoom 1. */
  fillGrapheme(grapheme: GraphemeId, x: number, y: number, size: number): void {
    if (this.renderer) drawGrapheme(grapheme, this.renderer, x * this.scaleX, y * this.scaleY, size)
  }

  /** Creates a renderer for the canvas. It takes the zoom into account, so that fonts have the right size in pixels. */
  private newCanvasRenderer(): RendererBase | undefined {
    const { canvas } = this
    if (!canvas || canvas.width === 0 || canvas.height === 0) return undefined
    const context = canvas.getContext('2d')
    return context ? new CanvasGraphics(context, drawingSizeOf(canvas, this.ownZoom)) : undefined
  }

  private updateScale(): void {
    const isInPixels = this.units === ContextUnit.Pixels
    this.scaleX = isInPixels ? this.millimetresPerPixelX : 1
    this.scaleY = isInPixels ? this.millimetresPerPixelY : 1
    this.applyFillColor()
  }

  private applyFillColor(): void {
    const { fillRgb, fillAlpha } = this
    this.ownRenderer?.setBrushColor(fillRgb >> 16, (fillRgb >> 8) & 0xff, fillRgb & 0xff, fillAlpha)
  }
}

export interface HatchColors {
  readonly foreground: number
  readonly background: number
}

/** Parameter of `setBrushTexture` that repeats a picture instead of stretching it. */
const tileTexture = 1
const hatchTiles = new Map<string, HTMLCanvasElement>()
const maxHatchTiles = 200
onCanvasesEmptied(() => hatchTiles.clear())

/** Returns a tile of the pattern. `scale` is the number of canvas pixels for each pixel of the pattern. */
function hatchTile(pattern: PresetPattern, { foreground, background }: HatchColors, scale: number): HTMLCanvasElement {
  const key = `${pattern} ${foreground} ${background} ${scale}`
  let tile = hatchTiles.get(key)
  if (!tile) {
    const brush = new HatchPatternBrush(pattern)
    const [red, green, blue] = componentsOf(foreground)
    brush.setColors(red, green, blue, 255, ...componentsOf(background), 255)
    tile = enlarged(brush.getCanvas(), scale)
    if (hatchTiles.size === maxHatchTiles) hatchTiles.clear()
    hatchTiles.set(key, tile)
  }
  return tile
}

function enlarged(tile: HTMLCanvasElement, scale: number): HTMLCanvasElement {
  if (scale === 1) return tile
  const [width, height] = [tile.width * scale, tile.height * scale]
  const larger = platform.createCanvas(width, height)
  const context = larger.getContext('2d')
  if (!context) return tile
  context.imageSmoothingEnabled = false
  context.drawImage(tile, 0, 0, width, height)
  return larger
}

function componentsOf(rgb: number): [red: number, green: number, blue: number] {
  return [rgb >> 16, (rgb >> 8) & 0xff, rgb & 0xff]
}

/** Creates a context with a new canvas of the given size, for pictures of pages. */
export function getContext(
  width: number,
  height: number,
  view: { readonly defaultFont: Readonly<FontRecord> },
): DrawingContext {
  return new DrawingContext({
    canvas: platform.createCanvas(width, height),
    units: ContextUnit.Pixels,
    font: view.defaultFont,
  })
}
