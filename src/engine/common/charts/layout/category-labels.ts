import { formatCodeOf, formatNumber, getCategoryText } from '../model/labels/point-texts'
import { DateSystem } from '../../../cell/format/numbers/serial-date'
import { TimeUnit } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartSeries } from '../model/parts/series'
import { NumberCache } from '../model/data/value-cache'
import { AxisLabels, type AxisLabel } from './axis-labels'
import { CategoryScale } from './axis-grid'
import type { AxisTraits } from './axis-traits'
import type { ChartTexts } from './chart-texts'
import { getDatePositions, type DatePositions } from './date-positions'
import { dateAxisStepInDays, daysOfMonthStep, daysOfYearStep } from './date-steps'
import { LabelFitParams, labelGap } from './label-fitting'

const rightAngle = 5_400_000
/** Number of the longest texts that are measured to find the widest label. */
const measuredLabels = 32
/** Number of labels that are compared to find the longest texts. */
const comparedLabels = 1000

/** Largest number of lines in a label. */
const mostLines = 3

/** Smallest length to which turned names are cut, in line heights. */
const leastNameLength = 1.5

/** Labels along a category axis: names, or the units of a date axis. */
export interface Categories {
  readonly count: number
  readonly isText: boolean
  readonly dates: DatePositions | undefined
  textAt(index: number): string
}

export function categoriesOf(
  chart: CChartDrawing,
  { axisKind, props }: AxisTraits,
  series: readonly ChartSeries[],
  texts: readonly string[] | undefined,
): Categories {
  if (texts) return { count: texts.length, isText: true, dates: undefined, textAt: index => texts[index] ?? '' }
  const source = series.find(({ categories }) => categories)?.categories
  const { cache } = source ?? {}
  const isNumber = cache instanceof NumberCache
  const system = chart.chartSpace.date1904 ? DateSystem.From1904 : DateSystem.From1900
  const formatCode = isNumber ? formatCodeOf(props.numFmt, cache.formatCode) : undefined
  const dates = axisKind === 'date' && isNumber ? getDatePositions(cache, props.baseTimeUnit, system) : undefined
  if (dates) {
    const textAt = (unit: number): string => formatNumber(dates.dateOf(unit), formatCode, chart)
    return { count: dates.count, isText: false, dates, textAt }
  }
  const counts = series.map(({ values, categories }) => {
    const names = categories?.cache
    const named = names === undefined ? 0 : 'count' in names ? names.count : (names[0]?.count ?? 0)
    return Math.max(values?.numbers?.count ?? 0, named)
  })
  return {
    count: Math.max(0, ...counts),
    isText: cache !== undefined && !isNumber,
    dates: undefined,
    textAt(index) {
      const value = isNumber ? cache.at(index) : undefined
      return value === undefined ? getCategoryText(source, index, chart) : formatNumber(value, formatCode, chart)
    },
  }
}

interface LabelRoom {
  /** Length of the axis, in mm. */
  readonly length: number
  /** Space for the labels across the axis, in mm. */
  readonly depth: number
}

/**
 * Returns as many labels as fit, and the number of categories per label. Names that are too wide get several lines, or
 * are rotated. If rotated labels are too long as well, fewer are shown.
 */
