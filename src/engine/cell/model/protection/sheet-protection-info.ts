import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { bool, record, string } from '../../../common/base/records/records'
import { passwordHash } from '../../../common/base/hashes/hash-algorithms'

/** Actions that can be forbidden on a protected sheet. */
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

/** Actions that are allowed if their flag is undefined. All others are forbidden in this case. */
const allowedByDefault: ReadonlySet<ProtectionKind> = new Set([
  'objects',
  'scenarios',
  'selectLockedCells',
  'selectUnlockedCells',
])

/** Protection settings of a sheet. A flag with the value true forbids an action. */
export class SheetProtectionInfo extends record(
  {
    ...passwordHash,
    /** Password hash in the old format. */
    password: string,
    /** Whether the sheet is protected. Otherwise the other flags have no effect. */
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
    /** A flag of other programs, which has no effect here. */
    content: bool,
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

/** Fields in the history. Three flags aren't written there. */
const exchangedFields = SheetProtectionInfo.fields.filter(
  ({ name }) => !['insertRows', 'pivotTables', 'content'].includes(name),
)
