/*
 * Turns the bars of a plot into shaded polygons and paints them as bodies with depth. `recalc`
 * does the geometry: it computes the bars, cuts them at the ends of the value axis, looks up the
 * depth of each series, sorts the bodies by distance and collects their faces. `draw` just replays
 * these faces, so it paints nothing until `recalc` has run with a 3-D space. Label positions are
 * read from the same stored bars and depths and so depend on that earlier call too.
 */
import type { Point } from '../../../graphics/matrix-2d'
import { within } from '../../layout/bar-gaps'
import { ChartKind } from '../../layout/chart-metrics'
import type { CChartRenderer } from '../../layout/chart-renderer'
import type { DepthSpan } from '../../layout/three-d/plot-box'
import { BarShape } from '../../model/chart-codes'
import type { ChartPlot } from '../../model/parts/plots'
import { computeBars, type SeriesBars } from '../bar-places'
import { registerChartPainter, type CChartPainter, type LabelBox } from '../chart-painter'
import { keepInChart } from '../label-places'
import { farthestFirst, facesOf, type Body } from './bar-body'
import { seriesDepths } from './series-depths'
import { ShadedFaces } from './shaded-faces'

const roundShapes: ReadonlySet<BarShape> = new Set([BarShape.cone, BarShape.coneToMax, BarShape.cylinder])
/**
 * These shapes narrow to a point at the end of their own bar or stack. The ones that are in
 * neither this set nor a box or cylinder narrow towards the outermost tip of the plot instead, see
 * `findApexes`.
 */
const pointedShapes: ReadonlySet<BarShape> = new Set([BarShape.cone, BarShape.pyramid])

/** Width in pixels below which the sides of a bar aren't visible. */
const leastWidth = 1

