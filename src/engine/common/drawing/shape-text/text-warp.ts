import type { CBlockContainer } from '../../../word/blocks/block-container'
import { drawOwnPage } from '../../../word/blocks/container-drawing'
import { TextWrap } from '../../base/constants/drawing-codes'
import { FlatteningPen } from '../../graphics/line-ends'
import type { Matrix2D, Point } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import { CTextBodyProps, type CTextWarp } from '../format/text-body-properties'
import type { ColorContext } from '../format/colors'
import '../text-path/outlined-letters'
import { PathRecording, replayPath } from '../text-path/path-recording'
import { TextPathDrawer } from '../text-path/text-path-drawer'
import { LineList, TextPathItem } from '../text-path/text-path-records'
import { CalculatedGeometry } from '../geometry/calculated-geometry'
import { GeometryBuilder, type Geometry } from '../geometry/geometry'
import { measurePath, type MeasuredPath } from '../geometry/path-length'
import { presetDefinition, presetGeometry } from '../geometry/preset-geometries'
import { measureShapeText, type TextSize } from './shape-text-measure'
import { freeRoom } from './text-room'
import { getTextWarpPresetName, getTextWarpPresetIndex } from './text-warp-presets'

// Lengths are in mm.

/** The form that text follows; undefined when it follows none. */
export function getWarpGeometry(warp: Readonly<CTextWarp> | undefined): Readonly<Geometry> | undefined {
  const { prst = '', avLst = [] } = warp ?? {}
  // A name that nobody knows has the number of the plain form.
  if (getTextWarpPresetName(getTextWarpPresetIndex(prst)) !== prst || prst === 'textNoShape') return undefined
  if (!presetDefinition(prst)?.paths?.length) return undefined
  const builder = new GeometryBuilder(presetGeometry(prst))
  for (const { name, value } of avLst) if (name !== undefined) builder.setAdjValue(name, String(value ?? 0))
  return avLst.length > 0 ? builder.build() : presetGeometry(prst)
}

/** A letter, or a line below or through letters, as closed lines in mm. */
interface WarpedOutline {
  /** An item that looks like it. */
  readonly look: TextPathItem
  readonly parts: readonly (readonly Point[])[]
}

interface TextOutline extends WarpedOutline {
  /** Letters keep their form where text follows a path. */
  readonly isLetter: boolean
  /** Where its letters stand. */
  readonly baseline: number
  /** Counted from the text's start. */
  readonly line: number
}

/** Of letters, whose curves are short. */
const piecesOfCurve = 8

function outlinesOf(text: CBlockContainer): { readonly outlines: readonly TextOutline[]; readonly lineCount: number } {
  const drawer = new TextPathDrawer(text.surroundings?.theme)
  drawer.beginCommand('document')
  for (const page of text.pages.keys()) drawOwnPage(text, page, drawer)
  drawer.endCommand()
  const lines = drawer.finished?.paragraphs.flatMap(paragraph => paragraph.lines) ?? []
  const outlines: TextOutline[] = []
  lines.forEach((line, index) => {
    const letters = line.items(LineList.Text)
    const baseline = letters.at(-1)?.paths.at(-1)?.y ?? 0
    for (const look of line.collectItems()) {
      const isLetter = letters.includes(look)
      for (const path of look.paths) {
        const pen = new FlatteningPen(piecesOfCurve)
        replayPath(path, pen)
        const parts = pen.parts.map(({ points }) => points)
        outlines.push({ look, parts, isLetter, baseline: isLetter ? path.y : baseline, line: index })
      }
    }
  })
  return { outlines, lineCount: lines.length }
}

/** What looks alike is painted at once, so that colours can run through words. */
function paintedItems(outlines: readonly WarpedOutline[]): readonly TextPathItem[] {
  const items: TextPathItem[] = []
  for (const { look, parts } of outlines) {
    const path = new PathRecording()
    for (const part of parts) {
      part.forEach(({ x, y }, i) => (i === 0 ? path.moveTo(x, y) : path.lineTo(x, y)))
      path.closePath()
    }
    const last = items.at(-1)
    const item = last?.looksLike(look) ? last : new TextPathItem(look.props, look.pen)
    if (item !== last) items.push(item)
    item.paths.push({ numbers: path.numbers, x: 0, y: 0, isFilled: true, isStroked: true })
  }
  return items
}

/** A text whose letters follow a form that fills its box. */
export class WarpedText {
  /** The form; its handles change how the text is bent. */
  readonly outline: CalculatedGeometry
  readonly outlines: readonly WarpedOutline[]
  /** From the box to the page. */
  transform: Readonly<Matrix2D>
  private readonly colorContext: ColorContext
  private readonly items: readonly TextPathItem[]

  constructor(
    outline: CalculatedGeometry,
    outlines: readonly WarpedOutline[],
    colorContext: ColorContext,
    transform: Readonly<Matrix2D>,
  ) {
    this.outline = outline
    this.outlines = outlines
    this.colorContext = colorContext
    this.transform = transform
    this.items = paintedItems(outlines)
  }

