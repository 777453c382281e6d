import { MemoryStream } from '../../base/memory-stream'
import { withinTime } from '../../base/within-time'
import { imageLoader } from '../../images/image-loader'
import { mediaAddressFor } from '../../images/image-addresses'
import { addressInColors } from '../../images/shown-pictures'
import { longestPictureWait } from '../../images/user-pictures'
import { loadMissingFonts } from '../../libfont/font-loader'
import type { FontRecord, FontStyle } from '../../libfont/font-types'
import { fontsVersion } from '../../libfont/fonts-version'
import { remapSymbolChar } from '../../libfont/selection/symbol-fonts'
import { Matrix2D } from '../matrix-2d'
import { PaperRenderer } from '../paper-renderer'
import type {
  FillBox,
  FillColor,
  GradientFill,
  LineShape,
  PaintShadow,
  PatternFill,
  PixelBounds,
  RendererBase,
  RendererCommand,
  RendererKind,
  TextureFill,
  TwoColors,
} from '../renderer-base'
import {
  metafileCommands as commands,
  packColor,
  PaintFlag,
  TextureMode,
  type DocumentStrings,
  type OutlineEntry,
} from './metafile-commands'
import { alphaByte, MetafilePage, type Pen } from './metafile-page'
import { PathWriter } from './path-writer'

/** State that `restoreState` restores. */
interface DrawingState {
  readonly transform: Readonly<Matrix2D>
  readonly clipCount: number
  readonly integerGrid: boolean
  readonly shape: LineShape
  readonly shadow: Readonly<PaintShadow> | undefined
}

/** Object that receives the fonts instead of the stream. */
interface FontReceiver {
  /** Page that is being written. */
  page: MetafilePage | undefined
  setFont(font: Readonly<FontRecord>): void
}

const identity: Readonly<Matrix2D> = Object.freeze(new Matrix2D())
const black: FillColor = { red: 0, green: 0, blue: 0, alpha: 255 }
const plainPen: Pen = { color: black, width: 0, dashes: [], shape: { join: 'miter', cap: 'butt', miterLimit: 10 } }
const micrometresPerMm = 1000
/**
 * Largest number of times that pages are drawn while pictures and fonts are loading. Other code can load more of them
 * meanwhile.
 */
const mostRounds = 4
const opaque = 255

/**
 * Renderer that writes pages as one stream of commands, for printing or conversion. `StreamPlayer` draws the stream.
 * Marks that only help on a screen are left out, and so is everything with a size that isn't finite or a transform that
 * flattens it.
 */
export class DocumentRenderer extends PaperRenderer implements RendererBase {
  readonly kind: RendererKind = 'commandStream'
  readonly stream = new MemoryStream()
  readonly pages: MetafilePage[] = []
  /**
   * Pictures that the stream refers to. A caller that passes the stream out of the page must also pass them, because
   * pictures that were just inserted aren't in any file yet.
   */
  readonly pictures = new Set<string>()
  fontReceiver: FontReceiver | undefined = undefined

  private page = new MetafilePage(0, 0, this.stream)
  private path = new PathWriter(this.page, this.stream)
  private pen = plainPen
  private brush = black
  private texture: { readonly image: string; readonly mode: TextureMode } | undefined = undefined
  private currentTransform = identity
  /** Whether drawing has a visible result. False if the transform flattens everything or isn't finite. */
  private isShown = true
  private shadow: Readonly<PaintShadow> | undefined = undefined
  private states: DrawingState[] = []
  private marks: RendererCommand[] = []

  // Pages

  /** Begins a page. Lengths are in mm. */
  beginPage(width: number, height: number): void {
    const { stream, pages, fontReceiver } = this
    this.page = new MetafilePage(finite(width), finite(height), stream)
    pages.push(this.page)
    if (fontReceiver) fontReceiver.page = this.page
    commands.pageStart.write(stream)
    commands.pageWidth.write(stream, this.page.width)
    commands.pageHeight.write(stream, this.page.height)
    this.pen = plainPen
    this.brush = black
    this.texture = this.shadow = undefined
    this.currentTransform = identity
    this.isShown = true
    this.states = []
    this.marks = []
    this.path = new PathWriter(this.page, stream)
  }

