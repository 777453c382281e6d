import type { Point } from '../../../graphics/matrix-2d'
import type { CView3D } from '../../model/parts/records'
import type { ChartMetrics, PlotBox } from '../chart-metrics'
import type { ChartSpace, Point3D } from '../chart-space'

/** Width and depth of the box that contains a 3-D chart, in pixels. The box is as high as the plot. */
export interface SpaceBox {
  readonly width: number
  readonly depth: number
}

/** Distance of the viewer if the axes are right-angled. */
const farAway = 1e9
/** Steps in which the search moves the camera, in pixels. */
const searchSteps = [100, 10, 1]
/** Largest number of steps in a search for the camera position. */
const mostSteps = 1000
/**
 * Smallest distance between the camera and the front of the box, as a share of the camera's original distance. Closer
 * views are distorted.
 */
const leastDistance = 0.05
const usualPerspective = 30

const radians = (degrees = 0): number => (-degrees / 180) * Math.PI

interface Extent {
  readonly left: number
  readonly right: number
  readonly top: number
  readonly bottom: number
}

/** Projects the box of a 3-D chart onto the plot. Lengths are in pixels, except in the members of `ChartSpace`. */
export class CChart3DProjector implements ChartSpace {
  readonly angleX: number
  readonly angleY: number
  private readonly isRightAngled: boolean
  private readonly pxPerMm: number
  private readonly chart: { readonly width: number; readonly height: number }
  private readonly plot: {
    readonly left: number
    readonly top: number
    readonly width: number
    readonly height: number
  }
  private readonly box: SpaceBox
  /** The camera is at z = -1 / `distanceFactor` before it is moved by `cameraShiftZ`. */
  private readonly distanceFactor: number
  cameraShiftZ = 0
  private readonly scaleX: number
  private depthScale = 1
  /** Factors by which projected points are stretched to fit the plot. */
  private readonly factor = { x: 1, y: 1 }
  /** Distance by which projected points are moved after they were stretched. */
  private readonly shift = { x: 0, y: 0 }

  constructor(metrics: ChartMetrics, { left, right, top, bottom }: PlotBox, view: Readonly<CView3D>, box: SpaceBox) {
    const { chartHeightPx, chartWidthPx, pxPerMm } = metrics
    const { rotX, rotY, rAngAx, perspective = usualPerspective } = view
    this.angleX = radians(rotX)
    this.angleY = radians(rotY)
    this.isRightAngled = rAngAx === true
    this.pxPerMm = pxPerMm
    this.chart = { width: chartWidthPx, height: chartHeightPx }
    this.plot = {
      left: left * pxPerMm,
      top: top * pxPerMm,
      width: (right - left) * pxPerMm,
      height: (bottom - top) * pxPerMm,
    }
    this.box = box
    this.distanceFactor = (2 * Math.tan(-radians(perspective) / 4)) / chartHeightPx
    this.scaleX = this.plot.width / box.width
    this.fitPlotBox()
  }

  get depth(): number {
    return this.box.depth / this.pxPerMm
  }

  private fitPlotBox(): void {
    if (this.isRightAngled) this.adjustRightAngleScales()
    else this.fitPerspective()
    const { factor, plot, shift } = this
    const { left, right, top, bottom } = this.getExtent()
    const [x, y] = [plot.width / (right - left), plot.height / (bottom - top)]
    const keepsShape = !this.isRightAngled || this.scaleX !== 1
    factor.x = keepsShape ? Math.min(x, y) : x
    factor.y = keepsShape ? Math.min(x, y) : y
    shift.x = plot.left + plot.width / 2 - (factor.x * (left + right)) / 2
    shift.y = plot.top + plot.height / 2 - (factor.y * (top + bottom)) / 2
  }

  /** Compresses a deep box, so that its front keeps at least half of the height. */
  private adjustRightAngleScales(): void {
    const { height } = this.plot
    const seen = Math.min(this.box.depth * Math.sin(Math.abs(this.angleX)), height / 2)
    this.depthScale = height / (height - seen)
  }

