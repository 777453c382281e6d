import { deepestNesting } from '../../drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { InnerDrawing } from '../../drawing/objects/inner-drawing'
import type { CChartDrawing } from './chart-drawing'

/** Number of charts that are currently being drawn inside each other. */
let depth = 0

/** Yields the drawings on top of the chart from back to front, each at its position. */
export function* shownUserShapes(chart: CChartDrawing): Iterable<GraphicObjectBase> {
  if (depth >= deepestNesting) return
  const { chartSpace, extX, extY } = chart
  depth++
  try {
    for (const { from, to, ext, object } of chartSpace.userShapes ?? []) {
      if (!object) continue
      const { x = 0, y = 0 } = from
      const width = to ? ((to.x ?? x) - x) * extX : (ext?.x ?? 0)
      const height = to ? ((to.y ?? y) - y) * extY : (ext?.y ?? 0)
      yield new InnerDrawing(chart, object).place({ x: x * extX, y: y * extY, width, height })
    }
  } finally {
    depth--
  }
}
