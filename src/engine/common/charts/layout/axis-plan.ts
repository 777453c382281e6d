import { AxisCrosses, AxisOrientation, AxisPosition, TickLabelPosition, TickMark } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import type { CChartTitle } from '../model/parts/title'
import type { ChartSeries } from '../model/parts/series'
import type { AxisLayout, SpecialAxisSettings, ValueRange } from './axis-layout'
import { CategoryScale, getCrossBetween, ValueScale, type AxisScale } from './axis-grid'
import type { AxisLabels, LabelSide } from './axis-labels'
import type { AxisTraits, ShownAxis } from './axis-traits'
import { categoriesOf, fitCategoryLabels, type Categories } from './category-labels'
import type { ChartMetrics, PlotBox } from './chart-metrics'
import type { ChartSpace } from './chart-space'
import type { ChartTexts } from './chart-texts'
import { buildLogScale } from './logarithmic-scale'
import { findSpaceEdge, type SpaceEdge } from './three-d/plot-edge'
import { createValueLabels, getValueTexts } from './value-labels'
import { buildValueScale } from './value-scale'

/** Shortest axis that has labels, in mm. */
const leastLength = 1
/** Length of tick marks, in pixels. */
const tickLength = 5
/** Usual distance of labels from the tick marks, in pixels. */
const usualLabelDistance = 5

/** Data from the plots that determines the scale of their axis. */
export interface AxisData {
  range: ValueRange | undefined
  /**
   * Whether the scale ends at the values, without free space. True for radar charts, surface charts and percentages.
   */
  isExact: boolean
  /** Whether the axis begins near its smallest value. True for scatter charts. */
  isTight: boolean
  isPercent: boolean
  isRadar: boolean
  /** Number format of the first series on the axis. */
  formatCode: string | undefined
  readonly series: ChartSeries[]
}

/** Calculates the layout of an axis: first its scale, then its labels, then its position. */
export class AxisPlan {
  readonly axis: ShownAxis
  readonly traits: AxisTraits
  readonly data: AxisData
  readonly specialSettings: SpecialAxisSettings
  private readonly chart: CChartDrawing
  private readonly metrics: ChartMetrics
  private readonly texts: ChartTexts
  private readonly isThreeD: boolean
  private readonly categories: Categories | undefined
  /** The axis that this one crosses. For a category axis, this is usually the value axis. */
  partner: AxisPlan | undefined = undefined
  scale: AxisScale
  labels: AxisLabels | undefined = undefined
  private threeDSide: LabelSide | undefined = undefined

  constructor(
    axis: ShownAxis,
    traits: AxisTraits,
    data: AxisData,
    specialSettings: SpecialAxisSettings,
    context: {
      readonly chart: CChartDrawing
      readonly metrics: ChartMetrics
      readonly texts: ChartTexts
      readonly isThreeD: boolean
    },
  ) {
    this.axis = axis
    this.traits = traits
    this.data = data
    this.specialSettings = specialSettings
    this.chart = context.chart
    this.metrics = context.metrics
    this.texts = context.texts
    this.isThreeD = context.isThreeD
    if (traits.axisKind !== 'value') {
      this.categories = withRoom(categoriesOf(this.chart, traits, data.series, specialSettings.texts), data.range?.max)
    }
    this.scale = this.createCategoryScale() ?? new ValueScale([0, 1])
  }

  /**
   * Returns the scale of a category axis. `step` is the number of categories per mark, unless the user has set another
   * one.
   */
  private createCategoryScale(step?: number): CategoryScale | undefined {
    const { categories, chart, isThreeD, traits } = this
    if (!categories || !chart.plotArea) return undefined
    const { count, dates } = categories
    const crossBetween = 'axisKind' in this.axis ? getCrossBetween(this.axis, chart.plotArea, isThreeD) : undefined
    return new CategoryScale(count, crossBetween, traits.props.tickMarkSkip ?? step, dates)
  }

  get title(): CChartTitle | undefined {
    return this.traits.props.delete ? undefined : this.traits.props.title
  }

  get isReversed(): boolean {
    return this.traits.props.scaling?.orientation === AxisOrientation.maxMin
  }

  /** Whether the axis has a layout of its own and takes no space beside the plot. */
  get hasOwnLayout(): boolean {
    return this.specialSettings.layOut !== undefined
  }

