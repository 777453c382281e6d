/*
 * Paints the marks that an editor shows around the content: lock brackets and frames, anchor and
 * comment icons, bars, labels and the tint of a page. Marks with a position convert it to device
 * pixels, so that lines stay sharp and icons keep their size at any zoom. They then paint through
 * `paintMark`, which shields the renderer's context from their settings. The lock marks all end in
 * `drawLockLines`. Only the text of a label is drawn by the renderer itself, in mm, so
 * `drawLabelBox` puts the renderer's brush and font back on its own.
 */
import { millimetresPerInch } from '../base/constants/units'
import { platform } from '../base/platform'
import type { CanvasGraphics } from './canvas-graphics'
import { fillPixelLine } from './canvas-lines'
import { isUpright, pixelAt } from './canvas-paths'
import { areAnchorsShown, isLockShown } from './drawing-marks'
import { AnchorIconSize, paintAnchorIcon, paintCommentIcon } from './editor-icons'
import { editorSkin } from './editor-skin'
import type { Point } from './matrix-2d'
import { tracePolyline, type PaintContext } from './paint-context'
import type { LabelBox, LockMarkKind, RendererBase } from './renderer-base'
import { codePointsOf } from '../base/code-points'
import { clustersWidth, drawClusters } from '../libfont/graphemes'
import { FontTextMeasurer } from '../libfont/text-measurer'

type Graphics = CanvasGraphics<PaintContext>

const lockColors = { none: '', own: 'rgb(22,156,0)', other: 'rgb(238,53,37)' } as const

/** Length of the arms of the bracket beside a locked paragraph, in mm. */
const lockArm = 3
/** Lengths of dash and gap in the lines of lock marks, in device pixels. */
const lockDashes = [2, 1]

export function drawLockMarker(graphics: Graphics, kind: LockMarkKind, x: number, y1: number, y2: number): void {
  // Leaves a gap, because the next paragraph begins here and may be locked too.
  const bottom = y2 - 2 / graphics.coordinateTransform.d
  // At 4 device pixels per mm the bracket ends 0.5 mm above `y2`. The arms point to the right,
  // towards larger x.
  drawLockLines(graphics, kind, [
    [x, y1, x, bottom],
    [x, y1, x + lockArm, y1],
    [x, bottom, x + lockArm, bottom],
  ])
}

export function drawLockFrame(
  graphics: Graphics,
  kind: LockMarkKind,
  x: number,
  y: number,
  width: number,
  height: number,
): void {
  const right = x + width
  const bottom = y + height
  // The sides are passed as separate lines, so each one can be aligned to pixels on its own. Each
  // straight side includes its end pixel, which closes the corners.
  drawLockLines(graphics, kind, [
    [x, y, right, y],
    [x, bottom, right, bottom],
    [x, y, x, bottom],
    [right, y, right, bottom],
  ])
}

export function drawLockPolygons(
  graphics: Graphics,
  kind: LockMarkKind,
  polygons: readonly (readonly Point[])[],
): void {
  const sides = polygons.flatMap(polygon =>
    polygon.map(({ x, y }, index): LineEnds => {
      // The remainder connects the last point to the first one: in a triangle, index 2 leads to 3
      // % 3 = 0. An empty polygon has no points to map and adds no sides.
      const next = polygon[(index + 1) % polygon.length]!
      return [x, y, next.x, next.y]
    }),
  )
  drawLockLines(graphics, kind, sides)
}

type LineEnds = readonly [x1: number, y1: number, x2: number, y2: number]

function drawLockLines(graphics: Graphics, kind: LockMarkKind, lines: readonly LineEnds[]): void {
  if (!isLockShown(kind)) return
  const { fullTransform } = graphics
  paintMark(graphics, context => {
    // Both styles are needed, because straight lines are filled as pixels and slanted ones are
    // stroked.
    context.fillStyle = context.strokeStyle = lockColors[kind]
    context.setLineDash(lockDashes)
    for (const [x1, y1, x2, y2] of lines) {
      const from = { x: fullTransform.mapX(x1, y1), y: fullTransform.mapY(x1, y1) }
      const to = { x: fullTransform.mapX(x2, y2), y: fullTransform.mapY(x2, y2) }
      // Compared after rounding to pixels, so a line that is slanted by a tiny calculation error
      // still counts as straight.
      const width = pixelAt(to.x) - pixelAt(from.x)
      const height = pixelAt(to.y) - pixelAt(from.y)
      if (width === 0 || height === 0) {
        // The lines can run in either direction, so the smaller coordinates are the start.
        const start = { x: pixelAt(Math.min(from.x, to.x)), y: pixelAt(Math.min(from.y, to.y)) }
        // One of the two differences is 0, so the sum is the length with its sign. The end pixel
        // is included: from 10 to 14, or back from 14 to 10, the line covers 5 pixels. If both are
        // 0, a single pixel remains.
        const length = Math.abs(width + height) + 1
        fillPixelLine(context, { ...start, length, thickness: 1, isVertical: width === 0 }, lockDashes)
      } else strokeLine(context, [from, to])
    }
  })
}

