/** Counts and lengths that go up and down. */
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

/** In mm: the widest that a page can be. */
export const widestPage = 558.7

interface LengthRowProps {
  readonly title: string
  /** In mm, as its limits. Undefined when there is no common one. */
  readonly length: number | undefined
  readonly least?: number
  readonly most?: number
  readonly onChange: (length: number) => void
}

export function LengthRow({ title, length, least = 0, most = widestPage, onChange }: LengthRowProps) {
  const value = length === undefined ? undefined : Metric.lengthText(length)
  const step = (isMore: boolean) => onChange(stepLength(length ?? 0, isMore, least, most))
  return <StepperRow title={title} value={value} onStep={step} />
}

/** A step in the unit that the user has chosen: a point, a tenth of a centimetre or of an inch. */
export function stepLength(length: number, isMore: boolean, least: number, most: number): number {
  const step = Metric.getCurrentMetric() === MetricUnit.Point ? 1 : 0.1
  const next = Metric.fnRecalcToMM(Metric.fnRecalcFromMM(length) + (isMore ? step : -step))
  return Math.max(least, Math.min(next, most))
}
