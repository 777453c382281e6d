import { lazy } from '../../base/lazy'
import type { Matrix2D } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import { ShapePainter, type PaintedPath } from '../../graphics/shape-painter'
import type { CFillSpec } from '../format/fills'
import type { CLineSpec } from '../format/lines'
import { boundsOfPaths } from './calculated-geometry'
import { DrawingBounds } from './drawing-bounds'

interface PathPaint {
  readonly brush: Readonly<CFillSpec> | undefined
  readonly pen: Readonly<CLineSpec> | undefined
}

/**
 * Paints paths that don't belong to a drawing, with a fill and a line whose colours have been calculated. `transform`
 * is that of the renderer. It is needed for fills that don't rotate with the paths.
 */
export function paintPaths(
  renderer: RendererBase,
  paths: readonly PaintedPath[],
  transform: Readonly<Matrix2D>,
  { brush, pen }: PathPaint,
): void {
  // Calculated only on demand, because only gradients need the bounds.
  const getBounds = lazy(() => boundsOfPaths(paths) ?? new DrawingBounds())
  const shape = {
    transform,
    extX: 0,
    extY: 0,
    get bounds() {
      return getBounds().copy().transform(transform)
    },
  }
  const outline = { geometry: paths, width: 0, height: 0, paths, getBounds }
  new ShapePainter(renderer, shape, brush, pen).draw(outline)
}
