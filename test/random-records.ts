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

/** Mostly small numbers, so that flags, counts and kinds often make sense. */
export function randomBytes(random: Random): Uint8Array<ArrayBuffer> {
  return Uint8Array.from({ length: 20 + random.below(400) }, () => random.below(random.pick(1, 1, 1, 1, 3, 8, 40, 256)))
}

/**
 * Reads records of a class from random bytes: whatever comes out must survive the history form, byte by byte, and the
 * form of JSON and XML, unless `setFromObject` corrects what it takes over: `isCorrected`. Fails when some field was
 * never set, since then the test would say nothing about it.
 */
export function expectStoredForms(
  type: RecordClass,
  random: Random,
  rounds = 500,
  { isCorrected = false }: { readonly isCorrected?: boolean } = {},
): void {
  const met = new Set<string>()
  for (let round = 0; round < rounds; round++) {
    const given = new type().read(new BinaryStreamReader(randomBytes(random)))
    for (const { name, get } of type.fields) if (get(given) !== undefined) met.add(name)

    const bytes = historyBytes(given)
    const reader = new BinaryStreamReader(bytes)
    const read = new type().read(reader)
    expect(reader.left).toBe(0)
    expect(reader.damaged).toBe(false)
    expect(read.isEqual(given)).toBe(true)
    expect(historyBytes(read)).toEqual(bytes)

    if (isCorrected) continue
    const plain = new type().setFromObject(JSON.parse(JSON.stringify(given.toObject())))
    expect(plain.isEqual(given)).toBe(true)
  }
  expect(type.fields.filter(({ kind, name }) => kind.compared && !met.has(name)).map(field => field.name)).toEqual([])
}

/** A record of the class with some value in this field alone, that of `givenValues` if it has one. */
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

/** Each step is one that undo takes back exactly. Answers the record after each. */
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
