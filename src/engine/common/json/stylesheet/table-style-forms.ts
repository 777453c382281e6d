/**
 * JSON formats for the styles of tables and slicers. A style lists its parts, which refer to differential formats by
 * their index.
 */
import { CellFormat } from '../../../cell/format/cell-format'
import { SlicerStyle, TableStyle, TableStyleElement } from '../../../cell/model/tables/table-styles'
import type { Field, FieldRecord } from '../../base/records/records'
import type { DifferentialFormats } from '../../binary/xlsy/differential-formats'
import { isObject, type JsonObject, jsonObject, jsonValue, listOf } from '../json-forms'

/** Fields that describe the style itself. All other fields are parts, and have the same names as in files. */
const ownNames: ReadonlySet<string> = new Set(['name', 'displayName', 'pivot', 'table'])

function partsOf(type: { readonly fields: readonly Field[] }): ReadonlyMap<unknown, Field> {
  return new Map(type.fields.flatMap(field => (ownNames.has(field.name) ? [] : [[field.name, field]])))
}

const tableParts = partsOf(TableStyle)
const slicerParts = partsOf(SlicerStyle)

function elementForm(dxfs: DifferentialFormats): JsonObject<TableStyleElement> {
  const place = jsonValue<CellFormat>(
    format => dxfs.add(format),
    plain => (typeof plain === 'number' ? dxfs.get(plain) : undefined),
  )
  return jsonObject(TableStyleElement, { dxf: ['dxfId', place] })
}

/** Reads the parts of a style. Unknown parts are ignored. */
function readParts(
  style: FieldRecord,
  parts: ReadonlyMap<unknown, Field>,
  plain: unknown,
  valueOf: (part: unknown) => unknown,
): void {
  for (const part of listOf(plain)) {
    const field = isObject(part) ? parts.get(part['type']) : undefined
    const value = field && valueOf(part)
    if (value !== undefined) field?.set(style, value)
  }
}

export function writeTableStyle(style: Readonly<TableStyle>, dxfs: DifferentialFormats): unknown {
  const { name, displayName, pivot, table } = style
  const form = elementForm(dxfs)
  const elements = Array.from(tableParts.values()).flatMap(field => {
    const part = field.get(style)
    return part instanceof TableStyleElement ? { type: field.name, ...form.toPlain(part) } : []
  })
  return { name, displayName, pivot, table, tableStyleElement: elements }
}

/** Reads a table style. Returns undefined if it has no name. */
export function readTableStyle(plain: unknown, dxfs: DifferentialFormats): TableStyle | undefined {
  if (!isObject(plain)) return undefined
  const { name, displayName = name, pivot, table, tableStyleElement } = plain
  if (typeof name !== 'string' || typeof displayName !== 'string') return undefined
  const style = new TableStyle({ name, displayName, pivot: pivot !== false, table: table !== false })
  const form = elementForm(dxfs)
  readParts(style, tableParts, tableStyleElement, part => form.fromPlain(part))
  return style
}

export function writeSlicerStyle(style: Readonly<SlicerStyle>, dxfs: DifferentialFormats): unknown {
  const elements = Array.from(slicerParts.values()).flatMap(field => {
    const format = field.get(style)
    return format instanceof CellFormat ? { type: field.name, dxfId: dxfs.add(format) } : []
  })
  return { name: style.name, slicerStyleElement: elements }
}

/** Reads a slicer style. Returns undefined if it has no name. */
export function readSlicerStyle(plain: unknown, dxfs: DifferentialFormats): SlicerStyle | undefined {
  if (!isObject(plain) || typeof plain['name'] !== 'string') return undefined
  const style = new SlicerStyle({ name: plain['name'] })
  readParts(style, slicerParts, plain['slicerStyleElement'], part => {
    const place = isObject(part) ? part['dxfId'] : undefined
    return typeof place === 'number' ? dxfs.get(place) : undefined
  })
  return style
}
