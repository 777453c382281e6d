import {
  c_oZylFill,
  c_oZylLineJoinType,
  LineCap,
  LineEndType,
  PathShade as PathShadeKind,
  PenAlignment,
  PresetPattern,
  RectAlignment,
  TileFlip,
  type c_oDashType,
} from '../base/constants/drawing-codes'
import { emuPerMillimetre, millimetresPerPixel } from '../base/constants/units'
import { imageLoader } from '../images/image-loader'
import type { CFillSpec, CGradientFillSpec, CPictureFillSpec } from '../drawing/format/fills'
import type { CLineEndSpec, CLineSpec } from '../drawing/format/lines'
import type { RGBA } from '../drawing/format/rgba'
import { dashPresets } from './dash-presets'
import { cutAtEnd, cutStart, drawLineEnd, FlatteningPen, sizeOnLine, type LineEnd } from './line-ends'
import { Matrix2D } from './matrix-2d'
import type { PathPen } from './path-pen'
import type {
  FillBox,
  FillColor,
  GradientFill,
  GradientStop,
  LineShape,
  PageArea,
  RendererBase,
  TwoColors,
} from './renderer-base'

/**
 * Position of a painted shape: the transform of its own coordinates, and its bounding box on the page. Lengths are in
 * mm.
 */
export interface PaintedShape {
  readonly transform: Readonly<Matrix2D>
  readonly extX: number
  readonly extY: number
  readonly bounds: PageArea
}

export interface PaintedPath {
  readonly list: { readonly fill?: string | undefined; readonly isFilled: boolean; readonly isStroked: boolean }
  /** Passes the steps of the path to `pen`. Returns false if there are none. */
  replay(pen: PathPen): boolean
}

/** Outline of a shape at one size, in the shape's own coordinates. */
export interface PaintedOutline {
  readonly geometry: object
  readonly width: number
  readonly height: number
  readonly paths: readonly PaintedPath[]
  getBounds(): PageArea | undefined
}

/** Line of something other than a drawing, such as an annotation. */
export interface OwnLine {
  /** Alternating lengths of dashes and gaps, in mm. Empty for a solid line. */
  readonly dashes: readonly number[]
  /** Fill colour of closed line ends, or undefined if they are hollow. */
  readonly endFill: FillColor | undefined
}

interface PainterOptions {
  readonly ownLine?: OwnLine | undefined
}

/** Width, in EMU, of a line that doesn't define one. */
const defaultLineWidth = 12_700
const micrometresPerMm = 1000
const opaque = 255
const wholeInFiles = 100_000
const unitsPerRadian = 10_800_000 / Math.PI
const page = Object.freeze(new Matrix2D())

/** Shades on the sides of bodies such as cubes: black or white, and its alpha. They are painted over the fill. */
const sideShades: ReadonlyMap<string | undefined, readonly [brightness: number, alpha: number]> = new Map([
  ['darken', [0, 0.4 * opaque]],
  ['darkenLess', [0, 0.2 * opaque]],
  ['lighten', [255, 0.4 * opaque]],
  ['lightenLess', [255, 0.2 * opaque]],
])

/**
 * Paints outlines with a fill and a line whose colours have been calculated. The renderer must have the shape's
 * transform, and the integer grid must be off.
 */
export class ShapePainter {
  private readonly renderer: RendererBase
  private readonly shape: PaintedShape
  private readonly brush: Readonly<CFillSpec> | undefined
  private readonly pen: Readonly<CLineSpec> | undefined
  private readonly options: PainterOptions
  private outline: PaintedOutline | undefined = undefined

  constructor(
    renderer: RendererBase,
    shape: PaintedShape,
    brush: Readonly<CFillSpec> | undefined,
    pen: Readonly<CLineSpec> | undefined,
    options: PainterOptions = {},
  ) {
    this.renderer = renderer
    this.shape = shape
    this.brush = isVisible(brush) ? brush : undefined
    this.pen = isVisible(pen?.fill) ? pen : undefined
    this.options = options
  }

  /** Paints an outline, or the box of the shape if there is none. */
  draw(outline?: PaintedOutline): void {
    if (!this.brush && !this.pen) return
    this.outline = outline
    for (const path of outline?.paths ?? [boxPath(this.shape)]) this.drawPath(path)
  }

