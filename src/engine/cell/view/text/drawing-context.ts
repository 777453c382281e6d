import { codePointsOf } from '../../../common/base/code-points'
import type { PresetPattern } from '../../../common/base/constants/drawing-codes'
import { millimetresPerInch } from '../../../common/base/constants/units'
import { platform } from '../../../common/base/platform'
import { onResetEngine } from '../../../common/base/reset-engine'
import { CanvasGraphics, drawingSizeOf } from '../../../common/graphics/canvas-graphics'
import { HatchPatternBrush } from '../../../common/graphics/hatch-pattern-brush'
import { Matrix2D, type Point } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { FontRecord, GraphemeId } from '../../../common/libfont/font-types'
import { drawGrapheme } from '../../../common/libfont/graphemes'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { nativeText } from './native-text'

/** The unit of the lengths that callers give and get. */
export const ContextUnit = { Pixels: 0, Millimetres: 3 } as const
export type ContextUnit = (typeof ContextUnit)[keyof typeof ContextUnit]

interface DrawingContextOptions {
  readonly canvas?: HTMLCanvasElement | undefined
  /** Millimetres when nothing is said. */
  readonly units?: ContextUnit | undefined
  readonly font: Readonly<FontRecord> | undefined
}

/** In pixels. */
export interface PixelArea {
  left: number
  top: number
  right: number
  bottom: number
}

/** Pixels an inch at zoom 1, on a screen with one device pixel for each layout pixel. */
export const layoutResolution = 96

const noBreakSpace = 0xa0
const space = 0x20

/**
 * What the views of a workbook draw through: the grid, its overlays, the cell editor and pages that are printed. It draws on a
 * canvas or with any other renderer; without either it only measures. Pixels are those of the canvas.
 */
export class DrawingContext {
  readonly units: ContextUnit
  canvas: HTMLCanvasElement | undefined
  /** Undefined as long as nothing was drawn on the canvas. */
  private ownRenderer: RendererBase | undefined
  /** Pixels an inch at zoom 1: 96 times the pixel ratio on a screen. */
  resolutionX = layoutResolution
  resolutionY = layoutResolution
  /** From the context's unit to millimetres of what is drawn, which the renderer takes. */
  private scaleX = 1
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

  /** The canvas is empty. To be called again after it got another size, or the screen another pixel ratio. */
  setCanvas(canvas: HTMLCanvasElement): void {
    this.canvas = canvas
    this.resolutionX = this.resolutionY = layoutResolution * platform.screen.pixelRatio
    this.pixelWidth = canvas.width
    this.pixelHeight = canvas.height
    this.ownRenderer = undefined
    this.updateScale()
  }

  /** The context is so many device pixels high from now on, whatever its canvas has below. */
  setShownHeight(height: number): void {
    this.pixelHeight = height
  }

  /** Undefined without an area to draw on. A canvas takes no memory before this is asked for. */
  get renderer(): RendererBase | undefined {
    if (!this.ownRenderer) {
      this.ownRenderer = this.newCanvasRenderer()
      this.applyFillColor()
    }
    return this.ownRenderer
  }

  /** Draws with it from now on, on so many pixels. */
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

  /** Texts grow with it, positions in pixels stay. */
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

  /** In device pixels, with what a keyboard covers. */
  get canvasHeight(): number {
    return Math.max(this.pixelHeight, this.canvas?.height ?? 0)
  }

  /** Millimetres of what is drawn, which the zoom makes larger or smaller on the canvas. */
  get millimetresPerPixelX(): number {
    return millimetresPerInch / (this.resolutionX * this.ownZoom)
  }

  get millimetresPerPixelY(): number {
    return millimetresPerInch / (this.resolutionY * this.ownZoom)
  }

  /** False for renderers that know no pixels, such as those for paper: texts are finer there. */
  get hasWholePixels(): boolean {
    return this.ownRenderer === undefined || this.ownRenderer.kind === 'canvas'
  }

  /** Device pixels of a line of so many layout pixels: whole ones, at least one. Lines don't grow with the zoom. */
  lineWidth(layoutPixels: number): number {
    return Math.max(1, Math.round((layoutPixels * this.resolutionX) / layoutResolution))
  }

  // Colours and areas

  /** 0xRRGGBB, and an alpha from 0 to 255. */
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

  /** Two colours, 0xRRGGBB, in a pattern that does not grow with the zoom. */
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

