import type { Field, FieldRecord } from '../../../common/base/records/records'

type Type = { readonly fields: readonly Field[] }

/**
 * Copies each field from `other` that is undefined or has its default value in `target`. An empty list is replaced, and
 * lists of the same length are merged element by element.
 */
export function mergeMissing<Merged extends FieldRecord>(type: Type, target: Merged, other: Merged): Merged {
  for (const { kind, get, set } of type.fields) {
    const targetValue = get(target)
    const otherValue = get(other)
    if (otherValue === undefined) continue
    if (Array.isArray(targetValue) && targetValue.length > 0) {
      if (Array.isArray(otherValue) && otherValue.length === targetValue.length)
        set(
          target,
          targetValue.map((value, i) => merged(value, otherValue[i])),
        )
    } else if (targetValue === undefined || targetValue === kind.fallback || Array.isArray(targetValue))
      set(target, otherValue)
  }
  return target
}

function merged(value: unknown, other: unknown): unknown {
  return isRecord(value) && isRecord(other) && value.constructor === other.constructor
    ? value.copy().merge(other)
    : value
}

function isRecord(value: unknown): value is FieldRecord {
  return typeof value === 'object' && value !== null && 'merge' in value && 'copy' in value
}