  private drawPath(path: PaintedPath): void {
    const { renderer, brush, pen } = this
    const isFilled = brush !== undefined && path.list.isFilled
    const isStroked = pen !== undefined && path.list.isStroked
    if ((!isFilled && !isStroked) || (renderer.purpose.onlyFilledPaths && !path.list.isFilled)) return
    renderer.beginPath()
    if (!path.replay(renderer)) return renderer.endPath()
    if (isFilled) this.fill(path, brush)
    if (isStroked && !renderer.purpose.withoutStrokes) this.stroke(path, pen)
    renderer.endPath()
  }

  /** Fills the current path, which is kept. */
  private fill(path: PaintedPath, brush: Readonly<CFillSpec>): void {
    const { renderer } = this
    const { fill, transparent } = brush
    const ofPicture = fill?.type === c_oZylFill.FILL_TYPE_PICTURE ? fill.getAlpha() : undefined
    const alpha = transparent === undefined ? (ofPicture ?? wholeInFiles) / wholeInFiles : transparent / opaque
    if (fill?.type === c_oZylFill.FILL_TYPE_SOLID) {
      setBrush(renderer, fill.color.RGBA, alpha)
      renderer.fill()
    } else if (fill?.type === c_oZylFill.FILL_TYPE_GRADIENT) {
      const turns = fill.rotWithShape !== false
      this.onPageUnless(turns, () =>
        renderer.fillGradient(gradientOf(this.outline, brush, fill, this.fillBox(turns), alpha)),
      )
    } else if (fill?.type === c_oZylFill.FILL_TYPE_PATTERN) {
      renderer.fillPattern({
        pattern: fill.ftype ?? PresetPattern.cross,
        foreground: fillColor(fill.fgClr.RGBA, alpha),
        background: fillColor(fill.bgClr.RGBA, alpha),
        box: this.fillBox(true),
      })
    } else if (fill?.type === c_oZylFill.FILL_TYPE_PICTURE && renderer.kind === 'bounds') {
      // The picture may be loaded later.
      renderer.fill()
    } else if (fill?.type === c_oZylFill.FILL_TYPE_PICTURE) {
      this.fillImage(path, fill, alpha)
      renderer.beginPath()
      path.replay(renderer)
    }
    const shade = sideShades.get(path.list.fill)
    if (!shade) return
    const [brightness, amount] = shade
    renderer.setBrushColor(brightness, brightness, brightness, amount * alpha)
    renderer.fill()
  }

  /** Calls `paint` in the coordinates of the shape, or of the page if the fill doesn't rotate with its shape. */
  private onPageUnless(turns: boolean, paint: () => void): void {
    if (turns) return paint()
    this.renderer.setTransformMatrix(page)
    paint()
    this.renderer.setTransformMatrix(this.shape.transform)
  }

  /**
   * Returns the box that a fill covers: the one around the outline, or around the shape on the page if the fill doesn't
   * rotate.
   */
  private fillBox(turns: boolean): FillBox {
    const { outline, shape } = this
    if (!turns) return boxOf(shape.bounds)
    return outline ? outlineBox(outline) : { x: 0, y: 0, width: shape.extX, height: shape.extY }
  }

  /** Fills a path with a picture. Paints nothing until the picture has been loaded. */
  private fillImage(path: PaintedPath, fill: Readonly<CPictureFillSpec>, alpha: number): void {
    const { renderer } = this
    const { rasterImageId: id = '' } = fill
    if (!imageLoader.findForPainting(id)) return
    const alphaBefore = renderer.globalAlpha
    renderer.saveState()
    try {
      renderer.globalAlpha = alphaBefore * alpha
      if (fill.tile) this.fillTiles(id, fill)
      else {
        renderer.beginClipPath()
        path.replay(renderer)
        renderer.endClipPath()
        this.stretchImage(id, fill)
      }
    } finally {
      renderer.globalAlpha = alphaBefore
      renderer.restoreState()
    }
  }

  private fillTiles(image: string, fill: Readonly<CPictureFillSpec>): void {
    const { tile, rotWithShape } = fill
    const { tx = 0, ty = 0, sx = wholeInFiles, sy = wholeInFiles, flip, algn = RectAlignment.tl } = tile ?? {}
    const { width = 0, height = 0 } = imageLoader.getNaturalSize(image) ?? {}
    const turns = rotWithShape !== false
    const box = this.fillBox(turns)
    const [scaleX, scaleY] = [sx / wholeInFiles, sy / wholeInFiles]
    const [left, top] = alignment(algn)
    this.onPageUnless(turns, () =>
      this.renderer.fillTexture({
        image,
        colors: twoColorsOf(fill),
        alpha: 1,
        scaleX: scaleX * millimetresPerPixel,
        scaleY: scaleY * millimetresPerPixel,
        offsetX: box.x + (box.width - width * scaleX) * left + tx / emuPerMillimetre,
        offsetY: box.y + (box.height - height * scaleY) * top + ty / emuPerMillimetre,
        flipHorizontal: flip === TileFlip.x || flip === TileFlip.xy,
        flipVertical: flip === TileFlip.y || flip === TileFlip.xy,
      }),
    )
  }

