import { beforeAll, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../test/fonts'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import { readDocyFile } from '../../engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../engine/common/binary/word/docy-file-writer'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { platform } from '../../engine/common/base/platform'
import { resetEngine } from '../../engine/common/base/reset-engine'
import { CJsonReader } from '../../engine/common/json/json-reader'
import { CJsonWriter } from '../../engine/common/json/json-writer'
import { readDocument, writeDocument } from '../../engine/common/json/text/document'
import { Document } from '../../engine/word/document/document'
import { headerFooterSides } from '../../engine/word/sections/section-props'
import { sampleTexts } from './sample-texts'

beforeAll(loadEquations)
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_800_000_000_000
})

/** What names something: ids are new in each document. */
const references = new Set([
  ...['id', 'footnote', 'numId', 'abstractNumId', 'styleId', 'master', 'layout'],
  ...['pStyle', 'rStyle', 'tblStyle', 'basedOn', 'next', 'link', 'styleLink', 'numStyleLink'],
])
const byId = new Set(['styles', 'num', 'abstractNum'])

/** The same text with ids in the order in which they appear. */
function withEqualIds(text: string): unknown {
  const numbers = new Map<string, string>()
  const numberOf = (id: string): string => {
    const known = numbers.get(id) ?? `#${numbers.size}`
    numbers.set(id, known)
    return known
  }
  return JSON.parse(text, function (this: unknown, key, value: unknown) {
    if (typeof value === 'string' && references.has(key)) return numberOf(value)
    if (!byId.has(key) || typeof value !== 'object' || value === null) return value
    return Object.values(value)
  })
}

const write = (document: Document): string =>
  JSON.stringify(writeDocument(new CJsonWriter(), document, { numbering: true, styles: true, sectPr: true }))

test.each(Object.entries(sampleTexts))('%s is the same after it was written and read', (_, create) => {
  const document = objectRegistry.whileLoading(() => new Document())
  readDocyFile(create(), document)
  const text = write(document)
  const copy = new Document()
  const { content, section } = readDocument(new CJsonReader({ document: copy }), JSON.parse(text))
  copy.takeOut(0, copy.content.length)
  copy.putIn(0, content)
  const { lastSection } = copy
  if (section) Object.assign(lastSection, { settings: section.settings })
  for (const side of headerFooterSides) Object.assign(lastSection[side], section?.[side])
  expect(withEqualIds(write(copy))).toEqual(withEqualIds(text))
  writeDocyFile(copy)
})
