import { StoredRecord } from '../../base/records/stored-record'
import type { CChartDrawing } from '../../charts/model/chart-drawing'
import { ChartPart } from '../../charts/model/parts/chart-part'
import { CManualLayout } from '../../charts/model/parts/records'
import { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'

/** All that the chart holds, as plain values: two charts with equal ones are the same but for their ids. */
export function contentOf(chart: CChartDrawing): unknown {
  return plain([chart.chartSpace, chart.props.spPr])
}

function plain(value: unknown): unknown {
  if (value instanceof ChartPart) return [value.constructor.name, plain(value.props)]
  if (value instanceof CShapeTextBody) return value.content?.content.length
  if (Array.isArray(value)) return value.map(plain)
  if (!(value instanceof StoredRecord)) return value
  // What nobody has moved may say so, or say nothing.
  if (value instanceof CManualLayout && !value.hasAny()) return undefined
  const fields = value.$table.fields.map(({ name, get }) => [name, plain(get(value))] as const)
  return Object.fromEntries([...fields, ['unread', value.unread] as const].filter(([, held]) => held !== undefined))
}
