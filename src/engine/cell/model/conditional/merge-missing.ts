import type { Field, FieldRecord } from '../../../common/base/records/records'

type Type = { readonly fields: readonly Field[] }

/**
 * Copies each field from `other` that is undefined or has its default value in `target`. An empty list is replaced, and
 * lists of the same length are merged element by element.
 */
export function mergeMissing<Merged extends FieldRecord>(type: Type, target: Merged, other: Merged): Merged {
  for (const { kind, get, set } of type.fields) {
    const own = get(target)
    const given = get(other)
    if (given === undefined) continue
    if (Array.isArray(own) && own.length > 0) {
      if (Array.isArray(given) && given.length === own.length)
        set(
          target,
          own.map((value, i) => merged(value, given[i])),
        )
    } else if (own === undefined || own === kind.fallback || Array.isArray(own)) set(target, given)
  }
  return target
}

function merged(own: unknown, other: unknown): unknown {
  return isRecord(own) && isRecord(other) && own.constructor === other.constructor ? own.copy().merge(other) : own
}

function isRecord(value: unknown): value is FieldRecord {
  return typeof value === 'object' && value !== null && 'merge' in value && 'copy' in value
}
