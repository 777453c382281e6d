/** Writes the built-in chart styles as code, in the form in which other programs keep them: tables of records. */
import { encodeBase64 } from '../../base/base64'
import { MemoryStream } from '../../base/memory-stream'
import type { Kind } from '../../base/records/records'
import type { RGBA } from '../../drawing/format/rgba'
import { CCategoryAxis, CValueAxis } from '../../charts/model/parts/axes'
import { CDataLabels, CDataLabelsProps } from '../../charts/model/parts/data-labels'
import { CChartLegend, CChartLegendProps } from '../../charts/model/parts/legend'
import * as tables from '../../charts/styles/preset-tables'
import { axisProps } from '../../charts/styles/style-presets'
import { storedAxes } from './axis-records'
import { storedView } from './chart-records'
import { dataLabels } from './label-records'
import { storedChartColors, storedChartStyle } from './style-records'
import { storedLegend } from './title-and-legend'

type Value = string | number | readonly Value[]
type Rows = readonly (readonly [key: string | number, value: Value])[]

/** Number that is written for a missing setting. No table has a row with this key. */
const none = 0

const wholeNumber = /^-?(0|[1-9]\d*)$/

function codeOf(value: Value): string {
  if (Array.isArray(value)) return `[${value.map(codeOf).join(', ')}]`
  const text = String(value)
  return typeof value === 'number' || wholeNumber.test(text) ? text : `"${text}"`
}

/** Writes a table as assignments. Keys with the same value are assigned in one line. */
function tableCode(name: string, rows: Rows): string {
  const keysByValue = new Map<string, string>()
  for (const [key, value] of rows) {
    const code = codeOf(value)
    keysByValue.set(code, `${keysByValue.get(code) ?? ''}${name}[${codeOf(key)}] = `)
  }
  const lines = Array.from(keysByValue, ([code, keys]) => `${keys}${code};\n`)
  return `${name} = {};\n${lines.join('')}\n`
}

/** Returns the rows of a table with their settings converted to stored records, in base64. */
function recordRows<Row, Held>(
  table: Readonly<Record<number, Row | undefined>>,
  kind: Kind<Held, unknown>,
  toHeld: (row: Row) => Held,
): Rows {
  return Object.entries(table).flatMap(([key, row]) => {
    if (row === undefined) return []
    const stream = new MemoryStream()
    kind.write(stream, toHeld(row))
    return [[key, encodeBase64(stream.getData())]]
  })
}

/** Returns all tables of chart styles as assignments. */
export function dumpStyleTables(): string {
  const styleIds = [...tables.g_oChartStylesIdMap]
  const styles = Object.fromEntries(styleIds.map(([, style]) => [style, tables.getStyleDefinition(style)]))
  const entries = Array.from(tables.g_oChartStyles, ([type, designs]) => {
    const lists = designs.map(({ style, colors, dataLabels: labels, categoryAxis, valueAxis, view3D, legend, bars }) =>
      [style, colors, labels, categoryAxis, valueAxis, view3D, legend, bars].map((key = none) => key),
    )
    return [type, lists] as const
  })
  const texts = [
    tableCode(
      'g_oDataLabelsBinaries',
      recordRows(tables.g_oDataLabelsBinaries, dataLabels, row => new CDataLabels(new CDataLabelsProps(row))),
    ),
    tableCode(
      'g_oCatBinaries',
      recordRows(tables.g_oCatBinaries, storedAxes.category, row => new CCategoryAxis(axisProps(row))),
    ),
    tableCode(
      'g_oValBinaries',
      recordRows(tables.g_oValBinaries, storedAxes.value, row => new CValueAxis(axisProps(row))),
    ),
    tableCode(
      'g_oBarParams',
      Object.entries(tables.g_oBarParams).flatMap(([key, row]) =>
        row ? [[key, row.map((size = none) => size)] as const] : [],
      ),
    ),
    tableCode(
      'g_oView3dBinaries',
      recordRows(tables.g_oView3dBinaries, storedView, row => row),
    ),
    tableCode(
      'g_oLegendBinaries',
      recordRows(
        tables.g_oLegendBinaries,
        storedLegend,
        legendPos => new CChartLegend(new CChartLegendProps({ legendPos })),
      ),
    ),
    tableCode(
      'g_oStylesBinaries',
      recordRows(styles, storedChartStyle, row => row),
    ),
    tableCode(
      'g_oColorsBinaries',
      recordRows(tables.g_oColorsBinaries, storedChartColors, create => create()),
    ),
    tableCode('g_oChartStyles', entries),
    tableCode('g_oChartStylesIdMap', styleIds),
  ]
  return texts.join('')
}

/** Returns the lightness of a colour as a number from 0 for white to 4 for black. */
export function lightnessClass({ R, G, B }: Readonly<Pick<RGBA, 'R' | 'G' | 'B'>>): number {
  const lightness = (Math.max(R, G, B) + Math.min(R, G, B)) / 2 / 255
  return [lightness === 1, lightness >= 0.8, lightness >= 0.2, lightness > 0, true].indexOf(true)
}