/** Paints 3-D columns or bars: boxes, cylinders, cones and pyramids. */
export class ThreeDBars implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private readonly isTurned: boolean
  private bars: readonly SeriesBars[] = []
  private depths: readonly DepthSpan[] = []
  private faces: ShadedFaces

  /** `isTurned` is set for horizontal bars. */
  constructor(plot: ChartPlot, renderer: CChartRenderer, isTurned: boolean) {
    this.plot = plot
    this.renderer = renderer
    this.isTurned = isTurned
    this.faces = new ShadedFaces(renderer)
  }

  recalc(): void {
    const { isTurned, plot, renderer } = this
    const { space } = renderer
    // `ShadedFaces` can only be added to, so a new one is needed here. Otherwise the faces of the
    // previous calculation would be painted as well.
    this.faces = new ShadedFaces(renderer)
    if (!space) return
    this.bars = computeBars(renderer, plot, true).map(bars => this.cutOff(bars))
    this.depths = seriesDepths(renderer, plot)
    // Faces are painted in the order in which they are added, so nearer bodies must come later to
    // cover the farther ones. `getBodies` reads `bars` and `depths`, which therefore have to be
    // set before.
    const bodies = farthestFirst(this.getBodies(), space.viewer, isTurned)
    if (isTurned) {
      for (const body of bodies) this.faces.addHidden(body.series, body.index, facesOf(space, body, true))
    }
    for (const body of bodies) {
      // The width is converted from mm to pixels. At 3 pixels per mm, a bar of 0.2 mm has 0.6
      // pixels and is painted with a single face in full light.
      const isThin = Math.abs(body.end - body.start) * renderer.metrics.pxPerMm < leastWidth
      this.faces.addBody(body.series, body.index, facesOf(space, body), isThin)
    }
  }

  private getBodies(): readonly Body[] {
    const { isTurned, plot } = this
    const apexOf = this.findApexes()
    const bodies: Body[] = []
    this.bars.forEach((bars, seriesIndex) => {
      const series = plot.series[seriesIndex]
      const depth = this.depths[seriesIndex]
      if (!series || !depth) return
      const shape = series.props.shape ?? plot.props.shape ?? BarShape.box
      const isRound = roundShapes.has(shape)
      bars.tip.forEach((tip, index) => {
        const [start = NaN, end = NaN, base = NaN] = [bars.start[index], bars.end[index], bars.base[index]]
        // One missing or infinite number makes the whole sum non-finite, so this single test skips
        // incomplete bars.
        if (!Number.isFinite(start + end + base + tip)) return
        const apex = apexOf(shape, seriesIndex, index)
        bodies.push({ series, index, isRound, isTurned, start, end, base, tip, ...depth, ...apex })
      })
    })
    return bodies
  }

  /** Cuts off bars at the ends of the value axis. */
  private cutOff({ start, end, base, tip }: SeriesBars): SeriesBars {
    const { left, right, top, bottom } = this.renderer.metrics.plotBox
    const [least, most] = this.isTurned ? [left, right] : [top, bottom]
    const cut = (positions: Float64Array): Float64Array => positions.map(position => within(position, least, most))
    return { start, end, base: cut(base), tip: cut(tip) }
  }

  /**
   * Returns a function that tells where a cone or pyramid would end. Depending on the shape, this is the end of the bar
   * or of its stack, or the greatest value of the plot.
   */
  private findApexes(): (shape: BarShape, seriesIndex: number, index: number) => Pick<Body, 'foot' | 'apex'> {
    const { bars, plot, renderer } = this
    const foot = renderer.axesOf(plot).category?.crossing ?? 0
    // Tells whether `tip` is on the same side of the foot as `other` and farther from it than
    // `than`. Comparisons with NaN are false, so missing tips are passed over.
    const isBeyond = (tip: number, than: number, other: number): boolean =>
      (tip - foot) * (other - foot) > 0 && Math.abs(tip - foot) > Math.abs(than - foot)
    // With the foot at 100 and an own tip at 80, the tips 60 and 130 give 60: it is on the same
    // side and 40 away instead of 20, while 130 is on the other side.
    const farthest = (tips: Iterable<number>, ownTip: number): number => {
      let most = ownTip
      for (const tip of tips) if (isBeyond(tip, most, ownTip)) most = tip
      return most
    }
    // A finite `from` means that a value begins where another one ends, so the bars are treated as
    // stacked.
    const isStacked = bars.length > 0 && renderer.valuesOf(plot).some(({ from }) => from.some(Number.isFinite))
    const ends = bars.flatMap(({ tip }) => [...tip].filter(Number.isFinite))
    const outermost = [Math.min(...ends), Math.max(...ends)]
    return (shape, seriesIndex, index) => {
      const ownTip = bars[seriesIndex]?.tip[index] ?? foot
      if (shape === BarShape.box || shape === BarShape.cylinder) return { foot, apex: undefined }
      if (!pointedShapes.has(shape)) return { foot, apex: farthest(outermost, ownTip) }
      return {
        foot,
        apex: isStacked
          ? farthest(
              bars.map(({ tip }) => tip[index] ?? NaN),
              ownTip,
            )
          : ownTip,
      }
    }
  }

  draw(): void {
    this.renderer.inPlot(() => this.faces.draw(), 2)
  }

  /** Places the label in the middle of the bar's front. */
  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const { metrics, space } = this.renderer
    const { start, end, base, tip } = this.bars[series] ?? {}
    const depth = this.depths[series]
    const across = ((start?.[point] ?? NaN) + (end?.[point] ?? NaN)) / 2
    const along = ((base?.[point] ?? NaN) + (tip?.[point] ?? NaN)) / 2
    if (!space || !depth || !Number.isFinite(across + along)) return undefined
    // The label lies on the front face, unless the viewer is at or behind the back of the bar.
    const z = space.viewer.z < depth.back ? depth.front : depth.back
    // For horizontal bars the value runs along x, so the two coordinates change places.
    const { x, y } = this.isTurned ? space.project(along, across, z) : space.project(across, along, z)
    return keepInChart({ x: x - label.width / 2, y: y - label.height / 2 }, label, metrics)
  }
}

registerChartPainter(ChartKind.Bar, (plot, renderer) => new ThreeDBars(plot, renderer, false), true)
registerChartPainter(ChartKind.HBar, (plot, renderer) => new ThreeDBars(plot, renderer, true), true)
