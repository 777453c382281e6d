/*
 * Paints a surface as one path for each interval between neighbouring marks of the value axis.
 * `recalc` builds a net of points from the categories and series, then cuts either its cells or,
 * for a wireframe, its lines at the marks and collects the parts by band. The paths are kept in
 * painting order, the farthest band first, and `draw` paints them with formats that it looks up by
 * band number. The legend uses the same marks and formats, so its names and colours match the
 * painted bands.
 */
import { CLineSpec } from '../../../drawing/format/lines'
import type { Point } from '../../../graphics/matrix-2d'
import { ChartKind } from '../../layout/chart-metrics'
import type { CChartRenderer } from '../../layout/chart-renderer'
import type { Point3D } from '../../layout/chart-space'
import { distanceAlong } from '../../layout/three-d/visible-faces'
import { getValueTexts } from '../../layout/value-labels'
import { axesOf } from '../../model/main-axes'
import { firstShown } from '../../model/chart-walks'
import type { ChartPlot } from '../../model/parts/plots'
import { bandFillOf } from '../../styles/band-format'
import type { PointFormat } from '../../styles/point-format'
import { registerChartPainter, type CChartPainter, type LegendName } from '../chart-painter'
import type { ChartPath } from '../paint-path'
import { cutBand, cutLine, piecesOf, type SurfacePoint } from './surface-bands'

/** Width of the lines of a wireframe, in EMU. */
const netWidth = 9525
/**
 * How far a band extends into the next one, which is painted over it, as a share of its height. This leaves no seam
 * between them.
 */
const overlap = 0.03

interface BandPath {
  /**
   * Band `n` reaches from mark `n` to mark `n + 1`, whatever its place in the painting order.
   */
  readonly band: number
  readonly path: ChartPath
}

/** A point of the net, with the position at which it is seen. */
interface NetPoint extends SurfacePoint {
  readonly seen: Point
}

