/*
 * Tests saving and opening with workbooks built from random edits with fixed seeds, so that a
 * failure can be repeated. Workbooks are compared as text: `describeContent` removes what
 * legitimately differs between two workbooks, such as ids, and sorts the rest. The tests cover
 * equal content and bytes after a round trip, damaged payloads, and payloads with records that the
 * reader doesn't know.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { Random } from '../../../../../test/random'
import { registerMissingFunctions } from '../../../cell/formula/missing-functions.test-model'
import { DefaultStyles, styleCache } from '../../../cell/format/style-cache'
import { Workbook } from '../../../cell/model/workbook'
import { describeWorkbook } from '../../../cell/model/workbook.test-model'
import { platform } from '../../base/platform'
import { string } from '../../base/records/records'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import { randomWorkbook } from './random-workbook.test-model'
import './registrations'
import { XlsyFileWriter } from './xlsy-file-writer'
import { openWorkbook } from './reopened-workbook.test-model'

beforeAll(registerMissingFunctions)
// Stops the clock, so that code that asks the platform for the time gets the same answer
// throughout the tests.
beforeEach(() => (platform.now = () => Date.UTC(2024, 4, 1, 10)))

const { border, fill, font, num, align } = DefaultStyles
const defaultKeys = [border, fill, font, num, align].map(part => part.getKey()).join('/')

/** Returns the workbook's content without the ids of sheets, comments and formats, which differ in each workbook. */
function describeContent(workbook: Workbook): string {
  // Ids of sheets differ between workbooks but names don't, so the description refers to sheets by
  // name.
  const nameOf = new Map(workbook.sheets.map(({ id, name }) => [id, name]))
  const text = describeWorkbook(workbook)
    .replaceAll(/ #\d+/g, '')
    .replaceAll(/ (\d+) =/g, (_, id: string) => ` ${nameOf.get(id)} =`)
    .replaceAll(/"?(id|parentId)"?[=:]"[^"]*",?|"level":1,/g, '')
    .replaceAll(/ format (\d+)/g, (_, id) => {
      const format = styleCache.getFormat(Number(id)) ?? DefaultStyles.format
      const parts = (['border', 'fill', 'font', 'num', 'align'] as const).map(
        part => format[part] ?? DefaultStyles[part],
      )
      const keys = parts.map(part => part.getKey()).join('/')
      // A format that looks like the default disappears from the text. A cell with such a format
      // therefore equals one without a format number.
      return keys === defaultKeys && !format.quotePrefix ? '' : ` ${keys} ${format.quotePrefix}`
    })
  // A filter only has a defined name in files, and cells without content or format are not saved.
  const lines = text.split('\n').filter(line => !/^$|^[A-Z]+\d+ Empty$|^_xlnm\._FilterDatabase/.test(line))
  // Sorted, because the order of lines may differ without a difference in content.
  return lines.sort().join('\n')
}

test.each([11, 12, 13, 14, 15])('seed %i: a workbook with random edits is the same after saving and opening', seed => {
  const workbook = randomWorkbook(seed)
  const first = new XlsyFileWriter(workbook).write()
  const expected = describeContent(workbook)
  const opened = openWorkbook(first)
  expect(describeContent(opened)).toBe(expected)
  const second = new XlsyFileWriter(opened).write()
  // `findIndex` gives -1 if every byte of the second payload matches. The length is compared too,
  // since extra bytes at the end of the first would go unnoticed.
  expect([second.length, second.findIndex((byte, i) => byte !== first[i])]).toEqual([first.length, -1])
  // Calculates both workbooks anew, so that the last comparison covers what the opened formulas
  // yield and not just stored results.
  for (const { dependencyGraph } of [workbook, opened]) dependencyGraph.buildAfterOpen({ calculateAll: true })
  expect(describeContent(opened)).toBe(describeContent(workbook))
})

/** Returns the payload of a small workbook with most kinds of records. */
const smallPayload = (form?: 'raw') => new XlsyFileWriter(randomWorkbook(3, 25)).write({ form })

test('opening an incomplete payload fails, and changed bytes lead to an error or a workbook', () => {
  const payload = smallPayload('raw')
  // Tries each length up to 60 bytes, and then every 211th: 271, 482 and so on.
  for (let end = 0; end < payload.length; end += end < 60 ? 1 : 211)
    expect(() => openWorkbook(payload.subarray(0, end))).toThrow()
  const random = new Random(1)
  let slowest = 0
  for (let round = 0; round < 100; round++) {
    const changed = payload.slice()
    for (let count = random.below(3); count >= 0; count--) {
      // The first 16 bytes are never changed, so the damage lies in what follows them.
      changed[16 + random.below(payload.length - 16)] = random.pick(0, 1, 0x7f, 0xff, random.below(256))
    }
    const start = performance.now()
    try {
      expect(openWorkbook(changed).sheets.length).toBeGreaterThan(0)
    } catch (error) {
      // Only errors that mention damage or the payload are accepted. Others, including a failed
      // expectation above, are thrown again.
      if (!(error instanceof Error) || !/damaged|payload/i.test(error.message)) throw error
    }
    slowest = Math.max(slowest, performance.now() - start)
  }
  expect(slowest).toBeLessThan(5000)
})

test('unknown records and properties are skipped anywhere in a payload', () => {
  const { prototype } = BinaryCommonWriter
  const { writeItem, writeProperty } = prototype
  const expected = smallPayload()
  // Calls the original for the added item, so the addition isn't followed by another one. Items
  // written inside `body` still pass through the mock, which puts unknown records at each level.
  const addItem = vi.spyOn(prototype, 'writeItem').mockImplementation(function (this: BinaryCommonWriter, type, body) {
    writeItem.call(this, type, body)
    writeItem.call(this, 250, () => this.stream.writeString('new'))
  })
  const addProperty = vi.spyOn(prototype, 'writeProperty').mockImplementation(function (
    this: BinaryCommonWriter,
    ...parameters
  ) {
    writeProperty.apply(this, parameters)
    writeProperty.call(this, 250, string, 'new')
  })
  const noisy = smallPayload()
  addItem.mockRestore()
  addProperty.mockRestore()
  // Makes sure that the additions really reached the payload; otherwise the comparison below would
  // prove nothing.
  expect(noisy.length).toBeGreaterThan(expected.length * 1.5)
  // Unknown records in the theme are kept, because the theme is read like drawings.
  expect(describeContent(openWorkbook(noisy))).toBe(describeContent(openWorkbook(expected)))
})
