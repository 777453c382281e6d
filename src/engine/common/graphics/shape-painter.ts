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
import type { FillBox, FillColor, GradientFill, GradientStop, PageArea, RendererBase } from './renderer-base'

/** What is painted: where its own coordinates lie, and its box on the page. Lengths are in mm. */
export interface PaintedShape {
  readonly transform: Readonly<Matrix2D>
  readonly extX: number
  readonly extY: number
  readonly bounds: PageArea
}

export interface PaintedPath {
  readonly list: { readonly fill?: string | undefined; readonly isFilled: boolean; readonly isStroked: boolean }
  /** Sends the steps of the path to the pen. False when there are none. */
  replay(pen: PathPen): boolean
}

/** An outline at one size, in the shape's own coordinates. */
export interface PaintedOutline {
  readonly geometry: object
  readonly width: number
  readonly height: number
  readonly paths: readonly PaintedPath[]
  getBounds(): PageArea | undefined
}

/** A line that belongs to something else than a drawing, such as an annotation. */
export interface OwnLine {
  /** Lengths of dashes and gaps, in mm; none for a solid line. */
  readonly dashes: readonly number[]
  /** Fills closed line ends, which are hollow without it. */
  readonly endFill: FillColor | undefined
}

interface PainterOptions {
  readonly ownLine?: OwnLine | undefined
  /** A line without dashes of its own is solid. Otherwise the renderer keeps the dashes that it has. */
  readonly resetsDash?: boolean
}

/** Of a line that does not say how wide it is, in EMU. */
const defaultLineWidth = 12_700
const micrometresPerMm = 1000
const opaque = 255
const wholeInFiles = 100_000
const unitsPerRadian = 10_800_000 / Math.PI
const page = Object.freeze(new Matrix2D())

/** What lies over the fill of the sides of bodies, such as cubes: black or white, and how much of it. */
const sideShades: ReadonlyMap<string | undefined, readonly [brightness: number, alpha: number]> = new Map([
  ['darken', [0, 0.4 * opaque]],
  ['darkenLess', [0, 0.2 * opaque]],
  ['lighten', [255, 0.4 * opaque]],
  ['lightenLess', [255, 0.2 * opaque]],
])