  /** Paints a picture so that its selected part covers the rectangle to be filled. */
  private stretchImage(image: string, fill: Readonly<CPictureFillSpec>): void {
    const { stretch, srcRect, rotWithShape } = fill
    const turns = rotWithShape !== false
    const colors = twoColorsOf(fill)
    const { x, y, width, height } = partOf(this.fillBox(turns), stretch?.fillRect)
    const { l = 0, t = 0, r = 100, b = 100 } = srcRect ?? {}
    const whole = { width: (100 * width) / (r - l || 100), height: (100 * height) / (b - t || 100) }
    this.onPageUnless(turns, () => {
      // The clip hides the other parts of the picture, which would be visible beside the rectangle.
      if (srcRect) this.renderer.addClipRect(x, y, width, height)
      this.renderer.drawImage(
        image,
        x - (l / 100) * whole.width,
        y - (t / 100) * whole.height,
        whole.width,
        whole.height,
        colors,
      )
    })
  }

  private stroke(path: PaintedPath, pen: Readonly<CLineSpec>): void {
    const { renderer } = this
    const width = (pen.w ?? defaultLineWidth) / emuPerMillimetre
    const dashes = this.dashesOf(pen, width)
    this.setPen(pen, width)
    renderer.setDashPattern(dashes)
    this.strokeWithPen(path, pen, width)
    // Other lines, such as those of texts and tables, set neither dashes nor the form of their ends and corners.
    if (dashes.length > 0) renderer.setDashPattern([])
    renderer.setLineShape(plainLine)
  }

  private strokeWithPen(path: PaintedPath, pen: Readonly<CLineSpec>, width: number): void {
    const { renderer } = this
    // A path without an inside, such as a connector, has its line in the middle.
    if (pen.algn === PenAlignment.in && replayInto(path).parts.some(({ isClosed }) => isClosed)) {
      renderer.saveState()
      renderer.beginClipPath()
      path.replay(renderer)
      renderer.endClipPath()
      renderer.setPenWidth(2 * width * micrometresPerMm)
      renderer.beginPath()
      path.replay(renderer)
      this.paintInLineColors('stroke', pen, 2 * width)
      renderer.restoreState()
      return
    }
    const [head, tail] = [pen.headEnd, pen.tailEnd].map(end => lineEnd(end, width))
    if (head || tail) this.strokeWithEnds(path, pen, width, head, tail)
    else this.paintInLineColors('stroke', pen, width)
  }

  /** Strokes or fills the current path like a line. A gradient reaches to the outer edges of the line. */
  private paintInLineColors(how: 'stroke' | 'fill', { fill: spec }: Readonly<CLineSpec>, width: number): void {
    const { renderer } = this
    const { fill, transparent = opaque } = spec ?? {}
    if (!spec || fill?.type !== c_oZylFill.FILL_TYPE_GRADIENT || !renderer.strokeGradient) return renderer[how]()
    const turns = fill.rotWithShape !== false
    const { x, y, width: across, height: down } = this.fillBox(turns)
    const box = { x: x - width / 2, y: y - width / 2, width: across + width, height: down + width }
    const gradient = gradientOf(undefined, spec, fill, box, transparent / opaque)
    this.onPageUnless(turns, () =>
      how === 'fill' ? renderer.fillGradient(gradient) : renderer.strokeGradient?.(gradient),
    )
  }

  private setPen({ fill, lineJoin, cap }: Readonly<CLineSpec>, width: number): void {
    const { renderer } = this
    const { red, green, blue, alpha } = fillColor(fill?.getRGBAColor(), (fill?.transparent ?? opaque) / opaque)
    renderer.setPenColor(red, green, blue, alpha)
    renderer.setPenWidth(width * micrometresPerMm)
    const { type, limit = defaultMiterLimit } = lineJoin ?? {}
    renderer.setLineShape({
      join: type === c_oZylLineJoinType.miter ? 'miter' : type === c_oZylLineJoinType.bevel ? 'bevel' : 'round',
      cap: cap === LineCap.rnd ? 'round' : cap === LineCap.sq ? 'square' : 'butt',
      miterLimit: Math.max(1, limit / wholeInFiles),
    })
  }

