/*
 * Checks the lookup of hash algorithms, the defaults of protection flags, and which fields reach
 * the binary history data and in what order.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import { CellRectangle } from '../cell-rectangle'
import { HashAlgorithm, hashAlgorithmFromName, hashAlgorithmName } from '../../../common/base/hashes/hash-algorithms'
import { SheetProtectionInfo } from './sheet-protection-info'
import { UserProtectedRange } from './user-protected-range'

test('Names of hash algorithms are case-sensitive', () => {
  // "toString" exists on ordinary JavaScript objects, so the lookup must not find inherited
  // properties.
  expect(['SHA-256', 'sha-256', 'toString'].map(hashAlgorithmFromName)).toEqual([6, undefined, undefined])
  expect([HashAlgorithm.WHIRLPOOL, 10].map(hashAlgorithmName)).toEqual(['WHIRLPOOL', undefined])
})

test('A protected sheet forbids most actions for which no flag is set', () => {
  const info = new SheetProtectionInfo({ sheet: true, sort: false, objects: true })
  // `insertRows` and `scenarios` are both undefined here, but only `scenarios` is allowed by
  // default.
  expect((['sort', 'objects', 'insertRows', 'scenarios'] as const).map(kind => info.forbids(kind))).toEqual([
    false,
    true,
    true,
    false,
  ])
})

test("`insertRows` and `pivotTables` aren't written to the history", () => {
  const info = new SheetProtectionInfo({ spinCount: 7, sheet: true, insertRows: false, pivotTables: true, sort: true })
  const stream = new MemoryStream()
  info.write(stream)
  const read = new SheetProtectionInfo().read(new BinaryStreamReader(stream.getData()))
  // `read` clears the record first and sets only fields marked as present, so the two skipped
  // flags are undefined.
  expect(read.toObject()).toEqual({ spinCount: 7, sheet: true, sort: true })
})

test('Protected ranges are written with rows before columns', () => {
  const stream = new MemoryStream()
  new UserProtectedRange({ ranges: [new CellRectangle(1, 2, 3, 4)], name: 'A' }).write(stream)
  // Zero bytes are dropped to keep the list short. The last four values are r1 = 2, c1 = 1, r2 = 4
  // and c2 = 3.
  expect([...stream.getData().subarray(0, 21)].filter(byte => byte > 0)).toEqual([1, 1, 2, 1, 4, 3])
})
