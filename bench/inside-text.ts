/*
 * Measures work inside paragraphs of long documents: typing a letter, pairing bookmarks and
 * updating page references. `openDocument` builds the documents, either with plain text or with
 * marks and fields, and each `run` returns its own time, so its preparations stay out of the
 * result. `measure` prints the median of these times. Paragraphs are laid out before typing and
 * before the fields are updated.
 */
import { History, useHistory } from '../src/engine/common/base/history/history'
import { createFieldRuns } from '../src/engine/word/text/fields/field-char'
import { TestFieldDocument } from '../src/engine/word/text/fields/field-document.test-model'
import { updateFields } from '../src/engine/word/text/fields/field-editing'
import { createTextRun } from '../src/engine/word/text/fields/field-result'
import { layOut } from '../src/engine/word/text/layout/layout.test-model'
import { BookmarkPairing, pairBookmarks } from '../src/engine/word/text/marks/bookmark-manager'
import { CParagraphBookmark } from '../src/engine/word/text/marks/bookmark-mark'
import { CParagraphCommentMark } from '../src/engine/word/text/marks/comment-mark'
import { DocComment } from '../src/engine/word/text/marks/doc-comment'
import { setContentPos } from '../src/engine/word/text/paragraph/content-correction'
import { CParagraph } from '../src/engine/word/text/paragraph/paragraph'
import '../src/engine/word/text/paragraph/paragraph-block-element'
import { runsOf } from '../src/engine/word/text/paragraph/paragraph-content'
import { contentPosOf } from '../src/engine/word/text/cursor/text-walk'
import { typeTextAtCursor } from '../src/engine/word/text/typing/typing'
import { installTestFonts } from '../test/fonts'
import { time } from './support/measure'

installTestFonts()

const page = { width: 170, height: 250 }

/** Prints the median time of several runs, in ms. */
function measure(what: string, run: () => number): void {
  for (let warmUp = 0; warmUp < 2; warmUp++) run()
  // Sorts seven results in ascending order, so index 3 is the median. A single run that was slowed
  // down, for example by garbage collection, doesn't change it much.
  const results = Array.from({ length: 7 }, run).toSorted((a, b) => a - b)
  console.log(`${what.padEnd(75)} ${results[3]!.toFixed(3).padStart(10)} ms`)
}

/**
 * Both marks carry the same id, which is what makes them a pair; only `isStart` tells them apart.
 */
function bookmark(name: string): readonly [start: CParagraphBookmark, end: CParagraphBookmark] {
  const create = (isStart: boolean) => new CParagraphBookmark({ bookmarkId: name, name, isStart })
  return [create(true), create(false)]
}

/**
 * Creates a document. If `isRich` is true, each paragraph has a bookmark, a comment, and a field that refers to the
 * bookmark of the previous paragraph.
 */
function openDocument(count: number, isRich: boolean): TestFieldDocument {
  // Each document gets a new history, so changes to one document aren't recorded on top of those
  // of another.
  const history = useHistory(new History())
  const document = new TestFieldDocument()
  const paragraphs = Array.from({ length: count }, (_, i) => {
    const paragraph = new CParagraph(document)
    const words = createTextRun('Some words that stand in a paragraph ')
    if (!isRich) {
      paragraph.fill([words])
      return paragraph
    }
    const [start, end] = bookmark(`m${i}`)
    const comment = new DocComment()
    document.comments.add(comment)
    const commentMark = (isStart: boolean) => new CParagraphCommentMark({ commentId: comment.id, isStart })
    // The first paragraph has no predecessor, so the maximum makes it refer to its own bookmark
    // m0. Paragraph 5 refers to m4.
    const field = createFieldRuns(` PAGEREF m${Math.max(i - 1, 0)} `, { result: '1' })
    // The order matters: the bookmark encloses the comment, which encloses the words, and the
    // field follows after both.
    paragraph.fill([start, commentMark(true), words, commentMark(false), end, ...field])
    return paragraph
  })
  document.setParagraphs(paragraphs)
  history.createPoint()
  return document
}

for (const isRich of [false, true]) {
  const { paragraphs } = openDocument(10_000, isRich)
  // Takes a paragraph from the middle, so that a cost that depends on the paragraphs before or
  // after it would show.
  const paragraph = paragraphs[5000]!
  layOut(paragraph, page)
  // Finds the run with the words, the first one long enough for position 9. The cursor then stands
  // inside the text, before the last letter of "words", and not at an edge of the run.
  const run = [...runsOf(paragraph)].find(({ elements }) => elements.length > 9)!
  setContentPos(paragraph, contentPosOf({ run, position: 9 })!)
  const letters = 100
  measure(`a letter typed in 10,000 paragraphs ${isRich ? 'with a field, a bookmark, a comment' : 'of text'}`, () => {
    const milliseconds = time(() => {
      // The letters stay in the paragraph. With 2 warm-up and 7 timed runs of 100 letters, it is
      // 900 letters longer at the end.
      for (let i = 0; i < letters; i++) {
        typeTextAtCursor(paragraph, 'x')
        layOut(paragraph, page)
      }
    })
    return milliseconds / letters
  })
}

const marks = Array.from({ length: 10_000 }, (_, i) => bookmark(`_Ref${i}`)).flat()
measure('10,000 bookmarks paired', () => {
  // Every run needs an empty pairing, because the same 20,000 marks are paired again. It is
  // created before the clock starts.
  const pairing = new BookmarkPairing()
  return time(() => {
    for (const mark of marks) pairBookmarks(pairing, mark)
  })
})

const document = openDocument(1000, true)
for (const paragraph of document.paragraphs) layOut(paragraph, page)
const { fields } = document.fields
measure('1,000 references to pages updated', () => time(() => updateFields(fields)))
