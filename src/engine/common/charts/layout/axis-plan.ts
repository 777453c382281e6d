import { AxisCrosses, AxisOrientation, AxisPosition, TickLabelPosition, TickMark } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import type { CChartTitle } from '../model/parts/title'
import type { ChartSeries } from '../model/parts/series'
import type { AxisAnswer, AxisLayout, ValueRange } from './axis-layout'
import { CategoryScale, getCrossBetween, ValueScale, type AxisScale } from './axis-grid'
import type { AxisLabels, LabelSide } from './axis-labels'
import type { AxisTraits, ShownAxis } from './axis-traits'
import { categoriesOf, fitCategoryLabels, type Categories } from './category-labels'
import type { ChartMetrics, PlotBox } from './chart-metrics'
import type { ChartSpace } from './chart-space'
import type { ChartTexts } from './chart-texts'
import { buildLogScale } from './logarithmic-scale'
import { findSpaceEdge, type SpaceEdge } from './space/space-edge'
import { createValueLabels, getValueTexts } from './value-labels'
import { buildValueScale } from './value-scale'

/** Shorter axes have no labels, in mm. */
const leastLength = 1
/** Ticks, and the usual distance of labels from them, in pixels. */
const tickLength = 5
const labelDistance = 5

/** What the plots on an axis say about its scale. */
export interface AxisData {
  range: ValueRange | undefined
  /** Nothing is left free beyond the values: radar charts, surfaces, stacks in per cent. */
  isExact: boolean
  /** Of scatter charts: the axis begins near its smallest value. */
  isTight: boolean
  isPercent: boolean
  isRadar: boolean
  /** Of the first numbers on the axis. */
  formatCode: string | undefined
  readonly series: ChartSeries[]
}

/** An axis while it is laid out: first its scale, then its labels, then its place. */
export class AxisPlan {
  readonly axis: ShownAxis
  readonly traits: AxisTraits
  readonly data: AxisData
  readonly answer: AxisAnswer
  private readonly chart: CChartDrawing
  private readonly metrics: ChartMetrics
  private readonly texts: ChartTexts
  private readonly isInSpace: boolean
  private readonly categories: Categories | undefined
  partner: AxisPlan | undefined = undefined
  scale: AxisScale
  labels: AxisLabels | undefined = undefined
  private sideInSpace: LabelSide | undefined = undefined

  constructor(
    axis: ShownAxis,
    traits: AxisTraits,
    data: AxisData,
    answer: AxisAnswer,
    context: {
      readonly chart: CChartDrawing
      readonly metrics: ChartMetrics
      readonly texts: ChartTexts
      readonly isInSpace: boolean
    },
  ) {
    this.axis = axis
    this.traits = traits
    this.data = data
    this.answer = answer
    this.chart = context.chart
    this.metrics = context.metrics
    this.texts = context.texts
    this.isInSpace = context.isInSpace
    if (traits.axisKind !== 'value') {
      this.categories = withRoom(categoriesOf(this.chart, traits, data.series, answer.texts), data.range?.max)
    }
    this.scale = this.createCategoryScale() ?? new ValueScale([0, 1])
  }

  /** `step`: every so many categories there is a mark, unless the user wants something else. */
  private createCategoryScale(step?: number): CategoryScale | undefined {
    const { categories, chart, isInSpace, traits } = this
    if (!categories || !chart.plotArea) return undefined
    const { count, dates } = categories
    const crossBetween = 'axisKind' in this.axis ? getCrossBetween(this.axis, chart.plotArea, isInSpace) : undefined
    return new CategoryScale(count, crossBetween, traits.props.tickMarkSkip ?? step, dates)
  }

  get title(): CChartTitle | undefined {
    return this.traits.props.delete ? undefined : this.traits.props.title
  }

  get isReversed(): boolean {
    return this.traits.props.scaling?.orientation === AxisOrientation.maxMin
  }

  /** The axis has a form of its own, and takes no room beside the plot. */
  get isOwnForm(): boolean {
    return this.answer.layOut !== undefined
  }

