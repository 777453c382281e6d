import { expect } from 'vitest'
import { BinaryStreamReader } from '../src/engine/common/base/binary-stream-reader'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { MemoryStream } from '../src/engine/common/base/memory-stream'
import type { Field, FieldRecord } from '../src/engine/common/base/records/records'
import { Random } from './random'

interface RecordClass {
  new (): FieldRecord
  readonly fields: readonly Field[]
}

export function historyBytes(record: FieldRecord): Uint8Array<ArrayBuffer> {
  const stream = new MemoryStream()
  record.write(stream)
  return stream.getData().slice()
}

/** Returns mostly small numbers, so that flags, counts and kinds are often valid. */
export function randomBytes(random: Random): Uint8Array<ArrayBuffer> {
  return Uint8Array.from({ length: 20 + random.below(400) }, () => random.below(random.pick(1, 1, 1, 1, 3, 8, 40, 256)))
}

/**
 * Reads records of a class from random bytes, and expects that storing them loses nothing. The form for the history
 * must be the same byte by byte. The form for JSON and XML is not checked if `isCorrected` is true, because
 * `setFromObject` then corrects values. Fails if a field that `isEqual` compares was never set, because it would not be
 * tested.
 */
export function expectStoredForms(
  type: RecordClass,
  random: Random,
  rounds = 500,
  { isCorrected = false }: { readonly isCorrected?: boolean } = {},
): void {
  const met = new Set<string>()
  for (let round = 0; round < rounds; round++) {
    const record = new type().read(new BinaryStreamReader(randomBytes(random)))
    for (const { name, get } of type.fields) if (get(record) !== undefined) met.add(name)

    const bytes = historyBytes(record)
    const reader = new BinaryStreamReader(bytes)
    const read = new type().read(reader)
    expect(reader.bytesLeft).toBe(0)
    expect(reader.damaged).toBe(false)
    expect(read.isEqual(record)).toBe(true)
    expect(historyBytes(read)).toEqual(bytes)

    if (isCorrected) continue
    const plain = new type().setFromObject(JSON.parse(JSON.stringify(record.toObject())))
    expect(plain.isEqual(record)).toBe(true)
  }
  expect(type.fields.filter(({ kind, name }) => kind.compared && !met.has(name)).map(field => field.name)).toEqual([])
}

/** Returns a record with a value in this field only: its value in `givenValues`, or a random one. */
export function recordWith<Record extends FieldRecord>(
  type: new () => Record,
  { name, kind, set }: Field,
  givenValues?: ReadonlyMap<string, unknown>,
): Record {
  const random = new Random(1)
  for (;;) {
    const record = new type()
    set(record, givenValues?.get(name) ?? kind.read(new BinaryStreamReader(randomBytes(random))))
    if (record.hasAny()) return record
  }
}

/** Runs the steps, and expects that undo exactly reverts each of them. Returns the record after each step. */
export function undoneSteps<Record extends FieldRecord>(read: () => Record, steps: readonly (() => void)[]): Record[] {
  const history = useHistory(new History())
  const states = [historyBytes(read())]
  const seen = steps.map(step => {
    history.createPoint()
    step()
    states.push(historyBytes(read()))
    return read()
  })
  for (const state of states.toReversed()) {
    expect(historyBytes(read())).toEqual(state)
    history.undo()
  }
  return seen
}
