/*
 * Checks the layout of small documents whose columns can be counted by hand, and the features that
 * rely on it: cursor keys, selection, slices and footnotes. `lines` makes one paragraph per line,
 * so at first the index of an element is also its line number. `endSection` then divides the text
 * into sections, and `columns` turns the result into short strings to compare. Settings are
 * assigned directly, so a test has to report a change, or make one, before it lays out the
 * document again.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { objectRegistry } from '../../common/base/object-registry'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { addToParagraph, typeTextIn } from '../blocks/container-typing'
import { moveCursorToElement, moveCursorToEnd, refreshCursorPosition } from '../blocks/container-cursor'
import { elementIndexAt } from '../blocks/container-hit-tests'
import { moveCursorDown, moveCursorUp } from '../blocks/line-cursor'
import { describe } from '../blocks/container.test-model'
import { pressKey } from '../document/document-keys'
import { columnAt } from '../document/document-positions'
import { DocumentPointer } from '../document/document-pointer'
import { textDocument } from '../document/document.test-model'
import type { Document } from '../document/document'
import { updateSelectionState } from '../document/selection-display'
import { CFootnoteManager } from '../sections/notes/footnote-manager'
import { CNoteContent } from '../sections/notes/note-content'
import { CSectionProps } from '../sections/section-props'
import {
  CPageMargins,
  CPageSize,
  CSectionColumns,
  CSectionSettings,
  type SectionType,
} from '../sections/section-settings'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { CFramePr, DropCap, FrameAnchor } from '../text/props/frame-props'
import { removeSelected } from '../blocks/enter-and-delete'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { CFootnoteReference } from '../text/run/note-references'
import type { CRunElement } from '../text/run/run-element'
import { CTextPrItem } from '../text/run/text-pr-item'
import { finishLayout } from './layout-slices'
import { layOutChanges } from './relayout'
import { TestViewPort } from './view-port.test-model'

beforeAll(() => installTestFonts('gg'))
// Fonts are installed after the reset, so the tests don't depend on whether it keeps them.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * The margins leave an area from 5 to 75 across and from 5 to 55 down. Twelve lines fit into its
 * height of 50, so a line takes about 4. Many numbers below follow from this.
 */
const pgSz = new CPageSize({ w: 80, h: 60 })
const pgMar = new CPageMargins({ left: 5, right: 5, top: 5, bottom: 5 })

function settings(num = 1, type: SectionType = 'nextPage'): Readonly<CSectionSettings> {
  return new CSectionSettings({ type, pgSz, pgMar, cols: new CSectionColumns({ num, space: 6 }) }).share()
}

/** Returns a document with small pages that have room for twelve lines. */
function lines(count: number, section = settings()): Document {
  const document = textDocument(Array.from({ length: count }, (_, i) => `line ${i}`).join('¶'))
  document.lastSection.settings = section
  finishLayout(document)
  return document
}

/**
 * A section is stored at its last paragraph. The elements after it belong to the next section, and
 * those after the last such paragraph to `lastSection`. Does nothing if the element is a table.
 */
function endSection(document: Document, element: number, section: Readonly<CSectionSettings>): void {
  const paragraph = document.content[element]
  if (!isParagraph(paragraph)) return
  const ended = objectRegistry.whileLoading(() => new CSectionProps(document))
  ended.settings = section
  paragraph.sectPr = ended
  // The field was set directly, so the paragraph has to be told that it needs a new layout.
  paragraph.onContentChanged()
}

/** Returns the page, the column, and the first and last element of each column. */
const columns = (document: Document) =>
  document.columns.map(({ page, column, first, last }) => [page, column, first, last].join())

