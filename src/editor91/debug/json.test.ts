/*
 * Checks that content survives a trip through JSON, and that damaged JSON does not break reading,
 * layout or saving. The first tests write an original, read the text into a copy, write the copy
 * again and compare the two texts. The last two damage the parsed text with spoil, then load, save
 * and reopen the result; they have no expectations and pass when nothing throws. Fixed seeds make
 * the damage repeatable.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../test/fonts'
import { Random } from '../../../test/random'
import { loadEquations } from '../../engine/common/binary/math/equation-forms'
import { readPptyFile, writePptyFile } from '../../engine/common/binary/slide/ppty-file'
import { XlsyFileReader } from '../../engine/common/binary/xlsy/xlsy-file-reader'
import { Workbook } from '../../engine/cell/model/workbook'
import { GraphicObjectBase } from '../../engine/common/drawing/objects/graphic-object-base'
import { writeDrawing } from '../../engine/common/json/drawing-forms'
import { readJson } from '../../engine/common/json/read-json'
import { sampleWorkbooks } from './sample-files/workbooks'
import { readDocyFile } from '../../engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../engine/common/binary/word/docy-file-writer'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { platform } from '../../engine/common/base/platform'
import { resetEngine } from '../../engine/common/base/reset-engine'
import { openJson, withEqualIds } from '../../engine/common/json/json.test-model'
import { imageLoader } from '../../engine/common/images/image-loader'
import { CJsonReader } from '../../engine/common/json/json-reader'
import { CJsonWriter } from '../../engine/common/json/json-writer'
import '../../engine/common/json/slicer-drawing'
import { readPresentation, writePresentation } from '../../engine/common/json/slides/presentation'
import { readDocument, writeDocument } from '../../engine/common/json/text/document'
import { Document } from '../../engine/word/document/document'
import { CPresentation, presentationLists } from '../../engine/slide/model/presentation'
import { createSamplePresentation } from './sample-files/talk'
import { sampleTexts } from './sample-files/texts'

beforeAll(loadEquations)
// The reset comes first, so that it cannot undo the fonts and the clock set after it. With a fixed
// clock, a time that gets into the JSON is the same in both texts.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_800_000_000_000
})

/**
 * Original and copy are written with the same options; otherwise the texts would differ by whole
 * parts.
 */
const write = (document: Document): string =>
  JSON.stringify(writeDocument(new CJsonWriter(), document, { numbering: true, styles: true, sectPr: true }))

/** Sample texts without the book, which is long. */
const texts = Object.entries(sampleTexts).filter(([name]) => name !== 'book')

test.each(texts)('%s is the same after it was written as JSON and read again', (_, create) => {
  const document = objectRegistry.whileLoading(() => new Document())
  readDocyFile(create(), document)
  const text = write(document)
  const copy = new Document()
  openJson(copy, text)
  // Objects of the copy may have other ids than those of the original, so both texts go through
  // withEqualIds before they are compared.
  expect(withEqualIds(write(copy))).toEqual(withEqualIds(text))
})

test('a presentation is the same after it was written as JSON and read again', () => {
  const picture = 'https://example.org/bed.png'
  // The picture is loaded before the presentation that uses it is created.
  imageLoader.load([picture])
  const writeTalk = (talk: CPresentation): string => JSON.stringify(writePresentation(new CJsonWriter(), talk))
  const talk = createSamplePresentation(undefined, picture)
  const text = writeTalk(talk)
  const copy = new CPresentation()
  // Equal props in both texts prove nothing about reading, as the copy gets them directly from the
  // original.
  copy.props = talk.props
  const slides = readPresentation(new CJsonReader({ presentation: copy }), JSON.parse(text))
  presentationLists.slides.insert(copy, 0, slides)
  expect(withEqualIds(writeTalk(copy))).toEqual(withEqualIds(text))
})

