import { TickLabelPosition, AxisPosition } from '../model/chart-codes'
import type { AxisKind } from '../model/parts/axes'
import type { AxisTraits } from './axis-traits'
import { daysOfMonthStep, daysOfYearStep } from './date-steps'

const unitsPerDegree = 60_000
const rightAngle = 90 * unitsPerDegree
const halfRightAngle = 45 * unitsPerDegree
const degree = Math.PI / 180

/** Smallest distance between two labels, in mm. */
export const labelGap = 1

interface LabelSizes {
  readonly count: number
  /** Width of the widest label. */
  readonly maxLabelWidth: number
  readonly labelHeight: number
}

interface PlotPlace {
  readonly chartHeight: number
  readonly plotTop: number
}

/**
 * Finds a way to fit the labels of an axis: some are left out, then all are rotated if necessary. Lengths are in mm,
 * angles in 1/60,000 degree.
 */
export class LabelFitParams {
  readonly axisKind: AxisKind
  /** Whether the units of the axis are days. */
  readonly countsDays: boolean
  /** Whether the labels are texts, not numbers or dates. */
  readonly isText: boolean
  /** Number of categories per label. */
  step: number | undefined
  rotation: number | undefined
  /** Whether the user has set the angle. */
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

  /** Returns the number of categories per label with which the labels fit into the available length. */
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
 * Returns the greatest height of labels above or below a plot. If the user has placed the plot, `place` is given and
 * the labels get the remaining space. `gap` is the standard gap in mm.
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
