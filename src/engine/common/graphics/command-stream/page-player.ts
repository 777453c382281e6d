/*
 * Turns the decoded commands of one page into calls on a renderer. Most commands act at once, but
 * their arguments are also kept where a later command needs them: colour and alpha arrive
 * separately, and removing clips discards renderer state that then has to be set again. Path
 * commands are drawn and recorded together, so that a fill can inspect the coordinates or draw the
 * path a second time. Brush commands only choose the function that `paint` later calls to fill the
 * path.
 */
import { millimetresPerPixel } from '../../base/constants/units'
import { FontStyle } from '../../libfont/font-types'
import { mapFontName } from '../../libfont/selection/font-selector'
import { Matrix2D } from '../matrix-2d'
import type { FillBox, RendererBase } from '../renderer-base'
import {
  BrushType,
  ClipEnd,
  PaintFlag,
  TextureMode,
  unpackColor,
  type CommandArgs,
  type CommandHandlers,
} from './metafile-commands'

/** Draws the commands of one page. The renderer must have a saved state, which is restored to remove the clips. */
export class PagePlayer implements CommandHandlers {
  private readonly renderer: RendererBase
  /** Size of a pixel in mm. Rectangles that are at least this large are aligned to whole pixels. */
  private readonly pixel: number
  /**
   * Colour and alpha come in separate commands. Both are kept, so that a change of one is combined
   * with the latest value of the other.
   */
  private pen = { color: 0, alpha: 255 }
  private brush = { color: 0, alpha: 255 }
  /**
   * Read only when a path is filled, so the image and the mode may arrive in either order, before
   * or after the brush type.
   */
  private texture: { image: string; mode: TextureMode } = { image: '', mode: TextureMode.Stretch }
  /** Fills the current path with the current brush. */
  private fillPath: () => void
  private font: { name: string; size: number; style: FontStyle } = { name: '', size: 10, style: FontStyle.Regular }
  /**
   * Whether the renderer has the font with this name, and so can draw its glyphs by index. Undefined if not known yet.
   */
  private hasFont: boolean | undefined = undefined
  /**
   * Latest transform, at first the identity. Elements 0 and 3 scale, 1 and 2 rotate or skew.
   */
  private matrix: CommandArgs<'transform'> = [1, 0, 0, 1, 0, 0]
  /**
   * Stays undefined until the command occurs, so that `endClip` leaves the renderer's own line
   * shape alone on pages that never set one.
   */
  private shape: CommandArgs<'lineShape'> | undefined = undefined
  private shade: CommandArgs<'shadow'> | undefined = undefined
  /** Steps of the current path, for brushes that need it twice. */
  private steps: (() => void)[] = []
  /** Coordinates of the current path, including control points. */
  private points: number[] = []

  /**
   * With the default of Infinity no finite rectangle is large enough to be aligned, so every plain
   * fill uses the path itself.
   */
  constructor(renderer: RendererBase, pixel = Infinity) {
    this.renderer = renderer
    this.pixel = pixel
    this.fillPath = () => this.fillPlainly()
  }

  // Pen and brush

  penColor(color: number): void {
    this.pen.color = color
    this.applyPen()
  }

  penAlpha(alpha: number): void {
    this.pen.alpha = alpha
    this.applyPen()
  }

  private applyPen(): void {
    const { red, green, blue, alpha } = unpackColor(this.pen.color, this.pen.alpha)
    this.renderer.setPenColor(red, green, blue, alpha)
  }

  penWidth(width: number): void {
    // The renderer expects thousandths of the stream's unit: a width of 0.5 becomes 500.
    this.renderer.setPenWidth(width * 1000)
  }

  penDash(lengths: readonly number[]): void {
    this.renderer.setDashPattern(lengths)
  }

  lineShape(...shape: CommandArgs<'lineShape'>): void {
    this.shape = shape
    const [join, cap, miterLimit] = shape
    this.renderer.setLineShape({ join, cap, miterLimit })
  }

  brushType(type: CommandArgs<'brushType'>[0]): void {
    // Replaces any gradient, pattern or tile fill that was set before, since they all share
    // `fillPath`. Types other than Texture fill with the plain colour.
    this.fillPath = type === BrushType.Texture ? () => this.fillWithTexture() : () => this.fillPlainly()
  }

  brushColor(color: number): void {
    this.brush.color = color
    this.applyBrush()
  }

  brushAlpha(alpha: number): void {
    this.brush.alpha = alpha
    this.applyBrush()
  }

  private applyBrush(): void {
    const { red, green, blue, alpha } = unpackColor(this.brush.color, this.brush.alpha)
    this.renderer.setBrushColor(red, green, blue, alpha)
  }

  texturePath(image: string): void {
    this.texture.image = image
  }

