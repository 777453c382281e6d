/**
 * Reads styles of tables and slicers from JSON. A style lists its parts, which refer to differential formats by index.
 */
import type { CellFormat } from '../../../cell/format/cell-format'
import { SlicerStyle, TableStyle, TableStyleElement } from '../../../cell/model/tables/table-styles'
import type { Field, FieldRecord } from '../../base/records/records'
import type { DifferentialFormats } from '../../binary/xlsy/differential-formats'
import { isObject, jsonObject, asList } from '../json-forms'

/** Fields that describe the style itself. All other fields are parts, and have the same names as in files. */
const ownNames: ReadonlySet<string> = new Set(['name', 'displayName', 'pivot', 'table'])

function partsOf(type: { readonly fields: readonly Field[] }): ReadonlyMap<unknown, Field> {
  return new Map(type.fields.flatMap(field => (ownNames.has(field.name) ? [] : [[field.name, field]])))
}

const tableParts = partsOf(TableStyle)
const slicerParts = partsOf(SlicerStyle)

const elementForm = jsonObject(TableStyleElement, { dxf: false })

function formatOf(part: unknown, dxfs: DifferentialFormats): CellFormat | undefined {
  const formatIndex = isObject(part) ? part['dxfId'] : undefined
  return typeof formatIndex === 'number' ? dxfs.get(formatIndex) : undefined
}

/** Reads the parts of a style. Unknown parts are ignored. */
function readParts(
  style: FieldRecord,
  parts: ReadonlyMap<unknown, Field>,
  plain: unknown,
  valueOf: (part: unknown) => unknown,
): void {
  for (const part of asList(plain)) {
    const field = isObject(part) ? parts.get(part['type']) : undefined
    const value = field && valueOf(part)
    if (value !== undefined) field?.set(style, value)
  }
}

/** Reads a table style. Returns undefined if it has no name. */
export function readTableStyle(plain: unknown, dxfs: DifferentialFormats): TableStyle | undefined {
  if (!isObject(plain)) return undefined
  const { name, displayName = name, pivot, table, tableStyleElement } = plain
  if (typeof name !== 'string' || typeof displayName !== 'string') return undefined
  const style = new TableStyle({ name, displayName, pivot: pivot !== false, table: table !== false })
  readParts(style, tableParts, tableStyleElement, part => {
    const element = elementForm.fromPlain(part)
    return element && Object.assign(element, { dxf: formatOf(part, dxfs) })
  })
  return style
}

/** Reads a slicer style. Returns undefined if it has no name. */
export function readSlicerStyle(plain: unknown, dxfs: DifferentialFormats): SlicerStyle | undefined {
  if (!isObject(plain) || typeof plain['name'] !== 'string') return undefined
  const style = new SlicerStyle({ name: plain['name'] })
  readParts(style, slicerParts, plain['slicerStyleElement'], part => formatOf(part, dxfs))
  return style
}
