/*
 * Runs the document search on small documents written as strings, in which `|` is the cursor, `¶`
 * a paragraph end and brackets the selection. Two tests follow `selectNext` from match to match
 * between body and header. The last one edits at random and compares `findAll` with a plain count
 * in the text.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../../common/base/reset-engine'
import { typeTextIn } from '../../blocks/container-typing'
import { describe } from '../../blocks/container.test-model'
import { CHeaderFooterPart } from '../../sections/header-footer-part'
import { headerSlots, sectionFields } from '../../sections/section-changes'
import { DocPosType } from '../../text/block-element'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { pressKey } from '../document-keys'
import { textDocument } from '../document.test-model'
import { textsOf } from '../document-texts'
import { currentText, makeTextCurrent } from '../position-types'
import { CDocumentSearch } from './document-search'

beforeEach(resetEngine)

/**
 * The header is found only because it sits in a slot of a section. A `\n` in its text starts a new
 * paragraph, so 'a\nb' reads back as `a¶b`.
 */
function open(body: string, header: string): Document {
  const document = textDocument(body)
  runAction(document, DocumentAction.InsertText, () => {
    const part = new CHeaderFooterPart(document.headersFooters)
    typeTextIn(part.content, header)
    headerSlots.default.set(document.lastSection, part)
  })
  return document
}

test('the search continues from the end of the body to headers, and from there to the start', () => {
  const document = open('an|t¶cat', 'a\nb')
  const search = new CDocumentSearch(document, () => {})
  search.begin({ text: 'a' })
  // Each step starts from the match that the one before selected. The fourth goes back from the
  // first match of the body, so it has to wrap around to the header.
  const steps = [true, true, true, false, false].map(forward => {
    search.selectNext(forward)
    return `${document.cursor.type === DocPosType.HdrFtr ? 'header' : 'body'}: ${describe(currentText(document))}`
  })
  expect([search.count, ...steps]).toEqual([
    3,
    'body: ant¶c[a]|t',
    'header: [a]|¶b',
    'body: [a]|nt¶cat',
    'header: [a]|¶b',
    'body: ant¶c[a]|t',
  ])
})

test('only headers that a page shows are searched, and a match in a header shows that header', () => {
  const document = open('a|', 'b')
  const search = new CDocumentSearch(document, () => {})
  // Without `titlePg` the slot for first pages isn't used, so the count stays 1 until the setting
  // is turned on below.
  runAction(document, DocumentAction.InsertText, () => {
    const part = new CHeaderFooterPart(document.headersFooters)
    typeTextIn(part.content, 'hidden a')
    headerSlots.first.set(document.lastSection, part)
  })
  search.begin({ text: 'a' })
  search.selectNext(true)
  expect(search.count).toBe(1)
  runAction(document, DocumentAction.Sections, () => sectionFields.titlePg.set(document.lastSection, true))
  search.selectNext(true)
  expect([search.count, describe(currentText(document)), document.headersFooters.currentPage]).toEqual([
    2,
    'hidden [a]|',
    0,
  ])
})

const keys = ['Enter', 'Backspace', 'Delete', 'ArrowLeft', 'ArrowRight', 'ArrowRight']

test.each([1, 2, 3])('after random edits, the search finds every match and nothing else (%i)', seed => {
  const random = new Random(seed)
  const document = open('abab¶<aab;b>¶ab|a', 'abba\nab')
  const search = new CDocumentSearch(document, () => {})
  search.begin({ text: 'ab' })
  for (let step = 0; step < 150; step++) {
    // Switching texts lets the edits reach the header as well as the body.
    if (random.below(8) === 0) makeTextCurrent(document, random.pick(...textsOf(document)))
    const key = random.pick(...keys)
    if (random.below(2) === 0) typeTextIn(currentText(document), random.pick('a', 'b', 'ab'))
    else pressKey(document, { key, ctrlKey: false, shiftKey: false, metaKey: false })
    // This can leave a match selected, so that the next key or typed text replaces or removes it.
    if (random.below(3) === 0) search.selectNext(random.below(2) === 0)
    const texts = textsOf(document).map(text => describe(text, { withMarks: false }))
    // The `¶` between texts prevents matches across them. At the start there are four in the body
    // and two in the header: splitting gives seven pieces, less one is six.
    expect(search.findAll().length).toBe(texts.join('¶').split('ab').length - 1)
  }
})