  textureMode(mode: TextureMode): void {
    this.texture.mode = mode
  }

  brushGradient(...[x, y, width, height, stops, kind, angle, scale, ...focus]: CommandArgs<'brushGradient'>): void {
    // Only a linear gradient uses `angle` and `scale`. For other kinds the remaining arguments are
    // x, y, width and height of the focus box.
    const shade = kind === 'linear' ? { angle, scale } : { path: kind, focus: boxOf(...focus) }
    this.fillPath = () => this.renderer.fillGradient({ box: boxOf(x, y, width, height), stops, shade })
  }

  brushPattern(...[pattern, front, frontAlpha, back, backAlpha, ...box]: CommandArgs<'brushPattern'>): void {
    const foreground = unpackColor(front, frontAlpha)
    const background = unpackColor(back, backAlpha)
    this.fillPath = () => this.renderer.fillPattern({ pattern, foreground, background, box: boxOf(...box) })
  }

  brushTiles(...[numbers, image, alpha, ...tiling]: CommandArgs<'brushTiles'>): void {
    const [scaleX, scaleY, offsetX, offsetY, flipHorizontal, flipVertical] = tiling
    const tiles = { image, alpha, scaleX, scaleY, offsetX, offsetY, flipHorizontal, flipVertical }
    // The matrix is optional: unless exactly six numbers are given, the property is left out
    // altogether.
    const matrix = numbers.length === 6 ? { matrix: new Matrix2D(...numbers) } : {}
    this.fillPath = () => this.renderer.fillTexture({ ...tiles, ...matrix })
  }

  shadow(...shade: CommandArgs<'shadow'>): void {
    this.shade = shade
    const [isOn, x, y, blur, color, alpha] = shade
    this.renderer.setShadow(isOn ? { x, y, blur, color: unpackColor(color, alpha) } : undefined)
  }

  // Paths

  private step(draw: () => void, ...points: readonly number[]): void {
    // Points must be passed as pairs of x and y, because `fillWithTexture` takes even indexes for
    // x and odd ones for y. A moveTo and a curveTo together add 2 + 6 = 8 numbers.
    this.steps.push(draw)
    this.points.push(...points)
    draw()
  }

  beginPath(): void {
    // Cleared before the new step is added, so that the first recorded step is beginPath itself
    // and a replay starts a fresh path.
    this.steps = []
    this.points = []
    this.step(() => this.renderer.beginPath())
  }

  moveTo(x: number, y: number): void {
    this.step(() => this.renderer.moveTo(x, y), x, y)
  }

  lineTo(x: number, y: number): void {
    this.step(() => this.renderer.lineTo(x, y), x, y)
  }

  curveTo(...points: CommandArgs<'curveTo'>): void {
    this.step(() => this.renderer.curveTo(...points), ...points)
  }

  closePath(): void {
    this.step(() => this.renderer.closePath())
  }

  endPath(): void {
    // Without steps no path counts as open, so a following transform is applied but not recorded.
    this.steps = []
    this.renderer.endPath()
  }

  paint(flags: number): void {
    // The fill comes first, so that the stroke lies on top of it. Each fill must leave the current
    // path in place for the stroke.
    if (flags & PaintFlag.Fill) this.fillPath()
    if (flags & PaintFlag.Stroke) this.renderer.stroke()
  }

  private fillPlainly(): void {
    const { renderer, points, steps, matrix, pixel } = this
    // The corners are expected in the order top left, top right, bottom right, bottom left. The
    // defaults only serve shorter paths, which the length check rejects.
    const [left = 0, top = 0, right = 0, y1 = 0, x2 = 0, bottom = 0, x3 = 0, y3 = 0] = points
    // Eight numbers alone don't prove a rectangle, as a moveTo with a curveTo has as many but
    // fewer steps. A transform within the path adds a step, so such a path is filled normally.
    const isRectangle = points.length === 8 && steps.length === stepsOfRectangle
    const isUpright = left === x3 && right === x2 && top === y1 && bottom === y3 && matrix[1] === 0 && matrix[2] === 0
    const [width, height] = [right - left, bottom - top]
    // The sides are signed: one that is negative after scaling fails the test and the path is
    // filled normally. A width of 2 at scale 0.5 counts as 1 mm.
    const isLarge = Math.min(width * matrix[0], height * matrix[3]) >= pixel
    if (!isRectangle || !isUpright || !isLarge) return renderer.fill()
    // The grid is on for this one rectangle only. Left on, it would also shift the shapes and
    // texts that follow.
    renderer.setIntegerGrid(true)
    renderer.fillRect(left, top, width, height)
    renderer.setIntegerGrid(false)
  }

  private replayPath(): void {
    for (const draw of this.steps) draw()
  }