  endPage(): void {
    commands.pageEnd.write(this.stream)
  }

  writeStrings(strings: DocumentStrings): void {
    commands.documentStrings.write(this.stream, strings)
  }

  /** Writes the outline of the document. Must be called after the last page. */
  writeOutline(entries: readonly OutlineEntry[]): void {
    const { stream } = this
    if (entries.length === 0) return
    const start = stream.pos + 1
    commands.documentOutline.write(stream, 0, entries)
    const end = stream.pos
    stream.seek(start)
    stream.writeInt32(end - start)
    stream.seek(end)
  }

  /**
   * Calls `draw`, which writes pages, and returns its result. If pictures or fonts were still loading, waits for them
   * and draws the same pages again: a newly loaded font can show that another one is needed. Whatever doesn't load in
   * time is left out.
   */
  async drawWhenLoaded<Result>(draw: () => Result): Promise<Result> {
    const start = this.stream.pos
    const pageCount = this.pages.length
    for (let round = 1; ; round++) {
      const drawn = draw()
      const version = fontsVersion()
      const pictures = imageLoader.pending
      const loading = Promise.all([pictures, new Promise<void>(done => loadMissingFonts(done))])
      const hasCome = (await withinTime(loading, longestPictureWait)) !== undefined
      if (!hasCome || (!pictures && fontsVersion() === version) || round === mostRounds) return drawn
      this.stream.seek(start)
      this.pages.length = pageCount
    }
  }

  // Pen and brush

  setPenColor(red: number, green: number, blue: number, alpha: number): void {
    this.pen = { ...this.pen, color: { red, green, blue, alpha } }
  }

  setPenWidth(micrometres: number): void {
    this.pen = { ...this.pen, width: finite(micrometres / micrometresPerMm) }
  }

  setDashPattern(lengths: readonly number[]): void {
    this.pen = { ...this.pen, dashes: lengths.every(Number.isFinite) ? lengths : [] }
  }

  setLineShape(shape: Readonly<LineShape>): void {
    this.pen = { ...this.pen, shape }
  }

  setBrushColor(red: number, green: number, blue: number, alpha: number): void {
    this.brush = { red, green, blue, alpha }
    this.texture = undefined
    this.page.setBrushColor(this.brush, this.globalAlpha)
  }

  /** Sets a picture as the brush. If it isn't available, nothing is painted, as on a canvas. */
  setBrushTexture(image: string, mode: number): void {
    const source = this.findPicture(image)
    if (source === undefined) return this.setBrushColor(0, 0, 0, 0)
    const shown = mode === TextureMode.Stretch ? TextureMode.Stretch : TextureMode.Tile
    this.texture = { image: source, mode: shown }
    this.page.setBrushTexture(source, shown, this.globalAlpha * opaque)
  }

  /** Sets the shadow, and writes it immediately because renderers apply it to paths that are built from then on. */
  setShadow(shadow?: Readonly<PaintShadow>): void {
    this.shadow = shadow
    this.page.setShadow(shadow)
  }

  // Transform and state

  transform(a: number, b: number, c: number, d: number, e: number, f: number): void {
    this.currentTransform = new Matrix2D(a, b, c, d, e, f)
    const size = a * d - b * c
    this.isShown = size !== 0 && Number.isFinite(size + e + f)
    if (this.isShown) this.page.setTransform(this.currentTransform)
  }

  saveState(): void {
    const { currentTransform: transform, path, integerGrid, pen, shadow } = this
    this.states.push({ transform, clipCount: path.clipCount, integerGrid, shape: pen.shape, shadow })
  }

  /** Restores the last saved state. A stream has no saved states, so everything that has changed is written again. */
  restoreState(): void {
    const state = this.states.pop()
    if (!state) return
    // Clips that are written again must not cast a shadow.
    this.page.setShadow(undefined)
    this.path.keepClips(state.clipCount)
    this.pen = { ...this.pen, shape: state.shape }
    this.setShadow(state.shadow)
    this.integerGrid = state.integerGrid
    this.setTransformMatrix(state.transform)
  }

