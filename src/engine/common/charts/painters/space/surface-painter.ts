/*
 * Draws a surface plot: heights over a grid of series and categories, cut at the marks of the
 * value axis and coloured by band. `recalc` has to run before `draw`: it turns values into points,
 * cuts and projects them, and keeps the resulting paths, which `draw` then paints in their stored
 * order. A band is known by the index of its lower mark, and this number ties together the paths,
 * the formats and the legend. The `wireframe` property decides between lines and filled cells.
 */
import { CLineSpec } from '../../../drawing/format/lines'
import { ChartKind } from '../../layout/chart-metrics'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { distanceAlong } from '../../layout/space/visible-faces'
import { getValueTexts } from '../../layout/value-labels'
import { axesOf } from '../../model/main-axes'
import type { ChartPlot } from '../../model/parts/plots'
import { bandFillOf } from '../../styles/band-format'
import type { PointFormat } from '../../styles/point-format'
import { registerChartPainter, type CChartPainter, type LegendName } from '../chart-painter'
import type { ChartPath } from '../paint-path'
import { cutBand, piecesOf, type SurfacePoint } from './surface-bands'

/** In EMU: of a net, and of what covers the seams between cells. */
const [netWidth, seamWidth] = [9525, 6000]

/**
 * What is painted in one go. Several entries can have the same `band`, because a colour can come
 * up again farther forward.
 */
interface BandPath {
  readonly band: number
  readonly path: ChartPath
}

