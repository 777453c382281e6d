/*
 * Checks that text documents survive being written and read, as whole files and as copied
 * selections. The file tests turn a sample document into bytes, read these into a new `Document`
 * and compare both; one test damages the bytes first. The copy tests select a range of the
 * contract's body, write it with the copy writer and read it as a paste does. All tests share
 * global engine state, which is reset before each of them.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { DocyCopyWriter } from '../../../engine/common/binary/word/docy-copy-writer'
import { readDocyFile } from '../../../engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../../engine/common/binary/word/docy-file-writer'
import { readForPaste } from '../../../engine/common/binary/word/paste-reader'
import { parseTextEnvelope, writeTextEnvelope } from '../../../engine/common/binary/text-envelope'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { platform } from '../../../engine/common/base/platform'
import { resetEngine } from '../../../engine/common/base/reset-engine'
import { describe } from '../../../engine/word/blocks/container.test-model'
import { paragraphsOf } from '../../../engine/word/blocks/container-selection'
import { copySelected } from '../../../engine/word/blocks/container-copy'
import { Document } from '../../../engine/word/document/document'
import { selectBodyRange } from '../../../engine/word/document/document-selection'
import type { BlockElement } from '../../../engine/word/text/block-element'
import { getText } from '../../../engine/word/text/paragraph/paragraph-text'
import { createReceivedText } from './received-text'
import { createContract, createLetter } from './texts'

// The clock stands still, so a value taken from `platform.now` can't differ between two saves of
// the same document.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  platform.now = () => 1_800_000_000_000
})

/**
 * Only the construction runs inside `whileLoading`; the file is read into the finished document
 * afterwards.
 */
const open = (bytes: Uint8Array): Document => {
  const document = objectRegistry.whileLoading(() => new Document())
  readDocyFile(bytes, document)
  return document
}

test.each([
  ['letter', createLetter],
  ['contract', createContract],
  // This document is opened twice, because an empty frame in its defaults is dropped the first time.
  ['text of another program', () => open(writeDocyFile(createReceivedText()))],
])('the %s is the same after it was saved and opened again', (_, create) => {
  // The properties are taken before the first save and put into the opened document before the
  // second, so the byte comparison doesn't depend on how they were read. The descriptions are
  // compared first, since they tell more about a difference than unequal bytes.
  const document = create()
  const { props } = document.coreProps
  const bytes = writeDocyFile(document)
  const opened = open(bytes)
  expect(describe(opened)).toBe(describe(document))
  opened.coreProps.props = props
  expect(Buffer.from(writeDocyFile(opened)).equals(bytes)).toBe(true)
})

test('a payload that is cut or damaged either causes an error or is read as a document', () => {
  const payload = parseTextEnvelope(writeDocyFile(createLetter())).data
  // Only the error 'The payload is damaged' counts as a rejection. With another error, the
  // `expect` inside the `catch` fails the test.
  const isRead = (bytes: Uint8Array): boolean => {
    try {
      open(writeTextEnvelope('DOCY', bytes, 'raw'))
      return true
    } catch (cause) {
      expect(cause).toEqual(new Error('The payload is damaged'))
      return false
    }
  }
  // The fixed seed makes each run cut and damage the same places. A cut payload has lost at least
  // its last byte and must be rejected each time.
  const random = new Random(1)
  for (let i = 0; i < 50; i++) expect(isRead(payload.slice(0, random.below(payload.length)))).toBe(false)
  let read = 0
  for (let i = 0; i < 100; i++) {
    const damaged = payload.slice()
    // The change is made in a copy, so damage doesn't add up over the rounds. The new byte can
    // equal the old one, and many changes only alter a value, so some payloads must still be
    // readable: the test wants at least 11 of 100.
    damaged[random.below(damaged.length)] = random.pick(0, 1, 255, random.below(256))
    if (isRead(damaged)) read++
  }
  expect(read).toBeGreaterThan(10)
})

/** Copies the body elements from index `first` to `last`, and reads the copy. */
function copyAndRead(document: Document, first: number, last: number) {
  // The selection has to be set first, because `copySelected` works on what is selected in the
  // document. If nothing was copied, `elements.at(-1)` is undefined and the comparison passes
  // false to the writer.
  selectBodyRange(document, first, last)
  const { elements } = copySelected(document, { withReviewInfo: true, withComments: true, withBookmarks: true })
  const writer = new DocyCopyWriter(document)
  const copied = elements.map(({ element }) => element)
  writer.writeElements(copied, elements.at(-1)?.isSelectedWhole === true)
  return { copied, pasted: readForPaste(writer.getPayload())! }
}

/**
 * Numbers are left out because a copy can start in the middle of a list, where the items that were
 * counted before it are missing.
 */
const textsOf = (content: readonly BlockElement[]) =>
  paragraphsOf({ content }).map(paragraph => getText(paragraph, { includeNumbering: false }))

test('a copied selection has the same text when it is read again', () => {
  const document = createContract()
  // The window of three elements moves over the whole body. At the last two starts its end lies
  // beyond the content, so `selectBodyRange` also has to cope with a last index that is too high.
  for (let first = 0; first < document.content.length; first++) {
    const { copied, pasted } = copyAndRead(document, first, first + 2)
    expect(textsOf(pasted.content)).toEqual(textsOf(copied))
    expect(pasted.isLastMarkCopied).toBe(true)
  }
})

/**
 * The order counts here, as `toEqual` compares the names place by place.
 */
const note = ['Normal', 'Default Paragraph Font', 'footnote text', 'footnote reference']

// The second value is an index in the body of `createContract`: two opening paragraphs, then the
// contents from 2 to 5, 'The work' at 6, and so on to the table at 11. A paragraph inserted above
// one of them shifts these numbers.
test.each([
  ['a title', 0, ['Normal'], [0, 0, 0]],
  ['a clause with a note', 8, note, [1, 1, 0]],
  ['a clause with a comment', 10, ['Normal'], [1, 0, 1]],
  ['a table', 11, ['Normal', 'Normal Table', 'Table Grid'], [0, 0, 0]],
])(
  'copying %s includes only the styles, lists, notes and comments that it uses',
  (_, index, styles, [lists, notes, comments]) => {
    const { document } = copyAndRead(createContract(), index, index).pasted
    expect(document.styles.items.map(({ props }) => props.Name)).toEqual(styles)
    expect(document.numbering.lists).toHaveLength(lists!)
    expect(document.footnotes.notes).toHaveLength(notes!)
    expect(document.comments.items).toHaveLength(comments!)
  },
)
