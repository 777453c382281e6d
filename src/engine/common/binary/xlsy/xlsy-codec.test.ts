import { beforeAll, beforeEach, expect, test } from 'vitest'
import { registerMissingFunctions } from '../../../cell/formula/missing-functions.test-model'
import { DefaultStyles, styleCache } from '../../../cell/format/style-cache'
import { Workbook } from '../../../cell/model/workbook'
import { describeWorkbook } from '../../../cell/model/workbook.test-model'
import { platform } from '../../base/platform'
import { randomWorkbook } from './random-workbook.test-model'
import './registrations'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter } from './xlsy-file-writer'

beforeAll(registerMissingFunctions)
beforeEach(() => (platform.now = () => Date.UTC(2024, 4, 1, 10)))

function open(payload: Uint8Array): Workbook {
  const opened = new Workbook()
  new XlsyFileReader().read(payload, opened)
  return opened
}

const { border, fill, font, num, align } = DefaultStyles
const defaultKeys = [border, fill, font, num, align].map(part => part.getKey()).join('/')

/** Sheets, comments and formats have other numbers in each workbook. */
function describeContent(workbook: Workbook): string {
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
      return keys === defaultKeys && !format.quotePrefix ? '' : ` ${keys} ${format.quotePrefix}`
    })
  // A filter has a name in files, and cells that say nothing are not saved.
  const lines = text.split('\n').filter(line => !/^$|^[A-Z]+\d+ Empty$|^_xlnm\._FilterDatabase/.test(line))
  return lines.sort().join('\n')
}

test.each(Array.from({ length: 8 }, (_, seed) => seed))('seed %i: what random commands made comes back', seed => {
  const workbook = randomWorkbook(seed + 6)
  const first = new XlsyFileWriter(workbook).write()
  const expected = describeContent(workbook)
  const opened = open(first)
  expect(describeContent(opened)).toBe(expected)
  const second = new XlsyFileWriter(opened).write()
  expect([second.length, second.findIndex((byte, i) => byte !== first[i])]).toEqual([first.length, -1])
})
