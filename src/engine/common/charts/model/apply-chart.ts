import { setFields } from '../../base/records/recorded-fields'
import { drawingFields, locks } from '../../drawing/objects/drawing-props'
import { chartFields, type CChartDrawing } from './chart-drawing'
import { CChartSpaceProps } from './chart-space'

/** Where the other chart says nothing about these, the own ones stay. */
const keptWithoutOthers = new Set([
  ...['date1904', 'lang', 'pivotSource', 'printSettings', 'protection', 'txPr'],
  ...['workbookData', 'externalReference'],
])

/**
 * Takes over what another chart shows, such as one that comes back from an editor. The chart keeps its place and size, and what lies
 * over it; what lies over the other one joins that.
 */
export function applyFrom(
  chart: CChartDrawing,
  other: CChartDrawing,
  { keepNonVisual = false }: { readonly keepNonVisual?: boolean } = {},
): void {
  const { chartSpace: own, props } = chart
  const { chartSpace: given, props: source } = other.copy()
  if (!keepNonVisual) drawingFields.nonVisual.set(chart, source.nonVisual)
  if (source.spPr.hasAny()) {
    const look = source.spPr.copy()
    look.xfrm = props.spPr.xfrm
    drawingFields.spPr.set(chart, look)
  }
  drawingFields.deleted.set(chart, source.deleted)
  locks.set(chart, source.nonVisual.cNvCxnSpPr.locks)

  const next = given.copy()
  for (const { name, get, set } of CChartSpaceProps.fields) {
    if (keptWithoutOthers.has(name) && get(given) === undefined) set(next, get(own))
  }
  if (!given.chartStyle || !given.chartColors) {
    next.chartStyle = own.chartStyle
    next.chartColors = own.chartColors
  }
  next.userShapes = [...(own.userShapes ?? []), ...(given.userShapes ?? [])]
  setFields(chartFields, chart, next)
}
