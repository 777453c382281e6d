/** Draws the text of a cell line by line. */
import { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { BidiReorderQueue } from '../../../common/libfont/bidi-queue'
import { NoGrapheme } from '../../../common/libfont/font-types'
import { CellUnderline, CellVertAlign } from '../../format/cell-font'
import type { CellTextLayout } from './cell-text-layout'
import type { DrawingContext } from './drawing-context'
import type { ShownFont } from './shown-font'
import { CharacterMark, isBlank, type TextLine } from './text-lines'

/**
 * Draws the lines of a text in an area that begins at (x, y) and has the given width, all in pixels. `defaultColor`
 * (0xRRGGBB) is used for characters without a colour. `lineGap` is additional space between lines.
 */
export function drawText(
  layout: CellTextLayout,
  x: number,
  y: number,
  width: number,
  defaultColor = 0,
  lineGap = 0,
): void {
  layout.defaultColor = defaultColor
  alignLines(layout, width)
  const { context, clip, lines } = layout
  if (clip) context.beginTextClip(clip.left, clip.top, clip.right, clip.bottom)
  let top = y
  for (const line of lines) {
    const bottom = top + line.height * context.zoom
    if (!clip || (bottom > clip.top && top < clip.bottom)) {
      const baseline = top + line.baseline * context.zoom
      drawLine(layout, line, placeBesideObstacle(layout, line, x + line.x, baseline), baseline, width)
    }
    top = bottom + lineGap
  }
  if (clip) context.endTextClip()
}

function placeBesideObstacle({ obstacle, flags }: CellTextLayout, line: TextLine, x: number, baseline: number): number {
  if (!obstacle || baseline < obstacle.top || baseline > obstacle.bottom) return x
  const { left, right, from = -Infinity, to = Infinity } = obstacle
  return flags.align === 'right'
    ? Math.min(x, Math.max(left - line.width, from))
    : Math.max(x, Math.min(right, to - line.width))
}

/** Sets where each line begins in an available width in pixels. */
export function alignLines({ flags, lines }: CellTextLayout, width: number): void {
  const { align = 'left' } = flags
  for (const line of lines) {
    const rest = width - line.width
    line.x = align === 'right' ? rest : align === 'center' ? Math.round(rest / 2) : 0
  }
}

/** Draws the characters of one line. */
class CharacterDrawer {
  private readonly layout: CellTextLayout
  private readonly baseline: number
  /** Additional width of each blank in a justified line, in pixels. */
  private readonly blankExtra: number
  private x: number
  private fontIndex = -1
  /** Distance from the baseline of the line down to that of the current font, in pixels. */
  private shift = 0
  private readonly queue = new BidiReorderQueue<number>(index => this.drawChar(index))

  constructor(layout: CellTextLayout, x: number, baseline: number, blankExtra: number) {
    this.layout = layout
    this.x = x
    this.baseline = baseline
    this.blankExtra = blankExtra
  }

  /** Draws the characters from `first` up to, but not including, `end`. Both are indexes in reading order. */
  drawChars(first: number, end: number): void {
    const { codePoints, flags } = this.layout
    let isPlain = flags.direction !== 'rtl'
    for (let index = first; index < end && isPlain; index++) isPlain = codePoints[index]! < firstRightToLeft
    if (isPlain) {
      for (let index = first; index < end; index++) this.drawChar(index)
      return
    }
    for (let index = first; index < end; index++) this.queue.add(index, codePoints[index]!)
    this.queue.flush(flags.direction)
  }

  /**
   * Draws one character to the right of the previous one. Characters that are mirrored in right-to-left text already
   * have their mirrored glyphs.
   */
  private drawChar(index: number): void {
    const { codePoints, widths, glyphs, marks, fontIndexes, fonts, clip, context } = this.layout
    const left = this.x
    const width = widths[index]! + (this.blankExtra > 0 && isBlank(codePoints[index]!) ? this.blankExtra : 0)
    this.x += width
    if (marks[index]! & CharacterMark.Skip) return
    if (clip && (this.x < clip.left || left > clip.right)) return
    const fontIndex = fontIndexes[index]!
    const font = fonts[fontIndex]!
    if (fontIndex !== this.fontIndex) this.useFont(fontIndex, font)
    const glyph = glyphs[index]!
    const baseline = this.baseline + this.shift
    if (glyph !== NoGrapheme) context.fillGrapheme(glyph, left, baseline, font.record.size)
    if (font.underline !== CellUnderline.none || font.isStruck) this.drawLines(font, left, width)
  }

  private useFont(fontIndex: number, font: ShownFont): void {
    const { context, colors, defaultColor } = this.layout
    this.fontIndex = fontIndex
    context.setFillColor(colors[fontIndex] ?? defaultColor)
    this.shift = 0
    if (font.verticalAlign !== CellVertAlign.baseline) {
      const { baseline, scriptOffset } = this.layout.lineSizesOf(font)
      this.shift = (scriptOffset - baseline) * context.zoom
    }
  }

  /** Draws the lines below and through a character. */
  private drawLines({ underline, isStruck, size }: ShownFont, x: number, width: number): void {
    const { context, clip } = this.layout
    const left = clip ? Math.max(x, clip.left) : x
    const right = clip ? Math.min(x + width, clip.right) : x + width
    if (right <= left) return
    const em = (size / 72) * context.resolutionY * context.zoom
    const thickness = Math.max(1, Math.round(em / 16))
    const drawLine = (from: number): void => {
      const top = Math.round(from)
      const isInside = !clip || (top >= clip.top && top + thickness <= clip.bottom)
      if (isInside) context.fillRect(left, top, right - left, thickness)
    }
    if (isStruck) drawLine(this.baseline + this.shift - em * 0.28)
    if (underline === CellUnderline.none) return
    const isAccounting = underline === CellUnderline.singleAccounting || underline === CellUnderline.doubleAccounting
    const top = this.baseline + em * (isAccounting ? 0.16 : 0.1)
    drawLine(top)
    if (underline === CellUnderline.double || underline === CellUnderline.doubleAccounting)
      drawLine(top + 2 * thickness)
  }
}

/**
 * Smallest code point that can belong to right-to-left text. Lines that only contain smaller ones are drawn without
 * reordering, unless the direction of the text is set to right-to-left.
 */
const firstRightToLeft = 0x590

function drawLine(layout: CellTextLayout, line: TextLine, x: number, baseline: number, width: number): void {
  const { codePoints, flags, context } = layout
  const drawer = new CharacterDrawer(
    layout,
    x,
    context.hasWholePixels ? Math.round(baseline) : baseline,
    flags.align === 'justify' ? blankExtra(layout, line, width) : 0,
  )
  drawer.drawChars(line.first, Math.min(line.last + 1, codePoints.length))
}

/**
 * Returns the additional width of each blank in a justified line. It is 0 in the last line of a paragraph, which is not
 * justified.
 */
function blankExtra({ codePoints, marks }: CellTextLayout, line: TextLine, width: number): number {
  if (!(marks[line.last + 1]! & CharacterMark.Wrap) || line.width >= width) return 0
  let last = line.last
  while (last > line.first && isBlank(codePoints[last]!)) last--
  let count = 0
  for (let index = line.first; index < last; index++) if (isBlank(codePoints[index]!)) count++
  return count > 0 ? (width - line.width) / count : 0
}

/**
 * Rotates everything that is drawn next by an angle in degrees, clockwise around (x + dx, y + dy). This point becomes
 * (0, 0). If there is a `target`, it is rotated instead of the layout's context. `context.resetTransform` ends the
 * rotation.
 */
export function setRotation(
  layout: CellTextLayout,
  target: RendererBase | undefined,
  angle: number,
  x: number,
  y: number,
  dx = 0,
  dy = 0,
): void {
  const { context } = layout
  layout.angle = angle
  const rotation = new Matrix2D().rotate((angle * Math.PI) / 180)
  if (target) target.setTransformMatrix(rotation.translate(...inMillimetres(context, x + dx, y + dy)))
  else context.setTransform(rotation.translate(x + dx, y + dy))
}

function inMillimetres(context: DrawingContext, x: number, y: number): [x: number, y: number] {
  return [x * context.millimetresPerPixelX, y * context.millimetresPerPixelY]
}