/** Heights over a net of categories and series, with a colour for each interval of the value axis. */
export class CSurfacePainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  /**
   * In painting order, so a later path covers an earlier one. Empty until the first `recalc`.
   */
  private paths: readonly BandPath[] = []

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  private get marks(): readonly number[] {
    return this.renderer.axesOf(this.plot).value?.scale ?? []
  }

  /**
   * One less than the marks: 0, 10, 20 and 30 bound three bands. Without a value axis there are no
   * marks, and the lower limit of 0 keeps the count from becoming −1.
   */
  private get bandCount(): number {
    return Math.max(this.marks.length - 1, 0)
  }

  /** The legend names the bands, the highest first. */
  get legendEntries(): readonly LegendName[] {
    const { marks, plot, renderer } = this
    const [series] = plot.series
    const { value } = renderer.axesOf(plot)
    if (!series || !value) return []
    const texts = getValueTexts(renderer.chart, value.traits, marks, series.values?.numbers?.formatCode)
    // `index` is set before the list is reversed, so it remains the number of the band. Marks with
    // the texts 0, 10 and 20 give "10 - 20" with index 1, then "0 - 10" with index 0.
    return Array.from({ length: this.bandCount }, (_, index) => ({
      ...{ series, index, text: `${texts[index]} - ${texts[index + 1]}` },
      format: this.formatOf(index),
    })).toReversed()
  }

  private formatOf(band: number): PointFormat {
    const fill = bandFillOf(this.plot, band, this.bandCount)
    const isNet = this.plot.props.wireframe === true
    // A filled band gets a pen of its own colour, which closes the hairlines between neighbouring
    // cells. A net has only the pen. Without a fill there is neither brush nor pen.
    const pen = fill && new CLineSpec({ w: isNet ? netWidth : seamWidth, fill }).share()
    return { brush: isNet ? undefined : fill, pen, marker: undefined }
  }

  recalc(): void {
    const net = this.buildNet()
    // The stored paths are already projected, so new values, another scale or another point of
    // view need a new `recalc`. Formats are looked up in `draw` instead.
    this.paths = this.plot.props.wireframe ? this.traceNet(net) : this.traceCells(net)
  }

  /** The points of each series; those without a value lie at 0. */
  private buildNet(): readonly (readonly SurfacePoint[])[] {
    const { plot, renderer } = this
    const { category, value } = renderer.axesOf(plot)
    const { depth = 0 } = renderer.space ?? {}
    if (!category || !value) return []
    const seriesAxis = axesOf(plot).find(({ axisKind }) => axisKind === 'series')
    const behind = seriesAxis && renderer.findAxis(seriesAxis)
    const [low = 0, high = 0] = [value.scale[0], value.scale.at(-1)]
    return renderer.valuesOf(plot).map(({ to }, place) => {
      // Without a position from a series axis, the rows are spread evenly over the depth: three
      // series in a depth of 100 lie at 0, 50 and 100. The lower limit of 1 avoids 0 / 0 for a
      // single series.
      const z = behind?.positionOf(place + 1) ?? (depth * place) / Math.max(plot.series.length - 1, 1)
      return Array.from(to, (given, index) => {
        // The replacement by 0 comes before the limits, so on a scale from 10 to 50 a missing
        // value ends up at 10. Keeping heights within the scale matters because there are no bands
        // outside it.
        const at = Math.min(Math.max(Number.isFinite(given) ? given : 0, low), high)
        return { x: category.positionOf(index + 1), y: value.positionOf(at), z, value: at }
      })
    })
  }

  private add(path: ChartPath, outline: readonly SurfacePoint[]): void {
    outline.forEach(({ x, y, z }, index) => {
      // Without a space the points stay where they are in a flat chart, and `z` is ignored.
      const seen = this.renderer.space?.project(x, y, z) ?? { x, y }
      if (index === 0) path.moveTo(seen.x, seen.y)
      else path.lineTo(seen.x, seen.y)
    })
  }

  /** Calls with each band that the outline reaches into, and its part there. */
  private forBands(
    outline: readonly SurfacePoint[],
    visit: (band: number, part: readonly SurfacePoint[]) => void,
  ): void {
    const { marks } = this
    const [least, most] = [
      Math.min(...outline.map(({ value }) => value)),
      Math.max(...outline.map(({ value }) => value)),
    ]
    for (let band = 0; band < marks.length - 1; band++) {
      const [low = 0, high = 0] = [marks[band], marks[band + 1]]
      // What lies on a mark belongs to the band above it.
      const isLast = band === marks.length - 2
      // Skips bands that the outline misses or only touches at a mark. With marks 0, 10 and 20, a
      // flat piece at 10 is skipped in the first band, as `least === high`, and kept in the
      // second. A flat piece at 20 has no band above it, so the last band keeps it. A piece from 5
      // to 10 only touches the second band from below and is skipped there.
      if (most < low || least > high || (least === high && !isLast) || (most === low && least < low)) continue
      const part = cutBand(outline, low, high)
      if (part) visit(band, part)
    }
  }

  /** From back to front. Neighbours of one colour are one path. */
  private traceCells(net: readonly (readonly SurfacePoint[])[]): readonly BandPath[] {
    const { viewer = { x: 0, y: 0, z: 0 } } = this.renderer.space ?? {}
    const farthestFirst = (ends: readonly number[], at: number): readonly number[] => {
      const distance = (place: number): number => distanceAlong(ends[place] ?? 0, ends[place + 1] ?? 0, at)
      // The places are the borders of the cells, so four of them make three cells, and the last
      // key is dropped because no cell begins there.
      return [...ends.keys()].slice(0, -1).sort((a, b) => distance(b) - distance(a))
    }
    // All points of a row have the same `z`, so the first one stands for the row. In the same way,
    // the first row gives the `x` of all columns.
    const rows = net.map(row => row[0]?.z ?? 0)
    const columns = net[0]?.map(({ x }) => x) ?? []
    const order = farthestFirst(columns, viewer.x)
    const paths: BandPath[] = []
    for (const row of farthestFirst(rows, viewer.z)) {
      for (const column of order) {
        const [a, b] = [net[row]?.[column], net[row + 1]?.[column]]
        const [c, d] = [net[row]?.[column + 1], net[row + 1]?.[column + 1]]
        // Series can differ in length. A cell that lacks a corner is left out.
        if (!a || !b || !c || !d) continue
        for (const piece of piecesOf({ a, b, c, d })) {
          this.forBands(piece, (band, part) => {
            let last = paths.at(-1)
            // Only the path added last may be continued. Adding to an earlier path of the same
            // band would paint this piece too early, and farther cells could then cover it.
            if (last?.band !== band) paths.push((last = { band, path: this.renderer.createPath() }))
            this.add(last.path, part)
            last.path.closePath()
          })
        }
      }
    }
    return paths
  }

  private traceNet(net: readonly (readonly SurfacePoint[])[]): readonly BandPath[] {
    const lines = Array.from({ length: this.bandCount }, (): (readonly SurfacePoint[])[] => [])
    const addLine = (from: SurfacePoint | undefined, to: SurfacePoint | undefined): void => {
      if (from && to) this.forBands([from, to], (band, part) => void lines[band]?.push(part))
    }
    net.forEach((row, place) => {
      row.forEach((point, index) => {
        addLine(point, row[index + 1])
        addLine(point, net[place + 1]?.[index])
      })
    })
    // One open path for each band, in the order of the bands and not by distance, since lines have
    // no areas that could cover each other.
    return lines.map((parts, band) => {
      const path = this.renderer.createPath(false)
      for (const part of parts) this.add(path, part)
      return { band, path }
    })
  }

  draw(): void {
    // Formats are made once for each band and not for each path, as many paths can share a band.
    const formats = Array.from({ length: this.bandCount }, (_, band) => this.formatOf(band))
    for (const { band, path } of this.paths) {
      const { brush, pen } = formats[band] ?? {}
      this.renderer.paint(path, brush, pen)
    }
  }

  getDataLabelPosition(): undefined {
    return undefined
  }
}

registerChartPainter(ChartKind.Surface, (plot, renderer) => new CSurfacePainter(plot, renderer), true)
