/*
 * Lays out both axes of a radar chart and paints their spokes and grid. A `RadarFrame` fixes the
 * centre, the radius and the names around the circle; it is created by whichever axis is laid out
 * first and kept for that layout, so the other axis and the painter use the same geometry.
 * Categories are represented by angles, values by heights on the first spoke, which points
 * straight up. The source registered at the end of the file connects this to the general axis
 * layout.
 */
import type { Point } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import { registerAxisSource, type AxisLayout, type AxisLayoutInput } from '../layout/axis-layout'
import type { ShownAxis } from '../layout/axis-traits'
import type { ChartMetrics } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartTexts } from '../layout/chart-texts'
import { getValueTexts } from '../layout/value-labels'
import { AxisOrientation, TickLabelPosition } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartText } from '../model/text/chart-text'
import { axesOf } from '../model/main-axes'
import type { ChartPlot } from '../model/parts/plots'
import { getCategoryText } from '../model/labels/point-texts'
import type { ShownText } from '../model/labels/shown-texts'

/** Distance between the circle and the names around it, in mm. */
const labelGap = 1.5
/** Smallest radius of the circle, as a share of the radius that it would have without names. */
const leastShare = 0.4
/** Largest width of a name, as a share of the width of the plot. */
const widestName = 1 / 4
/** Largest number of names. More have no room around a circle. */
const mostNames = 60

/** A name around a radar chart, and its direction. */
interface Name {
  readonly text: ChartText
  readonly angle: number
}

/** Positions of the spokes in a radar chart. Both axes of the plot and its painter share them. */
export class RadarFrame {
  readonly count: number
  readonly center: Point
  /** Length of the spokes, in mm. */
  readonly radius: number
  private readonly names: readonly Name[]

  constructor(chart: CChartDrawing, plot: ChartPlot, metrics: ChartMetrics, texts: ChartTexts) {
    const { left, right, top, bottom } = metrics.plotBox
    const [width, height] = [right - left, bottom - top]
    // The longest series decides the number of spokes. It must be set before the names are built,
    // because `angleOf` depends on it.
    this.count = Math.max(0, ...plot.series.map(({ values }) => values?.numbers?.count ?? 0))
    this.center = { x: (left + right) / 2, y: (top + bottom) / 2 }
    const axis = axesOf(plot).find(({ axisKind }) => axisKind !== 'value')
    const isNamed = axis && !axis.props.delete && axis.props.tickLblPos !== TickLabelPosition.none
    const source = plot.series.find(({ categories }) => categories)?.categories
    // With 150 categories, the step is 3, and 50 names are shown for the categories 0, 3, 6 and so
    // on.
    const step = Math.max(1, Math.ceil(this.count / mostNames))
    const named = isNamed ? Math.ceil(this.count / step) : 0
    this.names = Array.from({ length: named }, (_, index) => ({
      text: texts.get(getCategoryText(source, index * step, chart), axis?.props.txPr, 0, width * widestName),
      angle: this.angleOf(index * step),
    }))
    const whole = Math.min(width, height) / 2
    // For each name, the greatest radius at which it still fits into the plot. Its width limits
    // names at the sides, its height those at the top and bottom, and the smaller limit counts.
    // The tiny divisor replaces 0, so that a direction without any extent sets practically no
    // limit.
    const free = this.names.map(({ text, angle }) => {
      const [across, down] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))]
      return (
        Math.min((width / 2 - text.width) / (across || 1e-9), (height / 2 - text.height) / (down || 1e-9)) - labelGap
      )
    })
    // In a plot of 100 by 80 mm, a name 20 wide at the right allows 50 - 20 - 1.5 = 28.5, which is
    // below the full radius of 40. Long names cannot reduce the radius to less than 40 * 0.4 = 16.
    this.radius = Math.max(whole * leastShare, Math.min(whole, ...free))
  }

  /** Returns the direction of a spoke, in radians clockwise from the top. */
  angleOf(index: number): number {
    // The divisor is at least 1, so a chart without points gives no NaN. With 4 spokes, index 1 is
    // at π / 2, which is to the right.
    return (index / Math.max(this.count, 1)) * 2 * Math.PI
  }

  /**
   * The angle begins at the top and y grows downwards, so the sine gives x and the cosine is
   * subtracted from y.
   */
  pointAt(index: number, distance: number): Point {
    const angle = this.angleOf(index)
    return { x: this.center.x + distance * Math.sin(angle), y: this.center.y - distance * Math.cos(angle) }
  }

  /** Moves the names to their positions around the circle. */
  placeNames(chart: CChartDrawing): readonly ChartText[] {
    return this.names.map(({ text, angle }) => {
      // The side of a name that faces the circle is kept at the same distance. At the right
      // (`across` = 1) the name begins there, at the left (-1) it is shifted by its whole width,
      // and at the top and bottom (0) by half of it. The height works in the same way.
      const [across, down] = [Math.sin(angle), -Math.cos(angle)]
      const { x, y } = this.center
      const distance = this.radius + labelGap
      text.place(
        chart,
        x + distance * across + ((across - 1) * text.width) / 2,
        y + distance * down + ((down - 1) * text.height) / 2,
      )
      return text
    })
  }
}

