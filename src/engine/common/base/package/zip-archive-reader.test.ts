/*
 * Checks that the zip reader returns the right content or none. The archive cases share one
 * embedded archive, which they open as it is, cut short, or with bytes replaced in a copy.
 * Undefined instead of a list means that opening failed; undefined within the list means that only
 * this entry was refused.
 */
import { expect, test } from 'vitest'
import { decodeBase64 } from '../base64'
import { utf8Decode } from '../utf8'
import { crc32, ZipArchiveReader } from './zip-archive-reader'

/** An archive from another program, with a streamed, a stored and a deflated entry and a comment of two lines. */
const archive = bytesOf(
  'UEsDBC0AAAAIAKYFl13/TFbb//////////8MABQAc3RyZWFtZWQudHh0AQAQACYAAAAAAAAADwAAAAAAAAArLilKTcxNTdFRKMbDAgBQSwMECgAA' +
    'AAAApgWXXQv5Q1YGAAAABgAAAAkAAABwbGFpbi50eHRzdG9yZWRQSwMEFAACAAgApgWXXTefb9ULAAAA8AAAAA4AAAB4bC9ncsO2w59lLnhtbLMp' +
    'yi/Xt7MZMSQAUEsBAh4DLQAAAAgApgWXXf9MVtsPAAAAJgAAAAwAAAAAAAAAAQAAAIARAAAAAHN0cmVhbWVkLnR4dFBLAQIeAwoAAAAAAKYFl10L' +
    '+UNWBgAAAAYAAAAJAAAAAAAAAAAAAACkgU0AAABwbGFpbi50eHRQSwECHgMUAAIACACmBZddN59v1QsAAADwAAAADgAAAAAAAAABAAAApIF6AAAA' +
    'eGwvZ3LDtsOfZS54bWxQSwUGAAAAAAMAAwCtAAAAsQAAAAoAdHdvDQpsaW5lcw==',
)

const contents: readonly (readonly [name: string, content: string])[] = [
  ['streamed.txt', 'streamed, streamed, streamed, streamed'],
  ['plain.txt', 'stored'],
  ['xl/größe.xml', '<row/>'.repeat(40)],
]
const sound = contents.map(([, content]) => content)
/** Position of the last entry in the archive's directory. */
const lastEntry = 290

function bytesOf(base64: string): Uint8Array {
  const bytes = decodeBase64(base64)
  if (!bytes) throw new Error('This is not base64')
  return bytes
}

/** Returns the contents of the three entries, or undefined if the archive can't be opened. */
function read(bytes: Uint8Array): (string | undefined)[] | undefined {
  const reader = new ZipArchiveReader()
  if (!reader.open(bytes)) return undefined
  return contents.map(([name]) => {
    const content = reader.file(name)
    // An empty entry would still be decoded, because even an empty byte array is truthy.
    return content && utf8Decode(content)
  })
}

function changed(at: number, ...values: number[]): Uint8Array {
  const bytes = archive.slice()
  bytes.set(values, at)
  return bytes
}

test('crc32 returns the published checksum', () => {
  expect(crc32(new TextEncoder().encode('123456789'))).toBe(0xcbf43926)
})

test('reads an archive of another program until it is closed', () => {
  expect(read(archive)).toEqual(sound)
  const reader = new ZipArchiveReader()
  reader.open(archive)
  expect(reader.file('other.txt')).toBeUndefined()
  reader.close()
  expect(reader.file('plain.txt')).toBeUndefined()
})

// Offsets within a directory record: flags at 8, method at 10, unpacked size at 24. The true size
// is 240. The bytes 0, 0, 0, 0x0f declare 251,658,240, which is within the default total but far
// above 11 packed bytes times 1032.
test.each([
  ['encrypted', changed(lastEntry + 8, 1)],
  ['declared too short', changed(lastEntry + 24, 239)],
  ['declared too long', changed(lastEntry + 24, 241)],
  ['declared longer than it can be', changed(lastEntry + 24, 0, 0, 0, 0x0f)],
  ['packed in an unknown way', changed(lastEntry + 10, 12)],
])('returns no content for an entry that is %s', (_what, bytes) => {
  expect(read(bytes)).toEqual([sound[0], sound[1], undefined])
})

test('limits the total size of all entries', () => {
  const reader = new ZipArchiveReader(sound[0]!.length + sound[1]!.length)
  reader.open(archive)
  // The limit is 38 + 6 = 44 bytes. The first entry leaves 6, and reading it again costs nothing.
  // The third needs 240 and is refused without using up the rest, so the second still fits.
  const names = [0, 0, 2, 1].map(i => contents[i]![0])
  expect(names.map(name => reader.file(name) !== undefined)).toEqual([true, true, false, true])
})

test('does not open an archive that hides an entry', () => {
  // The entry count is 12 bytes before the comment. With 2 instead of 3, reading stops short of
  // the directory's declared end.
  expect(read(changed(archive.length - 'two\r\nlines'.length - 12, 2))).toBeUndefined()
})

test('does not open an archive with overlapping entries', () => {
  // The second record takes 46 bytes plus 9 for its name. Its header position, 77, replaces the
  // third entry's 122, so both entries start at the same place.
  const headerOfSecond = archive[lastEntry - 55 + 42]!
  expect(read(changed(lastEntry + 42, headerOfSecond))).toBeUndefined()
})

test('never returns wrong content if a byte is damaged or missing', () => {
  for (let at = 0; at < archive.length; at++) {
    expect(read(archive.subarray(0, at))).toBeUndefined()
    for (const flipped of [1, 0x80, 0xff]) {
      // Damage to a field that the reader skips, such as the time, leaves the content right, so
      // either answer is allowed.
      const answers = read(changed(at, archive[at]! ^ flipped)) ?? []
      for (const [i, answer] of answers.entries()) expect([undefined, sound[i]]).toContain(answer)
    }
  }
})
