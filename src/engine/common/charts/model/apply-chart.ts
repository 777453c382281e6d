import { setFields } from '../../base/records/recorded-fields'
import { drawingFields, locks } from '../../drawing/objects/drawing-props'
import { chartFields, type CChartDrawing } from './chart-drawing'
import { CChartSpaceProps } from './chart-space'

/** Settings that the chart keeps if the other chart doesn't have them. */
const keptWithoutOthers = new Set([
  'date1904',
  'lang',
  'pivotSource',
  'printSettings',
  'protection',
  'txPr',
  'workbookData',
  'externalReference',
])

/**
 * Replaces the content of the chart with that of another one, for example after an edit in an external editor. The
 * chart keeps its position and size. The user shapes of both charts are kept.
 */
export function applyFrom(
  chart: CChartDrawing,
  other: CChartDrawing,
  { keepNonVisual = false }: { readonly keepNonVisual?: boolean } = {},
): void {
  const { chartSpace: ownSpace, props } = chart
  const { chartSpace: newSpace, props: source } = other.copy()
  if (!keepNonVisual) drawingFields.nonVisual.set(chart, source.nonVisual)
  if (source.spPr.hasAny()) {
    const look = source.spPr.copy()
    look.xfrm = props.spPr.xfrm
    drawingFields.spPr.set(chart, look)
  }
  drawingFields.deleted.set(chart, source.deleted)
  locks.set(chart, source.nonVisual.cNvCxnSpPr.locks)

  const next = newSpace.copy()
  for (const { name, get, set } of CChartSpaceProps.fields) {
    if (keptWithoutOthers.has(name) && get(newSpace) === undefined) set(next, get(ownSpace))
  }
  if (!newSpace.chartStyle || !newSpace.chartColors) {
    next.chartStyle = ownSpace.chartStyle
    next.chartColors = ownSpace.chartColors
  }
  next.userShapes = [...(ownSpace.userShapes ?? []), ...(newSpace.userShapes ?? [])]
  setFields(chartFields, chart, next)
}