  /** Finds the marks of a value axis and the labels of any, when it is as long as that box. Extents are in mm. */
  fit(box: PlotBox, depth: number, space?: ChartSpace): void {
    const { chart, data, metrics, texts } = this
    const edge = space && this.findEdge(space, box)
    this.sideInSpace = edge?.side
    const traits = { ...this.traits, isHorizontal: this.hasLabelsAcross, props: this.traits.props }
    const { isHorizontal, props } = traits
    const seen = edge ? Math.hypot(edge.to.x - edge.from.x, edge.to.y - edge.from.y) : Infinity
    // Seen from its end, an axis is a point: it has no labels, but marks all the same.
    const isSeen = seen > leastLength
    const length = edge && isSeen ? seen : this.lengthIn(box)
    const hasLabels = isSeen && !props.delete && props.tickLblPos !== TickLabelPosition.none && !this.isOwnForm
    if (this.scale instanceof CategoryScale && this.categories) {
      const room = { length, depth }
      const fitted = hasLabels ? fitCategoryLabels(texts, traits, this.categories, this.scale, room) : undefined
      this.labels = fitted?.labels
      this.scale = this.createCategoryScale(fitted?.step) ?? this.scale
      return
    }
    const { scaling, majorUnit, minorUnit } = props
    const { logBase, min: fixedMin, max: fixedMax } = scaling ?? {}
    const formatCode = data.isPercent && props.numFmt?.sourceLinked !== false ? '0%' : data.formatCode
    const widest = (values: readonly number[]): number =>
      Math.max(...getValueTexts(chart, traits, values, formatCode).map(text => texts.measure(text, props.txPr).width))
    const values =
      logBase === undefined
        ? buildValueScale({
            ...{ ...data, fixedMin, fixedMax, majorUnit, isInSpace: this.isInSpace },
            length: length * metrics.pxPerMm,
            ...(isHorizontal && {
              leastDistance: scale => widest(scale) * metrics.pxPerMm + metrics.standardGap / 2,
            }),
          })
        : buildLogScale(data.range?.min, data.range?.max, logBase, { fixedMin, fixedMax })
    const scale = new ValueScale(values, { logBase: logBase && Math.max(2, logBase), minorUnit, fixedMax })
    this.scale = scale
    this.labels = hasLabels ? createValueLabels(chart, texts, traits, scale, formatCode, length) : undefined
  }

  private lengthIn(box: PlotBox): number {
    const length = this.traits.isHorizontal ? box.right - box.left : box.bottom - box.top
    return this.answer.isHalfHigh ? length / 2 : length
  }

  private findEdge(space: ChartSpace, box: PlotBox): SpaceEdge {
    return findSpaceEdge(space, box, this.traits, this.crossingIn(box), this.flatSide)
  }

  /** The x of a vertical axis, the y of a horizontal one. */
  private crossingIn({ left, right, top, bottom }: PlotBox): number {
    const [from, to] = this.traits.isHorizontal ? [top, bottom] : [left, right]
    return from + (to - from) * this.standing
  }

  /** Where along its partner the axis stands, as a share. */
  private get crossingShare(): number {
    const { crosses, crossesAt, axPos } = this.traits.props
    const { scale } = this.partner ?? {}
    if (!scale) return axPos === AxisPosition.t || axPos === AxisPosition.r ? 1 : 0
    if (scale instanceof CategoryScale) {
      if (crossesAt !== undefined) return clampShare((crossesAt - 1) / scale.intervals)
      return crosses === AxisCrosses.max ? 1 : 0
    }
    if (crossesAt === undefined && crosses !== undefined && crosses !== AxisCrosses.autoZero) {
      return crosses === AxisCrosses.max ? 1 : 0
    }
    const share = scale.shareOf(crossesAt ?? 0)
    return Number.isNaN(share) ? 0 : clampShare(share)
  }

  /** From the left or upper edge of the plot, as a share of its size: where the axis stands. */
  private get standing(): number {
    const { crossingShare, partner, traits } = this
    if (traits.axisKind === 'series') return 1
    const share = partner?.isReversed ? 1 - crossingShare : crossingShare
    return traits.isHorizontal ? 1 - share : share
  }

  /** Away from the plot; in its middle, towards the smaller values. */
  private get outside(): LabelSide {
    const isReversed = this.partner?.isReversed ?? false
    const { standing, traits } = this
    const isAtStart = standing < 0.001
    const isInside = !isAtStart && standing < 0.999
    if (traits.isHorizontal) return isAtStart || (isInside && isReversed) ? 'top' : 'bottom'
    return isAtStart || (isInside && !isReversed) ? 'left' : 'right'
  }

  /** Where labels and title stand. */
  get side(): LabelSide {
    return this.sideInSpace ?? this.flatSide
  }

  /** In space: an axis along the floor that has its labels at its side, as if it were vertical. */
  private get isSteep(): boolean {
    return this.side !== this.flatSide
  }

  /** Labels stand side by side, not one above the other. */
  get hasLabelsAcross(): boolean {
    const { side } = this
    return side === 'top' || side === 'bottom'
  }

  private get flatSide(): LabelSide {
    const { isHorizontal, props } = this.traits
    const { high, low } = TickLabelPosition
    const { tickLblPos } = props
    if (tickLblPos !== low && tickLblPos !== high) return this.outside
    const isAtGreatest = (tickLblPos === high) !== (this.partner?.isReversed ?? false)
    if (isHorizontal) return isAtGreatest ? 'top' : 'bottom'
    return isAtGreatest ? 'right' : 'left'
  }