export function drawAnchorIcon(graphics: Graphics, x: number, y: number): void {
  if (!areAnchorsShown()) return
  const { pixelRatio } = platform.screen
  const { fullTransform } = graphics
  const left = pixelAt(fullTransform.mapX(x, y))
  const top = pixelAt(fullTransform.mapY(x, y))
  // The size depends on the screen's pixel ratio only, not on the zoom.
  paintMark(graphics, context =>
    paintAnchorIcon(context, left, top, AnchorIconSize.width * pixelRatio, AnchorIconSize.height * pixelRatio),
  )
}

/** Paints the icon of a comment on a slide. `flags` combines values of `CommentIconFlag`. */
export function drawCommentIcon(graphics: Graphics, flags: number, x: number, y: number): void {
  const { fullTransform } = graphics
  const [left, top] = [pixelAt(fullTransform.mapX(x, y)), pixelAt(fullTransform.mapY(x, y))]
  paintMark(graphics, context => paintCommentIcon(context, flags, left, top, platform.screen.pixelRatio))
}

const selectedBracket = 'rgb(164,160,0)'
const plainBracket = 'rgb(127,127,127)'

export function drawBracketMark(
  graphics: Graphics,
  x: number,
  y: number,
  height: number,
  { opensRight, selected }: { opensRight: boolean; selected: boolean },
): void {
  const arm = (isUpright(graphics.fullTransform) ? 4 : 3) * (opensRight ? 1 : -1)
  // The arm is given in pixels but `barEnds` expects page units. At 4 pixels per mm, an arm of 4
  // pixels becomes 1 mm; it is negative if the bracket opens to the left. Both ends pass through
  // the full transform, so the arms turn together with a rotated text.
  const armLength = arm / graphics.coordinateTransform.a
  const [top, bottom] = barEnds(graphics, x, y, height)
  const [topEnd, bottomEnd] = barEnds(graphics, x + armLength, y, height)
  paintMark(graphics, context => {
    context.strokeStyle = selected ? selectedBracket : plainBracket
    context.lineWidth = 2
    // This order of points draws the arms and the bar as one open line.
    strokeLine(context, [topEnd, top, bottom, bottomEnd])
  })
}

export function drawBarMark(graphics: Graphics, x: number, y: number, height: number): void {
  paintMark(graphics, context => {
    context.strokeStyle = graphics.penColor.style
    context.lineWidth = 2
    strokeLine(context, barEnds(graphics, x, y, height))
  })
}

const labelFill = '#e1e1e1'
/** Space between the text and the border of a label, in layout pixels. */
const labelPadding = { x: 10, y: 5 } as const

export function drawLabelBox(graphics: Graphics, label: Readonly<LabelBox>): void {
  const { coordinateTransform, size, brushColor, font, invertsColors } = graphics
  const { pixelRatio } = platform.screen
  // Layout pixels per inch at the current zoom.
  const resolution = (coordinateTransform.d * millimetresPerInch) / pixelRatio
  // The font shrinks as the zoom grows, so the label keeps its size on the screen. For a font size
  // of 10, a resolution of 96 gives 20 / 2 = 10 points, and 192 gives 10 / 2 = 5. The result is a
  // multiple of half a point and never 0.
  const points = Math.max(0.5, Math.round((192 * label.fontSize) / resolution) / 2)
  const text = new LabelTextDrawer(label.text, label.fontName, points)
  const paddingX = Math.trunc(labelPadding.x * pixelRatio)
  const paddingY = Math.trunc(labelPadding.y * pixelRatio)
  const width = Math.ceil(text.width * coordinateTransform.a) + 2 * paddingX
  const height = Math.ceil(text.height * coordinateTransform.d) + 2 * paddingY
  const x = label.x * coordinateTransform.a
  // From the right, `label.x` is the distance between the right edges of the label and the
  // drawing: for a drawing 800 pixels wide, a distance of 20 and a label of 100, left is 680 plus
  // the origin.
  const left = pixelAt(coordinateTransform.e + (label.fromRight ? size.width - x - width : x))
  const y = pixelAt(coordinateTransform.mapY(0, label.y))
  const top = label.below ? y : y - height

  const lineWidth = Math.max(1, Math.round(pixelRatio))
  paintMark(graphics, context => {
    context.beginPath()
    // A stroke extends to both sides of its path, so the path is inset by half the line width.
    // With a line width of 1, a box from 10 to 110 is traced from 10.5 to 109.5 and its border
    // stays inside.
    context.rect(left + lineWidth / 2, top + lineWidth / 2, width - lineWidth, height - lineWidth)
    context.fillStyle = labelFill
    context.fill()
    context.strokeStyle = invertsColors ? labelFill : editorSkin.colors['label-border']
    context.lineWidth = lineWidth
    context.stroke()
  })

  graphics.saveState()
  graphics.invertsColors = false
  graphics.transform(1, 0, 0, 1, 0, 0)
  // The box was placed with this transform alone, so its inverse gives the position in mm at which
  // the renderer puts the text into the box. If it can't be inverted, the label stays without
  // text.
  const toMillimetres = coordinateTransform.inverse()
  if (toMillimetres) text.draw(graphics, toMillimetres.mapX(left + paddingX, 0), toMillimetres.mapY(0, top + paddingY))
  graphics.invertsColors = invertsColors
  graphics.restoreState()
  // Drawing the text has set its own gray and font, so the values read at the beginning are set
  // again.
  graphics.brushColor = brushColor
  if (font) graphics.setFontByName(font.name, font.size, font.style)
}

