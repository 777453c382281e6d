/** Calculates the values that animation behaviours give to their targets. */
import { type ColorContext, CDrawingColor, rgbColor } from '../../common/drawing/format/colors'
import { hslToRgb, rgbToHsl, type Hsl } from '../../common/drawing/format/color-modifiers'
import type { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import { drawingColorOf } from '../../word/text/drawing/text-colors'
import {
  CColorAnimation,
  CEffectAnimation,
  CMotionAnimation,
  CPropertyAnimation,
  CRotationAnimation,
  CScaleAnimation,
  CSetAnimation,
  type CAnimVariant,
  type CTimeAnimateValue,
} from '../model/timing/behaviours'
import type { TimeNode } from '../model/timing/time-node-props'
import { AnimColorSpace, CalcMode, EffectTransition, PathEditMode } from '../model/timing/timing-codes'
import type { PageSize } from '../model/slide-page'
import { evaluate, type Variables } from './formula'
import type { MaskMode } from './masks/mask-forms'
import { MotionPath, parsePath } from './motion-path'

/** Mask behind which a drawing appears or disappears. */
export interface FilterValue {
  readonly filter: string
  readonly progress: number
  readonly mode: MaskMode
}

export type SheetValue = number | string | CDrawingColor | FilterValue

/**
 * Values that animations give to a target, by their names in behaviours. "effect" is the mask of the target, and
 * "opacity" is a number from 0 to 1.
 */
export type AttributeSheet = Map<string, SheetValue>

/** Properties of a target that behaviours need. */
export interface TargetPlace {
  /** Bounds on the slide, in mm. */
  readonly bounds: Readonly<DrawingBounds>
  readonly size: PageSize
  readonly colorContext: ColorContext
  /** Returns the colour that the target has without animations, for an attribute such as "fillcolor". */
  readonly colorOf: (attribute: string) => CDrawingColor | undefined
}

const attributes = ['ppt_x', 'ppt_y', 'ppt_w', 'ppt_h'] as const

/** Returns the centre, width and height without animations, as fractions of the slide. */
function restingValues({ bounds, size }: TargetPlace): readonly number[] {
  const { width, height } = size
  return [
    (bounds.left + bounds.right) / 2 / width,
    (bounds.top + bounds.bottom) / 2 / height,
    bounds.w / width,
    bounds.h / height,
  ]
}

function formulaVariables(sheet: AttributeSheet, target: TargetPlace): Record<string, number | undefined> {
  const variables: Record<string, number | undefined> = {}
  restingValues(target).forEach((rest, index) => {
    const name = attributes[index]!
    const value = sheet.get(name)
    variables[`#${name}`] = rest
    variables[name] = typeof value === 'number' ? value : rest
    variables[`${name}_no_attr`] = typeof value === 'number' ? 0 : 1
  })
  return variables
}

/**
 * Returns the name of the first attribute that a behaviour changes. Dimming a drawing (`ppt_c`) changes the colour of
 * its text, or its fill if it has no text.
 */
export function attributeOf({ cBhvr }: TimeNode): string | undefined {
  const name = cBhvr?.attrNameLst?.[0]
  return name === 'ppt_c' ? 'style.color' : name
}

export function applyToSheet(node: TimeNode, progress: number, sheet: AttributeSheet, target: TargetPlace): void {
  const names = node.cBhvr?.attrNameLst ?? []
  const put = (name: string | undefined, value: SheetValue | undefined): void => {
    if (name !== undefined && value !== undefined) sheet.set(name, value)
  }
  if (node instanceof CSetAnimation) put(names[0], plainValue(node.to))
  else if (node instanceof CPropertyAnimation) put(names[0], animatedValue(node, progress, sheet, target))
  else if (node instanceof CColorAnimation) {
    const name = attributeOf(node) ?? 'fillcolor'
    put(name, animatedColor(node, name, progress, sheet, target))
  } else if (node instanceof CMotionAnimation) {
    const point = motionAt(node, progress, target)
    const [first = 'ppt_x', second = 'ppt_y'] = names
    put(isPlace(first) ? first : 'ppt_x', point?.x)
    put(isPlace(second) ? second : 'ppt_y', point?.y)
  } else if (node instanceof CScaleAnimation) {
    put('ScaleX', scaled(node.fromX, node.toX, node.byX, progress))
    put('ScaleY', scaled(node.fromY, node.toY, node.byY, progress))
  } else if (node instanceof CRotationAnimation) put('r', turned(node, progress, sheet))
  else if (node instanceof CEffectAnimation) applyFilter(node, progress, sheet)
}

const isPlace = (name: string): boolean => attributes.some(known => known === name)

const opacity = /opacity:\s*([\d.]+)/

function applyFilter(
  { filter = 'fade', prLst, transition }: CEffectAnimation,
  progress: number,
  sheet: AttributeSheet,
) {
  const share = filter === 'image' ? opacity.exec(prLst ?? '')?.[1] : undefined
  if (share !== undefined) sheet.set('opacity', Math.min(Number(share) || 0, 1))
  else if (transition !== EffectTransition.none) {
    sheet.set('effect', { filter, progress, mode: transition === EffectTransition.out ? 1 : 0 })
  }
}

function plainValue(value: Readonly<CAnimVariant> | undefined): SheetValue | undefined {
  const { boolVal, intVal, fltVal, strVal, clrVal } = value ?? {}
  if (clrVal?.hasAny()) return clrVal
  return boolVal === undefined ? (intVal ?? fltVal ?? strVal) : String(boolVal)
}

// Numbers and words

const words: readonly unknown[] = ['hidden', 'visible']
const wholeInFiles = 100_000

const timeOfPoint = ({ tm }: Readonly<CTimeAnimateValue>): number => (Number(tm) || 0) / wholeInFiles

function animatedValue(
  node: CPropertyAnimation,
  progress: number,
  sheet: AttributeSheet,
  target: TargetPlace,
): SheetValue | undefined {
  const variables = formulaVariables(sheet, target)
  const { tavLst = [], from, to, by, calcmode, cBhvr } = node
  const first = tavLst[0]
  if (!first) return between(from, to, by, progress, variables, cBhvr?.attrNameLst?.[0])
  const next = tavLst.findIndex(point => timeOfPoint(point) > progress)
  const end = tavLst[next] ?? tavLst.at(-1) ?? first
  const start = next < 0 ? end : (tavLst[next - 1] ?? end)
  const length = timeOfPoint(end) - timeOfPoint(start)
  const part = length > 0 && calcmode !== CalcMode.discrete ? (progress - timeOfPoint(start)) / length : 0
  const value = valueBetween(start, end, part, progress, { variables, colorContext: target.colorContext })
  if (typeof value !== 'number' || !first.fmla) return value
  return evaluate(first.fmla, { ...variables, $: value })
}

/**
 * Returns the value of an animation without key points. If `from` is missing, the current value of the target is used.
 */
function between(
  from: string | undefined,
  to: string | undefined,
  by: string | undefined,
  progress: number,
  variables: Variables,
  name = '',
): SheetValue | undefined {
  if (words.includes(to)) return to
  const valueOf = (text: string | undefined): number | undefined =>
    text === undefined ? undefined : evaluate(text, { ...variables, $: progress })
  const start = valueOf(from) ?? variables[name] ?? 0
  const end = valueOf(to) ?? start + (valueOf(by) ?? 0)
  return start + (end - start) * progress
}

interface ValueSurroundings {
  readonly variables: Variables
  readonly colorContext: ColorContext
}

/**
 * Returns a value between two key points. `part` is the progress from one point to the other, and `progress` that of
 * the whole animation, which formulas use. Returns undefined if there is no such value, for example between a colour
 * and a number.
 */
export function valueBetween(
  start: Readonly<CTimeAnimateValue>,
  end: Readonly<CTimeAnimateValue>,
  part: number,
  progress: number,
  { variables, colorContext }: ValueSurroundings,
): SheetValue | undefined {
  const [from, to] = [plainValue(start.val), plainValue(end.val)]
  if (from instanceof CDrawingColor || to instanceof CDrawingColor) {
    return from instanceof CDrawingColor && to instanceof CDrawingColor
      ? interpolateColor(part, from, to, colorContext)
      : undefined
  }
  if (typeof from === 'string' && words.includes(from)) return from
  const numberOf = (value: SheetValue | undefined): number | undefined =>
    typeof value === 'string' ? evaluate(value, { ...variables, $: progress }) : Number(value)
  const [first = NaN, second = NaN] = [numberOf(from), numberOf(to)]
  const value = first + (second - first) * part
  return Number.isFinite(value) ? value : undefined
}

// Colours

export function interpolateColor(
  progress: number,
  from: Readonly<CDrawingColor>,
  to: Readonly<CDrawingColor>,
  context: ColorContext,
): CDrawingColor {
  const [first, second] = [drawingColorOf(from, context), drawingColorOf(to, context)]
  const mix = (one: number, other: number): number => Math.round(one + (other - one) * progress)
  return rgbColor(mix(first.R, second.R), mix(first.G, second.G), mix(first.B, second.B))
}

const hueUnits = 21_600_000

/**
 * Converts a difference in red, green and blue to one in hue (1/60,000°), saturation and lightness (thousandths of a
 * percent).
 */
export function rgbToHslBy(red: number, green: number, blue: number): Hsl {
  const hsl: Hsl = [0, 0, 0]
  rgbToHsl(red, green, blue, hsl)
  const share = (value: number): number => (value / 255) * 2 * wholeInFiles - wholeInFiles
  return [(hsl[0] / 255) * hueUnits, share(hsl[1]), share(hsl[2])]
}

function animatedColor(
  node: CColorAnimation,
  name: string,
  progress: number,
  sheet: AttributeSheet,
  { colorContext, colorOf }: TargetPlace,
): CDrawingColor | undefined {
  const value = sheet.get(name)
  const current = value instanceof CDrawingColor ? value : colorOf(name)
  const from = node.from.hasAny() ? node.from : (current ?? node.to)
  if (node.to.hasAny()) return interpolateColor(progress, from, node.to, colorContext)
  if (!from.hasAny()) return undefined
  const color = drawingColorOf(from, colorContext)
  const { byR, byG, byB, clrSpc } = node
  const hasRgb = byR !== undefined || byG !== undefined || byB !== undefined
  const rgb = [byR ?? 0, byG ?? 0, byB ?? 0].map(part => (part / wholeInFiles) * 255 * progress)
  const [red = 0, green = 0, blue = 0] = rgb
  if (hasRgb && clrSpc !== AnimColorSpace.hsl) return clampedColor(color.R + red, color.G + green, color.B + blue)
  const [byH, byS, byL] = hasRgb
    ? rgbToHslBy(red / progress || 0, green / progress || 0, blue / progress || 0)
    : [node.byH ?? 0, node.byS ?? 0, node.byL ?? 0]
  const hsl: Hsl = [0, 0, 0]
  rgbToHsl(color.R, color.G, color.B, hsl)
  const limited = (value: number): number => Math.min(Math.max(value, 0), 255)
  hsl[0] = (((hsl[0] + (byH / hueUnits) * 255 * progress) % 255) + 255) % 255
  hsl[1] = limited(hsl[1] + (byS / wholeInFiles) * 255 * progress)
  hsl[2] = limited(hsl[2] + (byL / wholeInFiles) * 255 * progress)
  hslToRgb(hsl, color, true)
  return rgbColor(color.R, color.G, color.B)
}

function clampedColor(...channels: readonly [number, number, number]): CDrawingColor {
  const [red, green, blue] = channels.map(value => Math.round(Math.min(Math.max(value, 0), 255)))
  return rgbColor(red ?? 0, green ?? 0, blue ?? 0)
}

// Place, size and angle

/** Paths of animations, which are parsed only once. */
const paths = new WeakMap<CMotionAnimation, MotionPath>()

function pathOf(node: CMotionAnimation): MotionPath {
  let path = paths.get(node)
  if (!path) paths.set(node, (path = new MotionPath(parsePath(node.path ?? ''))))
  return path
}

function motionAt(node: CMotionAnimation, progress: number, { bounds, size }: TargetPlace) {
  const along = (from?: number, to?: number, by?: number, start = 0): number | undefined => {
    if (to !== undefined && from !== undefined) return (from + (to - from) * progress) / 100
    if (by !== undefined && from !== undefined) return (from + by * progress) / 100
    if (by !== undefined) return start + (by / 100) * progress
    return to === undefined ? undefined : start + (to / 100 - start) * progress
  }
  const point = pathOf(node).pointAt(progress) ?? {
    x: along(node.fromX, node.toX, node.byX, bounds.left / size.width),
    y: along(node.fromY, node.toY, node.byY, bounds.top / size.height),
  }
  if (point.x === undefined || point.y === undefined) return undefined
  if (node.pathEditMode !== PathEditMode.relative) return { x: point.x, y: point.y }
  return {
    x: point.x + (bounds.left + bounds.right) / 2 / size.width,
    y: point.y + (bounds.top + bounds.bottom) / 2 / size.height,
  }
}

/** Returns the factor by which a size is scaled, or undefined if neither `to` nor `by` is given. */
function scaled(from?: number, to?: number, by?: number, progress = 0): number | undefined {
  if (to !== undefined && from !== undefined) return (from + (to - from) * progress) / wholeInFiles
  if (by !== undefined && from !== undefined) return (from + by * progress) / wholeInFiles
  const end = by ?? to
  return end === undefined ? undefined : 1 - progress + (end / wholeInFiles) * progress
}

/**
 * Returns the angle of a rotation. Without `from`, it continues where the previous rotation has ended. Returns
 * undefined if neither `to` nor `by` is given.
 */
function turned({ from, to, by }: CRotationAnimation, progress: number, sheet: AttributeSheet): number | undefined {
  const value = sheet.get('r')
  const start = from ?? (typeof value === 'number' ? value : 0)
  if (to !== undefined) return start + (to - start) * progress
  return by === undefined ? undefined : start + by * progress
}