/**
 * Keyed by the metrics, so a layout with new metrics gets new frames, and old ones can be
 * collected together with theirs.
 */
const frames = new WeakMap<ChartMetrics, Map<ChartPlot, RadarFrame>>()

/** Returns the frame of the plot in a layout. `texts` is only used if the frame must be created. */
function frameIn(metrics: ChartMetrics, chart: CChartDrawing, plot: ChartPlot, texts: ChartTexts): RadarFrame {
  let known = frames.get(metrics)
  if (!known) frames.set(metrics, (known = new Map()))
  let frame = known.get(plot)
  if (!frame) known.set(plot, (frame = new RadarFrame(chart, plot, metrics, texts)))
  return frame
}

/**
 * Returns undefined until an axis of the plot has been laid out with these metrics.
 */
export function frameOf({ metrics }: CChartRenderer, plot: ChartPlot): RadarFrame | undefined {
  return frames.get(metrics)?.get(plot)
}

/** Texts around a radar chart or along its first spoke. */
class RadarLabels implements ShownText {
  private readonly texts: readonly ChartText[]

  constructor(texts: readonly ChartText[]) {
    this.texts = texts
  }

  draw(renderer: RendererBase): void {
    for (const text of this.texts) text.draw(renderer)
  }

  follow(chart: CChartDrawing): void {
    for (const text of this.texts) text.follow(chart)
  }
}

function layOutCategories(
  axis: ShownAxis,
  frame: RadarFrame,
  chart: CChartDrawing,
  input: AxisLayoutInput,
): AxisLayout {
  const { scale, traits } = input
  // Unlike the marks of the value axis, these are angles in radians and not positions in mm.
  const angles = Float64Array.from({ length: frame.count }, (_, index) => frame.angleOf(index))
  return {
    axis,
    traits,
    scale,
    marks: angles,
    minorMarks: new Float64Array(),
    isReversed: false,
    outside: 'bottom',
    step: (2 * Math.PI) / Math.max(frame.count, 1),
    crossing: frame.center.y,
    labels: new RadarLabels(frame.placeNames(chart)),
    // Categories count from 1, spokes from 0, so category 1 points to the top.
    positionOf: value => frame.angleOf(value - 1),
    paint(renderer, isGrid) {
      // Spokes are painted here only as grid lines. As an axis, the categories draw no line of
      // their own.
      if (isGrid) paintSpokes(renderer, frame, axis.gridPens.major)
    },
  }
}