/**
 * Paints outlines with a fill and a line whose colours have been calculated. The renderer has the shape's transform, and the
 * integer grid is off.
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

  /** Without an outline, the shape's box. */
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

  /** Leaves the path as the current one. */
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
      // The picture may come later.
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

  /** What does not turn with its shape is measured on the page. */
  private onPageUnless(turns: boolean, paint: () => void): void {
    if (turns) return paint()
    this.renderer.setTransformMatrix(page)
    paint()
    this.renderer.setTransformMatrix(this.shape.transform)
  }

  /** What the fill is laid out over: the box around the outline, or that of the shape on the page. */
  private fillBox(turns: boolean): FillBox {
    const { outline, shape } = this
    if (!turns) return boxOf(shape.bounds)
    return outline ? outlineBox(outline) : { x: 0, y: 0, width: shape.extX, height: shape.extY }
  }

  /** Nothing until the picture has come. */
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

  private fillTiles(image: string, { tile, rotWithShape }: Readonly<CPictureFillSpec>): void {
    const { tx = 0, ty = 0, sx = wholeInFiles, sy = wholeInFiles, flip, algn = RectAlignment.tl } = tile ?? {}
    const { width = 0, height = 0 } = imageLoader.getNaturalSize(image) ?? {}
    const turns = rotWithShape !== false
    const box = this.fillBox(turns)
    const [scaleX, scaleY] = [sx / wholeInFiles, sy / wholeInFiles]
    const [left, top] = alignment(algn)
    this.onPageUnless(turns, () =>
      this.renderer.fillTexture({
        image,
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

  /** Lays the picture so that the part of it which is meant covers the rectangle to be filled. */
  private stretchImage(image: string, { stretch, srcRect, rotWithShape }: Readonly<CPictureFillSpec>): void {
    const turns = rotWithShape !== false
    const { x, y, width, height } = partOf(this.fillBox(turns), stretch?.fillRect)
    const { l = 0, t = 0, r = 100, b = 100 } = srcRect ?? {}
    const whole = { width: (100 * width) / (r - l || 100), height: (100 * height) / (b - t || 100) }
    this.onPageUnless(turns, () => {
      // The other parts would lie beside the rectangle.
      if (srcRect) this.renderer.addClipRect(x, y, width, height)
      this.renderer.drawImage(
        image,
        x - (l / 100) * whole.width,
        y - (t / 100) * whole.height,
        whole.width,
        whole.height,
      )
    })
  }

  // The line

  private stroke(path: PaintedPath, pen: Readonly<CLineSpec>): void {
    const { renderer } = this
    const { w = defaultLineWidth, algn } = pen
    const width = w / emuPerMillimetre
    this.setPen(pen, width)
    this.applyDash(pen, width)
    // What has no inside, such as a connector, has its line on the path.
    if (algn === PenAlignment.in && replayInto(path).parts.some(({ isClosed }) => isClosed)) {
      renderer.saveState()
      renderer.beginClipPath()
      path.replay(renderer)
      renderer.endClipPath()
      renderer.setPenWidth(2 * width * micrometresPerMm)
      renderer.beginPath()
      path.replay(renderer)
      renderer.stroke()
      renderer.restoreState()
      return
    }
    const [head, tail] = [pen.headEnd, pen.tailEnd].map(end => lineEnd(end, width))
    if (head || tail) this.strokeWithEnds(path, pen, width, head, tail)
    else renderer.stroke()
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

  /** Round and square ends reach half a width beyond each dash: what they add comes out of the dash, and goes to the gap. */
  private applyDash({ prstDash, cap }: Readonly<CLineSpec>, width: number): void {
    const { ownLine } = this.options
    if (ownLine) return this.renderer.setDashPattern([...ownLine.dashes])
    const dashes = typeof prstDash === 'number' ? dashPresets[prstDash as c_oDashType] : undefined
    const added = cap === LineCap.rnd || cap === LineCap.sq ? 1 : 0
    const drawn = width || millimetresPerPixel
    const lengthOf = (length: number, index: number): number =>
      index % 2 === 0 ? Math.max(length - added, shortestDash) : length + added
    if (dashes) this.renderer.setDashPattern(dashes.map((length, index) => lengthOf(length, index) * drawn))
    else if (this.options.resetsDash) this.renderer.setDashPattern([])
  }

  /** The head stands on the first point of the path and the tail on the last, unless the path is closed there. */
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
    renderer.stroke()
    renderer.endPath()

    const ofLine = fillColor(pen.fill?.getRGBAColor(), (pen.fill?.transparent ?? opaque) / opaque)
    const { red, green, blue, alpha } = ownLine?.endFill ?? ofLine
    renderer.setBrushColor(red, green, blue, alpha)
    renderer.setDashPattern([])
    const paint = (isClosed: boolean): void => {
      if (isClosed && (!ownLine || ownLine.endFill)) renderer.fill()
      if (!isClosed || ownLine) renderer.stroke()
    }
    for (const { end, points } of ends) {
      const [tip] = points
      const from = end && (cutStart(points, end.length)[0] ?? points.at(-1))
      if (!end || !tip || !from) continue
      drawLineEnd(renderer, end, from, tip, width, paint)
    }
  }
}

const defaultMiterLimit = 800_000
/** In widths of the line. Without a length, a dot would not be drawn everywhere. */
const shortestDash = 0.01

/** There is something to paint with. */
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

/** Ends of thinner lines are as large as for one of 2 points. */
const thinnestEnd = 25_400 / emuPerMillimetre

function fillColor(color: Readonly<RGBA> | undefined, factor: number): FillColor {
  const { R: red = 0, G: green = 0, B: blue = 0, A: alpha = opaque } = color ?? {}
  return { red, green, blue, alpha: alpha * factor }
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

/** The rectangle is in per cent, all sides measured from the left and top. */
function partOf({ x, y, width, height }: FillBox, rect: CPictureFillSpec['srcRect']): FillBox {
  const { l = 0, t = 0, r = 100, b = 100 } = rect ?? {}
  return {
    x: x + (width * l) / 100,
    y: y + (height * t) / 100,
    width: (width * (r - l)) / 100,
    height: (height * (b - t)) / 100,
  }
}

/** Which part of the free room lies on the left, and above. */
function alignment(place: RectAlignment): readonly [left: number, top: number] {
  const { l, tl, bl, r, tr, br, t, b } = RectAlignment
  const across = place === l || place === tl || place === bl ? 0 : place === r || place === tr || place === br ? 1 : 0.5
  const down = place === t || place === tl || place === tr ? 0 : place === b || place === bl || place === br ? 1 : 0.5
  return [across, down]
}

// What is kept from one drawing to the next

interface KnownBox {
  readonly geometry: object
  readonly width: number
  readonly height: number
  readonly box: FillBox
}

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

/** By the outline, since shapes that look alike share their fill; by the fill for those without one. */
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