  /** Fills the path with a picture, which is stretched to the box around the path or repeated in its own size. */
  private fillWithTexture(): void {
    const { renderer, points, brush } = this
    const { image, mode } = this.texture
    // Without points there is no box to stretch the picture to: `rangeOf` would return infinite
    // limits.
    if (points.length === 0) return
    const { globalAlpha } = renderer
    // The brush's alpha is multiplied into the current one, so 51 of 255 at a global alpha of 1
    // gives 0.2. The old value is put back at the end.
    renderer.globalAlpha = (globalAlpha * brush.alpha) / 255
    if (mode === TextureMode.Tile) {
      const scale = millimetresPerPixel
      const tiling = { scaleX: scale, scaleY: scale, offsetX: 0, offsetY: 0 }
      renderer.fillTexture({ image, alpha: 1, ...tiling, flipHorizontal: false, flipVertical: false })
    } else {
      // Control points count too, so the box can be larger than the visible curve.
      const [left, right] = rangeOf(points.filter((_, index) => index % 2 === 0))
      const [top, bottom] = rangeOf(points.filter((_, index) => index % 2 === 1))
      // The saved state confines the clip to this picture. Restoring it removes the clip again.
      renderer.saveState()
      renderer.beginClipPath()
      this.replayPath()
      renderer.endClipPath()
      renderer.drawImage(image, left, top, right - left, bottom - top)
      renderer.restoreState()
      // Building the clip replaced the current path, so it is drawn again for a stroke that may
      // follow.
      this.replayPath()
    }
    renderer.globalAlpha = globalAlpha
  }

  image(...[image, x, y, width, height]: CommandArgs<'image'>): void {
    this.renderer.drawImage(image, x, y, width, height)
  }

  // Transform and clips

  transform(...matrix: CommandArgs<'transform'>): void {
    this.matrix = matrix
    const apply = (): void => this.renderer.transform(...matrix)
    // Within a path the transform is recorded as well, so that a replay places each point under
    // the same matrix as the first time.
    if (this.steps.length > 0) this.step(apply)
    else apply()
  }

  beginClip(): void {
    this.renderer.beginClipPath()
  }

  endClip(end: CommandArgs<'endClip'>[0]): void {
    const { renderer, matrix, shape, shade } = this
    if (end === ClipEnd.Clip) {
      this.steps = []
      renderer.endClipPath()
      return
    }
    // Restoring removes all clips at once. The state is saved again before anything is set, so
    // that the next removal returns to the same clean start, and then the transform, line shape
    // and shadow are put back.
    renderer.restoreState()
    renderer.saveState()
    renderer.transform(...matrix)
    if (shape) this.lineShape(...shape)
    if (shade) this.shadow(...shade)
  }

  // Text

  fontName(name: string): void {
    this.font.name = name
    this.hasFont = undefined
  }

  fontSize(size: number): void {
    this.font.size = size
  }

  fontStyle(style: FontStyle): void {
    this.font.style = style
    this.hasFont = undefined
  }

  text(text: string, x: number, y: number): void {
    const { name, size, style } = this.font
    this.renderer.setFontByName(name, size, style)
    this.renderer.fillText(text, x, y)
  }

  glyph(glyph: number, x: number, y: number, codePoints: readonly number[]): void {
    const { name, size, style } = this.font
    // Looked up once per name and style; the size doesn't matter. Glyph indexes are only valid in
    // the very font they were written for, so if another family would replace it, the characters
    // are drawn as text instead.
    this.hasFont ??= mapFontName(name, style)?.family.name === name
    this.renderer.setFontByName(name, size, style)
    if (this.hasFont) this.renderer.fillGlyph(glyph, x, y, codePoints)
    else this.renderer.fillText(textOf(codePoints), x, y)
  }

  // Marks

  beginMark(command: CommandArgs<'beginMark'>[0]): void {
    this.renderer.beginCommand(command)
  }

  endMark(): void {
    this.renderer.endCommand()
  }
}

/** Number of steps of a rectangular path: beginPath, four corners and closePath. */
const stepsOfRectangle = 6

/** Returns the text of the code points without invalid ones. */
function textOf(codePoints: readonly number[]): string {
  // `String.fromCodePoint` throws a RangeError for numbers outside this range, which would end the
  // page.
  const characters = codePoints.filter(code => code >= 0 && code <= 0x10ffff)
  return characters.map(code => String.fromCodePoint(code)).join('')
}

const boxOf = (x: number, y: number, width: number, height: number): FillBox => ({ x, y, width, height })

function rangeOf(values: readonly number[]): readonly [number, number] {
  return values.reduce(([least, most], value) => [Math.min(least, value), Math.max(most, value)], [Infinity, -Infinity])
}