  /**
   * Returns the dashes of a line. Round and square caps extend each dash by half a line width at both ends, so dashes
   * are made shorter and gaps longer.
   */
  private dashesOf({ prstDash, cap }: Readonly<CLineSpec>, width: number): readonly number[] {
    const { ownLine } = this.options
    if (ownLine) return ownLine.dashes
    const dashes = typeof prstDash === 'number' ? dashPresets[prstDash as c_oDashType] : undefined
    const added = cap === LineCap.rnd || cap === LineCap.sq ? 1 : 0
    const drawn = width || millimetresPerPixel
    const lengthOf = (length: number, index: number): number =>
      index % 2 === 0 ? Math.max(length - added, shortestDash) : length + added
    return dashes?.map((length, index) => lengthOf(length, index) * drawn) ?? []
  }

  /**
   * Strokes a path with arrowheads. The head is at the first point and the tail at the last one, unless the path is
   * closed there.
   */
  private strokeWithEnds(
    path: PaintedPath,
    pen: Readonly<CLineSpec>,
    width: number,
    head: LineEnd | undefined,
    tail: LineEnd | undefined,
  ): void {
    const { renderer } = this
    const { ownLine } = this.options
    const cutAt = ownLine ? sizeOnLine : cutAtEnd
    const { parts } = replayInto(path)
    const [first, last] = [parts[0], parts.at(-1)]
    const ends = [
      { end: head, points: first?.isClosed === false ? first.points : [] },
      { end: tail, points: last?.isClosed === false ? last.points.toReversed() : [] },
    ]
    renderer.beginPath()
    for (const part of parts) {
      let points: readonly (typeof part.points)[number][] = part.points
      if (part === first && !part.isClosed && head) points = cutStart(points, cutAt(head))
      if (part === last && !part.isClosed && tail) {
        points = cutStart(points.toReversed(), cutAt(tail)).toReversed()
      }
      points.forEach(({ x, y }, i) => (i === 0 ? renderer.moveTo(x, y) : renderer.lineTo(x, y)))
      if (part.isClosed) renderer.closePath()
    }
    this.paintInLineColors('stroke', pen, width)
    renderer.endPath()

    const ofLine = fillColor(pen.fill?.getRGBAColor(), (pen.fill?.transparent ?? opaque) / opaque)
    const { red, green, blue, alpha } = ownLine?.endFill ?? ofLine
    renderer.setBrushColor(red, green, blue, alpha)
    renderer.setDashPattern([])
    const paint = (isClosed: boolean): void => {
      if (isClosed && ownLine?.endFill) renderer.fill()
      else if (isClosed && !ownLine) this.paintInLineColors('fill', pen, width)
      if (!isClosed || ownLine) this.paintInLineColors('stroke', pen, width)
    }
    for (const { end, points } of ends) {
      const [tip] = points
      const from = end && (cutStart(points, end.length)[0] ?? points.at(-1))
      if (!end || !tip || !from) continue
      drawLineEnd(renderer, end, from, tip, width, paint)
    }
  }
}

/** Ends and corners of lines for which nothing else is set. */
const plainLine: LineShape = { join: 'miter', cap: 'butt', miterLimit: 10 }
const defaultMiterLimit = 800_000
/** Shortest dash, in line widths. A dot without a length would not be drawn on all platforms. */
const shortestDash = 0.01

/** Whether a fill paints anything. */
export function isVisible(fill: Readonly<CFillSpec> | undefined): boolean {
  const { type = c_oZylFill.FILL_TYPE_NONE } = fill ?? {}
  return (
    type !== c_oZylFill.FILL_TYPE_NONE && type !== c_oZylFill.FILL_TYPE_NOFILL && type !== c_oZylFill.FILL_TYPE_GROUP
  )
}

function replayInto(path: PaintedPath): FlatteningPen {
  const pen = new FlatteningPen()
  path.replay(pen)
  return pen
}

function boxPath({ extX, extY }: PaintedShape): PaintedPath {
  return {
    list: { isFilled: true, isStroked: true },
    replay(pen) {
      pen.moveTo(0, 0)
      pen.lineTo(extX, 0)
      pen.lineTo(extX, extY)
      pen.lineTo(0, extY)
      pen.closePath()
      return true
    },
  }
}

function lineEnd(end: Readonly<CLineEndSpec> | undefined, lineWidth: number): LineEnd | undefined {
  const { type = LineEndType.none } = end ?? {}
  if (!end || type === LineEndType.none) return undefined
  return { type, width: end.getEndWidth(lineWidth, thinnestEnd), length: end.getEndLength(lineWidth, thinnestEnd) }
}

