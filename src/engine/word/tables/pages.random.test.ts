/*
 * Checks how tables are laid out over pages, mainly by comparing a layout that was updated after
 * an edit with the layout of a separate copy. The random test builds rows from a seed and then
 * types, deletes or changes formatting step by step. It lays out the container before and after
 * each edit, so the update starts from the state that the earlier pass left in rows and
 * paragraphs. `layoutOf` makes two results comparable, and `expectWhole` checks rules that a
 * comparison can't, since two equal layouts could share a mistake.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { moveCursorToEnd, moveCursorToStart } from '../blocks/container-cursor'
import { recalculateContainer } from '../blocks/container-layout'
import { paragraphsOf } from '../blocks/container-selection'
import { typeTextIn } from '../blocks/container-typing'
import { removeSelected } from '../blocks/enter-and-delete'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { CellTextDirection, VAlign } from '../text/props/cell-props'
import { CParagraphSpacing } from '../text/props/indent-spacing'
import { CTableRowHeight, HRule } from '../text/props/shading-border-measure'
import { TableLayout } from '../text/props/table-props'
import { cellFields, rowFields } from './row-cell-changes'
import type { Table } from './table'
import { tableFields } from './table-changes'
import { headingRows } from './heading-rows'
import { copyTable } from './table-content'
import { ownCells, updateStructure } from './table-structure'
import { textTable } from './table.test-model'

beforeAll(() => {
  installTestFonts('gg')
  const table = textTable(['abc xyz;Words'])
  for (let i = 0; i < 3; i++) recalculateContainer(containerOf(table.parent)!)
})

const words = 'some words of a text that takes more than a line in a narrow cell'.split(' ')

/** Returns rows in three columns, some with merged cells. */
function randomRows(random: Random): readonly string[] {
  // Two of the three limits are 4, so many texts have at most three words, and some are empty. The
  // limit of 30 gives texts that can fill several lines.
  const text = (): string =>
    Array.from({ length: random.below(random.pick(4, 4, 30)) }, () => random.pick(...words)).join(' ')
  // Tells which columns can be continued by `^` in the next row. It is reset after a row with a
  // cell of span 2, because the cells below it would have other columns.
  let above: readonly boolean[] = [false, false, false]
  return Array.from({ length: 3 + random.below(6) }, (_, row) => {
    if (random.below(5) === 0) {
      above = [false, false, false]
      return `${text()}>2;${text()}`
    }
    const cells = Array.from({ length: 3 }, (__, i) => (row > 0 && above[i] && random.below(4) === 0 ? '^' : text()))
    // This also holds below a `^`, so a merged cell can run through several rows.
    above = [true, true, true]
    return cells.join(';')
  })
}

/** Returns the positions of all pages, rows and lines, to compare two layouts. */
function layoutOf(table: Table): unknown {
  // Rounding keeps tiny differences in floating-point sums, which depend on the order of
  // calculation, from counting as different layouts.
  const round = (length: number): string => length.toFixed(3)
  return {
    pages: table.layout.parts.map(({ first, last, isSplit, bottom }) => [first, last, isSplit, round(bottom)].join()),
    rows: table.rows.map(row =>
      [row.firstPart, ...row.parts.map(({ y, height }) => `${round(y)}+${round(height)}`)].join(),
    ),
    lines: ownCells(table).map(({ content }) =>
      paragraphsOf(content).map(paragraph =>
        paragraph.parts.flatMap(({ y, page, firstLine, lastLine }) =>
          paragraph.lines
            .slice(firstLine, lastLine + 1)
            .map(
              ({ top, ranges }) =>
                `${page}: ${round(y + top)} ${ranges.map(({ start, end }) => `${start}-${end}`).join()}`,
            ),
        ),
      ),
    ),
  }
}

/** Checks that every line is on a page once, in order, and inside the part of its cell on that page. */
function expectWhole(table: Table): void {
  const { layout, rows } = table
  let next = 0
  layout.parts.forEach((page, index) => {
    // A part with `last` before `first` holds no rows of its own, so it doesn't change which row
    // is expected next.
    if (page.last < page.first) return
    expect(page.first).toBe(next)
    expect(page.isContinued).toBe(index > 0 && layout.parts[index - 1]!.isSplit)
    // A split row is the last one here and also the first one of the next part. With `last` 2, the
    // next part must begin at row 2 if the row is split, and at row 3 otherwise.
    next = page.isSplit ? page.last : page.last + 1
    const home = headingRows(table)[0]?.firstPart
    // A heading can be repeated only in parts after the one where its first row was placed.
    // Without heading rows `home` is undefined, and the check fails too.
    if (page.headingTop !== undefined) expect(home).toBeLessThan(index)
  })
  expect(next).toBe(rows.length)
  for (const cell of ownCells(table)) {
    if (cell.content.transform) continue
    for (const paragraph of paragraphsOf(cell.content)) {
      let line = 0
      for (const { firstLine, lastLine, page, y } of paragraph.parts) {
        expect(firstLine).toBe(line)
        // `lastLine` is inclusive. A part without lines has a `lastLine` one below its
        // `firstLine`, so the expected line stays the same.
        line = lastLine + 1
        if (lastLine < firstLine) continue
        const shown = layout.parts.findIndex(part => part.page === page)
        // A merged cell that began in an earlier part starts here at the first row of this part,
        // otherwise at its own row.
        const top = Math.max(cell.row!.index, layout.parts[shown]!.first)
        // The parts of a row are counted from its `firstPart`: a row with `firstPart` 1 has its
        // piece for table part 2 in `parts[1]`.
        expect(y).toBeGreaterThan(rows[top]!.parts[shown - rows[top]!.firstPart]!.y - 0.01)
      }
      expect(line).toBe(paragraph.lines.length)
      expect(paragraph.lines.at(-1)?.isLast).toBe(true)
    }
  }
}

