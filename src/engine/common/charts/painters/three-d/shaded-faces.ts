import { c_oZylLineJoinType } from '../../../base/constants/drawing-codes'
import { lazy } from '../../../base/lazy'
import type { Point } from '../../../graphics/matrix-2d'
import { isVisible } from '../../../graphics/shape-painter'
import type { CFillSpec } from '../../../drawing/format/fills'
import { CLineJoin, CLineSpec } from '../../../drawing/format/lines'
import type { CChartRenderer } from '../../layout/chart-renderer'
import type { ChartSeries } from '../../model/parts/series'
import { pointFormatsOf } from '../../styles/point-format'
import { type ChartPath, narrowed } from '../paint-path'

/** Amount of light on a face, in 1/100,000. */
export const Light = { full: 100_000, side: 45_000, end: 35_000 } as const
export type Light = (typeof Light)[keyof typeof Light]

/** Fill and line with which a face is painted. */
interface FaceLook {
  readonly brush: Readonly<CFillSpec>
  readonly pen: Readonly<CLineSpec>
}

/** Width of the line that covers the seam between two faces, in EMU. */
const seam = 3000
const roundJoin = lazy(() => new CLineJoin({ type: c_oZylLineJoinType.round }).share())

const looks = new WeakMap<Readonly<CFillSpec>, Map<Light, FaceLook>>()

function lookOf(renderer: CChartRenderer, fill: Readonly<CFillSpec>, light: Light): FaceLook {
  let known = looks.get(fill)
  if (!known) looks.set(fill, (known = new Map()))
  let look = known.get(light)
  if (!look) {
    let brush = fill
    if (light !== Light.full) {
      const shaded = fill.copy()
      shaded.addColorMod('shade', light)
      brush = shaded.calculate(renderer.chart.colorContext).share()
    }
    look = { brush, pen: new CLineSpec({ w: seam, fill: brush, lineJoin: roundJoin() }).share() }
    known.set(light, look)
  }
  return look
}

interface Face {
  readonly series: ChartSeries
  readonly index: number
  readonly light: Light
  readonly path: ChartPath
  readonly kind: FaceKind
}

/**
 * Role of a face. The first face of a body covers the seams between all its faces. For a hidden face, which is turned
 * away, only the line of the point is painted.
 */
type FaceKind = 'first' | 'further' | 'hidden'

export interface BodyFace {
  readonly light: Light
  readonly points: readonly Point[]
}

/** Paints the faces of 3-D bodies, each over the previous ones. */
export class ShadedFaces {
  private readonly renderer: CChartRenderer
  private readonly faces: Face[] = []
  /** Largest width of the lines of points, in mm. */
  widestLine = Infinity

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  /** Adds a polygon that belongs to a point of the series. */
  add(series: ChartSeries, index: number, light: Light, points: readonly Point[]): void {
    this.addBody(series, index, [{ light, points }])
  }

  /**
   * Adds all visible faces of a body. The first one is also painted under the others, so that nothing behind the body
   * is visible through the seams. A thin body has only one colour.
   */
  addBody(series: ChartSeries, index: number, faces: readonly BodyFace[], isThin = false): void {
    const shown = faces.filter(({ points }) => points.every(({ x, y }) => Number.isFinite(x + y)))
    const outlines = shown.map(({ points }) => points)
    shown.slice(0, isThin ? 1 : undefined).forEach(({ light, points }, faceIndex) => {
      const path = this.trace(faceIndex === 0 ? outlines : [points])
      const kind = isThin || faceIndex > 0 ? 'further' : 'first'
      this.faces.push({ series, index, light: isThin ? Light.full : light, path, kind })
    })
  }

  /** Adds faces that are turned away. Their outlines are visible through a transparent fill. */
  addHidden(series: ChartSeries, index: number, faces: readonly BodyFace[]): void {
    for (const { light, points } of faces) {
      this.faces.push({ series, index, light, path: this.trace([points]), kind: 'hidden' })
    }
  }

  private trace(outlines: readonly (readonly Point[])[]): ChartPath {
    const path = this.renderer.createPath()
    for (const outline of outlines) {
      outline.forEach(({ x, y }, corner) => (corner === 0 ? path.moveTo(x, y) : path.lineTo(x, y)))
      path.closePath()
    }
    return path
  }

  draw(): void {
    const formats = new Map<ChartSeries, ReturnType<typeof pointFormatsOf>>()
    for (const { series, index, light, path, kind } of this.faces) {
      let formatOf = formats.get(series)
      if (!formatOf) formats.set(series, (formatOf = pointFormatsOf(series)))
      const { brush, pen } = formatOf(index)
      const line = brush && isVisible(pen?.fill) ? narrowed(pen, this.widestLine) : undefined
      // A line in a flat chart becomes a band in a 3-D chart, so its colour is used as the fill.
      const fill = brush ?? pen?.fill
      const look = kind !== 'hidden' && fill && isVisible(fill) ? lookOf(this.renderer, fill, light) : undefined
      const shownLine = line ?? (kind === 'first' ? look?.pen : undefined)
      this.renderer.paint(path, look?.brush, shownLine, { series, index })
    }
  }
}
