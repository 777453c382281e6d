import { beforeAll, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../test/fonts'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import { readDocyFile } from '../../engine/common/binary/word/docy-file-reader'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { platform } from '../../engine/common/base/platform'
import { resetEngine } from '../../engine/common/base/reset-engine'
import { withEqualIds } from '../../engine/common/json/json.test-model'
import { imageLoader } from '../../engine/common/images/image-loader'
import { CJsonReader } from '../../engine/common/json/json-reader'
import { CJsonWriter } from '../../engine/common/json/json-writer'
import { readPresentation, writePresentation } from '../../engine/common/json/slides/presentation'
import { readDocument, writeDocument } from '../../engine/common/json/text/document'
import { Document } from '../../engine/word/document/document'
import { headerFooterSides } from '../../engine/word/sections/section-props'
import { CPresentation, presentationLists } from '../../engine/slide/model/presentation'
import { createTalk } from './sample-talk'
import { sampleTexts } from './sample-texts'

beforeAll(loadEquations)
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_800_000_000_000
})

const write = (document: Document): string =>
  JSON.stringify(writeDocument(new CJsonWriter(), document, { numbering: true, styles: true, sectPr: true }))

test.each(Object.entries(sampleTexts))('%s is the same after it was written and read', (_, create) => {
  const document = objectRegistry.whileLoading(() => new Document())
  readDocyFile(create(), document)
  const text = write(document)
  const copy = new Document()
  const { lastSection } = copy
  const { content, section } = readDocument(new CJsonReader({ document: copy }), JSON.parse(text))
  copy.takeOut(0, copy.content.length)
  copy.putIn(0, content)
  if (section) lastSection.settings = section.settings
  for (const side of headerFooterSides) Object.assign(lastSection[side], section?.[side])
  expect(withEqualIds(write(copy))).toEqual(withEqualIds(text))
})

test('a talk is the same after it was written and read', () => {
  const picture = 'https://example.org/bed.png'
  imageLoader.load([picture])
  const writeTalk = (talk: CPresentation): string => JSON.stringify(writePresentation(new CJsonWriter(), talk))
  const talk = createTalk(undefined, picture)
  const text = writeTalk(talk)
  const copy = new CPresentation()
  copy.props = talk.props
  const slides = readPresentation(new CJsonReader({ presentation: copy }), JSON.parse(text))
  presentationLists.slides.insert(copy, 0, slides)
  expect(withEqualIds(writeTalk(copy))).toEqual(withEqualIds(text))
})
