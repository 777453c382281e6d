/*
 * Times work on text documents: layout, typing, searching, comments, tracked changes and a table
 * of contents. `fill` builds the paragraphs without history, and a document is laid out to its end
 * before edits in it are timed, so a letter doesn't pay for the first layout. Where letters are
 * timed, one edit goes before them unmeasured. Steps on one document build on each other, as the
 * letters and paragraphs that timed calls add stay in the text.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { installTestFonts } from '../test/fonts'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { ActionDescription } from '../src/engine/common/base/history/zyl-dfh'
import { objectRegistry } from '../src/engine/common/base/object-registry'
import { moveCursorToElement } from '../src/engine/word/blocks/container-cursor'
import { recalculateContainer } from '../src/engine/word/blocks/container-layout'
import { CBlockContainer } from '../src/engine/word/blocks/block-container'
import { typeTextIn } from '../src/engine/word/blocks/container-typing'
import { addNewParagraph } from '../src/engine/word/blocks/enter-and-delete'
import { Document } from '../src/engine/word/document/document'
import '../src/engine/word/editor/registrations'
import { WordEditor } from '../src/engine/word/editor/word-editor'
import { revisionsAtCursor } from '../src/engine/word/document/review/review-selection'
import { CDocumentSearch } from '../src/engine/word/document/search/document-search'
import { finishLayout } from '../src/engine/word/layout/layout-slices'
import { layOutChanges } from '../src/engine/word/layout/relayout'
import { createTextRun } from '../src/engine/word/text/fields/field-result'
import { addCommentMarks } from '../src/engine/word/text/marks/comment-range'
import { DocComment } from '../src/engine/word/text/marks/doc-comment'
import { CReviewInfo, ReviewType } from '../src/engine/word/text/props/review-info'
import { setParagraphStyle } from '../src/engine/word/text/paragraph/paragraph-style'
import { noRunProps } from '../src/engine/word/text/run/recorded-run-props'
import { medianTime, print, time } from './support/measure'
import { viewPort } from './support/two-pages'

installTestFonts('gg')

const sentence = 'The harbour was quiet in the morning, and the boats lay side by side. '
const paragraphsOnPage = 14

/**
 * Replaces the content of the container. A page counts as 14 paragraphs of 5 × 70 characters, so
 * 205 pages make 2,870 paragraphs and 1,004,500 characters. `pages` may be a fraction: 10,000 / 14
 * gives 10,000 paragraphs.
 */
function fill(container: CBlockContainer, pages: number): void {
  runWithoutHistory(() => {
    const paragraphs = Array.from({ length: pages * paragraphsOnPage }, () => {
      const paragraph = container.createParagraph()
      paragraph.fill([createTextRun(sentence.repeat(5), noRunProps)])
      return paragraph
    })
    container.takeOut(0, container.content.length)
    container.putIn(0, paragraphs)
  })
}

setFlagsFromString('--expose-gc')
const collectGarbage: unknown = runInNewContext('gc')

function memory(): number {
  if (typeof collectGarbage === 'function') collectGarbage()
  return process.memoryUsage().heapUsed / 1024
}

// One page comes twice, because the first round also pays for loading and compiling code.
for (const pages of [1, 1, 1000]) {
  const document = objectRegistry.whileLoading(() => {
    const newDocument = new Document()
    fill(newDocument, pages)
    return newDocument
  })
  useHistory(new History(document))
  document.viewPort = viewPort
  print(
    `${pages} pages: the first ones are laid out`,
    time(() => layOutChanges(document)),
    'ms',
  )
  // The heap is read between the two layouts and again before the plain container is made, so the
  // difference doesn't include that container.
  const before = memory()
  print(
    `${pages} pages: the others are laid out`,
    time(() => finishLayout(document)),
    'ms',
  )
  if (pages > 1) {
    print('memory of a page that is laid out', (memory() - before) / document.pages.length, 'KB')
    // This container is practically without a bottom, so its time is that of the paragraphs when
    // they aren't divided among pages.
    const plain = objectRegistry.whileLoading(
      () => new CBlockContainer(undefined, { frame: { x: 0, y: 0, xLimit: 159.2, yLimit: 1e9 } }),
    )
    objectRegistry.whileLoading(() => fill(plain, pages))
    print(
      'the same paragraphs alone',
      time(() => recalculateContainer(plain)),
      'ms',
    )
  }
  moveCursorToElement(document, document.content[2]!, 'end')
  document.runAction(ActionDescription.TypeText, () => typeTextIn(document, ' and'))
  // The median is taken from 100 calls, so the paragraph grows by 100 letters while it is
  // measured.
  const type = medianTime(() => document.runAction(ActionDescription.TypeText, () => typeTextIn(document, 'i')))
  print(`${pages} pages: a typed letter`, type, 'ms')
  print(
    `${pages} pages: Enter at the top`,
    medianTime(() => document.runAction(0, () => addNewParagraph(document))),
    'ms',
  )
}