  /** Moves the camera as close as possible while the whole box stays visible. */
  private fitPerspective(): void {
    this.cameraShiftZ = -Math.min(...this.corners.map(({ x, y, z }) => this.turn(x, y, z).z))
    if (this.distanceFactor <= 0) return
    let steps = 0
    for (const step of searchSteps) {
      if (this.fits()) {
        while (steps++ < mostSteps && this.fits()) this.cameraShiftZ -= step
        this.cameraShiftZ += step
      } else while (steps++ < mostSteps && !this.fits()) this.cameraShiftZ += step
    }
  }

  private fits(): boolean {
    const { height, width } = this.plot
    const nearest = Math.min(...this.corners.map(({ x, y, z }) => this.distanceOf(this.turn(x, y, z).z)))
    if (nearest < leastDistance) return false
    const { left, right, top, bottom } = this.getExtent()
    return right - left < width && bottom - top < height
  }

  private get corners(): readonly Point3D[] {
    const { left, top, height, width } = this.plot
    return [left, left + width].flatMap(x =>
      [top, top + height].flatMap(y => [0, this.box.depth].map(z => ({ x, y, z }))),
    )
  }

  /** Returns the extent of the visible box before it is fitted to the plot. */
  private getExtent(): Extent {
    const seen = this.corners.map(({ x, y, z }) => this.see(x, y, z))
    const [across, down] = [seen.map(({ x }) => x), seen.map(({ y }) => y)]
    return {
      left: Math.min(...across),
      right: Math.max(...across),
      top: Math.min(...down),
      bottom: Math.max(...down),
    }
  }

  private distanceOf(z: number): number {
    return 1 + (z + this.cameraShiftZ) * this.distanceFactor
  }

  /**
   * Rotates a point, first horizontally, then vertically. The centre of the rotation is that of the chart, at the depth
   * of the plot's front.
   */
  private turn(x: number, y: number, z: number): Point3D {
    const { angleX, angleY, chart, scaleX } = this
    const [fromLeft, fromTop] = [(x - chart.width / 2) / scaleX, y - chart.height / 2]
    const behind = fromLeft * Math.sin(angleY) + z * Math.cos(angleY)
    return {
      x: fromLeft * Math.cos(angleY) - z * Math.sin(angleY),
      y: fromTop * Math.cos(angleX) + behind * Math.sin(angleX),
      z: behind * Math.cos(angleX) - fromTop * Math.sin(angleX),
    }
  }

  private see(x: number, y: number, z: number): Point {
    if (this.isRightAngled) {
      const away = z / this.depthScale
      return { x: x / this.scaleX - away * Math.sin(this.angleY), y: y + away * Math.sin(this.angleX) }
    }
    const turned = this.turn(x, y, z)
    const distance = this.distanceOf(turned.z)
    return { x: turned.x / distance, y: turned.y / distance }
  }

  project(x: number, y: number, z: number): Point {
    const { factor, pxPerMm, shift } = this
    const seen = this.see(x * pxPerMm, y * pxPerMm, z * pxPerMm)
    return { x: (seen.x * factor.x + shift.x) / pxPerMm, y: (seen.y * factor.y + shift.y) / pxPerMm }
  }

  get viewer(): Point3D {
    const { angleX, angleY, cameraShiftZ, chart, distanceFactor, pxPerMm, scaleX } = this
    if (this.isRightAngled) return { x: -Math.sin(angleY) * farAway, y: Math.sin(angleX) * farAway, z: -farAway }
    const away = distanceFactor > 0 ? -1 / distanceFactor - cameraShiftZ : -farAway
    // Reverses the rotation of `turn`.
    const behind = away * Math.cos(angleX)
    return {
      x: (behind * Math.sin(angleY) * scaleX + chart.width / 2) / pxPerMm,
      y: (-away * Math.sin(angleX) + chart.height / 2) / pxPerMm,
      z: (behind * Math.cos(angleY)) / pxPerMm,
    }
  }
}