export function fitCategoryLabels(
  texts: ChartTexts,
  traits: AxisTraits,
  categories: Categories,
  scale: CategoryScale,
  room: LabelRoom,
): { readonly labels: AxisLabels; readonly step: number } {
  const { isHorizontal, props } = traits
  const { txPr } = props
  const { count, isText, dates } = categories
  const { rot } = txPr?.bodyPr ?? {}
  const userRotation = isHorizontal && rot !== undefined && Math.abs(rot) <= rightAngle ? rot : undefined
  const countsDays = dates?.unit === TimeUnit.days
  const params = new LabelFitParams(traits, { countsDays, isText, rotation: userRotation })
  const { maxLabelWidth, labelHeight } = measureWidest(texts, categories, txPr)
  const sizes = { count, maxLabelWidth: isHorizontal ? maxLabelWidth : Infinity, labelHeight }
  const givenStep = (dates && stepOfDates(traits, dates)) ?? params.step
  let step = Math.max(1, Math.round(givenStep ?? params.computeStep(sizes, room.length)))
  params.step = step
  const withGap = { ...sizes, maxLabelWidth: maxLabelWidth + labelGap }
  let rotation = isHorizontal ? params.computeRotation(withGap, room.length + labelGap) : 0
  const levelWidth = (): number => ((room.length + labelGap) / scale.intervals) * step - labelGap
  let lineWidth: number | undefined
  if (rotation !== 0 && isText && userRotation === undefined) {
    const lines = { width: levelWidth(), height: Math.min(mostLines * labelHeight, room.depth) }
    if (fitInLines(texts, categories, step, txPr, lines)) [rotation, lineWidth] = [0, lines.width]
  }
  // If too little would be left of turned labels, only some are shown, but in full.
  const turnedWidth = longestLabel(rotation, labelHeight, levelWidth(), room.depth)
  const leastWidth = isText ? Math.min(maxLabelWidth, leastNameLength * labelHeight) : maxLabelWidth
  if (rotation !== 0 && turnedWidth < leastWidth && userRotation === undefined && givenStep === undefined) {
    step = params.computeStep({ count: scale.intervals, maxLabelWidth, labelHeight: maxLabelWidth }, room.length)
    rotation = 0
  }

  const indexes: number[] = []
  for (let index = 0; index < count;) {
    indexes.push(index)
    index += countsDays ? dateAxisStepInDays(step, dates?.dateOf(index), dates?.system) : step
  }
  const width = isHorizontal ? longestLabel(rotation, labelHeight, levelWidth(), room.depth) : room.depth
  const isCut = lineWidth === undefined && maxLabelWidth > width
  const labels = indexes.map((index): AxisLabel => {
    const text = categories.textAt(index)
    return { share: scale.shareOfUnit(index), text: isCut ? texts.fit(text, txPr, width) : text }
  })
  return { labels: new AxisLabels(texts, labels, isHorizontal, { txPr, rotation, maxWidth: lineWidth }), step }
}

/** Matches blanks between words, and East Asian letters, because lines can end after each of them. */
const betweenWords = /[\s\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]+/u

/** Whether all shown names fit into a box of this size if their lines break between words. */
function fitInLines(
  texts: ChartTexts,
  { count, textAt }: Categories,
  step: number,
  txPr: AxisTraits['props']['txPr'],
  { width, height }: { readonly width: number; readonly height: number },
): boolean {
  if (width <= 0) return false
  for (let index = 0; index < count; index += step) {
    const text = textAt(index)
    if (text.split(betweenWords).some(word => texts.measure(word, txPr).width > width)) return false
    if (texts.measure(text, txPr, width).height > height + 0.01) return false
  }
  return true
}

/**
 * Returns the greatest length of a label above or below the plot that leaves enough space for the next labels and the
 * plot. `width` is the distance to the next label, without the gap.
 */
function longestLabel(rotation: number, labelHeight: number, width: number, depth: number): number {
  const angle = (Math.abs(rotation) / rightAngle) * (Math.PI / 2)
  if (angle < 0.1) return Math.max(width, 0)
  return (depth - labelHeight * Math.cos(angle)) / Math.sin(angle)
}

interface LabelSize {
  readonly maxLabelWidth: number
  readonly labelHeight: number
}

/** Sizes that were already measured, because one layout fits the labels of an axis several times. */
const measured = new WeakMap<Categories, LabelSize>()

function measureWidest(texts: ChartTexts, categories: Categories, txPr: AxisTraits['props']['txPr']): LabelSize {
  const before = measured.get(categories)
  if (before) return before
  const { count, textAt } = categories
  const skip = Math.max(1, Math.ceil(count / comparedLabels))
  const compared: string[] = []
  for (let index = 0; index < count; index += skip) compared.push(textAt(index))
  const longest = [...new Set(compared)].sort((a, b) => b.length - a.length).slice(0, measuredLabels)
  const sizes = longest.map(text => texts.measure(text, txPr))
  const size = {
    maxLabelWidth: Math.max(0, ...sizes.map(({ width }) => width)),
    labelHeight: Math.max(0.1, ...sizes.map(({ height }) => height)),
  }
  measured.set(categories, size)
  return size
}

/** Returns the distance between labels in units of the date axis, or undefined if the user has set none. */
function stepOfDates({ props }: AxisTraits, { unit }: DatePositions): number | undefined {
  const { majorUnit, majorTimeUnit = unit } = props
  if (majorUnit === undefined || !(majorUnit > 0)) return undefined
  if (majorTimeUnit === TimeUnit.months && unit === TimeUnit.days) return majorUnit * daysOfMonthStep
  if (majorTimeUnit === TimeUnit.years) {
    return majorUnit * (unit === TimeUnit.days ? daysOfYearStep : unit === TimeUnit.months ? 12 : 1)
  }
  return majorUnit
}
