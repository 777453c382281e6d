import type { CBlockContainer } from '../../../word/blocks/block-container'
import { drawColumn } from '../../../word/blocks/container-drawing'
import { TextWrap } from '../../base/constants/drawing-codes'
import { FlatteningPen } from '../../graphics/line-ends'
import type { Matrix2D } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import { CTextBodyProps, type CTextWarp } from '../format/text-body-properties'
import type { ColorContext } from '../format/colors'
import '../text-path/outlined-letters'
import { PathRecording, replayPath } from '../text-path/path-recording'
import { TextPathDrawer } from '../text-path/text-path-drawer'
import { LineList, TextPathItem } from '../text-path/text-path-records'
import { CalculatedGeometry } from '../geometry/calculated-geometry'
import { GeometryBuilder, type Geometry } from '../geometry/geometry'
import { measurePath } from '../geometry/path-length'
import { presetDefinition, presetGeometry } from '../geometry/preset-geometries'
import { bendBetween, setUponPath, type TextOutline, type WarpedOutline } from './bent-outlines'
import { measureShapeText, type TextSize } from './shape-text-measure'
import { freeRoom } from './text-room'
import { getTextWarpPresetName, getTextWarpPresetIndex } from './text-warp-presets'
import { commentMarksOf, drawCommentMarks } from './warped-comments'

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

/** Number of straight pieces for each curve of a letter. These curves are short. */
const piecesOfCurve = 8

function outlinesOf(text: CBlockContainer): { readonly outlines: readonly TextOutline[]; readonly lineCount: number } {
  const drawer = new TextPathDrawer(text.surroundings?.theme)
  drawer.beginCommand('document')
  for (const page of text.columns.keys()) drawColumn(text, page, drawer)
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
    const item = last?.looksLike(look) && last.comment === look.comment ? last : new TextPathItem(look.props, look.pen)
    item.comment = look.comment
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
  /** Marks behind commented words. */
  private readonly commentMarks: readonly TextPathItem[]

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
    const items = paintedItems(outlines)
    this.items = items.filter(({ comment }) => comment === undefined)
    this.commentMarks = items.filter(({ comment }) => comment !== undefined)
  }

  draw(renderer: RendererBase): void {
    const { transform, colorContext, items, commentMarks } = this
    renderer.setIntegerGrid(false)
    renderer.setTransformMatrix(transform)
    drawCommentMarks(renderer, commentMarks)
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
  const { outlines: letters, lineCount } = outlinesOf(text)
  const outlines = [...commentMarksOf(text, letters), ...letters]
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
