import { c_oZylFill } from '../../common/base/constants/drawing-codes'
import { areDrawingColorsEqual, CDrawingColor, type ColorContext } from '../../common/drawing/format/colors'
import { CSolidFillSpec, noFill, solidFill, type CFillSpec } from '../../common/drawing/format/fills'
import { CLineSpec } from '../../common/drawing/format/lines'
import type { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Paint } from '../../common/drawing/objects/picture/render-to-texture'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { getTextFill } from '../../common/drawing/text-path/text-fill'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { drawingColorOf } from '../../word/text/drawing/text-colors'
import { compiledRunProps } from '../../word/text/paragraph/compiled-props'
import { CTextRun } from '../../word/text/run/text-run'
import type { PageSize } from '../model/slide-page'
import { PresetClass } from '../model/timing/timing-codes'
import { applyToSheet, type AttributeSheet, type SheetValue, type TargetPlace } from './behaviour-values'
import { getProgress } from './progress'
import type { RunningNode } from './running-node'

/** An animation behaviour, as it applies to one of its targets. */
export interface TargetBehaviour {
  readonly node: RunningNode
  /** Delay between the beginning of the behaviour and its beginning for this target, in ms. */
  readonly offset: number
}

/** A drawing, or a part of one, that is changed by animations. */
export interface AnimationTarget {
  readonly key: string
  readonly drawing: GraphicObjectBase
  readonly bounds: Readonly<DrawingBounds>
}

interface StoreSurroundings {
  readonly size: PageSize
  readonly colorContext: ColorContext
  readonly behavioursOf: (key: string) => readonly TargetBehaviour[]
}

const tolerance = 1e-5
const unitsPerRadian = 10_800_000 / Math.PI
const colorAttributes: readonly string[] = ['stroke.color', 'stroke.on']

/** Values that all animations of a slide give to their targets at one moment. */
export class AnimationSheetStore {
  readonly elapsedTime: number
  private readonly surroundings: StoreSurroundings
  private readonly sheets = new Map<string, AttributeSheet>()

  constructor(elapsedTime: number, surroundings: StoreSurroundings) {
    this.elapsedTime = elapsedTime
    this.surroundings = surroundings
  }

  sheetOf(target: AnimationTarget): AttributeSheet {
    let sheet = this.sheets.get(target.key)
    if (!sheet) this.sheets.set(target.key, (sheet = this.createSheet(target)))
    return sheet
  }

  private createSheet({ key, drawing, bounds }: AnimationTarget): AttributeSheet {
    const sheet: AttributeSheet = new Map()
    const { size, colorContext, behavioursOf } = this.surroundings
    const { elapsedTime: time } = this
    const begun = behavioursOf(key).filter(({ node, offset }) => node.begin + offset <= time)
    const place: TargetPlace = { bounds, size, colorContext, colorOf: name => colorOf(drawing, name, colorContext) }
    const startOf = ({ node, offset }: TargetBehaviour): number => node.begin + offset
    for (const { node, offset } of resolveEntranceExit(begun).toSorted((a, b) => startOf(a) - startOf(b))) {
      if (!node.isRewound) applyToSheet(node.node, getProgress(node, time, offset), sheet, place)
    }
    return sheet
  }

  /** Returns the fill and line of a target, or undefined if animations don't change them. */
  fillAndLine(target: AnimationTarget): Paint | undefined {
    const sheet = this.sheetOf(target)
    const { brush, pen } = target.drawing
    // `style.color` applies to the text if there is any. In the same colour as its shape, the text could not be read.
    const fill = sheet.get('fillcolor') ?? (hasText(target.drawing) ? undefined : sheet.get('style.color'))
    const [type, fillOn, stroke, strokeOn] = ['fill.type', 'fill.on', 'stroke.color', 'stroke.on'].map(name =>
      sheet.get(name),
    )
    if ([fill, type, fillOn, stroke, strokeOn].every(value => value === undefined)) return undefined
    const { colorContext } = this.surroundings
    return {
      brush: fillOn === 'false' ? noFill().calculate(colorContext).share() : fillOf(brush, fill, type, colorContext),
      pen: lineOf(pen, stroke, strokeOn, colorContext),
    }
  }

  /**
   * Returns the text colour for canvases, such as "rgb(255, 0, 0)". Returns undefined if the letters keep their own
   * colours.
   */
  textColor(target: AnimationTarget): string | undefined {
    const color = this.sheetOf(target).get('style.color')
    if (!(color instanceof CDrawingColor) || !hasText(target.drawing)) return undefined
    const { R, G, B } = drawingColorOf(color, this.surroundings.colorContext)
    return `rgb(${R}, ${G}, ${B})`
  }

