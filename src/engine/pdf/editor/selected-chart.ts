import { millimetresPerPoint } from '../../common/base/constants/units'
import type { PdfEditor } from './pdf-editor'

interface ChartPlace {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when the selection has changed. `place` is the rectangle of the selected chart on the screen, in layout
     * pixels of the view, or null if no chart or more than one is selected.
     */
    zyl_onSingleChartSelectionChanged: [place: ChartPlace | null]
  }
}

export function tellSelectedChart(editor: PdfEditor): void {
  const [chart, ...others] = editor.drawings.selectedDrawings.filter(({ kind }) => kind === 'chart')
  const toScreen = chart && editor.viewer.getPageTransforms(chart.selectionPage)?.pointsToScreen
  if (!toScreen || others.length > 0) return editor.raise('zyl_onSingleChartSelectionChanged', null)
  const { left, top, right, bottom } = chart.bounds
  const corners = [
    [left, top],
    [right, bottom],
  ].map(corner => corner.map(length => length / millimetresPerPoint) as [number, number])
  const [xs, ys] = [corners.map(corner => toScreen.mapX(...corner)), corners.map(corner => toScreen.mapY(...corner))]
  const [x, y] = [Math.min(...xs), Math.min(...ys)]
  editor.raise('zyl_onSingleChartSelectionChanged', {
    x,
    y,
    width: Math.max(...xs) - x,
    height: Math.max(...ys) - y,
  })
}