// In the first arrangement, the four lines of section one are followed by six lines in two columns
// of three. That uses seven of the twelve rows, so five lines of the last section fit below, and
// the other five go to page 1.
test('sections begin on a new page, below or in the next column, and columns above another section have the same height', () => {
  const document = lines(20)
  expect(columns(document)).toEqual(['0,0,0,11', '1,0,12,19'])
  endSection(document, 3, settings())
  endSection(document, 9, settings(2, 'continuous'))
  document.lastSection.settings = settings(1, 'continuous')
  finishLayout(document)
  expect(columns(document)).toEqual(['0,0,0,3', '0,0,4,6', '0,1,7,9', '0,0,10,14', '1,0,15,19'])

  endSection(document, 9, settings(2, 'nextPage'))
  document.lastSection.settings = settings(2, 'nextColumn')
  finishLayout(document)
  expect(columns(document)).toEqual(['0,0,0,3', '1,0,4,9', '1,1,10,19'])
})

test('text below sections in adjacent columns moves down when one of them grows', () => {
  const document = lines(3)
  endSection(document, 0, settings(3))
  endSection(document, 1, settings(3, 'nextColumn'))
  document.lastSection.settings = settings(1, 'continuous')
  finishLayout(document)
  expect(columns(document)).toEqual(['0,0,0,0', '0,1,1,1', '0,0,2,2'])
  // The left column grows first, then its neighbour, then the left one twice. The last section
  // must follow the longer column each time, not just the one that was edited.
  for (const index of [0, 1, 0, 0]) {
    moveCursorToElement(document, document.content[index]!)
    typeTextIn(document, 'some more words '.repeat(2))
    layOutChanges(document)
    const above = document.columns.slice(0, -1).map(({ bounds }) => bounds.bottom)
    expect(document.columns.at(-1)!.y).toBe(Math.max(...above))
  }
})

// Eleven lines leave room for one more on page 0. The larger font makes the title too tall for
// this room, so the section begins on page 1.
test('a section begins on the same page if its first line fits, and otherwise on the next one', () => {
  const document = lines(13)
  const title = document.content[11]!
  endSection(document, 10, settings())
  document.lastSection.settings = settings(1, 'continuous')
  const placed = () => {
    layOutChanges(document)
    finishLayout(document)
    // Leaves out empty columns, so that only columns with text count as the place of a section.
    const filled = document.columns.filter(column => !column.isEmpty)
    return [
      filled.map(({ page, first, last }) => `${page}: ${first}-${last}`).join(', '),
      document.sections.entries[1]!.firstPage,
    ]
  }
  expect(placed()).toEqual(['0: 0-10, 0: 11-11, 1: 12-12', 0])
  moveCursorToElement(document, title)
  title.selectAll(1)
  document.selection.isUsed = true
  addToParagraph(document, new CTextPrItem({ FontSize: 30 }))
  expect(placed()).toEqual(['0: 0-10, 1: 11-12', 1])
  // An edit further up lays out page 0 again. The section has to stay on page 1, although its
  // beginning is tried again.
  moveCursorToElement(document, document.content[0]!)
  typeTextIn(document, 'x')
  expect(placed()).toEqual(['0: 0-10, 1: 11-12', 1])
})

// Elements 0 to 11 fill the page, 12 is empty and ends the section, and 13 begins the next one.
// The empty paragraph stays on page 0 as a thirteenth line. With a letter in it, it needs a page
// of its own, and `next` moves on to page 2.
test("an empty paragraph that ends a section below a full page doesn't cause a new page", () => {
  const document = lines(12)
  moveCursorToEnd(document)
  typeTextIn(document, '\n\nnext')
  endSection(document, 12, settings())
  const placed = () => {
    layOutChanges(document)
    finishLayout(document)
    return columns(document)
  }
  expect(placed()).toEqual(['0,0,0,12', '1,0,13,13'])
  moveCursorToElement(document, document.content[12]!)
  typeTextIn(document, 'x')
  expect(placed()).toEqual(['0,0,0,11', '1,0,12,12', '2,0,13,13'])
  removeSelected(document, 'backwards')
  expect(placed()).toEqual(['0,0,0,12', '1,0,13,13'])
})