test.each(['charts', 'drawings', 'order', 'slicers'])(
  'the drawings of the sample workbook "%s" are the same after they were written as JSON and read again',
  name => {
    const workbook = new Workbook()
    new XlsyFileReader().read(sampleWorkbooks[name]!(), workbook)
    const drawings = workbook.sheets.flatMap(sheet => sheet.drawings.list)
    // Without drawings the loop below would check nothing and the test would still pass.
    expect(drawings.length).toBeGreaterThan(0)
    for (const drawing of drawings) {
      const text = JSON.stringify(writeDrawing(new CJsonWriter(), drawing))
      // The reader gets no document or workbook here: a drawing has to be readable from its JSON
      // alone.
      const copy = readJson(new CJsonReader(), text)
      expect(copy).toBeInstanceOf(GraphicObjectBase)
      // Only narrows the type for the next line. If the copy is of another class, the expectation
      // above has already thrown.
      if (!(copy instanceof GraphicObjectBase)) continue
      expect(withEqualIds(JSON.stringify(writeDrawing(new CJsonWriter(), copy)))).toEqual(withEqualIds(text))
    }
  },
)

/** Returns the parsed text with some random values replaced or removed. */
function spoil(text: string, random: Random): unknown {
  // Parsing gives a new tree on each call, so the caller can spoil the same text once for each
  // seed.
  const plain: unknown = JSON.parse(text)
  // Holds places rather than values, so that a member can be replaced or removed where it stands.
  const members: (readonly [holder: object, key: string])[] = []
  const collect = (holder: object): void => {
    for (const [key, value] of Object.entries(holder)) {
      members.push([holder, key])
      // The null check is needed because typeof null is 'object' too, and Object.entries would
      // throw on it.
      if (typeof value === 'object' && value !== null) collect(value)
    }
  }
  // The root is wrapped in an array, which makes it a member like the others. A change that hits
  // this member alters only the temporary array, so the function still returns the parsed root.
  collect([plain])
  const randomMember = () => members[random.below(members.length)]!
  // The list of members is not updated between rounds. A later round can therefore hit the same
  // place again, or one inside a part that is already cut off, and twelve rounds may leave fewer
  // than twelve visible errors.
  for (let i = 0; i < 12; i++) {
    const [holder, key] = randomMember()
    const [other, from] = randomMember()
    // Besides wrong types and extreme numbers, a value from elsewhere in the tree can be chosen.
    // It is cloned because putting an ancestor into its own descendant would make a cycle, which
    // JSON cannot contain.
    const value = random.pick(
      null,
      true,
      -1,
      0.5,
      1e300,
      '',
      'x',
      [],
      {},
      [null],
      structuredClone(Reflect.get(other, from)),
    )
    // About one member in six is removed. Removing an array index leaves a hole and keeps the
    // length, so readers meet undefined there.
    if (random.below(6) === 0) Reflect.deleteProperty(holder, key)
    else Reflect.set(holder, key, value)
  }
  return plain
}

/**
 * The numbers 0 to 19. Each starts a Random of its own, so a failure can be repeated with its seed
 * alone.
 */
const seeds = Array.from({ length: 20 }, (_, seed) => seed)

test.each(['contract', 'form', 'formulas'])(
  'a text like the %s can be saved and read even if its JSON has random errors',
  name => {
    const document = objectRegistry.whileLoading(() => new Document())
    readDocyFile(sampleTexts[name]!(), document)
    const text = write(document)
    for (const seed of seeds) {
      const copy = new Document()
      copy.putIn(0, readDocument(new CJsonReader({ document: copy }), spoil(text, new Random(seed))).content)
      // Reopening the saved file shows that the damage did not lead to a file that cannot be read.
      readDocyFile(
        writeDocyFile(copy),
        objectRegistry.whileLoading(() => new Document()),
      )
    }
  },
)

test('a presentation can be laid out and saved even if its JSON has random errors', () => {
  const text = JSON.stringify(writePresentation(new CJsonWriter(), createSamplePresentation()))
  // Only seeds 0 to 4 are used here.
  for (const seed of seeds.slice(0, 5)) {
    const copy = new CPresentation()
    // Object() returns an object unchanged; it is here for the type, since spoil returns unknown.
    const slides = readPresentation(new CJsonReader({ presentation: copy }), Object(spoil(text, new Random(seed))))
    presentationLists.slides.insert(copy, 0, slides)
    for (const page of copy.allPages) page.layOut()
    readPptyFile(
      writePptyFile(copy),
      objectRegistry.whileLoading(() => new CPresentation()),
    )
  }
})
