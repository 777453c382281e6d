import { StoredRecord } from '../../base/records/stored-record'

/** Records are shared between drawings, and with the tests that follow. */
const changed: { unread?: Uint8Array | undefined }[] = []

/** Called after each test that has added some. */
export function removeUnknownRecords(): void {
  for (const held of changed.splice(0)) delete held.unread
}

/** Puts a record into each that the drawing consists of, as a newer version might. Answers how many there are. */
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