test('the text next to a drop cap adapts to its width when a letter is added or removed', () => {
  const document = lines(3)
  const [cap, text] = document.content.filter(isParagraph)
  paragraphFields.FramePr.set(cap!, new CFramePr({ DropCap: DropCap.Drop, Lines: 1, HAnchor: FrameAnchor.Text }))
  // Returns where the first line of the paragraph after the drop cap begins. That paragraph is
  // never edited itself, so its position changes only if the layout notices the new width of the
  // cap.
  const left = () => {
    layOutChanges(document)
    finishLayout(document)
    return text!.lines[0]!.ranges[0]!.x
  }
  const before = left()
  moveCursorToElement(document, cap!)
  cap!.moveCursorToEnd()
  typeTextIn(document, 'W')
  expect(left()).toBeGreaterThan(before + 1)
  removeSelected(document, 'backwards')
  expect(left()).toBeCloseTo(before)
})

// Keeping 10 and 11 with the next paragraph makes a group of 10 to 12, which moves to page 1 as a
// whole. The second call extends the group to 0 to 12. Thirteen lines fit in no column, so it is
// divided like other text.
test('paragraphs that are kept together move to the next page together, unless they fill a column', () => {
  const document = lines(14)
  const keep = (from: number, to: number) => {
    for (const element of document.content.slice(from, to)) {
      if (isParagraph(element)) paragraphFields.KeepNext.set(element, true)
    }
    finishLayout(document)
    return columns(document)
  }
  expect(keep(10, 12)).toEqual(['0,0,0,9', '1,0,10,13'])
  expect(keep(0, 12)).toEqual(['0,0,0,11', '1,0,12,13'])
})

test.each([1, 2])('a heading below another section stays with its paragraph in %i columns', num => {
  const text = 'words of a paragraph '.repeat(num === 1 ? 8 : 4)
  const document = textDocument(`line¶end¶heading¶${text}¶more`)
  const [, end, heading, paragraph] = document.content.filter(isParagraph)
  paragraphFields.KeepNext.set(heading!, true)
  paragraphFields.KeepLines.set(paragraph!, true)
  endSection(document, end!.index, settings())
  document.lastSection.settings = settings(num, 'continuous')
  // Parts without lines are ignored, as they can remain in a column that a paragraph has left.
  const pagesOf = ({ parts }: typeof heading & object) =>
    parts.filter(({ firstLine, lastLine }) => firstLine <= lastLine).map(({ page }) => page)
  let hasMoved = false
  // Each round pushes the text down by one line, so the heading passes through the positions near
  // the end of the page.
  for (let lineCount = 1; lineCount < 16; lineCount++) {
    moveCursorToElement(document, document.content[0]!, 'start')
    typeTextIn(document, 'line\n')
    finishLayout(document)
    expect(pagesOf(heading!)).toEqual(pagesOf(paragraph!))
    // Records whether the heading has moved to page 1 while the section above still ended on page
    // 0. Without this, the test would also pass if the loop never reached that case.
    hasMoved ||= pagesOf(heading!)[0] === 1 && pagesOf(end!)[0] === 0
  }
  expect(hasMoved).toBe(true)
})

// The long paragraph has to stay whole and leaves no room on page 1 even for `more`. The heading
// would not fit above it there, so moving the heading gains nothing, and it stays on page 0
// despite `KeepNext`.
test("a heading stays on its page if its paragraph can't begin below it on the next one either", () => {
  const document = textDocument(`line¶end¶heading¶${'words of a paragraph '.repeat(24)}¶more`)
  const [, end, heading, paragraph] = document.content.filter(isParagraph)
  paragraphFields.KeepNext.set(heading!, true)
  paragraphFields.KeepLines.set(paragraph!, true)
  endSection(document, end!.index, settings())
  document.lastSection.settings = settings(1, 'continuous')
  finishLayout(document)
  expect(columns(document)).toEqual(['0,0,0,1', '0,0,2,2', '1,0,3,3', '2,0,4,4'])
})