  // Paths

  beginPath(): void {
    this.path.begin(this.isShown ? this.currentTransform : identity)
  }

  moveTo(x: number, y: number): void {
    this.pathPoints?.push({ x, y })
    if (this.isShown) this.path.moveTo(this.currentTransform, x, y)
  }

  lineTo(x: number, y: number): void {
    this.pathPoints?.push({ x, y })
    if (this.isShown) this.path.lineTo(this.currentTransform, x, y)
  }

  quadTo(controlX: number, controlY: number, x: number, y: number): void {
    this.pathPoints?.push({ x: controlX, y: controlY }, { x, y })
    if (this.isShown) this.path.quadTo(this.currentTransform, controlX, controlY, x, y)
  }

  curveTo(control1X: number, control1Y: number, control2X: number, control2Y: number, x: number, y: number): void {
    this.pathPoints?.push({ x: control1X, y: control1Y }, { x: control2X, y: control2Y }, { x, y })
    if (this.isShown) this.path.curveTo(this.currentTransform, control1X, control1Y, control2X, control2Y, x, y)
  }

  closePath(): void {
    if (this.isShown) this.path.close(this.currentTransform)
  }

  endPath(): void {
    this.path.end()
  }

  rect(x: number, y: number, width: number, height: number): void {
    this.beginPath()
    const { path, currentTransform: transform, isShown } = this
    if (!isShown || !Number.isFinite(x + y + width + height)) return
    path.moveTo(transform, x, y)
    path.lineTo(transform, x + width, y)
    path.lineTo(transform, x + width, y + height)
    path.lineTo(transform, x, y + height)
    path.close(transform)
  }

  addClipRect(x: number, y: number, width: number, height: number): void {
    this.beginClipPath()
    this.rect(x, y, width, height)
    this.endClipPath()
  }

  beginClipPath(): void {
    this.path.beginClip()
  }

  endClipPath(): void {
    this.path.endClip()
  }

  // Painting

  stroke(): void {
    if (!this.isReady()) return
    this.page.setPen(this.pen, this.globalAlpha)
    commands.paint.write(this.stream, PaintFlag.Stroke)
  }

  fill(): void {
    if (!this.isReady()) return
    const { texture } = this
    if (texture) this.page.setBrushTexture(texture.image, texture.mode, this.globalAlpha * opaque)
    else this.page.setBrushColor(this.brush, this.globalAlpha)
    commands.paint.write(this.stream, PaintFlag.Fill)
  }

  fillRect(x: number, y: number, width: number, height: number): void {
    this.path.keepPath(() => {
      this.rect(x, y, width, height)
      this.fill()
    })
  }

  /** Writes the current transform. Returns false if nothing would be visible. */
  private isReady(): boolean {
    if (!this.isShown) return false
    this.page.setTransform(this.currentTransform)
    return true
  }

  private findPicture(id: string, colors?: TwoColors): string | undefined {
    const image = imageLoader.request(id)
    if (!image) return undefined
    const inColors = colors && addressInColors(image, colors)
    if (inColors !== undefined) return this.findPicture(inColors)
    const { address = id } = imageLoader.find(id) ?? {}
    const source = mediaAddressFor(address) ?? address
    this.pictures.add(source)
    return source
  }

  drawImage(image: string, x: number, y: number, width: number, height: number, colors?: TwoColors): void {
    const source = this.findPicture(image, colors)
    if (source === undefined || !Number.isFinite(x + y + width + height) || !this.isReady()) return
    if (this.globalAlpha >= 1) return commands.image.write(this.stream, source, x, y, width, height)
    const { texture } = this
    this.texture = { image: source, mode: TextureMode.Stretch }
    this.fillRect(x, y, width, height)
    this.texture = texture
  }