/**
 * Changes one random property of a row, a cell or the table. Numbers without a branch of their
 * own, and two thirds of the draws of 5, end in the last branch, which sets `KeepNext` separately
 * for each paragraph of the row.
 */
function format(table: Table, random: Random): void {
  const row = table.rows[random.below(table.rows.length)]!
  const cell = row.cells[random.below(row.cells.length)]!
  const chosen = random.below(9)
  if (chosen === 0) rowFields.CantSplit.set(row, random.pick(true, undefined))
  else if (chosen === 1) {
    const HRuleOf = random.pick(HRule.AtLeast, HRule.Exact, HRule.Auto)
    rowFields.Height.set(row, new CTableRowHeight({ Value: 5 + random.below(20), HRule: HRuleOf }))
  } else if (chosen === 2) rowFields.TableHeader.set(table.rows[0]!, random.pick(true, undefined))
  else if (chosen === 3) cellFields.VAlign.set(cell, random.pick(VAlign.Top, VAlign.Center, VAlign.Bottom))
  else if (chosen === 8) row.setBefore(random.below(2))
  else if (chosen === 4) tableFields.TableCellSpacing.set(table, random.pick(undefined, 1))
  else if (chosen === 5 && random.below(3) === 0)
    cellFields.TextDirection.set(cell, random.pick(CellTextDirection.tbrl, undefined))
  else
    for (const paragraph of row.cells.flatMap(({ content }) => paragraphsOf(content))) {
      paragraphFields.KeepNext.set(paragraph, random.pick(true, undefined))
    }
}

test('a row that does not fit on a page stays off it when the page is laid out twice', () => {
  const table = textTable(['one', 'two'], {}, { frame: { x: 0, y: 0, xLimit: 150, yLimit: 7 } })
  tableFields.TableLayout.set(table, TableLayout.Fixed)
  recalculateContainer(containerOf(table.parent)!)
  const rowsOnFirst = (): number => table.layout.parts[0]!.last
  expect(rowsOnFirst()).toBe(0)
  typeTextIn(ownCells(table)[0]!.content, 'x')
  // Calls the layout of the first part directly. The second pass finds the row positions that the
  // first one stored, and must not take them as a reason to pull the second row up.
  for (let i = 0; i < 2; i++) table.recalculatePart(0, table.placement)
  expect(rowsOnFirst()).toBe(0)
})

test('adding and removing a line leaves all rows where they were, also at the end of a page', () => {
  const rows = Array.from({ length: 12 }, (_, row) => `row ${row}`)
  // Twelve heights in steps of 0.5 mm move the end of the page to different places within a row.
  for (let height = 30; height < 36; height += 0.5) {
    const table = textTable(rows, {}, { frame: { x: 0, y: 0, xLimit: 150, yLimit: height } })
    const texts = ownCells(table).map(({ content }) => content)
    // Space after a paragraph, which needs no room at the end of a page.
    const spacing = new CParagraphSpacing({ After: 2 })
    for (const paragraph of texts.flatMap(paragraphsOf)) paragraphFields.Spacing.set(paragraph, spacing)
    const content = texts[0]!
    const layOut = (): unknown => (recalculateContainer(containerOf(table.parent)!), layoutOf(table))
    const before = layOut()
    moveCursorToEnd(content)
    typeTextIn(content, '\n')
    // This layout in between is needed: without it the line would be gone again before any layout
    // had seen it.
    layOut()
    removeSelected(content, 'backwards')
    expect(layOut()).toEqual(before)
  }
})

test.each(Array.from({ length: 8 }, (_, seed) => seed))('seed %i: an updated layout equals a new one', seed => {
  const random = new Random(seed)
  // Seeds 0 and 4 get a very high page, the others a limit from 20 to 79, which makes rows split
  // and move.
  const yLimit = seed % 4 === 0 ? 1000 : 20 + random.below(60)
  const table = textTable(randomRows(random), {}, { frame: { x: 5, y: 5, xLimit: 65, yLimit } })
  const container = containerOf(table.parent)!
  for (let step = 0; step < 25; step++) {
    recalculateContainer(container)
    const cells = ownCells(table)
    const cell = cells[random.below(cells.length)]!
    // Values 0 to 2 type text, 3 and 4 delete up to 19 times, and 5 changes formatting.
    const edit = random.below(6)
    if (edit < 5) {
      if (random.below(2) === 0) moveCursorToEnd(cell.content)
      else moveCursorToStart(cell.content)
      if (edit < 3)
        typeTextIn(
          cell.content,
          random.pick('x', 'more words ', 'line\nline', 'a much longer text than there was before '),
        )
      else for (let i = random.below(20); i > 0; i--) removeSelected(cell.content, random.pick('backwards', 'forwards'))
    } else format(table, random)
    recalculateContainer(container)
    const fresh = copyTable(table, {}, container)!
    updateStructure(fresh)
    const { placement } = table
    for (let page = 0; ; page++) {
      // Only the first part begins where the table does; later ones begin at the top of the
      // container.
      const y = page === 0 ? placement.y : container.y
      if (fresh.recalculatePart(page, { ...placement, y, page }) & 1) break
      // Makes a layout that never reports its end fail instead of running forever.
      expect(page).toBeLessThan(200)
    }
    const after = `step ${step}, edit ${edit}`
    expect(layoutOf(table), after).toEqual(layoutOf(fresh))
    expectWhole(table)
  }
})