test('the up and down keys visit every line once in both directions, across columns and pages', () => {
  const document = lines(30, settings(2))
  const visitedLines: string[] = []
  // Notes the page, the column and the element of the cursor. Each paragraph has one line, so a
  // line visited twice gives the same string again and makes the set smaller than the list.
  const note = () => {
    const point = refreshCursorPosition(document, { keepsX: true })
    visitedLines.push(`${point?.page} ${document.columns[document.currentColumn]?.column} ${document.cursor.index}`)
  }
  moveCursorToElement(document, document.content[0]!, 'start')
  do note()
  while (moveCursorDown(document))
  expect(visitedLines).toHaveLength(30)
  expect(new Set(visitedLines).size).toBe(30)
  // Takes the entries out of the list, so that the way up starts with an empty one.
  const down = visitedLines.splice(0)
  do note()
  while (moveCursorUp(document))
  expect(visitedLines.toReversed()).toEqual(down)
})

test('Page Down moves by the visible height, with and without a selection', () => {
  const document = lines(60)
  document.viewPort = new TestViewPort()
  const elements = (shiftKey: boolean, key = 'PageDown') => {
    pressKey(document, { key, shiftKey, ctrlKey: false, metaKey: false })
    return document.cursor.index
  }
  moveCursorToElement(document, document.content[0]!, 'start')
  // The presses run from left to right, and each starts where the one before has left the cursor.
  const cursorIndexes = [elements(false), elements(false, 'PageUp'), elements(true), elements(true, 'PageUp')]
  // A selection that ends at the start of a line ends with the previous line.
  expect(cursorIndexes).toEqual([41, 0, 40, 0])
  document.viewPort = Object.assign(new TestViewPort(), { visibleHeight: 60 })
  expect([elements(true), elements(true), elements(true)]).toEqual([11, 23, 35])
})

test.each([false, true])('Page Down leaves pages with a single line (with a selection: %s)', shiftKey => {
  const document = lines(4)
  // The view shows half a page, so a step is shorter than the distance between two lines on
  // neighbouring pages. Each press still has to reach the next page.
  document.viewPort = Object.assign(new TestViewPort(), { visibleHeight: 30 })
  for (const element of [0, 1, 2]) endSection(document, element, settings())
  finishLayout(document)
  moveCursorToElement(document, document.content[0]!, 'start')
  const reached: number[] = []
  for (let i = 0; i < 3; i++) {
    pressKey(document, { key: 'PageDown', shiftKey, ctrlKey: false, metaKey: false })
    reached.push(document.cursor.index)
  }
  expect(reached).toEqual(shiftKey ? [0, 1, 2] : [1, 2, 3])
})

test('Page Up leaves pages with a high margin', () => {
  const document = lines(24)
  document.viewPort = Object.assign(new TestViewPort(), { visibleHeight: 4 })
  moveCursorToElement(document, document.content[12]!, 'start')
  pressKey(document, { key: 'PageUp', shiftKey: false, ctrlKey: false, metaKey: false })
  expect(document.cursor.index).toBe(11)
})

test('Page Up shortens a selection that ends behind an empty page', () => {
  const document = textDocument('one¶¶three¶four')
  document.viewPort = Object.assign(new TestViewPort(), { visibleHeight: 30 })
  for (const element of [0, 1, 2]) endSection(document, element, settings())
  finishLayout(document)
  moveCursorToElement(document, document.content[0]!, 'start')
  const press = (key: string) => {
    pressKey(document, { key, shiftKey: true, ctrlKey: false, metaKey: false })
    return describe(document)
  }
  for (const _page of [1, 2, 3]) press('PageDown')
  // The brackets enclose the selection, and the bar is the cursor. The second press passes the
  // empty page and returns to the start, so nothing remains selected.
  expect([press('PageUp'), press('PageUp')]).toEqual(['[one¶¶]|three¶four', '|one¶¶three¶four'])
})