  /** Between the axis, or the edge of the plot, and its labels, in mm. */
  private get labelDistance(): number {
    const { lblOffset = 100, majorTickMark } = this.traits.props
    const hasTicks = majorTickMark === TickMark.out || majorTickMark === TickMark.cross
    const offset = (labelDistance * Math.max(0, Math.min(lblOffset, 1000))) / 100
    return (offset + (hasTicks ? tickLength : 0)) / this.metrics.pxPerMm
  }

  /** From which edge of a plot of that size the labels begin, inwards. */
  private depthInPlot(size: number): number {
    const { tickLblPos } = this.traits.props
    if (tickLblPos === TickLabelPosition.low || tickLblPos === TickLabelPosition.high || this.isSteep) return 0
    const isAtStart = this.side === 'left' || this.side === 'top'
    return (isAtStart ? this.standing : 1 - this.standing) * size
  }

  /** How far the labels reach out of a plot of that size, in mm. */
  getReach(box: PlotBox): number {
    const { labels, traits } = this
    if (!labels) return 0
    const { extent } = labels
    if (extent === 0) return 0
    const size = traits.isHorizontal ? box.bottom - box.top : box.right - box.left
    return Math.max(0, extent + this.labelDistance - this.depthInPlot(size))
  }

  getOverhang(box: PlotBox): readonly [number, number] {
    if (this.isSteep) return [0, 0]
    const length = this.traits.isHorizontal ? box.right - box.left : box.bottom - box.top
    const start = this.traits.isHorizontal ? box.left : box.top
    const positionAt = this.positionsIn(box)
    return this.labels?.getOverhang(this.side, share => positionAt(share) - start, length) ?? [0, 0]
  }

  /** Where each share of the axis lies in that box. Lines of a hundred thousand points ask. */
  private positionsIn({ left, right, top, bottom }: PlotBox, depth?: number): (share: number) => number {
    const { axisKind, isHorizontal } = this.traits
    const middle = this.answer.isHalfHigh ? (top + bottom) / 2 : bottom
    const isDeep = axisKind === 'series' && depth !== undefined
    const ends = isDeep ? [0, depth] : isHorizontal ? [left, right] : [middle, top]
    const [start = 0, end = 0] = this.isReversed ? ends.toReversed() : ends
    const length = end - start
    return share => start + length * share
  }

  /** Brings the axis and its labels into that box. */
  place(box: PlotBox, space?: ChartSpace): AxisLayout {
    const { answer, axis, chart, data, labels, metrics, scale, texts, traits } = this
    if (answer.layOut) {
      return answer.layOut({ metrics, traits, texts, scale: scale.values, formatCode: data.formatCode })
    }
    const { isHorizontal } = traits
    const [from, size] = isHorizontal ? [box.top, box.bottom - box.top] : [box.left, box.right - box.left]
    const positionAt = this.positionsIn(box, space?.depth)
    const interval = scale instanceof CategoryScale ? scale.spacing / scale.intervals : 0
    const edge = space && this.findEdge(space, box)
    const side = edge?.side ?? this.side
    const depth = this.depthInPlot(size)
    const isAtStart = side === 'left' || side === 'top'
    const distance = isAtStart ? -this.labelDistance : this.labelDistance
    const start = (isAtStart ? from + depth : from + size - depth) + distance
    labels?.place(chart, side, share => {
      const at = positionAt(share)
      if (!edge) return isHorizontal ? { x: at, y: start } : { x: start, y: at }
      const { x, y } = edge.at(at)
      return this.hasLabelsAcross ? { x, y: y + distance } : { x: x + distance, y }
    })
    return {
      ...{ axis, traits, labels, edge, isReversed: this.isReversed, outside: edge ? side : this.outside },
      get scale() {
        return scale.values
      },
      marks: Float64Array.from(scale.marks, positionAt),
      minorMarks: Float64Array.from(scale.minorMarks, positionAt),
      step: positionAt(interval) - positionAt(0),
      crossing: this.crossingIn(box),
      positionOf: value => positionAt(scale.shareOf(value)),
    }
  }
}

/** Trendlines can reach beyond the last category. */
function withRoom(categories: Categories, last = 0): Categories {
  const { count, dates, isText, textAt } = categories
  const needed = Math.min(Math.ceil(last), 2 * count + 10)
  if (dates || needed <= count) return categories
  return { count: needed, dates, isText, textAt: index => (index < count ? textAt(index) : '') }
}

const clampShare = (share: number): number => Math.max(0, Math.min(1, share))