  /** Returns the transform of a target on the slide, or undefined if animations don't move it. */
  getTransform(target: AnimationTarget): Matrix2D | undefined {
    const sheet = this.sheetOf(target)
    const { width, height } = this.surroundings.size
    const { left, top, right, bottom, w, h } = target.bounds
    const numberOf = (name: string): number | undefined => {
      const value = sheet.get(name)
      return typeof value === 'number' ? value : undefined
    }
    const [x, y, wide, high] = ['ppt_x', 'ppt_y', 'ppt_w', 'ppt_h'].map(numberOf)
    const [scaleX, scaleY] = [numberOf('ScaleX'), numberOf('ScaleY')]
    const turn = numberOf('ppt_r') ?? numberOf('r')
    const degrees = numberOf('style.rotation')
    if ([x, y, wide, high, scaleX, scaleY, turn, degrees].every(value => value === undefined)) return undefined
    const isScaled = scaleX !== undefined && scaleY !== undefined
    // The height of a horizontal line is 0, so it can't be scaled.
    const factor = (share: number | undefined, length: number, whole: number): number =>
      share === undefined || length <= 0 ? 1 : share / (length / whole)
    const angle = turn === undefined ? ((degrees ?? 0) * Math.PI) / 180 : turn / unitsPerRadian
    const [middleX, middleY] = [(left + right) / 2, (top + bottom) / 2]
    return new Matrix2D()
      .translate(-middleX, -middleY)
      .scale((isScaled ? scaleX : 1) * factor(wide, w, width), (isScaled ? scaleY : 1) * factor(high, h, height))
      .rotate(angle)
      .translate(x === undefined ? middleX : x * width, y === undefined ? middleY : y * height)
  }

  /** Whether all targets that were requested have the same values as in the other store. */
  sameAs(other: AnimationSheetStore): boolean {
    if (this.sheets.size !== other.sheets.size) return false
    for (const [key, sheet] of this.sheets) {
      const before = other.sheets.get(key)
      if (!before || before.size !== sheet.size) return false
      for (const [name, value] of sheet) if (!isSameValue(value, before.get(name))) return false
    }
    return true
  }
}

function isSameValue(one: SheetValue, other: SheetValue | undefined): boolean {
  if (typeof one === 'number' && typeof other === 'number') return Math.abs(one - other) < tolerance
  if (typeof one !== 'object' || typeof other !== 'object') return one === other
  if (one instanceof CDrawingColor || other instanceof CDrawingColor) {
    return one instanceof CDrawingColor && other instanceof CDrawingColor && areDrawingColorsEqual(one, other)
  }
  const isNear = Math.abs(one.progress - other.progress) < tolerance
  return isNear && one.filter === other.filter && one.mode === other.mode
}

/**
 * Removes behaviours so that a drawing doesn't appear and disappear at the same time. An effect that has ended is
 * removed if the opposite one is running. If both have ended, the earlier one is removed. Only behaviours that have
 * begun may be given, so that an effect changes nothing during its own delay.
 */
function resolveEntranceExit(behaviours: readonly TargetBehaviour[]): readonly TargetBehaviour[] {
  let remaining = behaviours
  const firstOf = (presetClass: number): RunningNode | undefined =>
    remaining.find(({ node }) => node.effect?.props.presetClass === presetClass)?.node.effect
  for (;;) {
    const [entrance, exit] = [firstOf(PresetClass.entr), firstOf(PresetClass.exit)]
    if (!entrance || !exit) return remaining
    const isOver = [entrance, exit].map(({ state }) => state === 'ended')
    if (!isOver[0] && !isOver[1]) return remaining
    const dropsEntrance = isOver[0] && isOver[1] ? entrance.begin <= exit.begin : isOver[0]
    const dropped = dropsEntrance ? entrance : exit
    remaining = remaining.filter(({ node }) => node.effect !== dropped)
  }
}

// Fill, line and text colour

const hasText = (drawing: GraphicObjectBase): drawing is Shape =>
  drawing instanceof Shape && drawing.shownText !== undefined

function colorOf(drawing: GraphicObjectBase, name: string, context: ColorContext): CDrawingColor | undefined {
  const { brush, pen } = drawing
  const isAboutText = name === 'style.color' && hasText(drawing)
  const painted = isAboutText ? textFillOf(drawing, context) : colorAttributes.includes(name) ? pen?.fill : brush
  const fill = painted?.fill
  return fill instanceof CSolidFillSpec ? fill.color : undefined
}

/** Returns the fill of the first letters in a shape, or undefined if there are none. */
function textFillOf(shape: Shape, context: ColorContext): Readonly<CFillSpec> | undefined {
  const run = shape.getParagraphs()[0]?.content.find(item => item instanceof CTextRun)
  return run && getTextFill(compiledRunProps(run), context)
}

function fillOf(
  base: Readonly<CFillSpec> | undefined,
  color: SheetValue | undefined,
  type: SheetValue | undefined,
  context: ColorContext,
): Readonly<CFillSpec> | undefined {
  const isSolid = base?.type === c_oZylFill.FILL_TYPE_SOLID || type === 'solid'
  return color instanceof CDrawingColor && isSolid ? solidFill(color).calculate(context).share() : base
}

function lineOf(
  base: Readonly<CLineSpec> | undefined,
  color: SheetValue | undefined,
  isOn: SheetValue | undefined,
  context: ColorContext,
): Readonly<CLineSpec> | undefined {
  if (isOn === 'false') return new CLineSpec({ fill: noFill() }).calculate(context).share()
  if (!(color instanceof CDrawingColor)) return base
  const line = base?.copy() ?? new CLineSpec()
  line.fill = solidFill(color)
  return line.calculate(context).share()
}