test('a point between two columns belongs to the nearer one, and a point next to an empty column to the text nearby', () => {
  const document = lines(18, settings(2))
  const [left, right] = document.columns
  const middle = (left!.xLimit + right!.x) / 2
  expect([middle - 0.1, middle + 0.1].map(x => columnAt(document, x, 20, 0))).toEqual([0, 1])
  expect(elementIndexAt(document, middle + 1, 5, columnAt(document, middle + 1, 5, 0))).toBe(12)
  // The last column of the page is empty.
  const short = lines(5, settings(2))
  // Five lines fill only the left column. A point at the right edge of the text area still finds
  // it.
  expect(columnAt(short, 75, 10, 0)).toBe(0)
})

test('a selection can continue on the next page, and only its visible part is shown', () => {
  const document = lines(40)
  const viewPort = new TestViewPort()
  document.viewPort = viewPort
  const pointer = new DocumentPointer(document)
  pointer.down({ x: 5, y: 50, page: 0 })
  pointer.move({ x: 5, y: 10, page: 1 })
  pointer.up()
  expect(describe(document)).toContain('[line 11¶line 12¶]|line 13')
  expect(viewPort.selection.map(({ page }) => page)).toEqual([0, 1])
  // A press inside the selection sets the cursor when the finger is lifted without a drag.
  pointer.down({ x: 6, y: 6, page: 1 })
  expect(describe(document)).toContain('[')
  pointer.up()
  // The point is 1 to the right of the margin, within the first letter, so the cursor may be on
  // either side of it.
  expect(describe(document)).toMatch(/\|line 12|l\|ine 12/)
  viewPort.visiblePages = { first: 2, last: 3 }
  document.selection.isUsed = false
  updateSelectionState(document)
  // The caret is reported on its own page even though the view shows pages 2 and 3.
  expect(viewPort.caret?.page).toBe(1)
})

test('a long document shows its first pages at once, and the rest is laid out in slices', () => {
  const frames: FrameRequestCallback[] = []
  // Collects the callbacks instead of running them, so the test decides when a slice happens.
  // `push` returns the new length, which serves as the number of the request.
  platform.requestFrame = callback => frames.push(callback)
  const document = textDocument('')
  document.lastSection.settings = settings()
  const viewPort = new TestViewPort()
  document.viewPort = viewPort
  typeTextIn(document, Array.from({ length: 600 }, (_, i) => `line ${i}`).join('\n'))
  layOutChanges(document)
  expect([document.pages.length, document.flow.isFinished]).toEqual([2, false])
  // Text typed at the start is laid out at once. The rest of the document still follows.
  moveCursorToElement(document, document.content[0]!, 'end')
  typeTextIn(document, 'x\ny')
  layOutChanges(document)
  expect(document.flow.isFinished).toBe(false)
  // A slice requests another one only while the layout is unfinished, so the queue runs empty at
  // the end. The typed line break makes 601 lines, which need 51 pages of twelve.
  for (let frame = frames.shift(); frame; frame = frames.shift()) frame(0)
  expect([document.flow.isFinished, viewPort.pagesCount]).toEqual([true, 51])
  moveCursorToEnd(document)
  expect(refreshCursorPosition(document)?.page).toBe(50)
})

/** Footnotes of one line each that only record for which lines they were placed. */
class OneLineNotes extends CFootnoteManager {
  readonly placed = new Map<number, readonly CRunElement[]>()
  private readonly note = [new CNoteContent()]

  override get notes(): readonly CNoteContent[] {
    return this.note
  }

  override beginPage(page: number): void {
    this.placed.set(page, [])
  }

  /**
   * Each note takes 4 above the lower edge at 55. With one note on the page and one to add, lines
   * may reach down to 47. If there is no room, nothing is stored, so the line can move on without
   * leaving its note behind.
   */
  override placeNotes(page: number, _column: number, y: number, notes: readonly CRunElement[]): boolean {
    const all = [...(this.placed.get(page) ?? []), ...notes]
    if (y > 55 - all.length * 4) return false
    this.placed.set(page, all)
    return true
  }

