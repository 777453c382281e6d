import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import { CellRectangle } from '../cell-rectangle'
import { HashAlgorithm, hashAlgorithmFromName, hashAlgorithmName } from '../../../common/base/hashes/hash-algorithms'
import { SheetProtectionInfo } from './sheet-protection-info'
import { UserProtectedRange } from './user-protected-range'

test('algorithms have exact names', () => {
  expect(['SHA-256', 'sha-256', 'toString'].map(hashAlgorithmFromName)).toEqual([6, undefined, undefined])
  expect([HashAlgorithm.WHIRLPOOL, 10].map(hashAlgorithmName)).toEqual(['WHIRLPOOL', undefined])
})

test('a protected sheet forbids what its flags leave open', () => {
  const info = new SheetProtectionInfo({ sheet: true, sort: false, objects: true })
  expect((['sort', 'objects', 'insertRows', 'scenarios'] as const).map(kind => info.forbids(kind))).toEqual([
    false,
    true,
    true,
    false,
  ])
})

test('two flags are not exchanged', () => {
  const info = new SheetProtectionInfo({ spinCount: 7, sheet: true, insertRows: false, pivotTables: true, sort: true })
  const stream = new MemoryStream()
  info.write(stream)
  const read = new SheetProtectionInfo().read(new BinaryStreamReader(stream.getData()))
  expect(read.toObject()).toEqual({ spinCount: 7, sheet: true, sort: true })
})

test('protected ranges are written row by row', () => {
  const stream = new MemoryStream()
  new UserProtectedRange({ ranges: [new CellRectangle(1, 2, 3, 4)], name: 'A' }).write(stream)
  expect([...stream.getData().subarray(0, 21)].filter(byte => byte > 0)).toEqual([1, 1, 2, 1, 4, 3])
})
