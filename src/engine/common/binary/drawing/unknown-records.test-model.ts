import { StoredRecord } from '../../base/records/stored-record'

/** Records that were changed. Other drawings and later tests share them, so the change must be undone. */
const changed: { unread?: Uint8Array | undefined }[] = []

/** Removes the records that were added. Must be called after each test that adds some. */
export function removeUnknownRecords(): void {
  for (const held of changed.splice(0)) delete held.unread
}

/**
 * Adds an unknown record, as a newer version might write it, to each part of a drawing. Returns the number of added
 * records.
 */
export function addUnknownRecords(held: unknown, done = new Set<unknown>()): number {
  if (typeof held !== 'object' || held === null || held instanceof Uint8Array || done.has(held)) return 0
  done.add(held)
  const count = insideOf(held).reduce<number>((sum, value) => sum + addUnknownRecords(value, done), 0)
  if (!(held instanceof StoredRecord)) return count
  changed.push(Object.assign(held, { unread: Uint8Array.of(200, 2, 0, 0, 0, done.size & 0xff, 77) }))
  return count + 1
}

function insideOf(held: object): readonly unknown[] {
  if (Array.isArray(held)) return held
  if (held instanceof StoredRecord) return held.$table.fields.map(({ get }) => get(held))
  return 'props' in held ? [held.props] : []
}
