import type { Kind } from '../base/records/records'
import type { CJsonReader } from './json-reader'
import type { CJsonWriter } from './json-writer'

/**
 * Returns functions that write and read a JSON format. They have the same parameters as the other functions for JSON,
 * but don't use the first one.
 */
export function operations<Value>(
  form: Kind<Value, unknown>,
): readonly [
  write: (writer: CJsonWriter, value: Value | undefined) => unknown,
  read: (reader: CJsonReader, plain: unknown) => Value | undefined,
] {
  return [
    (_, value) => (value === undefined ? undefined : form.toPlain(value)),
    (_, plain) => (plain === undefined || plain === null ? undefined : form.fromPlain(plain)),
  ]
}
