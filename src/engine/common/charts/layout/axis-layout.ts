import type { CChartDrawing } from '../model/chart-drawing'
import type { ShownText } from '../model/shown-texts'
import type { LabelSide } from './axis-labels'
import type { AxisTraits, ShownAxis } from './axis-traits'
import type { CChartRenderer } from './chart-renderer'
import type { ChartMetrics } from './chart-metrics'
import type { ChartTexts } from './chart-texts'
import type { SpaceEdge } from './space/space-edge'

/** An axis in its place: all that painters and labels ask about it. Positions are in mm in the chart. */
export interface AxisLayout {
  readonly axis: ShownAxis
  readonly traits: AxisTraits
  /** The values at the marks, ascending; of categories their numbers, from 1 on. */
  readonly scale: readonly number[]
  /** Where tick marks and gridlines stand: for categories at their borders, unless they stand on the marks. */
  readonly marks: Float64Array
  readonly minorMarks: Float64Array
  /** How much room a category has, on a date axis the nearest dates; 0 on value axes. Negative where they run to the left or up. */
  readonly step: number
  /** Where the axis stands on its partner: the x of a vertical axis, the y of a horizontal one. */
  readonly crossing: number
  readonly isReversed: boolean
  /** On which side of the axis the outer ends of its ticks are. */
  readonly outside: LabelSide
  readonly labels: ShownText | undefined
  /** In space: where the axis is seen. */
  readonly edge?: SpaceEdge | undefined
  /** Not finite where the value has no place, as 0 on a logarithmic axis. */
  positionOf(value: number): number
  /** Of axes that are no straight lines, such as those of radar charts: paints the gridlines, then the axis itself. */
  paint?(renderer: CChartRenderer, isGrid: boolean): void
}

export interface ValueRange {
  readonly min: number
  readonly max: number
}

/** What the values of the plots don't say about an axis. */
export interface AxisAnswer {
  /** The scale covers this too. */
  readonly range?: ValueRange | undefined
  /** The axis shows shares of a whole. */
  readonly isPercent?: boolean | undefined
  /** In the place of the names of the categories. */
  readonly texts?: readonly string[] | undefined
  /** The axis takes only the upper half of the plot. */
  readonly isHalfHigh?: boolean | undefined
  /** Lays the axis out in another way. It takes no room beside the plot then. */
  readonly layOut?: ((given: GivenAxis) => AxisLayout) | undefined
}

/** What is known of an axis that lays itself out. */
export interface GivenAxis {
  readonly metrics: ChartMetrics
  readonly traits: AxisTraits
  /** The values at its marks; of categories their numbers, from 1 on. */
  readonly scale: readonly number[]
  /** Of the first numbers on the axis. */
  readonly formatCode: string | undefined
  readonly texts: ChartTexts
}

export type AxisSource = (chart: CChartDrawing, axis: ShownAxis) => AxisAnswer | undefined

const sources: AxisSource[] = []

export function registerAxisSource(ask: AxisSource): void {
  sources.push(ask)
}

/** What all sources answer together: the first one that has something to say. Ranges are joined. */
export function askAxisSources(chart: CChartDrawing, axis: ShownAxis): AxisAnswer {
  const answers = sources.map(ask => ask(chart, axis)).filter(answer => answer !== undefined)
  const ranges = answers.flatMap(({ range }) => range ?? [])
  const joined = { min: Math.min(...ranges.map(({ min }) => min)), max: Math.max(...ranges.map(({ max }) => max)) }
  return Object.assign({}, ...answers.toReversed(), ranges.length > 0 ? { range: joined } : {})
}