  /**
   * Calculates the scale and labels that fit an axis of a plot with this box. Lengths are in mm. `depth` is the space
   * for labels across the axis.
   */
  fit(box: PlotBox, depth: number, space?: ChartSpace): void {
    const { chart, data, metrics, texts } = this
    const edge = space && this.findEdge(space, box)
    this.threeDSide = edge?.side
    const traits = { ...this.traits, isHorizontal: this.hasLabelsAcross, props: this.traits.props }
    const { isHorizontal, props } = traits
    const seen = edge ? Math.hypot(edge.to.x - edge.from.x, edge.to.y - edge.from.y) : Infinity
    // An axis of a 3-D chart that is seen from its end is a point. It has no labels then, but still a scale.
    const isSeen = seen > leastLength
    const length = edge && isSeen ? seen : this.lengthIn(box)
    const isNamed = !props.delete && props.tickLblPos !== TickLabelPosition.none
    const hasLabels = isSeen && isNamed && !this.hasOwnLayout
    if (this.scale instanceof CategoryScale && this.categories) {
      const room = { length, depth }
      const fitted = hasLabels ? fitCategoryLabels(texts, traits, this.categories, this.scale, room) : undefined
      this.labels = fitted?.labels
      this.scale = this.createCategoryScale(fitted?.step) ?? this.scale
      return
    }
    const { scaling, majorUnit, minorUnit } = props
    const { logBase, min: fixedMin, max: fixedMax } = scaling ?? {}
    const isPercent = data.isPercent && holdsShares(data.range)
    const formatCode = isPercent && props.numFmt?.sourceLinked !== false ? '0%' : data.formatCode
    const widest = (values: readonly number[]): number =>
      Math.max(...getValueTexts(chart, traits, values, formatCode).map(text => texts.measure(text, props.txPr).width))
    const values =
      logBase === undefined
        ? buildValueScale({
            ...data,
            isPercent,
            fixedMin,
            fixedMax,
            majorUnit,
            isThreeD: this.isThreeD,
            length: length * metrics.pxPerMm,
            labelHeight: isNamed ? texts.measure('0', props.txPr).height * metrics.pxPerMm : undefined,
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
    return this.specialSettings.isHalfHigh ? length / 2 : length
  }

  private findEdge(space: ChartSpace, box: PlotBox): SpaceEdge {
    return findSpaceEdge(space, box, this.traits, this.crossingIn(box), this.flatSide)
  }

  /** Returns the position at which the axis crosses its partner: x for a vertical axis, y for a horizontal one. */
  private crossingIn({ left, right, top, bottom }: PlotBox): number {
    const [from, to] = this.traits.isHorizontal ? [top, bottom] : [left, right]
    return from + (to - from) * this.positionShare
  }

  /** Position along the partner at which the axis crosses it, from 0 to 1. */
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

  /** Position of the axis between the left or upper edge of the plot (0) and the opposite edge (1). */
  private get positionShare(): number {
    const { crossingShare, partner, traits } = this
    if (traits.axisKind === 'series') return 1
    const share = partner?.isReversed ? 1 - crossingShare : crossingShare
    return traits.isHorizontal ? 1 - share : share
  }

  /**
   * Side of the axis that faces away from the plot. If the axis is inside the plot, the side with the smaller values.
   */
  private get outside(): LabelSide {
    const isReversed = this.partner?.isReversed ?? false
    const { positionShare: standing, traits } = this
    const isAtStart = standing < 0.001
    const isInside = !isAtStart && standing < 0.999
    if (traits.isHorizontal) return isAtStart || (isInside && isReversed) ? 'top' : 'bottom'
    return isAtStart || (isInside && !isReversed) ? 'left' : 'right'
  }

  /** Side on which the axis has its labels and its title. */
  get side(): LabelSide {
    return this.threeDSide ?? this.flatSide
  }

  /** Whether the labels of an axis along the floor of a 3-D chart are on a different side than in a flat chart. */
  private get hasOtherSide(): boolean {
    return this.side !== this.flatSide
  }

  /** Whether the labels are next to each other, not one above the other. */
  get hasLabelsAcross(): boolean {
    const { side } = this
    return side === 'top' || side === 'bottom'
  }

  /** Side on which the axis has its labels in a flat chart. */
  private get flatSide(): LabelSide {
    const { isHorizontal, props } = this.traits
    const { high, low } = TickLabelPosition
    const { tickLblPos } = props
    if (tickLblPos !== low && tickLblPos !== high) return this.outside
    const isAtGreatest = (tickLblPos === high) !== (this.partner?.isReversed ?? false)
    if (isHorizontal) return isAtGreatest ? 'top' : 'bottom'
    return isAtGreatest ? 'right' : 'left'
  }

  /** Distance between the axis, or the edge of the plot, and its labels, in mm. */
  private get labelDistance(): number {
    const { lblOffset = 100, majorTickMark } = this.traits.props
    const hasTicks = majorTickMark === TickMark.out || majorTickMark === TickMark.cross
    const offset = (usualLabelDistance * Math.max(0, Math.min(lblOffset, 1000))) / 100
    return (offset + (hasTicks ? tickLength : 0)) / this.metrics.pxPerMm
  }

  /**
   * Returns how far inside the plot the labels begin, measured from the edge of the plot on their side. `size` is the
   * size of the plot across the axis.
   */
  private depthInPlot(size: number): number {
    const { tickLblPos } = this.traits.props
    if (tickLblPos === TickLabelPosition.low || tickLblPos === TickLabelPosition.high || this.hasOtherSide) return 0
    const isAtStart = this.side === 'left' || this.side === 'top'
    return (isAtStart ? this.positionShare : 1 - this.positionShare) * size
  }

  /** Returns how far the labels extend out of a plot with this box, in mm. */
  getReach(box: PlotBox): number {
    const { labels, traits } = this
    if (!labels) return 0
    const { extent } = labels
    if (extent === 0) return 0
    const size = traits.isHorizontal ? box.bottom - box.top : box.right - box.left
    return Math.max(0, extent + this.labelDistance - this.depthInPlot(size))
  }

  /**
   * Returns how far the labels extend beyond the left or upper end of the axis, and beyond its other end, in mm.
   */
  getOverhang(box: PlotBox): readonly [number, number] {
    if (this.hasOtherSide) return [0, 0]
    const length = this.traits.isHorizontal ? box.right - box.left : box.bottom - box.top
    const start = this.traits.isHorizontal ? box.left : box.top
    const positionAt = this.positionsIn(box)
    return this.labels?.getOverhang(this.side, share => positionAt(share) - start, length) ?? [0, 0]
  }

  /**
   * Returns how far the labels extend towards the title of an axis on the given side of the plot, in mm. Labels inside
   * the plot can extend beyond the end of their axis.
   */
  getReachTowards(title: LabelSide, box: PlotBox): number {
    const reach = this.getReach(box)
    if (title === this.side) return reach
    const end = (this.hasLabelsAcross ? ['left', 'right'] : ['top', 'bottom']).indexOf(title)
    return reach > 0 ? 0 : (this.getOverhang(box)[end] ?? 0)
  }

  /**
   * Returns a function that converts a share of the axis into a position in the box. It must be fast, because it is
   * called for each of up to 100,000 points.
   */
  private positionsIn({ left, right, top, bottom }: PlotBox, depth?: number): (share: number) => number {
    const { axisKind, isHorizontal } = this.traits
    const middle = this.specialSettings.isHalfHigh ? (top + bottom) / 2 : bottom
    const isDeep = axisKind === 'series' && depth !== undefined
    const ends = isDeep ? [0, depth] : isHorizontal ? [left, right] : [middle, top]
    const [start = 0, end = 0] = this.isReversed ? ends.toReversed() : ends
    const length = end - start
    return share => start + length * share
  }

  /** Places the axis and its labels in the final box of the plot. */
  place(box: PlotBox, space?: ChartSpace): AxisLayout {
    const { axis, chart, data, labels, metrics, scale, specialSettings, texts, traits } = this
    if (specialSettings.layOut) {
      return specialSettings.layOut({ metrics, traits, texts, scale: scale.values, formatCode: data.formatCode })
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
      axis,
      traits,
      labels,
      edge,
      isReversed: this.isReversed,
      outside: edge ? side : this.outside,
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

/**
 * Extends the categories if values, for example of trendlines, are beyond the last one, but at most to about twice
 * their number. New categories have no name, but dates continue. `last` is the greatest of these values: the number of
 * a category, or a date.
 */
function withRoom(categories: Categories, last: number | undefined): Categories {
  const { count, dates, isText, textAt } = categories
  const needed = last === undefined ? 0 : dates ? dates.positionOf(last) + 1 : Math.ceil(last)
  if (!(needed > count)) return categories
  const hasText = (index: number): boolean => dates !== undefined || index < count
  return {
    count: Math.min(needed, 2 * count + 10),
    dates,
    isText,
    textAt: index => (hasText(index) ? textAt(index) : ''),
  }
}

/**
 * Whether all values are shares of a whole, apart from rounding errors. A percentage axis can also show other values,
 * for example those of a line over stacked columns.
 */
const holdsShares = ({ min, max }: ValueRange = { min: 0, max: 1 }): boolean => min > -1.000001 && max < 1.000001

const clampShare = (share: number): number => Math.max(0, Math.min(1, share))
