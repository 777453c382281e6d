import type { Kind } from '../base/records/records'
import type { CJsonReader } from './json-reader'
import type { CJsonWriter } from './json-writer'

/** The two ways of a form, called like all that write and read JSON. It needs nothing of the conversion. */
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
