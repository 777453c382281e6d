import { TickLabelPosition, AxisPosition } from '../model/chart-codes'
import type { AxisKind } from '../model/parts/axes'
import type { AxisTraits } from './axis-traits'
import { daysOfMonthStep, daysOfYearStep } from './date-steps'

const unitsPerDegree = 60_000
const rightAngle = 90 * unitsPerDegree
const halfRightAngle = 45 * unitsPerDegree
const degree = Math.PI / 180

/** Between neighbouring labels, in mm. */
export const labelGap = 1

interface LabelSizes {
  readonly count: number
  /** Of the widest one. */
  readonly maxLabelWidth: number
  readonly labelHeight: number
}

interface PlotPlace {
  readonly chartHeight: number
  readonly plotTop: number
}

/**
 * How the labels of an axis find room along it: some are left out, then all are turned, if need be. Lengths are in mm, angles in
 * 1/60,000 degree.
 */
export class LabelFitParams {
  readonly axisKind: AxisKind
  /** The units of the axis are days, and its labels no texts. */
  readonly countsDays: boolean
  readonly isText: boolean
  /** Every so many labels one is shown. */
  step: number | undefined
  rotation: number | undefined
  /** The user wants that angle. */
  readonly isRotationFixed: boolean

  constructor(
    axis: AxisTraits,
    options: { readonly countsDays?: boolean; readonly isText?: boolean; readonly rotation?: number | undefined } = {},
  ) {
    this.axisKind = axis.axisKind
    this.countsDays = options.countsDays ?? false
    this.isText = options.isText ?? true
    this.step = axis.props.tickLblSkip
    this.rotation = options.rotation
    this.isRotationFixed = options.rotation !== undefined
  }

  private get allows45(): boolean {
    return this.axisKind === 'date' || this.isText
  }

  /** Of labels that are as high as `labelHeight`. */
  computeStep({ count, maxLabelWidth, labelHeight }: LabelSizes, available: number): number {
    const angle = this.isRotationFixed ? Math.abs(this.rotation ?? 0) / unitsPerDegree : 90
    const extent = Math.min(maxLabelWidth, labelHeight / Math.sin(angle * degree))
    const fitting = available >= extent ? Math.floor((available + labelGap) / (extent + labelGap)) : 1
    let step = Math.ceil(count / fitting)
    if (this.countsDays) {
      if (step > 2 && step < 21) step = roundUp(step, 7)
      else if (step > 14 && step < 341) step = roundUp(step, daysOfMonthStep)
      else if (step >= 341) step = roundUp(step, daysOfYearStep)
    }
    this.step = step || 1
    return this.step
  }

  computeRotation({ count, maxLabelWidth, labelHeight }: LabelSizes, available: number): number {
    if (this.isRotationFixed || this.axisKind === 'value') return this.rotation ?? 0
    this.rotation = 0
    if (count === 0 || available <= 0) return 0
    const shown = Math.ceil(count / (this.step ?? 1))
    if (shown * maxLabelWidth <= available) return 0
    const wideFactor = this.axisKind === 'date' ? 2.5 : 2
    const fitsTurned = shown * (Math.SQRT2 * labelHeight + labelGap) <= available + labelGap
    if (this.allows45 && fitsTurned && maxLabelWidth > wideFactor * labelHeight) this.rotation = -halfRightAngle
    else if (maxLabelWidth >= labelHeight) this.rotation = -rightAngle
    return this.rotation
  }
}

const roundUp = (value: number, unit: number): number => Math.ceil(value / unit) * unit

/**
 * How high the labels above or below a plot can be. Where the user has placed the plot, they have the room that is left; `gap` is the
 * standard one, in mm.
 */
export function computeMaxHeight(
  { props }: AxisTraits,
  plotHeight: number,
  place: PlotPlace | undefined,
  gap: number,
): number {
  if (!place) return 0.45 * plotHeight
  const isHigh = props.tickLblPos === TickLabelPosition.high
  const isBelow = props.axPos === AxisPosition.t ? isHigh : !isHigh
  const space = isBelow ? place.chartHeight - place.plotTop - plotHeight : place.plotTop
  const free = isBelow ? gap : 0.75 * gap
  return space > free ? space - free : space
}
