/*
 * Edits a document with small pages at random and checks that updating its layout step by step
 * gives the same result as laying out a copy from scratch. Each seed builds one document and
 * applies 25 steps to it. Some steps lay out only a few columns before the next edit, so that
 * changes also meet a layout in progress. The others finish the layout and compare it with that of
 * the copy. Two further checks look at the lines themselves, because a mistake made by both
 * layouts would pass the comparison.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { objectRegistry } from '../../common/base/object-registry'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { moveCursorLeft, moveCursorRight, moveCursorToElement, moveCursorToEnd } from '../blocks/container-cursor'
import { addToParagraph, typeTextIn } from '../blocks/container-typing'
import { addNewParagraph, removeSelected } from '../blocks/enter-and-delete'
import { Document } from '../document/document'
import { textDocument } from '../document/document.test-model'
import { addInlineTable } from '../document/inline-table'
import { CSectionProps } from '../sections/section-props'
import { CPageMargins, CPageSize, CSectionColumns, CSectionSettings, sectionTypes } from '../sections/section-settings'
import { Table } from '../tables/table'
import { tableStyle } from '../tables/table-changes'
import type { BlockElement } from '../text/block-element'
import { BreakKind } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { paragraphFields, paragraphSection } from '../text/paragraph/paragraph-changes'
import { CRunBreak } from '../text/run/simple-elements'
import { finishLayout } from './layout-slices'
import { collectChanges, layOutNextColumn } from './page-flow'

beforeAll(() => installTestFonts('gg'))

function smallSection(document: Document, random: Random): CSectionProps {
  const section = new CSectionProps(document)
  // The repeated 1 makes a single column as likely as two and three together, and `continuous` is
  // repeated below for the same effect. Sections that share a page are the harder case.
  const num = random.pick(1, 1, 2, 3)
  section.settings = new CSectionSettings({
    type: random.pick(...sectionTypes, 'continuous', 'continuous'),
    pgSz: new CPageSize({ w: 90, h: random.pick(60, 60, 80) }),
    pgMar: new CPageMargins({ left: 5, right: 5, top: 5, bottom: 5 }),
    cols: new CSectionColumns({ num, space: 4 }),
  }).share()
  return section
}

/** Returns the positions of all columns, tables and lines. */
function layoutOf({ columns, pages, content }: Document): unknown {
  // Positions are rounded to text, so tiny differences from another order of additions rarely
  // matter: 1.001 and 1.004 both become 1.00. A missing `next` leaves an empty field, so a column
  // at the end of the text differs from one that continues.
  return {
    pages: pages.length,
    columns: columns.map(({ page, column, part, start, next, endsWith, bounds }) =>
      [page, column, part, start.index, start.part, next?.index, next?.part, endsWith, bounds.bottom.toFixed(2)].join(),
    ),
    tables: content
      .filter(element => !isParagraph(element))
      .map(table =>
        Array.from({ length: table.getPartCount() }, (_, i) => {
          const { left, top, right, bottom } = table.getPartBounds(i)
          return [left, top, right, bottom].map(side => side.toFixed(2)).join()
        }),
      ),
    lines: content
      .filter(isParagraph)
      .map(paragraph =>
        paragraph.parts.map(({ x, y, page, column, firstLine, lastLine }) =>
          [
            x.toFixed(2),
            y.toFixed(2),
            page,
            column,
            ...paragraph.lines
              .slice(firstLine, lastLine + 1)
              .map(
                ({ top, ranges }) => `${top.toFixed(2)}: ${ranges.map(({ start, end }) => `${start}-${end}`).join()}`,
              ),
          ].join(' '),
        ),
      ),
  }
}

/** Returns a document with the same text that has never been laid out. */
function freshCopy(document: Document): Document {
  return objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const copy = new Document()
      // Empties the new document first, so that it contains nothing but the copied elements.
      copy.takeOut(0, copy.content.length)
      copy.lastSection.settings = document.lastSection.settings
      const elements = document.content.map(element => {
        const copied = element.copy({}, copy)!
        // A section is created for a particular document, so the copy needs its own. Only the
        // settings object is used by both.
        const section = isParagraph(element) ? element.sectPr : undefined
        if (isParagraph(copied) && section instanceof CSectionProps) {
          const copiedSection = new CSectionProps(copy)
          copiedSection.settings = section.settings
          copied.sectPr = copiedSection
        }
        return copied
      })
      copy.putIn(0, elements)
      return copy
    }),
  )
}

/**
 * Expects every line exactly once, in the order of the text. Each has to be inside its column, unless it is the only
 * one there.
 */
function expectInside({ columns, content }: Document): void {
  for (const paragraph of content.filter(isParagraph)) {
    // Parts must follow each other without gaps. A part without lines has a `lastLine` one below
    // its `firstLine` and leaves `next` as it is: parts 0 to 2, 3 to 2 and 3 to 5 give 3, 3 and 6.
    let next = 0
    for (const { firstLine, lastLine, page, column, y } of paragraph.parts) {
      expect(firstLine).toBe(next)
      next = lastLine + 1
      // Page and column number can occur twice if sections follow each other on a page, so the
      // height is compared too. If no column matches, reading `fullLimit` below throws for a part
      // with lines, which also fails the test.
      const holder = columns.find(
        record => record.page === page && record.column === column && record.y <= y + 0.01 && y <= record.fullLimit,
      )
      // A single line at the top of its column may be too tall for it, as moving it on might gain
      // no room.
      const isAlone = firstLine === lastLine && holder?.start.index === paragraph.index
      if (lastLine < firstLine || isAlone) continue
      // The last line reaches furthest down, so it stands for the whole part. Its baseline has to
      // be within the limit, not its lower edge.
      expect(y + paragraph.lines[lastLine]!.baseline).toBeLessThanOrEqual(holder!.fullLimit + 0.01)
    }
    expect(next).toBe(paragraph.lines.length)
    expect(paragraph.lines.at(-1)?.isLast).toBe(true)
  }
}

