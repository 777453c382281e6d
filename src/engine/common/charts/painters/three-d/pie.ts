import type { Point } from '../../../graphics/matrix-2d'
import { ChartKind } from '../../layout/chart-metrics'
import type { CChartRenderer } from '../../layout/chart-renderer'
import { firstShown } from '../../model/chart-walks'
import type { ChartPlot } from '../../model/parts/plots'
import { getView3D } from '../../model/view-3d'
import { registerChartPainter, type CChartPainter, type LabelBox } from '../chart-painter'
import { keepInChart, labelDistance } from '../label-places'
import { placeInSlice, placeOutside, type Slice } from '../slice-labels'
import { explosionsOf, greatestExplosion, labelsOfPie, turnsOf, widestLine } from '../slices'
import { LabelPosition } from '../../model/chart-codes'
import { Light, ShadedFaces } from './shaded-faces'

/** Height of the rim as a share of the radius, when the disc is seen from the side. */
const thickness = 1 / 5
/** Angle between neighbouring points of an arc, in radians. */
const arcStep = Math.PI / 60
const turn = 2 * Math.PI

/** Paints a pie as a disc that lies flat. The slices are calculated for a round pie, which is then flattened. */
export class ThreeDPie implements CChartPainter {
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private faces: ShadedFaces
  /** Slices of the round pie, before it is flattened. */
  private slices: readonly (Slice | undefined)[] = []
  private center: Point = { x: 0, y: 0 }
  /** Visible height of the disc, as a share of its width. */
  private flatness = 1
  /** Height of the rim, in mm. */
  private rim = 0

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
    this.faces = new ShadedFaces(renderer)
  }

  recalc(): void {
    const { plot, renderer } = this
    const series = firstShown(plot)
    const { chart } = renderer.chart
    this.faces = new ShadedFaces(renderer)
    if (!series || !chart) return
    const { rotX = 0, rotY = 0, rAngAx } = getView3D(chart) ?? {}
    const angle = (Math.min(Math.abs(rotX), 90) / 180) * Math.PI
    this.flatness = Math.sin(angle)
    const rimShare = thickness * Math.cos(angle)
    const { left, right, top, bottom } = renderer.metrics.plotBox
    const most = 1 + greatestExplosion([series])
    const room = this.roomOfLabels()
    const radius = Math.max(
      0,
      Math.min(
        (right - left - 2 * room.width) / 2 / most,
        (bottom - top - 2 * room.height) / (2 * most * this.flatness + rimShare),
      ),
    )
    this.rim = radius * rimShare
    this.center = { x: (left + right) / 2, y: (top + bottom - this.rim) / 2 }
    // With perspective, only the vertical angle of the view is used.
    const first = rAngAx ? (rotY / 180) * Math.PI : 0
    const { starts, sweeps } = turnsOf(series, plot)
    this.faces.widestLine = widestLine(sweeps, radius)
    const explosionOf = explosionsOf(series)
    this.slices = Array.from(sweeps, (sweep, index) => {
      if (!Number.isFinite(sweep)) return undefined
      const start = (starts[index] ?? 0) + first
      const [distance, middle] = [explosionOf(index) * radius, start + sweep / 2]
      return { center: { x: distance * Math.cos(middle), y: distance * Math.sin(middle) }, radius, start, sweep }
    })
    const order = [...this.slices.keys()].sort((a, b) => depthOf(this.slices[a]) - depthOf(this.slices[b]))
    const isWhole = greatestExplosion([series]) === 0
    for (const index of order) this.addSides(index, !isWhole)
    for (const index of order) if (isWhole) this.addTop(index)
  }

  /** Returns how much of the plot is needed for labels beside the disc, on each side. */
  private roomOfLabels(): { readonly width: number; readonly height: number } {
    const labels = labelsOfPie(this.plot, this.renderer).filter(({ position }) => position === LabelPosition.outEnd)
    const gap = labelDistance / this.renderer.metrics.pxPerMm
    if (labels.length === 0) return { width: 0, height: 0 }
    const { left, right, top, bottom } = this.renderer.metrics.plotBox
    return {
      width: Math.min(Math.max(...labels.map(({ width }) => width)) + gap, (right - left) / 4),
      height: Math.min(Math.max(...labels.map(({ height }) => height)) + gap, (bottom - top) / 4),
    }
  }

  /** Returns where a point of the round pie is seen. With `isBelow`, this is at the lower edge of the rim. */
  private see({ x, y }: Point, isBelow = false): Point {
    return { x: this.center.x + x, y: this.center.y + y * this.flatness + (isBelow ? this.rim : 0) }
  }

  /** Adds the rim of a slice. If the slices are separated, also adds its cut faces and its top. */
  private addSides(index: number, standsApart: boolean): void {
    const slice = this.slices[index]
    const series = firstShown(this.plot)
    if (!slice || !series) return
    const { center, start, sweep } = slice
    const addWall = (light: Light, edge: readonly Point[]): void =>
      this.faces.add(series, index, light, [
        ...edge.map(point => this.see(point)),
        ...edge.toReversed().map(point => this.see(point, true)),
      ])
    if (standsApart && sweep < turn - 1e-9) {
      const ends = [start, start + sweep]
      // The face behind the slice is added first.
      const isFirstBehind = Math.sin(start) < Math.sin(start + sweep)
      for (const angle of isFirstBehind ? ends : ends.toReversed()) {
        addWall(Light.side, [center, pointOn(slice, angle)])
      }
    }
    // The upper half of the circle is turned away from the viewer, so only the lower half has a rim.
    for (let round = Math.floor(start / turn) - 1; round * turn < start + sweep; round++) {
      const [from, to] = [Math.max(start, round * turn), Math.min(start + sweep, round * turn + Math.PI)]
      if (to > from) addWall(Light.side, arcOf(slice, from, to))
    }
    if (standsApart) this.addTop(index)
  }

  private addTop(index: number): void {
    const slice = this.slices[index]
    const series = firstShown(this.plot)
    if (!slice || !series) return
    const arc = arcOf(slice, slice.start, slice.start + slice.sweep)
    const outline = slice.sweep < turn - 1e-9 ? [slice.center, ...arc] : arc
    this.faces.add(
      series,
      index,
      Light.full,
      outline.map(point => this.see(point)),
    )
  }

  draw(): void {
    this.faces.draw()
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const slice = this.plot.series[series] === firstShown(this.plot) ? this.slices[point] : undefined
    if (!slice) return undefined
    const { center, radius, start, sweep } = slice
    const { metrics } = this.renderer
    const middle = start + sweep / 2
    const { bestFit, outEnd } = LabelPosition
    const isOutside = label.position === outEnd || (label.position === bestFit && !placeInSlice(slice, label))
    if (isOutside) {
      const gap = labelDistance / metrics.pxPerMm
      const beside = placeOutside(slice, label, gap)
      const seen = this.see({ x: beside.x + label.width / 2, y: beside.y + label.height / 2 })
      // The label itself isn't flattened, and is placed below the rim.
      const down = Math.sin(middle)
      const away = (down * (1 - this.flatness) * label.height) / 2 + Math.max(0, Math.min(1, 2 * down)) * this.rim
      return keepInChart({ x: seen.x - label.width / 2, y: seen.y - label.height / 2 + away }, label, metrics)
    }
    const distance = sweep > turn - 1e-9 ? 0 : radius * 0.6
    const at = this.see({ x: center.x + distance * Math.cos(middle), y: center.y + distance * Math.sin(middle) })
    return keepInChart({ x: at.x - label.width / 2, y: at.y - label.height / 2 }, label, metrics)
  }
}

/** Returns a greater number for slices that are farther down on the screen, because they are nearer. */
function depthOf(slice: Slice | undefined): number {
  return slice ? Math.sin(slice.start + slice.sweep / 2) : 0
}

function pointOn({ center, radius }: Slice, angle: number): Point {
  return { x: center.x + radius * Math.cos(angle), y: center.y + radius * Math.sin(angle) }
}

function arcOf(slice: Slice, from: number, to: number): readonly Point[] {
  const steps = Math.max(1, Math.ceil((to - from) / arcStep))
  return Array.from({ length: steps + 1 }, (_, i) => pointOn(slice, from + ((to - from) * i) / steps))
}

registerChartPainter(ChartKind.Pie, (plot, renderer) => new ThreeDPie(plot, renderer), true)