function layOutValues(axis: ShownAxis, frame: RadarFrame, chart: CChartDrawing, input: AxisLayoutInput): AxisLayout {
  const { formatCode, scale, texts, traits } = input
  const { delete: isHidden, scaling, tickLblPos, txPr } = traits.props
  // The first and last entries of the scale are the ends of the axis. An empty scale is treated as
  // reaching from 0 to 1.
  const [least = 0, most = 1] = [scale[0], scale.at(-1)]
  const isReversed = scaling?.orientation === AxisOrientation.maxMin
  const isLogarithmic = scaling?.logBase !== undefined
  // Returns 0 for the centre and 1 for the end of a spoke. From 0 to 8, the value 2 gives 0.25, or
  // 0.75 if reversed. On a logarithmic axis from 10 to 1000, the value 100 gives 0.5. The divisor
  // 1 is used if both ends of a linear axis are equal.
  const shareOf = (value: number): number => {
    const share = isLogarithmic
      ? Math.log(value / least) / Math.log(most / least)
      : (value - least) / (most - least || 1)
    return isReversed ? 1 - share : share
  }
  const positionOf = (value: number): number => frame.center.y - frame.radius * shareOf(value)
  const isNamed = !isHidden && tickLblPos !== TickLabelPosition.none
  // Infinity makes sure that the first label is kept.
  let last = Infinity
  const labels = (isNamed ? getValueTexts(chart, traits, scale, formatCode) : []).flatMap((name, index) => {
    const at = positionOf(scale[index] ?? 0)
    const { height, width } = texts.measure(name, txPr)
    // Labels that would overlap are left out.
    if (Math.abs(last - at) < height) return []
    // Only labels that are kept count for the next comparison. With marks 3 mm apart and labels 5
    // mm high, every second label remains.
    last = at
    const text = texts.get(name, txPr)
    // The label ends slightly to the left of the first spoke and is centred on the height of its
    // mark.
    text.place(chart, frame.center.x - width - labelGap / 2, at - height / 2)
    return text
  })
  return {
    axis,
    traits,
    scale,
    isReversed,
    positionOf,
    outside: 'left',
    step: 0,
    crossing: frame.center.x,
    marks: Float64Array.from(scale, positionOf),
    minorMarks: new Float64Array(),
    labels: new RadarLabels(labels),
    paint(renderer, isGrid) {
      // The marks are heights on the first spoke, which is what `buildRadarGrid` expects.
      if (isGrid) renderer.paint(buildRadarGrid(renderer, frame, this.marks), undefined, axis.gridPens.major)
      else if (!isHidden) paintSpokes(renderer, frame, axis.pen)
    },
  }
}

/** Builds a polygon around the centre for each mark of the value axis. */
export function buildRadarGrid(renderer: CChartRenderer, frame: RadarFrame, marks: Float64Array) {
  const path = renderer.createPath(false)
  for (const mark of marks) {
    // Turns the height of a mark back into its distance from the centre, which then applies to all
    // spokes.
    const distance = frame.center.y - mark
    // A polygon at the centre would shrink to a point, so it is left out.
    if (distance < 0.01) continue
    for (let index = 0; index < frame.count; index++) {
      const { x, y } = frame.pointAt(index, distance)
      if (index === 0) path.moveTo(x, y)
      else path.lineTo(x, y)
    }
    path.closePath()
  }
  return path
}

function paintSpokes(renderer: CChartRenderer, frame: RadarFrame, pen: ShownAxis['pen']): void {
  if (!pen) return
  const path = renderer.createPath(false)
  for (let index = 0; index < frame.count; index++) {
    const { x, y } = frame.pointAt(index, frame.radius)
    // Each spoke starts again at the centre, so that the ends of neighbouring spokes are not
    // connected.
    path.moveTo(frame.center.x, frame.center.y)
    path.lineTo(x, y)
  }
  renderer.paint(path, undefined, pen)
}

// Registered on import. The source finds the radar plot that refers to the axis by its id, and
// returns undefined for an axis that belongs to no radar plot.
registerAxisSource((chart, axis) => {
  const plot = chart.plotArea?.plots.find(
    ({ plotKind, props }) => plotKind === 'radar' && props.axId?.includes(axis.props.axId ?? NaN),
  )
  if (!plot) return undefined
  return {
    isHalfHigh: true,
    layOut(input) {
      // The first axis creates the frame and the second one finds it again, so names and values
      // agree on the centre and the radius.
      const frame = frameIn(input.metrics, chart, plot, input.texts)
      return input.traits.axisKind === 'value'
        ? layOutValues(axis, frame, chart, input)
        : layOutCategories(axis, frame, chart, input)
    },
  }
})