/** Paints heights over a net of categories and series, with a colour for each interval of the value axis. */
export class CSurfacePainter implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private paths: readonly BandPath[] = []

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  private get marks(): readonly number[] {
    return this.renderer.axesOf(this.plot).value?.scale ?? []
  }

  private get bandCount(): number {
    // Five marks bound four bands. Without a value axis there are no marks, and the count stays at
    // 0 instead of becoming −1.
    return Math.max(this.marks.length - 1, 0)
  }

  /** Names of the coloured bands, the highest first. */
  get legendEntries(): readonly LegendName[] {
    const { marks, plot, renderer } = this
    const series = firstShown(plot)
    const { value } = renderer.axesOf(plot)
    if (!series || !value) return []
    const texts = getValueTexts(renderer.chart, value.traits, marks, series.values?.numbers?.formatCode)
    return Array.from({ length: this.bandCount }, (_, index) => ({
      series,
      index,
      text: `${texts[index]} - ${texts[index + 1]}`,
      format: this.formatOf(index),
    })).toReversed()
  }

  private formatOf(band: number): PointFormat {
    const fill = bandFillOf(this.plot, band, this.bandCount)
    const isNet = this.plot.props.wireframe === true
    // In a wireframe, the fill of the band becomes the colour of its lines, and the cells stay
    // empty.
    const pen = isNet && fill ? new CLineSpec({ w: netWidth, fill }).share() : undefined
    return { brush: isNet ? undefined : fill, pen, marker: undefined }
  }

  recalc(): void {
    const net = this.buildNet()
    this.paths = this.plot.props.wireframe ? this.traceNet(net) : this.traceCells(net)
  }

  /** Returns the points of each series. Points without a value are at 0. */
  private buildNet(): readonly (readonly NetPoint[])[] {
    const { plot, renderer } = this
    const { category, value } = renderer.axesOf(plot)
    const { depth = 0 } = renderer.space ?? {}
    if (!category || !value) return []
    const seriesAxis = axesOf(plot).find(({ axisKind }) => axisKind === 'series')
    const behind = seriesAxis && renderer.findAxis(seriesAxis)
    const [low = 0, high = 0] = [value.scale[0], value.scale.at(-1)]
    return renderer.valuesOf(plot).map(({ to }, seriesIndex) => {
      // Without a position from a series axis, the series are spread evenly: four series in a
      // depth of 60 are at 0, 20, 40 and 60. The lower limit of 1 avoids a division by zero for a
      // single series.
      const z = behind?.positionOf(seriesIndex + 1) ?? (depth * seriesIndex) / Math.max(plot.series.length - 1, 1)
      return Array.from(to, (number, index) => {
        // Values are kept within the scale, so that each point belongs to a band. On a scale from
        // 10 to 50, a missing value first becomes 0 and then 10, and 70 becomes 50.
        const at = Math.min(Math.max(Number.isFinite(number) ? number : 0, low), high)
        const [x, y] = [category.positionOf(index + 1), value.positionOf(at)]
        return { x, y, z, value: at, seen: this.see({ x, y, z }) }
      })
    })
  }

  private see({ x, y, z }: Point3D): Point {
    return this.renderer.space?.project(x, y, z) ?? { x, y }
  }

  /** Bands in the order in which they are painted. From above, a band can only be hidden by higher ones. */
  private get farthestFirst(): readonly number[] {
    const { value } = this.renderer.axesOf(this.plot)
    const { y = 0 } = this.renderer.space?.viewer ?? {}
    const marks = this.marks.map(mark => value?.positionOf(mark) ?? 0)
    const distance = (band: number): number => distanceAlong(marks[band] ?? 0, marks[band + 1] ?? 0, y)
    return Array.from({ length: this.bandCount }, (_, band) => band).sort((a, b) => distance(b) - distance(a))
  }

  private traceCells(net: readonly (readonly NetPoint[])[]): readonly BandPath[] {
    const { marks } = this
    const order = this.farthestFirst
    // This is indexed by band number. The order is only used here to get one list for each band.
    const outlines = order.map((): (readonly Point[])[] => [])
    // A band that doesn't exist has the index −1 and is never later, so the outermost bands aren't
    // extended past the scale.
    const isLater = (band: number, than: number): boolean => order.indexOf(band) > order.indexOf(than)
    // Sorting by band number makes `ends[band]` the right entry and lets `bandAt` search ascending
    // heights. With the marks 0, 10, 20 and band 1 painted last, band 0 is extended to 10.3, while
    // band 1 still begins at 10.
    const ends = order
      .toSorted((a, b) => a - b)
      .map(band => {
        const [low = 0, high = 0] = [marks[band], marks[band + 1]]
        const reach = (high - low) * overlap
        return {
          low,
          high,
          from: isLater(band - 1, band) ? low - reach : low,
          to: isLater(band + 1, band) ? high + reach : high,
        }
      })
    // A value on a mark belongs to the band above it, except for the highest mark, which stays in
    // the last band. The search uses `low` without the overlap, so the extension doesn't change
    // the band of a point.
    const bandAt = (value: number): number =>
      Math.max(
        0,
        ends.findLastIndex(({ low }) => value >= low),
      )
    for (let row = 0; row + 1 < net.length; row++) {
      const [nearer = [], farther = []] = [net[row], net[row + 1]]
      // Neighbouring cells share an outline if they have the same colour and are seen from the same side.
      let strip: { readonly band: number; readonly isUpright: boolean; readonly first: number } | undefined
      const endStrip = (column: number): void => {
        if (!strip) return
        const { band, first } = strip
        // The end column is included, because a strip has one more point than cells: a strip from
        // column 2 that ends at 5 covers the cells 2, 3 and 4.
        const edge = (points: readonly NetPoint[]) => points.slice(first, column + 1).map(({ seen }) => seen)
        outlines[band]?.push([...edge(nearer), ...edge(farther).toReversed()])
        strip = undefined
      }
      for (let column = 0; column + 1 < nearer.length; column++) {
        const [a, b, c, d] = [nearer[column], farther[column], nearer[column + 1], farther[column + 1]]
        if (!a || !b || !c || !d) continue
        const first = bandAt(Math.min(a.value, b.value, c.value, d.value))
        const last = bandAt(Math.max(a.value, b.value, c.value, d.value))
        // The whole cell has one colour, so it needs no cutting and can extend the current strip.
        if (first === last) {
          // The corners are visited around the cell, so the sign of the area tells which side is
          // seen. A strip across a fold would have an outline that crosses itself.
          const isUpright = areaOf([a.seen, c.seen, d.seen, b.seen]) > 0
          if (strip?.band !== first || strip.isUpright !== isUpright) {
            endStrip(column)
            strip = { band: first, isUpright, first: column }
          }
          continue
        }
        // A cell with several colours interrupts the strip, which ends at the cell's first column.
        // The cell is then split into flat pieces, and each piece is cut into its bands.
        endStrip(column)
        for (const piece of piecesOf({ a, b, c, d })) {
          for (let band = first; band <= last; band++) {
            const { from = 0, to = 0 } = ends[band] ?? {}
            const part = cutBand(piece, from, to)
            if (part) outlines[band]?.push(part.map(point => this.see(point)))
          }
        }
      }
      // The last strip of a row is still open after the loop and would be lost without this call.
      endStrip(nearer.length - 1)
    }
    return order.map(band => {
      const path = this.renderer.createPath()
      for (const outline of outlines[band] ?? []) traceUpright(path, outline)
      return { band, path }
    })
  }

  private traceNet(net: readonly (readonly NetPoint[])[]): readonly BandPath[] {
    const { marks } = this
    // Each point is joined to the next category and to the same category of the next series, so no
    // line of the net is added twice. At the edges of the net the missing neighbours are dropped.
    const lines = net.flatMap((row, rowIndex) =>
      row.flatMap((point, index) =>
        [row[index + 1], net[rowIndex + 1]?.[index]].flatMap(other => (other ? [[point, other] as const] : [])),
      ),
    )
    return this.farthestFirst.map(band => {
      const path = this.renderer.createPath(false)
      for (const [start, end] of lines) {
        // With marks at 0, 10, 20 and 30, a line from 5 to 25 is split at 10 and 20 into three
        // parts. A line that lies exactly on a mark goes into both adjoining bands, and the one
        // painted later is seen.
        const part = cutLine(start, end, marks[band] ?? 0, marks[band + 1] ?? 0)
        // The cut can create new end points that have no `seen` position, so the parts are
        // projected here.
        const [from, to] = part?.map(point => this.see(point)) ?? []
        if (!from || !to) continue
        path.moveTo(from.x, from.y)
        path.lineTo(to.x, to.y)
      }
      return { band, path }
    })
  }

  draw(): void {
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

/** Returns twice the area of an outline. It is negative if the outline runs counter-clockwise on the screen. */
function areaOf(outline: readonly Point[]): number {
  // Sums the cross products of neighbouring corners, beginning with the edge from the last to the
  // first. The square (0, 0), (2, 0), (2, 2), (0, 2) gives 0 + 0 + 4 + 4 = 8, twice its area of 4,
  // and is clockwise because y grows downwards.
  let area = 0
  let before = outline.at(-1)
  for (const point of outline) {
    if (before) area += before.x * point.y - point.x * before.y
    before = point
  }
  return area
}

/**
 * Adds an outline to the path. All outlines run in the same direction, because there would be holes where they overlap
 * otherwise.
 */
function traceUpright(path: ChartPath, outline: readonly Point[]): void {
  const points = areaOf(outline) < 0 ? outline.toReversed() : outline
  points.forEach(({ x, y }, index) => (index === 0 ? path.moveTo(x, y) : path.lineTo(x, y)))
  path.closePath()
}

registerChartPainter(ChartKind.Surface, (plot, renderer) => new CSurfacePainter(plot, renderer), true)