  override getNotesTop(page: number): number {
    return 55 - (this.placed.get(page)?.length ?? 0) * 4
  }

  /**
   * The list itself can serve as the state, because `placeNotes` replaces it instead of adding to
   * it.
   */
  override saveState(page: number): unknown {
    return this.placed.get(page)
  }

  override restoreState(page: number, state: readonly CRunElement[]): void {
    this.placed.set(page, state ?? [])
  }
}

test('every note is on the page of its line, even if lines move to the next page later', () => {
  const document = lines(60)
  const footnotes = new OneLineNotes(document)
  const [note] = footnotes.notes
  Object.assign(document, { footnotes })
  // The document was already laid out with its previous notes, so all of it has to be done again
  // with these.
  document.markAllChanged()
  const random = new Random(5)
  for (let step = 0; step < 40; step++) {
    const element = document.content[random.below(document.content.length)]!
    moveCursorToElement(document, element, random.pick('start', 'end'))
    const flag = random.pick(true, undefined)
    random.pick(
      () => addToParagraph(document, new CFootnoteReference(note)),
      () => addToParagraph(document, new CFootnoteReference(note)),
      () => typeTextIn(document, random.pick('a\nb', 'some words '.repeat(random.below(30)))),
      () => isParagraph(element) && paragraphFields.KeepNext.set(element, flag),
      () => isParagraph(element) && paragraphFields.KeepLines.set(element, flag),
    )()
    finishLayout(document)
    const notesByPage = new Map<number, CRunElement[]>()
    // Pages without notes get an empty list too, so a note left behind on one of them is found.
    for (const page of document.pages.keys()) notesByPage.set(page, [])
    for (const paragraph of document.paragraphs) {
      for (const { page, firstLine, lastLine } of paragraph.parts) {
        // A divided paragraph adds to each page just the notes of the lines that are there. The
        // order counts as well, since the lists are compared item by item.
        for (const { notes } of paragraph.lines.slice(firstLine, lastLine + 1)) notesByPage.get(page)!.push(...notes)
      }
    }
    for (const [page, notes] of notesByPage)
      expect(footnotes.placed.get(page), `step ${step}, page ${page}`).toEqual(notes)
  }
})

// The margins are far larger than the page, the columns overlap, and the text is huge and kept
// together. No rule can be met, so the layout must give up on them and still move forward. Each of
// the three paragraphs ends up on a page of its own.
test('the layout ends even if pages have no room and lines fit on no page', () => {
  const document = textDocument('¶¶')
  const wide = new CPageMargins({ left: 500, right: 500, top: 400, bottom: 400, gutter: 90 })
  document.lastSection.settings = new CSectionSettings({
    pgSz: new CPageSize({ w: 12, h: 12 }),
    pgMar: wide,
    cols: new CSectionColumns({ num: 40, space: -5 }),
  }).share()
  for (const paragraph of document.paragraphs) {
    paragraphFields.KeepNext.set(paragraph, true)
    paragraphFields.KeepLines.set(paragraph, true)
  }
  // Applies the font size to the whole text instead of the place of the cursor. It is switched off
  // again before the layout.
  document.applyToAll = true
  addToParagraph(document, new CTextPrItem({ FontSize: 400 }))
  document.applyToAll = false
  document.onSectionChanged(document.lastSection)
  finishLayout(document)
  expect(document.pages).toHaveLength(3)
  // Each paragraph must have been placed somewhere, even without room.
  expect(document.content.every(element => element.getPartCount() > 0)).toBe(true)
  // An impossible page size is replaced with A4.
  document.lastSection.settings = new CSectionSettings({ pgSz: new CPageSize({ w: 0, h: 1e9 }) }).share()
  document.onSectionChanged(document.lastSection)
  finishLayout(document)
  expect(document.getPageFrame(0)).toEqual({ x: 0, y: 0, xLimit: 210, yLimit: 297 })
})