/**
 * Smallest line width, in mm, for the size of line ends. The ends of thinner lines are as large as those of a line of 2
 * points.
 */
const thinnestEnd = 25_400 / emuPerMillimetre

function fillColor(color: Readonly<RGBA> | undefined, factor: number): FillColor {
  const { R: red = 0, G: green = 0, B: blue = 0, A: alpha = opaque } = color ?? {}
  return { red, green, blue, alpha: alpha * factor }
}

function twoColorsOf(picture: Readonly<CPictureFillSpec>): TwoColors | undefined {
  const [dark, light] = picture.getTwoColors() ?? []
  return dark && light && [fillColor(dark, 1), fillColor(light, 1)]
}

function setBrush(renderer: RendererBase, color: Readonly<RGBA> | undefined, factor: number): void {
  const { red, green, blue, alpha } = fillColor(color, factor)
  renderer.setBrushColor(red, green, blue, alpha)
}

const boxOf = ({ left, top, right, bottom }: PageArea): FillBox => ({
  x: left,
  y: top,
  width: right - left,
  height: bottom - top,
})

/** Returns a part of a box. The sides of `rect` are in percent, all measured from the left and top. */
function partOf({ x, y, width, height }: FillBox, rect: CPictureFillSpec['srcRect']): FillBox {
  const { l = 0, t = 0, r = 100, b = 100 } = rect ?? {}
  return {
    x: x + (width * l) / 100,
    y: y + (height * t) / 100,
    width: (width * (r - l)) / 100,
    height: (height * (b - t)) / 100,
  }
}

/** Returns the parts of the free space that are on the left and above, from 0 to 1. */
function alignment(side: RectAlignment): readonly [left: number, top: number] {
  const { l, tl, bl, r, tr, br, t, b } = RectAlignment
  const across = side === l || side === tl || side === bl ? 0 : side === r || side === tr || side === br ? 1 : 0.5
  const down = side === t || side === tl || side === tr ? 0 : side === b || side === bl || side === br ? 1 : 0.5
  return [across, down]
}

interface KnownBox {
  readonly geometry: object
  readonly width: number
  readonly height: number
  readonly box: FillBox
}

/** Bounding boxes of outlines, kept for the next painting. */
const outlineBoxes = new WeakMap<PaintedOutline, KnownBox>()

function outlineBox(outline: PaintedOutline): FillBox {
  const { geometry, width, height } = outline
  const known = outlineBoxes.get(outline)
  if (known?.geometry === geometry && known.width === width && known.height === height) return known.box
  const box = boxOf(outline.getBounds() ?? { left: 0, top: 0, right: width, bottom: height })
  outlineBoxes.set(outline, { geometry, width, height, box })
  return box
}

interface KnownGradient {
  readonly brush: Readonly<CFillSpec>
  readonly gradient: GradientFill
}

/**
 * Gradients that were painted, by outline, because shapes that look the same share their fill. Shapes without an
 * outline use the fill as the key.
 */
const gradients = new WeakMap<object, KnownGradient>()

function gradientOf(
  outline: PaintedOutline | undefined,
  brush: Readonly<CFillSpec>,
  fill: Readonly<CGradientFillSpec>,
  box: FillBox,
  alpha: number,
): GradientFill {
  const known = gradients.get(outline ?? brush)
  if (known?.brush === brush && isSameBox(known.gradient.box, box)) return known.gradient
  const gradient: GradientFill = { box, stops: stopsOf(fill, alpha), shade: shadeOf(fill, box) }
  gradients.set(outline ?? brush, { brush, gradient })
  return gradient
}

function isSameBox(a: FillBox, b: FillBox): boolean {
  return a === b || (a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height)
}

function stopsOf({ gsLst = [] }: Readonly<CGradientFillSpec>, alpha: number): readonly GradientStop[] {
  return gsLst
    .map(({ pos = 0, color }) => ({
      position: Math.max(0, Math.min(1, pos / wholeInFiles)),
      color: fillColor(color.RGBA, alpha),
    }))
    .sort((a, b) => a.position - b.position)
}

function shadeOf({ lin, path }: Readonly<CGradientFillSpec>, box: FillBox): GradientFill['shade'] {
  if (!path) return { angle: (lin?.angle ?? 0) / unitsPerRadian, scale: lin?.scale ?? false }
  const kind = path.path === PathShadeKind.circle ? 'circle' : path.path === PathShadeKind.shape ? 'shape' : 'rect'
  return { path: kind, focus: partOf(box, path.rect) }
}
