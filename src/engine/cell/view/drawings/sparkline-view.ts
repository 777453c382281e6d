import type { ThemeColors } from '../../../common/drawing/format/colors'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { CellColor } from '../../format/cell-colors'
import { EmptyCellsAs, SparklineGroup, SparklineType } from '../../model/sparklines/sparkline-group'
import type { DrawingContext } from '../text/drawing-context'
import type { AxisLimits } from './sparkline-axis'
import type { SparklineValues } from './sparkline-values'

/** Margin on each side of the chart, in mm. */
const inset = 2 / 3.75
/** Space between two columns, as a share of the column width. */
const columnGap = 0.25
/** Size of a marker, as a multiple of the line width. */
const markerSize = 4
const pointsPerInch = 72

const usualGroup = new SparklineGroup().setDefaults().share()

const completedGroups = new WeakMap<Readonly<SparklineGroup>, Readonly<SparklineGroup>>()

/** Returns the group with default values for its missing properties. */
function completed(group: Readonly<SparklineGroup>): Readonly<SparklineGroup> {
  let found = completedGroups.get(group)
  if (!found) completedGroups.set(group, (found = usualGroup.copy().merge(group).share()))
  return found
}

const isNumber = (value: number | undefined): boolean => value !== undefined

/** The small chart in a cell. Lengths are in pixels of the context on which it is drawn. */
export class SparklineView {
  private readonly group: Readonly<SparklineGroup>
  private readonly values: SparklineValues
  /** Positions of the values, in column widths from the first one: 0, 1, 2 and so on, unless they have dates. */
  private readonly steps: readonly number[]
  private readonly theme: ThemeColors | undefined
  private readonly marks: readonly (number | undefined)[] | undefined
  private box = { x: 0, y: 0, width: 0, height: 0 }
  private min = 0
  private max = 0

  /**
   * With `dates`, the values are sorted by date, and their distances correspond to the time between them. Values
   * without a date are left out.
   */
  constructor(
    group: Readonly<SparklineGroup>,
    values: SparklineValues,
    theme?: ThemeColors,
    dates: SparklineValues = [],
  ) {
    this.group = completed(group)
    const filled = group.displayEmptyCellsAs === EmptyCellsAs.zero ? values.map(value => value ?? 0) : values
    const { values: shown, steps } = dates.some(isNumber)
      ? inOrderOfDates(filled, dates)
      : { values: filled, steps: filled.map((_, index) => index) }
    const last = steps.at(-1) ?? 0
    this.values = group.rightToLeft ? shown.toReversed() : shown
    this.steps = group.rightToLeft ? steps.map(step => last - step).toReversed() : steps
    this.theme = theme
    this.marks = this.findMarks()
    this.setAxisLimits({})
  }

  /** Sets the position and size of the cell. Returns false if it is too small for a chart. */
  layout(x: number, y: number, width: number, height: number, pixelsPerMillimetre: number): boolean {
    const free = inset * pixelsPerMillimetre
    this.box = { x: x + free, y: y + free, width: width - 2 * free, height: height - 2 * free }
    return this.box.width > 0 && this.box.height > 0
  }

  /** Sets the limits of the axis. A missing limit follows from the values. For columns the axis then includes zero. */
  setAxisLimits({ min, max }: AxisLimits): void {
    const numbers = this.values.filter(value => value !== undefined)
    const ends = this.group.type === SparklineType.line ? numbers : [...numbers, 0]
    const [lowest, highest] = rangeOf(ends)
    this.min = min ?? lowest
    this.max = max ?? highest
  }

  draw(context: DrawingContext): void {
    if (!this.values.some(value => value !== undefined)) return
    const { type } = this.group
    if (type === SparklineType.line) this.drawLine(context)
    else this.drawColumns(context, type === SparklineType.stacked)
    this.drawAxis(context)
  }

  private heightOf(value: number): number {
    const { min, max, box } = this
    const share = max > min ? (value - min) / (max - min) : 0.5
    return box.y + box.height * (1 - Math.max(0, Math.min(share, 1)))
  }

  private colorOf(color: CellColor | undefined): number {
    return color?.getRgb(this.theme) ?? 0
  }

  /** Returns the colour that marks a value, or undefined if the value is not marked. */
  private markOf(index: number): number | undefined {
    return this.marks?.[index]
  }

