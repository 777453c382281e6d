/*
 * Checks that core properties can be changed, undone, sent as bytes and written to the record of a
 * file. The history tests move a document between the two sets `report` and `letter`, which fill
 * different fields, so a field that isn't cleared or restored is noticed. The file tests write a
 * record and read it back to see what saving adds, rounds or leaves out.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { History, useHistory } from '../../base/history/history'
import { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import {
  CDocCoreFields,
  CDocCoreProps,
  CDocCorePropsChange,
  readCoreProps,
  writeCoreProps,
} from './document-properties'

let history: History
beforeEach(() => {
  // `setProps` records its change in the history in use, so each test needs a fresh one.
  history = useHistory(new History())
})
afterEach(() => vi.useRealTimers())

/**
 * The milliseconds show where times are rounded: the history keeps them, but a written file has
 * 23:59:58.
 */
const created = Date.parse('2020-02-29T23:59:58.765Z')
const report = new CDocCoreFields({ title: 'Report', keywords: 'a, b', created, revision: '7', lastPrinted: 0 })
const letter = new CDocCoreFields({ title: 'Letter', subject: 'Spring', created: created + 1 })

test('setting core properties is one change, which can be undone', () => {
  const document = new CDocCoreProps(report)
  history.createPoint()
  // The copy is another object with equal fields, which must not create a change.
  document.setProps(report.copy())
  expect(history.isLastPointEmpty()).toBe(true)
  document.setProps(letter)
  // The steps run in order, and each state is taken right after its step.
  const states = [() => history.undo(), () => history.redo()].map(step => (step(), document.props.toObject()))
  expect(states).toEqual([report.toObject(), letter.toObject()])
})

/** Writes a change and reads it again for another document. */
function sent(change: CDocCorePropsChange, target: CDocCoreProps): CDocCorePropsChange {
  // The bytes hold only the mask and the new values, so the reading side supplies the document.
  const stream = new MemoryStream()
  change.writeBody(stream)
  const read = new CDocCorePropsChange(target)
  read.readBody(new BinaryStreamReader(stream.getData()))
  return read
}

test('a change that was read from bytes can be undone and reversed', () => {
  const document = new CDocCoreProps(report)
  // The change is made for an empty document, so undoing it can only restore `report` if `redo`
  // takes the old values from `document`.
  const change = sent(new CDocCorePropsChange(new CDocCoreProps(), letter), document)
  change.redo()
  expect(document.props.isEqual(letter)).toBe(true)
  change.undo()
  expect(document.props.isEqual(report)).toBe(true)
  change.redo()
  sent(change.createReverse(), document).redo()
  expect(document.props.isEqual(report)).toBe(true)
})

test('a change of the title keeps the other fields', () => {
  const stream = new MemoryStream()
  // Mask 1 has only bit 0 set, which is the title, the first field of the record. The bool says
  // that a value follows.
  stream.writeInt32(1)
  stream.writeBool(true)
  stream.writeString('New')
  const document = new CDocCoreProps(report)
  const change = new CDocCorePropsChange(document)
  change.readBody(new BinaryStreamReader(stream.getData()))
  change.redo()
  expect(document.props.toObject()).toEqual({ ...report.toObject(), title: 'New' })
  change.undo()
  expect(document.props.isEqual(report)).toBe(true)
})

function writtenProps(props: CDocCoreFields, userName?: string): CDocCoreFields {
  const writer = new DrawingBinaryWriter(new MemoryStream())
  writer.writeChild(1, props, () => writeCoreProps(writer, props, userName))
  const reader = new BinaryStreamReader(writer.stream.getData())
  // `readCoreProps` begins at the length of the record, so the type before it is skipped.
  reader.skip(1)
  return readCoreProps(new DrawingBinaryReader(reader))
}

test('writing increases the revision and sets the current time, but leaves the properties unchanged', () => {
  const before = report.toObject()
  for (const second of [11, 12]) {
    vi.setSystemTime(`2024-05-01T10:00:${second}.5Z`)
    // The revision is 8 both times, because writing works on a copy of `report`. The half second
    // is cut off, and the time of the last printing is left out.
    expect(writtenProps(report, 'Ann').toObject()).toEqual({
      title: 'Report',
      keywords: 'a, b',
      created: '2020-02-29T23:59:58Z',
      lastModifiedBy: 'Ann',
      modified: `2024-05-01T10:00:${second}Z`,
      revision: '8',
    })
  }
  expect(report.toObject()).toEqual(before)
})

test('the name of the last user is removed if the current one has no name', () => {
  expect(writtenProps(new CDocCoreFields({ lastModifiedBy: 'Ann' })).lastModifiedBy).toBeUndefined()
})

// The 400 digits are parsed as Infinity, which isn't a safe integer and so counts as invalid.
test('revision 1 follows a missing or invalid revision', () => {
  for (const revision of [undefined, 'abc', '', '9'.repeat(400)]) {
    expect(writtenProps(new CDocCoreFields({ revision })).revision).toBe('1')
  }
})

// An offset is converted to UTC, so 12:30 at +02:00 becomes 10:30. Text without a year of four
// digits at its start, such as "5", is rejected before it reaches the date parser, whose result
// for it could differ between engines.
test.each([
  ['2024-05-01T12:30:00+02:00', '2024-05-01T10:30:00Z'],
  ['2024-05-01T12:30:00', '2024-05-01T12:30:00Z'],
  ['2024-05-01', '2024-05-01T00:00:00Z'],
  ['2024', '2024-01-01T00:00:00Z'],
  ['5', undefined],
  ['yesterday', undefined],
])('reads the date %s as %s', (text, stored) => {
  expect(new CDocCoreFields().setFromObject({ created: text }).toObject()['created']).toBe(stored)
})