{
  const document = objectRegistry.whileLoading(() => {
    const newDocument = new Document()
    fill(newDocument, 205)
    return newDocument
  })
  useHistory(new History(document))
  document.viewPort = viewPort
  finishLayout(document)
  // The repeated sentence doesn't contain this word, so a search finds it in one place, while
  // 'harbour' stands in 14,350 and 'nowhere' in none.
  typeTextIn(document, 'needle')
  finishLayout(document)
  for (const text of ['harbour', 'needle', 'nowhere']) {
    const search = new CDocumentSearch(document, () => {})
    const first = time(() => {
      search.begin({ text })
      search.selectNext(true)
    })
    // This search follows the one for the first place, so the line for all places prints the sum
    // of both times.
    const all = time(() => search.findAll())
    print(`a million characters: the first "${text}"`, first, 'ms')
    print(`a million characters: all ${search.count} places`, first + all, 'ms')
    print(
      'the next place in this text',
      medianTime(() => search.selectNext(true), 9),
      'ms',
    )
    search.end()
  }
}

// The round with 0 measures the same text without comments, so the two printed times show what
// 10,000 of them add to a letter.
for (const count of [0, 10_000]) {
  const editor = new WordEditor()
  const { document } = editor
  fill(document, 10_000 / paragraphsOnPage)
  runWithoutHistory(() => {
    for (const paragraph of document.paragraphs.slice(0, count)) {
      const comment = new DocComment()
      document.comments.add(comment)
      // The marks are added with the whole paragraph selected, and the selection is removed again
      // before the next paragraph.
      paragraph.selectAll()
      addCommentMarks(paragraph, comment.id)
      paragraph.removeSelection()
    }
  })
  finishLayout(document)
  moveCursorToElement(document, document.content[2]!, 'end')
  editor.zyl_enterText('i')
  const type = medianTime(() => {
    editor.zyl_enterText('i')
    // The editor does this in the next frame.
    editor.zyl_getCommentsHere()
  })
  print(`${count} comments: a typed letter`, type, 'ms')
}

for (const count of [0, 10_000]) {
  const editor = new WordEditor()
  const { document } = editor
  fill(document, 10_000 / paragraphsOnPage)
  runWithoutHistory(() => {
    // One shared record marks all the runs below as added by the same user.
    const reviewInfo = new CReviewInfo({ Type: ReviewType.Added, UserId: 'ann' }).share()
    for (const paragraph of document.paragraphs.slice(0, count)) {
      paragraph.fill([Object.assign(createTextRun('And more.', noRunProps), { reviewInfo })])
    }
  })
  document.viewPort = viewPort
  finishLayout(document)
  moveCursorToElement(document, document.content[2]!, 'end')
  editor.zyl_enterText('i')
  const type = medianTime(() => {
    editor.zyl_enterText('i')
    // The editor does this in the next frame.
    revisionsAtCursor(document)
  })
  print(`${count} tracked changes: a typed letter`, type, 'ms')
  // Without tracked changes there is nothing to step to or to accept.
  if (count === 0) continue
  print(
    'a step to the next change',
    medianTime(() => editor.zyl_GetNextRevisionsChange()),
    'ms',
  )
  // Timed in a single call, because accepting uses up the changes.
  print(
    'accepting all',
    time(() => editor.zyl_AcceptAllChanges()),
    'ms',
  )
}

{
  const editor = new WordEditor()
  const { document } = editor
  fill(document, 100)
  // The headings stay out of the history, so the undo below takes back the table of contents
  // alone. Of 1,400 paragraphs, 467 have an index that 3 divides, from 0 to 1398.
  runWithoutHistory(() => {
    document.paragraphs.forEach((paragraph, i) => {
      if (i % 3 === 0) setParagraphStyle(paragraph, document.styles.headingStyleId(0))
    })
  })
  finishLayout(document)
  moveCursorToElement(document, document.content[0]!, 'start')
  const add = medianTime(() => {
    editor.zyl_AddTableOfContents(null)
    // The undo gives the next call the same document to start from, so tables don't pile up.
    editor.zyl_undo()
  }, 5)
  print('a table of contents for 467 headings, and its undo', add, 'ms')
}
