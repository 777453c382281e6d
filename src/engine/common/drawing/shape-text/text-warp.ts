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

// All lengths in this file are in mm.

/** Returns the geometry that text is bent to, or undefined if there is no warp or its name is unknown. */
export function getWarpGeometry(warp: Readonly<CTextWarp> | undefined): Readonly<Geometry> | undefined {
  const { prst = '', avLst = [] } = warp ?? {}
  // An unknown name gets the index of "textNoShape", so the names differ.
  if (getTextWarpPresetName(getTextWarpPresetIndex(prst)) !== prst || prst === 'textNoShape') return undefined
  if (!presetDefinition(prst)?.paths?.length) return undefined
  const builder = new GeometryBuilder(presetGeometry(prst))
  for (const { name, value } of avLst) if (name !== undefined) builder.setAdjValue(name, String(value ?? 0))
  return avLst.length > 0 ? builder.build() : presetGeometry(prst)
}

/** Outlines of a letter, or of a line below or through letters, as closed polygons in mm. */
interface WarpedOutline {
  /** Recorded item that has the same fill and pen. */
  readonly look: TextPathItem
  readonly parts: readonly (readonly Point[])[]
}

interface TextOutline extends WarpedOutline {
  /** Whether this is a letter. Letters keep their shape where text follows a single path. */
  readonly isLetter: boolean
  /** Vertical position of the baseline. */
  readonly baseline: number
  /** Index of the line in the text, from 0. */
  readonly line: number
}

/** Number of straight pieces for each curve of a letter. These curves are short. */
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

/** Joins outlines with the same appearance, so that gradients can run through words. */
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

/** Text whose letters are bent to a geometry that fills its box. */
export class WarpedText {
  /** Geometry that the text follows. Its handles change how the text is bent. */
  readonly outline: CalculatedGeometry
  readonly outlines: readonly WarpedOutline[]
  /** Transform from the box to the page. */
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

/**
 * Bends a text to a geometry. The text is laid out without line breaks, so the caller must lay it out again to show it
 * unbent.
 */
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

/** Smallest number of pieces across the width of a text. Longer straight lines wouldn't follow the geometry. */
const piecesOfText = 150

/** Splits the lines of a polygon, including the closing one, into pieces no longer than `longest`. */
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

/** Bends text so that its upper edge follows one path and its lower edge the other. */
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

/** Whether a path bulges downwards. Text hangs below such a path, because it would be upside down on it. */
function isHanging(path: MeasuredPath): boolean {
  const [start, middle, end] = [path.pointAt(0), path.pointAt(0.5), path.pointAt(1)]
  return middle.y - (start.y + end.y) / 2 > path.length / 100
}

/**
 * Places letters on a path, or hanging below it, without bending them. `free` is the fraction of the unused path length
 * that is left before them.
 */
function setUponPath(outlines: readonly TextOutline[], path: MeasuredPath, free: number): readonly WarpedOutline[] {
  const box = boxAround(outlines)
  const width = box.right - box.left
  if (!(path.length > 0)) return []
  const scale = width > path.length ? path.length / width : 1
  const start = free * (path.length - width * scale)
  // Further lines lie above the last one, or below the first one if the text hangs.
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
