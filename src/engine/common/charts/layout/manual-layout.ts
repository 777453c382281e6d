import type { FillBox } from '../../graphics/renderer-base'
import { LayoutMode } from '../model/chart-codes'
import type { CManualLayout } from '../model/parts/records'

type Size = Pick<FillBox, 'width' | 'height'>

/** Whether the user has moved or resized the part. */
export function isPlacedByHand(layout: Readonly<CManualLayout> | undefined): layout is Readonly<CManualLayout> {
  return layout !== undefined && (layout.x !== undefined || layout.y !== undefined || layout.w !== undefined)
}

function placeAlong(share: number | undefined, mode: LayoutMode | undefined, automatic: number, whole: number): number {
  return share === undefined ? automatic : share * whole + (mode === LayoutMode.edge ? 0 : automatic)
}

/** Returns the box that the user has given to a part of the chart. `box` is its automatic one. Lengths are in mm. */
export function placeManually(layout: Readonly<CManualLayout>, box: FillBox, chart: Size): FillBox {
  const x = placeAlong(layout.x, layout.xMode, box.x, chart.width)
  const y = placeAlong(layout.y, layout.yMode, box.y, chart.height)
  const { w, h, wMode, hMode } = layout
  const width = (w ?? 0) * chart.width - (wMode === LayoutMode.edge ? x : 0)
  const height = (h ?? 0) * chart.height - (hMode === LayoutMode.edge ? y : 0)
  return { x, y, ...(width > 0 && height > 0 ? { width, height } : { width: box.width, height: box.height }) }
}

/**
 * Moves the box into the chart if it extends beyond an edge. A box that is too large begins at the left or upper edge.
 */
export function keepInside({ x, y, width, height }: FillBox, chart: Size): FillBox {
  return {
    width,
    height,
    x: Math.max(0, Math.min(x, chart.width - width)),
    y: Math.max(0, Math.min(y, chart.height - height)),
  }
}