export function tintPage(graphics: Graphics): void {
  // A page on which nothing has been painted gets no tint.
  if (graphics.isUntouched) return
  const { size, tintColor } = graphics
  paintMark(graphics, context => {
    // Replaces the alpha that `paintMark` took from the renderer, so the transparency comes from
    // the tint colour alone.
    context.globalAlpha = 1
    context.fillStyle = tintColor.style
    context.fillRect(0, 0, size.width, size.height)
  })
}

/**
 * Returns the ends of a vertical line, in device pixels. The line is two pixels wide and covers the pixels on both
 * sides of these points.
 */
function barEnds(graphics: Graphics, x: number, y: number, height: number): [Point, Point] {
  const { fullTransform } = graphics
  const ends = [y, y + height].map(end => ({ x: fullTransform.mapX(x, end), y: fullTransform.mapY(x, end) }))
  // Upright lines are aligned to pixels so that they aren't blurred. If x is mapped to 20, the
  // line is centred on 19 and covers the pixels 18 and 19, left of the position. Rotated lines
  // keep their exact ends.
  const [top, bottom] = isUpright(fullTransform)
    ? ends.map(end => ({ x: pixelAt(end.x) - 1, y: pixelAt(end.y) }))
    : ends
  return [top!, bottom!]
}

/**
 * Calls `paint` with a context in device pixels, and restores the context afterwards except for its path. Pen and brush
 * stay unchanged.
 */
function paintMark(graphics: Graphics, paint: (context: PaintContext) => void): void {
  const { context } = graphics
  graphics.withIntegerGrid(true, () => {
    context.save()
    // The alpha of the renderer also applies to marks. Line width and dashes are reset because the
    // current pen may have changed them.
    context.globalAlpha = graphics.globalAlpha
    context.lineWidth = 1
    context.setLineDash([])
    paint(context)
    context.restore()
    // Restoring a canvas context doesn't bring back its path. The path of the mark is dropped, or
    // the next fill or stroke would paint it again.
    graphics.beginPath()
  })
}

function strokeLine(context: PaintContext, points: readonly Point[]): void {
  tracePolyline(context, points)
  context.stroke()
}

const gray = 68

/** Single line of text in a label above or beside a document. */
class LabelTextDrawer {
  /** Text width in mm. */
  readonly width: number
  /** Line height in mm. */
  readonly height: number
  private readonly measurer = new FontTextMeasurer()
  private readonly codePoints: readonly number[]
  private readonly size: number

  /** `size` is the font size in points. */
  constructor(text: string, fontName: string, size: number) {
    // The size, the code points and the font of the measurer must be set before `clusters` is
    // called for the width.
    this.size = size
    this.codePoints = codePointsOf(text)
    this.measurer.setFont({ name: fontName, size, bold: false, italic: false })
    // The widths of clusters are relative to the font size, so they are multiplied by it.
    this.width = clustersWidth(this.clusters()) * size
    this.height = this.measurer.getHeight()
  }

  /** Draws the text with the top left corner of the line at (x, y). */
  draw(renderer: RendererBase, x: number, y: number): void {
    renderer.setBrushColor(gray, gray, gray, 255)
    // Glyphs are placed on the baseline, which lies one ascent below the top of the line.
    drawClusters(this.clusters(), renderer, x, y + this.measurer.getAscent(), this.size)
  }

  private clusters() {
    return this.measurer.shape(this.codePoints).clusters
  }
}
