import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { bool, record, string } from '../../../common/base/records/records'
import { passwordHash } from '../../../common/base/hashes/hash-algorithms'

/** What can be forbidden on a protected sheet. */
export const protectionKinds = [
  'objects',
  'scenarios',
  'formatCells',
  'formatColumns',
  'formatRows',
  'insertColumns',
  'insertRows',
  'insertHyperlinks',
  'deleteColumns',
  'deleteRows',
  'selectLockedCells',
  'sort',
  'autoFilter',
  'pivotTables',
  'selectUnlockedCells',
] as const
export type ProtectionKind = (typeof protectionKinds)[number]

/** Unset flags forbid everything else. */
const allowedByDefault: ReadonlySet<ProtectionKind> = new Set([
  'objects',
  'scenarios',
  'selectLockedCells',
  'selectUnlockedCells',
])

/** The protection of a sheet. A flag that is true forbids something. */
export class SheetProtectionInfo extends record(
  {
    ...passwordHash,
    /** The hash of a password in the old form. */
    password: string,
    /** The sheet is protected: without it the other flags mean nothing. */
    sheet: bool,
    objects: bool,
    scenarios: bool,
    formatCells: bool,
    formatColumns: bool,
    formatRows: bool,
    insertColumns: bool,
    insertRows: bool,
    insertHyperlinks: bool,
    deleteColumns: bool,
    deleteRows: bool,
    selectLockedCells: bool,
    sort: bool,
    autoFilter: bool,
    pivotTables: bool,
    selectUnlockedCells: bool,
  },
  'flags',
) {
  forbids(kind: ProtectionKind): boolean {
    return this[kind] ?? !allowedByDefault.has(kind)
  }

  override write(stream: MemoryStream): void {
    for (const { kind, get } of exchangedFields) {
      const value = get(this)
      stream.writeBool(value !== undefined)
      if (value !== undefined) kind.write(stream, value)
    }
  }

  override read(stream: BinaryStreamReader): this {
    this.clear()
    for (const { kind, set } of exchangedFields) if (stream.readBool()) set(this, kind.read(stream))
    return this
  }
}

/** Two flags don't stand in the history form. */
const exchangedFields = SheetProtectionInfo.fields.filter(({ name }) => name !== 'insertRows' && name !== 'pivotTables')
