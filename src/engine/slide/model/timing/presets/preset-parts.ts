/** Building blocks of effects. Times are in ms. */
import { rgbColor, type CDrawingColor } from '../../../../common/drawing/format/colors'
import {
  CAnimVariant,
  CColorAnimation,
  CCommonBehavior,
  CEffectAnimation,
  CMotionAnimation,
  CPropertyAnimation,
  CRotationAnimation,
  CScaleAnimation,
  CSetAnimation,
  CTimeAnimateValue,
} from '../behaviours'
import { CShapeTarget, CTargetElement, CTimeCondition, CTimeNodeProps, type TimeNode } from '../time-node-props'
import {
  AnimColorSpace,
  AnimValueType,
  CalcMode,
  EffectTransition,
  MotionOrigin,
  PathEditMode,
  TimeNodeFill,
} from '../timing-codes'

/** Setting of an effect: a colour as "#rrggbb", a factor, an angle in degrees, an opacity or a motion path. */
export type PresetOption = string | number

export interface PresetRequest {
  readonly subtype: number
  readonly option?: PresetOption | undefined
}

/** Creates the nodes inside an effect. */
export type PresetBuilder = (request: PresetRequest) => readonly TimeNode[]

export interface Times {
  readonly duration: number
  readonly delay?: number
  readonly autoReverse?: boolean
}

const wholeInFiles = 100_000
export const unitsPerDegree = 60_000

/** Returns the common fields of a behaviour. Its target is set when the effect is added to a drawing. */
function behaviour(attributes: readonly string[], { duration, delay = 0, autoReverse }: Times): CCommonBehavior {
  return new CCommonBehavior({
    cTn: new CTimeNodeProps({
      dur: String(duration),
      fill: TimeNodeFill.hold,
      autoRev: autoReverse,
      stCondLst: [new CTimeCondition({ delay: String(delay) })],
    }),
    tgtEl: new CTargetElement({ spTgt: new CShapeTarget({ spid: '' }) }),
    attrNameLst: attributes.length > 0 ? attributes : undefined,
  })
}

export function setValue(attribute: string, value: string, delay = 0): TimeNode {
  return new CSetAnimation({ cBhvr: behaviour([attribute], { duration: 1, delay }), to: textValue(value) })
}

export const visibility = 'style.visibility'

const textValue = (strVal: string): CAnimVariant => new CAnimVariant({ strVal })

/**
 * Animates an attribute. `values` has formulas for its value at fractions of the duration.
 * `formula` changes the interpolated values.
 */
export function animate(
  attribute: string,
  values: readonly (readonly [share: number, formula: string])[],
  times: Times,
  formula?: string,
): TimeNode {
  const tavLst = values.map(([share, value], index) => {
    const tm = String(Math.round(share * wholeInFiles))
    return new CTimeAnimateValue({ tm, fmla: index === 0 ? formula : undefined, val: textValue(value) })
  })
  const cBhvr = behaviour([attribute], times)
  return new CPropertyAnimation({ calcmode: CalcMode.lin, valueType: AnimValueType.num, cBhvr, tavLst })
}

export function filterEffect(filter: string, appears: boolean, duration: number): TimeNode {
  const transition = appears ? EffectTransition.in : EffectTransition.out
  return new CEffectAnimation({ filter, transition, cBhvr: behaviour([], { duration }) })
}

export function opacityEffect(opacity: number, duration: number): TimeNode {
  const prLst = `opacity: ${opacity}`
  return new CEffectAnimation({ filter: 'image', prLst, cBhvr: behaviour([], { duration }) })
}

export function scaleBy(factor: number, times: Times): TimeNode {
  const by = Math.round(factor * wholeInFiles)
  return new CScaleAnimation({ byX: by, byY: by, cBhvr: behaviour([], times) })
}

export function turnBy(degrees: number, times: Times): TimeNode {
  return new CRotationAnimation({ by: Math.round(degrees * unitsPerDegree), cBhvr: behaviour(['r'], times) })
}

export function colorTo(attribute: string, color: PresetOption | undefined, duration: number): TimeNode {
  return new CColorAnimation({
    clrSpc: AnimColorSpace.rgb,
    cBhvr: behaviour([attribute], { duration }),
    to: colorOf(color),
  })
}

/** Makes a colour lighter or darker by `byL`, in thousandths of a percent. */
export function lightnessBy(attribute: string, byL: number, duration: number): TimeNode {
  const cBhvr = behaviour([attribute], { duration })
  return new CColorAnimation({ clrSpc: AnimColorSpace.hsl, byH: 0, byS: 0, byL, cBhvr })
}

/** Moves a drawing along a path that begins at its position. Coordinates are fractions of the slide size. */
export function moveAlong(path: string, duration: number): TimeNode {
  const { layout: origin } = MotionOrigin
  const { relative: pathEditMode } = PathEditMode
  const cBhvr = behaviour(['ppt_x', 'ppt_y'], { duration })
  return new CMotionAnimation({ origin, path, pathEditMode, cBhvr })
}

const usualColor: readonly [number, number, number] = [0xed, 0x7d, 0x31]

function colorOf(option: PresetOption | undefined): CDrawingColor {
  const digits = /^#?([0-9a-f]{6})$/i.exec(String(option ?? ''))?.[1]
  if (!digits) return rgbColor(...usualColor)
  const value = Number.parseInt(digits, 16)
  return rgbColor(value >> 16, (value >> 8) & 0xff, value & 0xff)
}
