import { StoredRecord } from '../../base/records/stored-record'

/** Records that were changed. Other drawings and later tests share them, so the change must be undone. */
const changed: { unread?: Uint8Array | undefined }[] = []

/** Removes the records that were added. Must be called after each test that adds some. */
export function removeUnknownRecords(): void {
  for (const record of changed.splice(0)) delete record.unread
}

/**
 * Adds an unknown record, as a newer version might write it, to each part of a drawing. Returns the number of added
 * records.
 */
export function addUnknownRecords(content: unknown, done = new Set<unknown>()): number {
  if (typeof content !== 'object' || content === null || content instanceof Uint8Array || done.has(content)) return 0
  done.add(content)
  const count = insideOf(content).reduce<number>((sum, value) => sum + addUnknownRecords(value, done), 0)
  if (!(content instanceof StoredRecord)) return count
  changed.push(Object.assign(content, { unread: Uint8Array.of(200, 2, 0, 0, 0, done.size & 0xff, 77) }))
  return count + 1
}

function insideOf(content: object): readonly unknown[] {
  if (Array.isArray(content)) return content
  if (content instanceof StoredRecord) return content.$table.fields.map(({ get }) => get(content))
  return 'props' in content ? [content.props] : []
}
