/** Rows with buttons that increase and decrease counts and lengths. */
import { StepperRow } from '../../ui/rows'
import { Metric, MetricUnit } from '../../utils/metric'

interface CountRowProps {
  readonly title: string
  readonly count: number
  readonly least?: number
  readonly most: number
  readonly onChange: (count: number) => void
}

export function CountRow({ title, count, least = 1, most, onChange }: CountRowProps) {
  const step = (isMore: boolean) => onChange(Math.max(least, Math.min(count + (isMore ? 1 : -1), most)))
  return <StepperRow title={title} value={String(count)} onStep={step} />
}

/** Largest width of a page, in mm. */
export const widestPage = 558.7

interface LengthRowProps {
  readonly title: string
  /** Length in mm, or undefined if there is no common one. */
  readonly length: number | undefined
  /** Smallest length, in mm. */
  readonly least?: number
  /** Largest length, in mm. */
  readonly most?: number
  readonly onChange: (length: number) => void
}

export function LengthRow({ title, length, least = 0, most = widestPage, onChange }: LengthRowProps) {
  const value = length === undefined ? undefined : Metric.lengthText(length)
  const step = (isMore: boolean) => onChange(stepLength(length ?? 0, isMore, least, most))
  return <StepperRow title={title} value={value} onStep={step} />
}

/**
 * Returns the next longer or shorter length, in mm. The step is one point, a tenth of a centimetre or a tenth of an
 * inch, depending on the unit that the user has chosen.
 */
export function stepLength(length: number, isMore: boolean, least: number, most: number): number {
  const step = Metric.getCurrentMetric() === MetricUnit.Point ? 1 : 0.1
  const next = Metric.fnRecalcToMM(Metric.fnRecalcFromMM(length) + (isMore ? step : -step))
  return Math.max(least, Math.min(next, most))
}