  fillTexture(texture: Readonly<TextureFill>): void {
    const { matrix, image, colors, alpha, scaleX, scaleY, offsetX, offsetY, flipHorizontal, flipVertical } = texture
    const source = this.findPicture(image, colors)
    if (source === undefined || !this.isReady()) return
    const numbers = matrix ? [matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f] : []
    if (![...numbers, scaleX, scaleY, offsetX, offsetY].every(Number.isFinite)) return
    const opacity = finite(alpha) * this.globalAlpha
    const tiling = [scaleX, scaleY, offsetX, offsetY] as const
    commands.brushTiles.write(this.stream, numbers, source, opacity, ...tiling, flipHorizontal, flipVertical)
    this.fillSpecially()
  }

  fillGradient({ box, stops, shade }: Readonly<GradientFill>): void {
    if (!this.isReady()) return
    const shown = stops.map(({ position, color }) => ({ position, color: this.withOpacity(color) }))
    const { angle, scale } = 'angle' in shade ? shade : { angle: 0, scale: false }
    const [kind, focus] = 'path' in shade ? [shade.path, shade.focus] : (['linear', box] as const)
    commands.brushGradient.write(this.stream, ...sides(box), shown, kind, angle, scale, ...sides(focus))
    this.fillSpecially()
  }

  fillPattern({ pattern, foreground, background, box }: Readonly<PatternFill>): void {
    if (!this.isReady()) return
    const [front, back] = [this.withOpacity(foreground), this.withOpacity(background)]
    const colors = [packColor(front), alphaByte(front.alpha), packColor(back), alphaByte(back.alpha)] as const
    commands.brushPattern.write(this.stream, pattern, ...colors, ...sides(box))
    this.fillSpecially()
  }

  private withOpacity(color: FillColor): FillColor {
    return { ...color, alpha: color.alpha * this.globalAlpha }
  }

  /** Fills the path with the brush that has just been written. */
  private fillSpecially(): void {
    this.page.forgetBrush()
    commands.paint.write(this.stream, PaintFlag.Fill)
  }

  // Lines of tables and borders

  protected strokeLine(x1: number, y1: number, x2: number, y2: number, width: number): void {
    const { pen } = this
    this.pen = { ...pen, width, shape: plainPen.shape }
    this.beginPath()
    if (Number.isFinite(x1 + y1 + x2 + y2)) {
      this.path.moveTo(this.currentTransform, x1, y1)
      this.path.lineTo(this.currentTransform, x2, y2)
    }
    this.stroke()
    this.endPath()
    this.pen = pen
  }

  // Text

  /** `isForced` sets the font here even if there is a `fontReceiver`. */
  override setFont(font: Readonly<FontRecord>, isForced = false): void {
    if (this.fontReceiver && !isForced) this.fontReceiver.setFont(font)
    else super.setFont(font)
  }

  setFontByName(name: string, size: number, style: FontStyle): void {
    this.page.setFont(name, finite(size), style)
  }

  /** Returns undefined, because the painted pixels aren't known here. */
  fillText(text: string, x: number, y: number): PixelBounds | undefined {
    if (!this.isReadyForText(x, y)) return undefined
    const { remapping } = this.page
    const shown = remapping
      ? Array.from(text, character => String.fromCodePoint(remapSymbolChar(character.codePointAt(0)!, remapping)))
      : [text]
    commands.text.write(this.stream, shown.join(''), x, y)
    return undefined
  }

  fillGlyph(glyph: number, x: number, y: number, codePoints: readonly number[] = []): void {
    if (this.isReadyForText(x, y)) commands.glyph.write(this.stream, glyph, x, y, codePoints)
  }

  private isReadyForText(x: number, y: number): boolean {
    if (!Number.isFinite(x + y) || !this.isReady()) return false
    this.page.setBrushColor(this.brush, this.globalAlpha)
    return true
  }

  // Marks

  beginCommand(command: RendererCommand): void {
    this.marks.push(command)
    commands.beginMark.write(this.stream, command)
  }

  endCommand(): void {
    const mark = this.marks.pop()
    if (mark !== undefined) commands.endMark.write(this.stream, mark)
  }
}

function finite(value: number): number {
  return Number.isFinite(value) ? value : 0
}

const sides = ({ x, y, width, height }: FillBox) => [x, y, width, height] as const