const isFreeParagraph = (element: BlockElement): boolean => isParagraph(element) && element.pr.KeepNext !== true

/** Expects that a column separates lines that belong together only if it can't end further up without doing so. */
function expectKept({ columns, content }: Document): void {
  // Lists the lines of a column and asks whether its end breaks a rule. If so, each earlier end
  // must break one too, or the layout has missed a better place. Columns that end at a break, have
  // balanced heights or contain a table are skipped.
  columns.forEach((column, i) => {
    const { endsWith, isBalanced, first, last, next } = column
    const elements = content.slice(first, last + 1)
    if (endsWith !== 'full' || isBalanced || !next || !elements.every(isParagraph)) return
    const lines = elements.filter(isParagraph).flatMap(paragraph => {
      const columnPart = paragraph.parts.find(part => part.page === column.page && part.column === column.column)
      // A paragraph without a part in this column adds no lines, since the slice then goes from 0
      // to 0.
      const from = columnPart?.firstLine ?? 0
      return paragraph.lines
        .slice(from, (columnPart?.lastLine ?? -1) + 1)
        .map((_, line) => ({ paragraph, line: from + line }))
    })
    // Tells whether ending the column after this many of its lines would break a rule. The count
    // begins at 1, the line index at 0.
    const separates = (lineCount: number): boolean => {
      const { paragraph, line } = lines[lineCount - 1]!
      const { KeepLines, KeepNext, WidowControl = true } = paragraph.pr
      const linesAfter = paragraph.lines.length - line - 1
      // A group of paragraphs that begins at the top of the column is divided like any other text.
      if (linesAfter === 0) return KeepNext === true && elements.slice(0, paragraph.index - first).some(isFreeParagraph)
      return KeepLines === true || (WidowControl && (line === 0 || linesAfter === 1))
    }
    if (lines.length === 0 || !separates(lines.length)) return
    for (let lineCount = 1; lineCount < lines.length; lineCount++) {
      const { paragraph, line } = lines[lineCount - 1]!
      expect(separates(lineCount), `column ${i} could end behind line ${line} of ${paragraph.index}`).toBe(true)
    }
  })
}

function change(document: Document, paragraph: CParagraph, random: Random): void {
  const flag = random.pick(true, undefined)
  // Picks one of the functions and calls only that one. Breaks and tables go to the cursor, which
  // may have left `paragraph` by then.
  random.pick(
    () => paragraphFields.KeepNext.set(paragraph, flag),
    () => paragraphFields.KeepLines.set(paragraph, flag),
    () => paragraphFields.PageBreakBefore.set(paragraph, flag),
    () => paragraphFields.WidowControl.set(paragraph, random.pick(false, undefined)),
    () => paragraphSection.set(paragraph, random.pick(undefined, smallSection(document, random))),
    () => addToParagraph(document, new CRunBreak(random.pick(BreakKind.Page, BreakKind.Column))),
    () => {
      const table = addInlineTable(document, 2, random.pick(2, 6))
      // Removes the style, because the copied document has its own styles.
      if (table instanceof Table) tableStyle.set(table, undefined)
    },
  )()
}

// In the last seed, text is added after the lines that have been laid out so far.
test.each([0, 1, 2, 3, 4, 5, 124])('seed %i: updated pages are equal to those of a new layout', seed => {
  const random = new Random(seed)
  const document = textDocument('')
  document.lastSection.settings = smallSection(document, random).settings
  const text = 'Words of a paragraph that takes more than one line, and then some more of them.'
  // The lengths vary from 10 characters to the whole text: the first three paragraphs ask for 10,
  // 47 and 84 characters, and the last gets all 79.
  typeTextIn(document, Array.from({ length: 14 }, (_, i) => text.slice(0, 10 + ((i * 37) % 160))).join('\n'))
  for (let step = 0; step < 25; step++) {
    const element = document.content[random.below(document.content.length)]!
    moveCursorToElement(document, element, random.pick('start', 'end'))
    for (let steps = random.below(12); steps > 0; steps--) moveCursorRight(document)
    // 0 and 1 type text, 2 adds a paragraph, 3 deletes, 4 only moves the cursor, and 5 to 7 change
    // a paragraph or do nothing if the element is a table.
    const edit = random.below(8)
    if (edit < 2) typeTextIn(document, random.pick('more words ', 'x', `line\n${text}`, `${text}${text}`))
    else if (edit === 2) addNewParagraph(document)
    else if (edit === 3) {
      for (let steps = random.below(60); steps > 0; steps--) moveCursorLeft(document, { extend: true })
      removeSelected(document, 'backwards')
    } else if (edit === 4) moveCursorToEnd(document)
    else if (isParagraph(element)) change(document, element, random)
    if (random.below(3) === 0) {
      // In this case the next edit happens before the layout is complete.
      collectChanges(document)
      // Fills up to four columns. The changes have to be collected before this, because only
      // collected stretches are laid out.
      for (let slices = random.below(5); slices > 0; slices--) layOutNextColumn(document)
      continue
    }
    finishLayout(document)
    const fresh = freshCopy(document)
    finishLayout(fresh)
    expect(layoutOf(document), `step ${step}, edit ${edit}`).toEqual(layoutOf(fresh))
    expectInside(document)
    expectKept(document)
  }
})