  draw(renderer: RendererBase): void {
    const { transform, colorContext, items } = this
    renderer.setIntegerGrid(false)
    renderer.setTransformMatrix(transform)
    for (const item of items) item.draw(renderer, colorContext, transform)
  }
}

/** Bends a text, which is laid out for it without breaking its lines: whoever shows it plain lays it out again. */
export function warpText(
  text: CBlockContainer,
  geometry: Readonly<Geometry>,
  { width, height }: TextSize,
): readonly [CalculatedGeometry, readonly WarpedOutline[], ColorContext] {
  const unbroken = new CTextBodyProps({ wrap: TextWrap.none })
  measureShapeText(text, unbroken, { width, height })
  const { transform } = text
  text.transform = undefined
  const { outlines, lineCount } = outlinesOf(text)
  text.transform = transform

  const outline = new CalculatedGeometry(geometry, width, height)
  const paths = outline.paths.map(({ numbers }) => measurePath(numbers))
  const isPaired = paths.length % 2 === 0
  const groupCount = isPaired ? paths.length / 2 : paths.length
  const bent = Array.from({ length: groupCount }, (_, group) => {
    const lines = outlines.filter(({ line }) => Math.floor((line * groupCount) / Math.max(lineCount, 1)) === group)
    if (lines.length === 0) return []
    return isPaired
      ? bendBetween(lines, paths[2 * group]!, paths[2 * group + 1]!)
      : setUponPath(lines, paths[group]!, freeRoom(text, unbroken).left)
  })
  return [outline, bent.flat(), text.surroundings?.colorContext ?? {}]
}

interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

function boxAround(outlines: readonly TextOutline[]): Box {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
  for (const { parts } of outlines) {
    for (const part of parts) {
      for (const { x, y } of part) {
        left = Math.min(left, x)
        right = Math.max(right, x)
        top = Math.min(top, y)
        bottom = Math.max(bottom, y)
      }
    }
  }
  return { left, top, right, bottom }
}

/** So many lines lie on the way through a whole text, at least: longer ones would not follow the form. */
const piecesOfText = 150

/** Cuts long lines, and the one that closes the part. */
function cut(part: readonly Point[], longest: number): readonly Point[] {
  const points: Point[] = []
  part.forEach((from, i) => {
    const to = part[i + 1] ?? part[0]!
    const count = Math.max(1, Math.ceil(Math.hypot(to.x - from.x, to.y - from.y) / longest))
    for (let piece = 0; piece < count; piece++) {
      const share = piece / count
      points.push({ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share })
    }
  })
  return points
}

function map({ look, parts }: TextOutline, longest: number, mapPoint: (x: number, y: number) => Point): WarpedOutline {
  return { look, parts: parts.map(part => cut(part, longest).map(({ x, y }) => mapPoint(x, y))) }
}

/** The upper edge of the text goes to the one path and the lower edge to the other. */
function bendBetween(
  outlines: readonly TextOutline[],
  upper: MeasuredPath,
  lower: MeasuredPath,
): readonly WarpedOutline[] {
  const { left, top, right, bottom } = boxAround(outlines)
  const [width, height] = [right - left || 1, bottom - top || 1]
  return outlines.map(outline =>
    map(outline, width / piecesOfText, (x, y) => {
      const across = (x - left) / width
      const down = (y - top) / height
      const [from, to] = [upper.pointAt(across), lower.pointAt(across)]
      return { x: from.x + (to.x - from.x) * down, y: from.y + (to.y - from.y) * down }
    }),
  )
}

/** The path bulges downwards: text on it would stand on its head, and hangs below instead. */
function isHanging(path: MeasuredPath): boolean {
  const [start, middle, end] = [path.pointAt(0), path.pointAt(0.5), path.pointAt(1)]
  return middle.y - (start.y + end.y) / 2 > path.length / 100
}

/** Letters stand on the path, or hang below it, and keep their form. `free` is which part of the path is left before them. */
function setUponPath(outlines: readonly TextOutline[], path: MeasuredPath, free: number): readonly WarpedOutline[] {
  const box = boxAround(outlines)
  const width = box.right - box.left
  if (!(path.length > 0)) return []
  const scale = width > path.length ? path.length / width : 1
  const start = free * (path.length - width * scale)
  // Further lines stand above the last one, or below the first.
  const foot = isHanging(path) ? box.top : Math.max(...outlines.map(({ baseline }) => baseline))
  const place = (along: number, beside: number, distance: number): Point => {
    const { x, y, tangentX, tangentY } = path.pointAt((start + along * scale) / path.length)
    return {
      x: x + tangentX * beside * scale - tangentY * distance * scale,
      y: y + tangentY * beside * scale + tangentX * distance * scale,
    }
  }
  return outlines.map(outline => {
    const { left, right } = boxAround([outline])
    const middle = (left + right) / 2
    return map(outline, width / piecesOfText, (x, y) =>
      outline.isLetter ? place(middle - box.left, x - middle, y - foot) : place(x - box.left, 0, y - foot),
    )
  })
}