  /**
   * Returns the colours that mark values. A value with several marks has the colour of the first one in this order:
   * highest, lowest, first, last and negative value, marker of a line. Undefined if the group marks no values.
   */
  private findMarks(): readonly (number | undefined)[] | undefined {
    const { group, values } = this
    const { high, low, first, last, negative, markers, type } = group
    const hasMarkers = type === SparklineType.line && markers === true
    if (!high && !low && !first && !last && !negative && !hasMarkers) return undefined
    const numbers = values.filter(value => value !== undefined)
    const [lowest, highest] = rangeOf(numbers)
    const ends = [values.findIndex(isNumber), values.findLastIndex(isNumber)]
    const [start, end] = group.rightToLeft ? ends.toReversed() : ends
    return values.map((value, index) => {
      if (value === undefined) return undefined
      if (high && value === highest) return this.colorOf(group.colorHigh)
      if (low && value === lowest) return this.colorOf(group.colorLow)
      if (first && index === start) return this.colorOf(group.colorFirst)
      if (last && index === end) return this.colorOf(group.colorLast)
      if (negative && value < 0) return this.colorOf(group.colorNegative)
      return hasMarkers ? this.colorOf(group.colorMarkers) : undefined
    })
  }

  private drawLine(context: DrawingContext): void {
    const { group, values, steps, box } = this
    const width = ((group.lineWeight ?? 0) * context.resolutionX * context.zoom) / pointsPerInch
    const last = steps.at(-1) ?? 0
    const valuePoints = values.map((value, index): Point | undefined =>
      value === undefined
        ? undefined
        : { x: box.x + box.width * (last > 0 ? steps[index]! / last : 0.5), y: this.heightOf(value) },
    )
    context.setFillColor(this.colorOf(group.colorSeries))
    for (const points of partsOf(valuePoints, group.displayEmptyCellsAs === EmptyCellsAs.span)) {
      if (points.length > 1) context.strokeLine(points, width)
    }
    valuePoints.forEach((point, index) => {
      const mark = point && this.markOf(index)
      if (!point || mark === undefined) return
      const half = (markerSize * Math.max(width, 1)) / 2
      context.setFillColor(mark)
      context.fillPolygon([
        { x: point.x, y: point.y - half },
        { x: point.x + half, y: point.y },
        { x: point.x, y: point.y + half },
        { x: point.x - half, y: point.y },
      ])
    })
  }

  private drawColumns(context: DrawingContext, areEqual: boolean): void {
    const { group, values, steps, box } = this
    const last = steps.at(-1) ?? 0
    const width = box.width / (last + 1 + columnGap * last)
    const base = areEqual ? box.y + box.height / 2 : this.heightOf(0)
    values.forEach((value, index) => {
      if (!value) return
      const end = areEqual ? (value > 0 ? box.y : box.y + box.height) : this.heightOf(value)
      context.setFillColor(this.markOf(index) ?? this.colorOf(group.colorSeries))
      const left = box.x + steps[index]! * width * (1 + columnGap)
      context.fillRect(left, Math.min(base, end), width, Math.abs(base - end))
    })
  }

  /**
   * Draws the axis if the group shows it and there is more than one value. The axis is a line at zero, which is left
   * out if zero is outside the limits. If all columns have the same height, the line is in the middle.
   */
  private drawAxis(context: DrawingContext): void {
    const { group, values, box, min, max } = this
    const hasSeveral = values.filter(value => value !== undefined).length > 1
    const areEqual = group.type === SparklineType.stacked
    if (!group.displayXAxis || !hasSeveral || (!areEqual && (max < 0 || min > 0))) return
    const thickness = context.lineWidth(1)
    const y = areEqual ? box.y + box.height / 2 : this.heightOf(0)
    context.setFillColor(this.colorOf(group.colorAxis))
    context.fillRect(box.x, y - thickness / 2, box.width, thickness)
  }
}

/**
 * Returns the range of the numbers. A loop is necessary, because whole columns are too long for the arguments of a
 * function.
 */
function rangeOf(numbers: readonly number[]): readonly [lowest: number, highest: number] {
  let [lowest, highest] = [Infinity, -Infinity]
  for (const number of numbers) {
    lowest = Math.min(lowest, number)
    highest = Math.max(highest, number)
  }
  return [lowest, highest]
}

/**
 * Sorts the values by date, and calculates their positions. A column is as wide as the shortest time between two dates.
 */
function inOrderOfDates(
  values: SparklineValues,
  dates: SparklineValues,
): { readonly values: SparklineValues; readonly steps: readonly number[] } {
  const dated = values
    .flatMap((value, index) => {
      const date = dates[index]
      return date === undefined ? [] : { value, day: Math.floor(date) }
    })
    .sort((one, other) => one.day - other.day)
  const first = dated[0]?.day ?? 0
  const shortest = dated.reduce((least, { day }, index) => {
    const time = day - (dated[index - 1]?.day ?? day)
    return time > 0 ? Math.min(least, time) : least
  }, Infinity)
  return { values: dated.map(({ value }) => value), steps: dated.map(({ day }) => (day - first) / shortest) }
}

/** Divides a line into parts at missing values. If `isJoined` is true, the line continues to the next value instead. */
function partsOf(points: readonly (Point | undefined)[], isJoined: boolean): readonly (readonly Point[])[] {
  const parts: Point[][] = [[]]
  for (const point of points) {
    if (point) parts.at(-1)?.push(point)
    else if (!isJoined) parts.push([])
  }
  return parts
}
