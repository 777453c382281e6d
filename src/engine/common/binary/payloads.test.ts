/*
 * Tests what the file formats of all three editors share: the text envelope around a payload, the
 * directory of tables inside it, and the document properties that each save updates. The file
 * version is global state that parsing an envelope changes, so tests that depend on it reset the
 * engine first.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { Workbook } from '../../cell/model/workbook'
import { testWorkbook } from '../../cell/model/workbook.test-model'
import { CPresentation } from '../../slide/model/presentation'
import { Document } from '../../word/document/document'
import { MemoryStream } from '../base/memory-stream'
import { resetEngine } from '../base/reset-engine'
import { CDocCoreFields } from '../drawing/format/document-properties'
import { pptyCodec } from './slide/ppty-codec'
import { TableDirectory, TableDirectoryWriter } from './table-directory'
import { currentFileVersion, parseTextEnvelope, writeTextEnvelope } from './text-envelope'
import { docyCodec } from './word/docy-codec'
import { xlsyCodec } from './xlsy/xlsy-codec'

/**
 * Contains every byte value: 0 to 255, then 0 to 3 again as the values wrap around.
 */
const payload = Uint8Array.from({ length: 260 }, (_, i) => i)
const textOf = (bytes: Uint8Array) => String.fromCharCode(...bytes)

test.each(['base64', 'raw'] as const)(
  'a payload can be read from its %s envelope, but not from an incomplete one',
  form => {
    // Lengths 0 to 3 cover each possible padding at the end of base64.
    for (let length = 0; length < 4; length++) {
      const bytes = payload.subarray(250 - length, 250)
      expect(parseTextEnvelope(writeTextEnvelope('XLSY', bytes, form)).readBytes(length)).toEqual(bytes)
    }
    const envelope = writeTextEnvelope('XLSY', payload, form)
    for (const input of [envelope, textOf(envelope)]) {
      const reader = parseTextEnvelope(input)
      expect([reader.pos, reader.size]).toEqual([0, payload.length])
      expect(reader.readBytes(payload.length)).toEqual(payload)
    }
    // Every cut must be noticed, whether it falls in the header or in the data.
    for (let end = 0; end < envelope.length; end++) expect(() => parseTextEnvelope(envelope.subarray(0, end))).toThrow()
  },
)

test('each envelope sets the current file version, unless it has none', () => {
  resetEngine()
  expect(currentFileVersion).toBe(10)
  parseTextEnvelope('XLSY;v1;3;AAEC')
  expect(currentFileVersion).toBe(1)
  parseTextEnvelope('PPTY;v100;4;AAEC')
  expect(currentFileVersion).toBe(100)
  // A missing number, a bare v and version 0 all count as no version, so the 100 from before
  // stays. The data `AAEC` stands for the bytes 0, 1 and 2.
  for (const header of ['DOCY;;3;', 'DOCY;v;3;', 'DOCY;v0;3;']) {
    expect([...parseTextEnvelope(`${header}AAEC`).readBytes(3)]).toEqual([0, 1, 2])
    expect(currentFileVersion).toBe(100)
  }
  // In turn: no length, a character outside base64, padding in the middle, and no fields after the
  // signature.
  for (const damaged of ['XLSY;v10;;AAEC', 'XLSY;v10;3;AA*C', 'XLSY;v10;4;AAECA=A=', 'XLSY']) {
    expect(() => parseTextEnvelope(damaged)).toThrow()
  }
})

test('tables are found by their id, and a position outside the payload counts as damage', () => {
  const stream = new MemoryStream()
  const directory = new TableDirectoryWriter(stream, 3)
  // Data outside any table, which must not disturb the positions of the tables.
  stream.writeInt32(7)
  directory.writeTable(5, () => stream.writeString('five'))
  directory.writeTable(2, () => stream.writeInt32(2))
  const reader = parseTextEnvelope(writeTextEnvelope('DOCY', stream.getData()))
  const tables = new TableDirectory(reader)
  const read: unknown[] = []
  // Read in another order than written. That no bytes are left shows that the reader is limited to
  // the table.
  tables.readTable(2, () => read.push(reader.readInt32(), reader.bytesLeft))
  tables.readTable(5, () => read.push(reader.readString(), reader.bytesLeft))
  tables.readTable(1, () => read.push('no such table'))
  expect(read).toEqual([2, 0, 'five', 0])
  expect(reader.damaged).toBe(false)

  // Changes a byte of the directory, so that the position of table 5 lies outside the payload. The
  // reader reports this by its flag and doesn't throw.
  stream.data[2] = 0xff
  const damaged = parseTextEnvelope(writeTextEnvelope('DOCY', stream.getData()))
  new TableDirectory(damaged).readTable(5, () => {})
  expect(damaged.damaged).toBe(true)
})

test('all editors save the next revision, the time and the name of the user', () => {
  resetEngine()
  vi.setSystemTime('2024-05-01T10:00:00Z')
  // Restores the clock even if an expectation fails, so later tests see the real time.
  onTestFinished(() => void vi.useRealTimers())
  const text = { document: new Document(), createDocument: () => new Document() }
  const talk = { presentation: new CPresentation(), createPresentation: () => new CPresentation() }
  const book = { workbook: testWorkbook(), createWorkbook: () => new Workbook() }
  const codecs = [docyCodec(text), pptyCodec(talk), xlsyCodec(book)]
  // Looks the documents up at each call, so that one replaced while reading is found too.
  const ofAll = () => [text.document, talk.presentation, book.workbook].map(({ coreProps }) => coreProps)
  const before = { title: 'Plan', lastModifiedBy: 'Ann', revision: '7' }
  for (const coreProps of ofAll()) coreProps.props = new CDocCoreFields({ ...before, lastPrinted: 0 }).share()
  for (const codec of codecs) codec.read(codec.write('Ben'))
  const saved = { title: 'Plan', lastModifiedBy: 'Ben', revision: '8', modified: '2024-05-01T10:00:00Z' }
  // Time 0, as set above. Only the workbook is expected to keep it.
  const lastPrinted = '1970-01-01T00:00:00Z'
  expect(ofAll().map(({ props }) => props.toObject())).toEqual([saved, saved, { ...saved, lastPrinted }])
})
