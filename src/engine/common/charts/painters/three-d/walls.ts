import type { CChartRenderer } from '../../layout/chart-renderer'
import type { ChartSpace, Point3D } from '../../layout/chart-space'
import { ChartKind } from '../../layout/chart-metrics'
import { registerChartExtra, type ChartExtra } from '../chart-painter'
import type { ChartPath } from '../paint-path'

/** Returns the lower corner of the chart's box at which both visible walls meet. */
export function farCorner({ metrics }: CChartRenderer, { depth, viewer }: ChartSpace): Point3D {
  const { left, right, bottom } = metrics.plotBox
  return { x: viewer.x < (left + right) / 2 ? right : left, y: bottom, z: viewer.z > depth / 2 ? 0 : depth }
}

/** Returns the corner that is opposite to `farCorner` in all directions. */
export function nearCorner(renderer: CChartRenderer, space: ChartSpace): Point3D {
  const { left, right, top } = renderer.metrics.plotBox
  const far = farCorner(renderer, space)
  return { x: left + right - far.x, y: top, z: space.depth - far.z }
}

/** Paints the floor and the two walls behind a 3-D chart. */
class Walls implements ChartExtra {
  private readonly renderer: CChartRenderer
  private paths: readonly (readonly [name: 'floor' | 'sideWall' | 'backWall', path: ChartPath])[] = []

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  recalc(): void {
    const { renderer } = this
    const { metrics, space } = renderer
    this.paths = []
    if (!space) return
    const [far, near] = [farCorner(renderer, space), nearCorner(renderer, space)]
    const wall = (first: 'x' | 'y' | 'z', second: 'x' | 'y' | 'z'): ChartPath => {
      const path = renderer.createPath()
      const across = { ...far, [first]: near[first] }
      const corners = [far, across, { ...across, [second]: near[second] }, { ...far, [second]: near[second] }]
      corners.forEach(({ x, y, z }, index) => {
        const seen = space.project(x, y, z)
        if (index === 0) path.moveTo(seen.x, seen.y)
        else path.lineTo(seen.x, seen.y)
      })
      path.closePath()
      return path
    }
    // The floor is the side from which bars begin, even if they are horizontal.
    const [floor, sideWall] =
      metrics.kind === ChartKind.HBar ? [wall('y', 'z'), wall('x', 'z')] : [wall('x', 'z'), wall('y', 'z')]
    this.paths = [
      ['floor', floor],
      ['sideWall', sideWall],
      ['backWall', wall('x', 'y')],
    ]
  }

  draw(): void {
    const { walls } = this.renderer.chart.chart ?? {}
    for (const [name, path] of this.paths) {
      const { brush, pen } = walls?.[name] ?? {}
      this.renderer.paint(path, brush, pen)
    }
  }
}

registerChartExtra('walls', renderer => new Walls(renderer))
