import type { FieldRecord } from '../../base/records/records'
import { StoredRecord } from '../../base/records/stored-record'
import type { CChartDrawing } from '../../charts/model/chart-drawing'
import { ChartPart } from '../../charts/model/parts/chart-part'
import { CLineChart } from '../../charts/model/parts/plots'
import { CManualLayout } from '../../charts/model/parts/records'
import { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'

/**
 * Returns the content of a chart as plain values. They are equal if two charts differ only in their ids, or in what
 * files don't contain.
 */
export function contentOf(chart: CChartDrawing): unknown {
  return plain([chart.chartSpace, chart.props.spPr])
}

function plain(value: unknown): unknown {
  if (value instanceof ChartPart) return [value.constructor.name, plain(savedProps(value))]
  if (value instanceof CShapeTextBody) return value.content?.content.length
  if (Array.isArray(value)) return value.length > 0 ? value.map(plain) : undefined
  if (!(value instanceof StoredRecord)) return value
  // An empty layout means the same as none.
  if (value instanceof CManualLayout && !value.hasAny()) return undefined
  const fields = value.$table.fields.map(({ name, get }) => [name, plain(get(value))] as const)
  return Object.fromEntries(
    [...fields, ['unread', value.unread] as const].filter(([, fieldValue]) => fieldValue !== undefined),
  )
}

/** Returns the properties of a part that are saved. Files have no markers and no curves for 3-D lines. */
function savedProps(part: ChartPart): FieldRecord {
  if (!(part instanceof CLineChart) || part.props.b3D !== true) return part.props
  return Object.assign(part.props.copy(), { marker: undefined, smooth: undefined })
}
