import type { FieldRecord } from '../../base/records/records'
import { StoredRecord } from '../../base/records/stored-record'
import { CDrawingColor, type ColorContext } from './colors'

type ColorChange = (color: Readonly<CDrawingColor>) => Readonly<CDrawingColor>

/** Replaces every colour in a record and its nested records with the result of `change`. */
export function changeColors(record: FieldRecord, change: ColorChange): void {
  if (!(record instanceof StoredRecord)) return
  for (const { get, set } of record.$table.fields) {
    const value = get(record)
    const changed = changedValue(value, change)
    if (changed !== value) set(record, changed)
  }
}

function changedValue(value: unknown, change: ColorChange): unknown {
  if (value instanceof CDrawingColor) return change(value)
  if (Array.isArray(value)) return value.map(item => changedValue(item, change))
  if (!(value instanceof StoredRecord)) return value
  const changed = value.copy()
  changeColors(changed, change)
  return changed
}

/**
 * Returns a copy whose colours contain their painted values. The record itself isn't modified, because it can be
 * shared.
 */
export function calculateColors<Record extends FieldRecord>(record: Record, context: ColorContext): Record {
  const result = record.copy()
  changeColors(result, color => color.calculated(context))
  return result
}

/** Returns a copy in which `color` replaces the placeholder colour. */
export function withPlaceholderColor<Record extends FieldRecord>(
  record: Record,
  color: Readonly<CDrawingColor>,
): Record {
  const result = record.copy()
  changeColors(result, ownColor => ownColor.withPlaceholder(color))
  return result
}
