import type { CChartDrawing } from './chart-drawing'
import { type CChartModel, chartModelFields } from './parts/chart-model'
import type { PlotKind } from './parts/plots'
import { CChartWall, CView3D } from './parts/records'
import type { PlotType } from './types/type-table'

const ofBars = new CView3D({ rotX: 30, rotY: 0, rAngAx: false, depthPercent: 100 }).share()

/** Returns the angles from which a 3-D chart is seen, or undefined for a flat chart. */
export function getView3D(chart: CChartModel): Readonly<CView3D> | undefined {
  const { view3D, plotArea } = chart.props
  const plot = plotArea?.plots[0]
  if (!view3D) return plot?.plotKind === 'bar' && plot.props.b3D ? ofBars : undefined
  const { rotX, rotY } = view3D
  if (rotX !== undefined && rotY !== undefined) return view3D
  const isSurface = plot?.plotKind === 'surface'
  const view = view3D.copy()
  view.rotX = rotX ?? (isSurface ? 15 : 0)
  view.rotY = rotY ?? (isSurface ? 20 : 0)
  return view.share()
}

/** Whether the chart is seen straight from above. A surface chart then looks like a map. */
export function isFromAbove(chart: CChartModel): boolean {
  return getView3D(chart)?.rotX === 90
}

const threeDKinds: ReadonlySet<PlotKind> = new Set(['bar', 'line', 'pie', 'area', 'surface'])

/** Whether the chart is painted as a 3-D chart. */
export function isThreeD({ chart }: CChartDrawing): boolean {
  const plot = chart?.plotArea?.plots[0]
  return plot !== undefined && threeDKinds.has(plot.plotKind) && chart !== undefined && getView3D(chart) !== undefined
}

/** Makes the chart a 3-D chart or a flat one. With `hasDepth`, its series are one behind the other. */
export function setThreeD(chart: CChartModel, isOn: boolean, hasDepth = false): void {
  if (!isOn) {
    for (const field of ['view3D', 'floor', 'sideWall', 'backWall'] as const) {
      chartModelFields[field].set(chart, undefined)
    }
    return
  }
  const view = chart.props.view3D?.copy() ?? new CView3D()
  view.rotX ??= 15
  view.rotY ??= 20
  view.rAngAx ??= true
  if (hasDepth) view.depthPercent ??= 100
  else view.depthPercent = undefined
  chartModelFields.view3D.set(chart, view)
  completeThreeD(chart)
}

/** Adds the floor and the two walls that every 3-D chart has, if they are missing. */
export function completeThreeD(chart: CChartModel): void {
  for (const field of ['floor', 'sideWall', 'backWall'] as const) {
    if (!chart.props[field]) chartModelFields[field].set(chart, new CChartWall({ thickness: 0 }))
  }
}

/** Views of new 3-D charts. */
export const views = {
  bars: new CView3D({ rotX: 15, rotY: 20, rAngAx: true }).share(),
  withDepth: new CView3D({ rotX: 15, rotY: 20, rAngAx: true, depthPercent: 100 }).share(),
  pie: new CView3D({ rotX: 30, rotY: 0, rAngAx: true, depthPercent: 100 }).share(),
  surface: new CView3D({ rotX: 15, rotY: 20, rAngAx: false, perspective: 30 }).share(),
  fromAbove: new CView3D({ rotX: 90, rotY: 0, rAngAx: false, perspective: 0 }).share(),
}

/** Adds or removes the 3-D view of a chart that has just been changed to `type`. */
export function showAsThreeD(chart: CChartModel, type: PlotType | undefined): void {
  const { plot, isThreeD = false, hasDepth = false, isFromAbove = false } = type ?? {}
  if (plot === 'surface') {
    chartModelFields.view3D.set(chart, isFromAbove ? views.fromAbove : views.surface)
    completeThreeD(chart)
  } else if (plot === 'pie' && isThreeD) {
    const view = (chart.props.view3D ?? views.pie).copy()
    view.rAngAx = true
    if ((view.rotX ?? 0) < 0) view.rotX = 30
    chartModelFields.view3D.set(chart, view)
    completeThreeD(chart)
  } else setThreeD(chart, isThreeD, hasDepth)
}