  /** In the fill colour; the width and the lengths of dashes and gaps are in the context's unit. */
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

  /** Empties the canvas, so that what is below it shows. Elsewhere there is nothing to empty. */
  clear(): void {
    this.clearRect(0, 0, this.pixelWidth, this.pixelHeight)
  }

  /** In pixels. */
  clearRect(x: number, y: number, width: number, height: number): void {
    const context = this.ownRenderer && this.canvas?.getContext('2d')
    if (!context) return
    context.save()
    context.setTransform(1, 0, 0, 1, 0, 0)
    context.clearRect(x, y, width, height)
    context.restore()
  }

  // Where something is drawn

  /** Everything that is drawn until the matching `restore` is cut off outside. */
  clip(x: number, y: number, width: number, height: number): void {
    const { scaleX, scaleY } = this
    this.renderer?.saveState()
    this.renderer?.addClipRect(x * scaleX, y * scaleY, width * scaleX, height * scaleY)
  }

  /** Keeps transform and clip until the matching `restore`. */
  save(): void {
    this.renderer?.saveState()
  }

  restore(): void {
    this.renderer?.restoreState()
  }

  /** Cuts off texts alone, until `endTextClip`. Costs nothing on a canvas, where every cell needs it. Lengths are pixels. */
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

  /** The matrix works on the context's unit. */
  setTransform({ a, b, c, d, e, f }: Readonly<Matrix2D>): void {
    this.renderer?.transform(a, b, c, d, e * this.scaleX, f * this.scaleY)
  }

  resetTransform(): void {
    this.renderer?.transform(1, 0, 0, 1, 0, 0)
  }

  /** From a drawing in mm, which begins at a point of the context, to what the renderer takes. */
  matrixFrom(x: number, y: number): Matrix2D {
    return new Matrix2D(1, 0, 0, 1, x * this.scaleX, y * this.scaleY)
  }

  // Text

  /** The letters of many texts are painted sooner together than one by one. */
  collectLetters(draw: () => void): void {
    const { renderer } = this
    if (renderer instanceof CanvasGraphics) renderer.collectLetters(draw)
    else draw()
  }

  get font(): Readonly<FontRecord> {
    return this.ownFont
  }

  /** The size is in points at zoom 1. */
  setFont(font: Readonly<FontRecord>): void {
    if (font === this.ownFont) return
    this.ownFont = font
    this.measurer.setFont(font)
  }

  /** One character in the current font, at zoom 1. */
  measureChar(codePoint: number, unit: ContextUnit = this.units): number {
    const length = this.measurer.measureCodePoint(codePoint)
    return unit === ContextUnit.Pixels ? (length * this.resolutionX) / millimetresPerInch : length
  }

  /** Draws with the left end of its baseline at the point. The text may also come as character codes. */
  fillText(text: string | readonly number[], x: number, y: number): this {
    const { renderer, ownFont, scaleX, scaleY, ownZoom } = this
    const native = nativeText()
    const pixel = this.units === ContextUnit.Pixels ? 1 : this.millimetresPerPixelX
    renderer?.setFont(ownFont)
    let pen = x
    for (const given of typeof text === 'string' ? codePointsOf(text) : text) {
      const codePoint = given === noBreakSpace ? space : given
      if (native) native.PD_FillText(pen, y, codePoint)
      else renderer?.fillCodePoint(pen * scaleX, y * scaleY, codePoint)
      pen += Math.round(this.measureChar(codePoint, ContextUnit.Pixels) * ownZoom) * pixel
    }
    return this
  }

  /** Draws a shaped cluster with its pen at the point; the size is in points at zoom 1. */
  fillGrapheme(grapheme: GraphemeId, x: number, y: number, size: number): void {
    if (this.renderer) drawGrapheme(grapheme, this.renderer, x * this.scaleX, y * this.scaleY, size)
  }

  /** A canvas is drawn on with the zoom, so that its fonts have the right pixels. */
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

/** How `setBrushTexture` repeats a picture in place of stretching it. */
const tileTexture = 1
const hatchTiles = new Map<string, HTMLCanvasElement>()
const maxHatchTiles = 200
onResetEngine(() => hatchTiles.clear())

/** `scale`: pixels of the canvas for each of the pattern. */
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

/** A context over a new canvas of this size, for pictures of pages. */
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
