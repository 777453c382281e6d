/*
 * Checks conditional formats from matching to editing: which cells a rule matches, which bars,
 * colours and icons it produces, and how rules follow cells that are inserted, deleted, copied or
 * filled. Tests fill a small sheet, add rules with addCondFormatRule or directly with
 * `condFormats.add`, and then usually ask cellRules about single cells. In its result, `formats`
 * tells whether rules with a format matched, and `marks` holds bars and icons. Several tests ask
 * again after an edit or an undo, so an outdated result that is kept too long makes them fail.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { MemoryStream } from '../../../common/base/memory-stream'
import { platform } from '../../../common/base/platform'
import { RgbColor } from '../../format/cell-colors'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import {
  c_oZylCfvoType,
  CondFormatIconSet,
  CondFormatOperator,
  CondFormatTimePeriod,
  CondFormatType,
} from '../../format/format-names'
import { serialOfDay } from '../../format/numbers/serial-date'
import { CellRectangle, wholeSheet } from '../cell-rectangle'
import { setTypedText } from '../cells/cell-values'
import { promote } from '../fill/promote'
import { resolveCellFormat } from '../formatting-layers/layers'
import { readData, writeData } from '../history/typed-values'
import { registerRowFilter } from '../lines/filtered-rows'
import { setRowsHidden } from '../lines/sheet-sizes'
import { copyWorksheet, removeWorksheet } from '../book/workbook-sheets'
import { insertColumns, insertRows, removeColumns, removeRows } from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import { replaceTable } from '../tables/table-changes'
import { columnNamesFromHeader } from '../tables/table-column-names'
import { TablePart } from '../tables/table-part'
import { testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { cellRules } from './cell-rules'
import { CondColorScale } from './color-scale'
import {
  addCondFormatRule,
  changeCondFormatRule,
  clearCondFormats,
  FormatScope,
  isInScope,
  nextCondFormatPriority,
} from './cond-format-list'
import { CondFormatRule } from './cond-format-rule'
import { condFormats } from './cond-format-store'
import { CondFormulaElement } from './cond-formula'
import { CondValueObject } from './cond-value-object'
import { CondDataBar, DataBarAxisPosition } from './data-bar'
import { CondIcon, CondIconSet } from './icon-set'

const range = (text: string) => CellRectangle.fromA1(text)!
const formulas = (...texts: string[]) => texts.map(Text => new CondFormulaElement({ Text }))
/**
 * The choice of format doesn't matter: the tests that use it look at the number of matched
 * formats, not at their content.
 */
const dxf = new CellFormat({ num: new CellNumberFormat({ code: '0%' }) })

// Without this, the faked clock of the test about dates would stay in place for later tests.
afterEach(() => vi.restoreAllMocks())

/**
 * Each text is a row, and a vertical bar in it separates cells, so '1 | 2' fills columns A and B.
 */
function sheetWith(...rows: string[]): Worksheet {
  return testWorkbook({ Data: rows }).sheets[0]!
}

/**
 * Enters a text as a user would, so '5' becomes a number. It runs as an action of the history
 * because edits must be recorded there to be undone.
 */
const type = (sheet: Worksheet, row: number, column: number, text: string) =>
  sheet.workbook.history.runAction(0, () => sheet.changeCell(row, column, cell => setTypedText(cell, text)))

const { cellIs, expression, containsText, notContainsText, beginsWith, endsWith, top10, aboveAverage } = CondFormatType
const { between, notBetween, greaterThan, notEqual } = CondFormatOperator

/** Contents of A1:A8. Each case ends with the rows, from 1, that the rule matches. */
const contents = ['3', 'Apple', '-2', '=1/0', '', '3', "'apple pie", 'TRUE']
// The empty A5 counts as 0 in comparisons, so it is between 0 and 3, but it is neither a duplicate
// nor a unique value. The error in A4 satisfies no comparison, not even "not equal", yet it counts
// as a cell that doesn't contain a text. Rankings and averages use the numbers 3, -2 and 3 and
// ignore TRUE. A tenth of three numbers is less than one, so one is taken.
test.each<[string, Partial<CondFormatRule>, number[]]>([
  [
    'a value above 2, with texts and booleans greater than all numbers',
    { type: cellIs, operator: greaterThan, ruleElements: formulas('2') },
    [1, 2, 6, 7, 8],
  ],
  ['a value between two numbers', { type: cellIs, operator: between, ruleElements: formulas('0', '3') }, [1, 5, 6]],
  [
    'a value not between two numbers',
    { type: cellIs, operator: notBetween, ruleElements: formulas('0', '3') },
    [2, 3, 7, 8],
  ],
  [
    'a value other than a text, regardless of case',
    { type: cellIs, operator: notEqual, ruleElements: formulas('"APPLE"') },
    [1, 3, 5, 6, 7, 8],
  ],
  ['a formula with relative references', { type: expression, ruleElements: formulas('A1=A2') }, []],
  ['a formula with an absolute reference', { type: expression, ruleElements: formulas('A1=$A$1') }, [1, 6]],
  ['an invalid formula', { type: expression, ruleElements: formulas(')(') }, []],
  ['a text that contains another one', { type: containsText, text: 'PPLE' }, [2, 7]],
  ["a text that doesn't contain another one", { type: notContainsText, text: 'apple' }, [1, 3, 4, 5, 6, 8]],
  ['a text that begins with another one', { type: beginsWith, text: 'app' }, [2, 7]],
  ['a text that ends with another one', { type: endsWith, ruleElements: formulas('RIGHT(A1,3)="pie"') }, [7]],
  ['blank cells', { type: CondFormatType.containsBlanks }, [5]],
  ['cells that are not blank', { type: CondFormatType.notContainsBlanks }, [1, 2, 3, 4, 6, 7, 8]],
  ['errors', { type: CondFormatType.containsErrors }, [4]],
  ['cells without an error', { type: CondFormatType.notContainsErrors }, [1, 2, 3, 5, 6, 7, 8]],
  ['values that occur more than once', { type: CondFormatType.duplicateValues }, [1, 6]],
  ['values that occur only once', { type: CondFormatType.uniqueValues }, [2, 3, 4, 7, 8]],
  ['the largest number, including equal ones', { type: top10, rank: 1 }, [1, 6]],
  ['the smallest tenth of the numbers, at least one', { type: top10, rank: 10, percent: true, bottom: true }, [3]],
  ['the largest 0 numbers', { type: top10, rank: 0 }, []],
  ['numbers above the average', { type: aboveAverage }, [1, 6]],
  [
    'numbers at least one standard deviation below the average',
    { type: aboveAverage, aboveAverage: false, stdDev: 1 },
    [3],
  ],
  ['a rule without a type', {}, []],
])('a rule matches the right cells: %s', (_name, settings, expected) => {
  const sheet = sheetWith(...contents)
  addCondFormatRule(sheet, new CondFormatRule({ ...settings, dxf, ranges: [range('A1:A8')] }))
  // Rows are counted from 0 by cellRules, but from 1 in the table of cases.
  const matched = contents.flatMap((_content, row) => (cellRules(sheet, row, 0).formats.size > 0 ? row + 1 : []))
  expect(matched).toEqual(expected)
})

// In floating point, the sum of the three values divided by 3 is slightly more than 0.1. An exact
// comparison would therefore find each value below the average.
test('equal numbers are neither above nor below their average', () => {
  const sheet = sheetWith('0.1', '0.1', '0.1')
  for (const isAbove of [true, false]) {
    addCondFormatRule(
      sheet,
      new CondFormatRule({ type: aboveAverage, aboveAverage: isAbove, dxf, ranges: [range('A1:A3')] }),
    )
  }
  expect(cellRules(sheet, 0, 0).formats.size).toBe(0)
})

test('rules about dates are relative to today, and are evaluated again on the next day', () => {
  // A Wednesday.
  const now = vi.spyOn(platform, 'now').mockReturnValue(new Date(2024, 4, 15, 12).getTime())
  const days = [1, 8, 9, 12, 14, 15, 16, 18, 19, 25]
  // A1:A10 contain days in May and A11 the last day of June, which appears as 'next' in the
  // results.
  const sheet = sheetWith(...days.map(day => String(serialOfDay(2024, 5, day))), String(serialOfDay(2024, 6, 30)))
  const matched = (timePeriod: CondFormatTimePeriod) => {
    // Removes the rule of the previous call, so that each period is tested alone.
    sheet.conditionalFormats = []
    const type = CondFormatType.timePeriod
    addCondFormatRule(sheet, new CondFormatRule({ type, timePeriod, dxf, ranges: [range('A1:A11')] }))
    return [...days, 'next'].filter((_day, row) => cellRules(sheet, row, 0).formats.size > 0)
  }
  const { today, yesterday, tomorrow, last7Days, thisWeek, lastWeek, nextWeek, thisMonth, nextMonth } =
    CondFormatTimePeriod
  expect([today, yesterday, tomorrow].map(matched)).toEqual([[15], [14], [16]])
  // The seven days include today, so they begin on the 9th and leave out the 8th.
  expect(matched(last7Days)).toEqual([9, 12, 14, 15])
  // Weeks begin on Sunday: this week lasts from the 12th to the 18th.
  expect([lastWeek, thisWeek, nextWeek].map(matched)).toEqual([
    [8, 9],
    [12, 14, 15, 16, 18],
    [19, 25],
  ])
  expect([thisMonth, nextMonth].map(matched)).toEqual([days, ['next']])
  // Leaves the rule for today on the sheet for the change of day that follows.
  matched(today)
  now.mockReturnValue(new Date(2024, 4, 16, 12).getTime())
  const redrawn: string[] = []
  sheet.workbook.eventBus.handle('cleanCellCache', (_id, ranges) => void redrawn.push(...ranges.map(one => one.toA1())))
  // The edited cell F21 is not in the range of the rule. An edit anywhere in the sheet has to be
  // enough to notice the new day and have the range drawn again.
  type(sheet, 20, 5, '1')
  expect(redrawn).toContain('A1:A11')
  // Row index 6 contains the 16th, which has become today.
  expect(cellRules(sheet, 6, 0).formats.size).toBe(1)
})

const valueObjects = [
  new CondValueObject({ type: c_oZylCfvoType.min }),
  new CondValueObject({ type: c_oZylCfvoType.max }),
]
/**
 * With lengths from 0 to 100 percent, the end of a bar is directly the share of its value between
 * the minimum and the maximum.
 */
const bars = (settings: Partial<CondDataBar> = {}) =>
  new CondFormatRule({
    type: CondFormatType.dataBar,
    ruleElements: [
      new CondDataBar({ valueObjects, minLength: 0, maxLength: 100, color: new RgbColor({ rgb: 1 }), ...settings }),
    ],
    ranges: [range('A1:A3')],
  })
/**
 * Returns beginning, end and axis of the three bars as fractions of the available width. Each of
 * the cells must have a bar.
 */
const barsOf = (sheet: Worksheet) =>
  [0, 1, 2].map(row => {
    const { from, to, axis } = cellRules(sheet, row, 0).marks[0]!.bar!
    return [from, to, axis]
  })

test('a rule that marks every other visible row is updated when rows are hidden', () => {
  const sheet = sheetWith('1', '2', '3', '4', '5')
  // SUBTOTAL with 103 counts the filled cells that are not in hidden rows. The range grows from
  // A$1 down to the current row, so the count is the number of the row among the visible ones, and
  // even numbers match.
  const ruleElements = formulas('MOD(SUBTOTAL(103,A$1:A1),2)=0')
  addCondFormatRule(sheet, new CondFormatRule({ type: expression, dxf, ruleElements, ranges: [range('A1:A5')] }))
  const stripes = () => [0, 1, 2, 3, 4].filter(row => cellRules(sheet, row, 0).formats.size > 0)
  expect(stripes()).toEqual([1, 3])
  setRowsHidden(sheet, true, 1)
  // With the second row hidden, the counts are 1, 1, 2, 3, 4, so the third and fifth rows match.
  // No cell value has changed, so hiding alone has to discard the old results.
  expect(stripes()).toEqual([2, 4])
  sheet.workbook.history.undo()
  expect(stripes()).toEqual([1, 3])
})

test('a new maximum changes all data bars of the column', () => {
  const sheet = sheetWith('0', '5', '10')
  addCondFormatRule(sheet, bars())
  expect(barsOf(sheet)).toEqual([
    [0, 0, undefined],
    [0, 0.5, undefined],
    [0, 1, undefined],
  ])
  const redrawn: string[] = []
  sheet.workbook.eventBus.handle('cleanCellCache', (_id, ranges) => void redrawn.push(...ranges.map(one => one.toA1())))
  type(sheet, 2, 0, '20')
  // 5 was half of the old maximum of 10 and is a quarter of 20.
  expect(barsOf(sheet)[1]).toEqual([0, 0.25, undefined])
  // The edit was in A3, but the whole range has to be drawn again, since the maximum determines
  // the length of the other bars too.
  expect(redrawn).toContain('A1:A3')
})

// The values range from -10 to 10. With an axis, zero is in the middle, and the bar of -10 goes
// from there to the left edge. Without one, bars start at the left edge and -10, the minimum, has
// no length. In both cases 5 ends at 15 / 20 = 0.75.
test.each([
  [
    {},
    [
      [0.5, 0, 0.5],
      [0.5, 0.75, 0.5],
      [0.5, 1, 0.5],
    ],
  ],
  [
    { axisPosition: DataBarAxisPosition.none },
    [
      [0, 0, undefined],
      [0, 0.75, undefined],
      [0, 1, undefined],
    ],
  ],
])('data bars begin where the settings %j place the axis, or at the edge without an axis', (settings, expected) => {
  const sheet = sheetWith('-10', '5', '10')
  addCondFormatRule(sheet, bars(settings))
  expect(barsOf(sheet)).toEqual(expected)
})

test('a colour scale mixes the colours of neighbouring thresholds, and accepts equal and infinite ones', () => {
  const sheet = sheetWith('0', '5', '10')
  // Black, red and white, in the order of the three thresholds.
  const colors = [0, 0xff0000, 0xffffff].map(rgb => new RgbColor({ rgb }))
  const scale = (...values: string[]) =>
    new CondFormatRule({
      type: CondFormatType.colorScale,
      ranges: [range('A1:A3')],
      ruleElements: [
        new CondColorScale({
          colors,
          valueObjects: values.map(val => new CondValueObject({ type: c_oZylCfvoType.num, val })),
        }),
      ],
    })
  // Reads the fill through the formatting layers, the way in which the colour reaches the format
  // of a cell.
  const shown = () =>
    [0, 1, 2].map(row =>
      resolveCellFormat(sheet.formattingLayers, sheet, row, 0)
        ?.fill?.fgColor?.getRgb(sheet.workbook.theme)
        ?.toString(16),
    )
  const { id = '' } = addCondFormatRule(sheet, scale('0', '10', '20'))
  // 5 is halfway between 0 and 10, so red is half of ff, rounded up to 80. The value 10 is exactly
  // on the second threshold and gets pure red.
  expect(shown()).toEqual(['0', '800000', 'ff0000'])
  changeCondFormatRule(sheet, id, scale('5', '5', '5'))
  // With three equal thresholds there is no distance to divide by. A value below them gets the
  // first colour, and one that reaches them gets the last.
  expect(shown()).toEqual(['0', 'ffffff', 'ffffff'])
  // One threshold is too large for a number, one is an invalid formula, and the order is wrong.
  // The colours are left open here; what counts is that none of the cells makes the calculation
  // throw.
  changeCondFormatRule(sheet, id, scale('1e999', 'SUM(', '-3'))
  expect(shown()).toHaveLength(3)
})

test('icons depend on the threshold that is reached, and can be reversed or chosen one by one', () => {
  const sheet = sheetWith('0', '33', '100')
  const iconsOf = (settings: Partial<CondIconSet>) => {
    sheet.conditionalFormats = []
    // No thresholds are given, so the set has to supply its own. 33 already reaches the second
    // one.
    const ruleElements = [new CondIconSet({ iconSet: CondFormatIconSet['3Arrows'], ...settings })]
    addCondFormatRule(
      sheet,
      new CondFormatRule({ type: CondFormatType.iconSet, ruleElements, ranges: [range('A1:A3')] }),
    )
    return [0, 1, 2].map(row => cellRules(sheet, row, 0).marks[0]?.icon?.index)
  }
  expect(iconsOf({})).toEqual([0, 1, 2])
  expect(iconsOf({ reverse: true })).toEqual([2, 1, 0])
  // The list has an entry for the first two icons only. The first is a deliberate gap, and the
  // third cell falls back to the arrow of the set.
  const customIcons = [CondFormatIconSet.NoIcons, CondFormatIconSet['5Boxes']].map(
    iconSet => new CondIcon({ iconSet, iconId: 4 }),
  )
  expect(iconsOf({ customIcons })).toEqual([undefined, 4, 2])
})

test('a rule with a higher priority can stop later rules, including data bars', () => {
  const sheet = sheetWith('0', '5', '10')
  const stopping = new CondFormatRule({
    type: cellIs,
    operator: greaterThan,
    ruleElements: formulas('$C$1'),
    ranges: [range('A1:A3')],
    dxf,
    priority: 1,
    stopIfTrue: true,
  })
  addCondFormatRule(sheet, bars().with({}))
  // Added after the data bars, but its priority of 1 puts it before them.
  const { id = '' } = addCondFormatRule(sheet, stopping)
  expect(nextCondFormatPriority(sheet)).toBe(2)
  const marks = () => [0, 1, 2].map(row => cellRules(sheet, row, 0).marks.length)
  // C1 is empty and counts as 0, so 5 and 10 are greater and lose their bars, while 0 keeps its
  // bar.
  expect(marks()).toEqual([1, 0, 0])
  type(sheet, 0, 2, '5')
  // C1 is now 5, which 5 itself doesn't exceed, so the bar in A2 returns.
  expect(marks()).toEqual([1, 1, 0])
  // Takes A3 out of the stopping rule alone, so the data bars still cover A3 and appear there
  // again.
  clearCondFormats(
    sheet,
    [range('A3')],
    sheet.conditionalFormats.filter(rule => rule.id === id),
  )
  expect(marks()).toEqual([1, 1, 1])
  sheet.workbook.history.undo()
  expect(marks()).toEqual([1, 1, 0])
})

test('rules are found by scope, and reach other users with all their data', () => {
  const sheet = sheetWith('Name', '1', '2')
  const { workbook, selection } = sheet
  const ref = range('A1:A3')
  const columns = columnNamesFromHeader(sheet, ref)
  replaceTable(sheet, undefined, new TablePart({ ref, displayName: 'Sales', columns }))
  const rule = addCondFormatRule(sheet, bars().with({ ranges: [range('A3:B3')] }))
  const inScopes = () =>
    [FormatScope.selection, FormatScope.table, FormatScope.pivot, FormatScope.sheet].map(scope =>
      isInScope(workbook, rule, scope),
    )
  // The selection is still at the top of the sheet, which is in the table but not in A3:B3.
  expect(inScopes()).toEqual([false, true, false, true])
  selection.reset(range('B3:C9'))
  // The new selection touches the rule in B3, but it is outside the table in A1:A3, so the table's
  // scope no longer applies.
  expect(inScopes()).toEqual([true, false, false, true])
  // A table given by name is found whatever the selection is, and regardless of case.
  expect(isInScope(workbook, rule, FormatScope.table, 'sales')).toBe(true)

  const stream = new MemoryStream()
  writeData(stream, rule)
  const received = readData(new BinaryStreamReader(stream.getData()))
  // The class is compared as well as the content, because the reader has to create a real rule
  // with its data bar, not a plain object.
  expect(received instanceof CondFormatRule && received.isEqual(rule)).toBe(true)
})

test('rows and columns inserted directly after cells with a conditional format also get it', () => {
  const sheet = sheetWith('1 | 2', '3 | 4', '5 | 6')
  condFormats.add(sheet, new CondFormatRule({ type: top10, dxf, ranges: [range('A1:B2'), range('D3')] }))
  const cells = () => sheet.conditionalFormats[0]!.ranges!.map(each => each.toA1()).sort()
  // The arguments are the first and the last new row, counted from 0, so two rows are inserted.
  // They come directly after A1:B2, which grows, while D3 just moves down.
  insertRows(sheet, 2, 3)
  expect(cells()).toEqual(['A1:B4', 'D5'])
  insertColumns(sheet, 2)
  expect(cells()).toEqual(['A1:C4', 'E5'])
  // The new row is directly below E5, but this single cell doesn't grow.
  insertRows(sheet, 5)
  expect(cells()).toEqual(['A1:C4', 'E5'])
  // One step for each of the three insertions.
  for (let steps = 0; steps < 3; steps++) sheet.workbook.history.undo()
  expect(cells()).toEqual(['A1:B2', 'D3'])
})

// A1048576 is the last row of a sheet. As a relative reference seen from A1 it means "one row up",
// wrapped around the edge, so in A2 the rule reads A1. XFD is the last column and does the same
// sideways. The last case adds an absolute reference, which has to move with insertions instead.
test.each([
  ['A1=A1048576', 'A1:A4'],
  ['A1=A1048576', 'A:A'],
  ['A1=XFD1', 'A1:D1'],
  ['AND(A1=A1048576,$F$9="")', 'A1:A4'],
])('the rule %s compares each cell of %s with the one before, also after insertions before it', (text, cells) => {
  const sheet = sheetWith()
  const { c1, r1, c2, r2 } = range(cells)
  sheet.workbook.history.runAction(0, () =>
    [1, 1, 2, 2].forEach((value, i) => sheet.changeCell(r2 && i, c2 && i, cell => setTypedText(cell, `${value}`))),
  )
  condFormats.add(
    sheet,
    new CondFormatRule({
      type: expression,
      dxf,
      ranges: [new CellRectangle(c1, r1, c2, r2)],
      ruleElements: formulas(text),
    }),
  )
  const matches = () => {
    const found: number[] = []
    // Visits existing cells only, because one of the ranges is an entire column.
    sheet.visitExistingCells(
      wholeSheet,
      (_, row, column) => void found.push(cellRules(sheet, row, column).formats.size),
    )
    return found
  }
  // The values are 1, 1, 2, 2, so the second and the fourth equal the one before. The first is
  // compared with the empty cell at the opposite edge.
  expect(matches()).toEqual([0, 1, 0, 1])
  insertRows(sheet, 0)
  insertColumns(sheet, 0)
  // The cells have moved away from the edge, so the reference to the previous cell no longer
  // wraps. After the removals below it has to wrap again.
  expect(matches()).toEqual([0, 1, 0, 1])
  removeRows(sheet, 0)
  removeColumns(sheet, 0)
  expect(matches()).toEqual([0, 1, 0, 1])
  // The second of the four cells
  type(sheet, r2 && 1, c2 && 1, '2')
  // The values are now 1, 2, 2, 2.
  expect(matches()).toEqual([0, 0, 1, 1])
})

test('a rule for two cells still compares each with the one above after the row above them was deleted', () => {
  const sheet = sheetWith('Head', '1', '1')
  condFormats.add(
    sheet,
    new CondFormatRule({ type: expression, ranges: [range('A2:A3')], ruleElements: formulas('A2=A1') }),
  )
  removeRows(sheet, 0)
  // The reference one row up from the new first row wraps to the last row. If it became a
  // reference error instead, A2 could no longer be compared with A1.
  expect(sheet.conditionalFormats[0]?.formulas).toEqual(['A1=A1048576'])
})

test('copied cells get a conditional format of their own', () => {
  const sheet = testWorkbook({ Sheet1: ['1', '2', '3'] }).sheets[0]!
  const ruleElements = formulas('A1>1')
  condFormats.add(sheet, new CondFormatRule({ type: expression, dxf, ruleElements, ranges: [range('A1:A3')] }))
  // The target is row index 2, so the copies go to A3:A4 and overwrite A3, which was part of the
  // source.
  moveBlock(sheet, range('A2:A3'), { row: 2, column: 0 }, { isCopy: true })
  const rules = sheet.conditionalFormats.map(({ ranges = [], ruleElements: [element] = [] }) => {
    return [ranges.map(cells => cells.toA1()).join(), element instanceof CondFormulaElement && element.Text]
  })
  // The old rule loses the overwritten A3, and the new one has its formula rewritten for its own
  // first cell, A3.
  expect(rules).toEqual([
    ['A1:A2', 'A1>1'],
    ['A3:A4', 'A3>1'],
  ])
})

// The count is measured from the first row or column of the source, not from its end: 4 from row 2
// reaches row 6, -1 reaches row 1, and 2 from column B reaches D. C4 has its own rule, which
// leaves a gap in the cells filled below. When filling above, B1 becomes the first cell, so the
// formula is rewritten for it.
test.each<[direction: string, isVertical: boolean, count: number, cells: string, formula: string]>([
  ['below', true, 4, 'B2:C3,B4,B5:C6', 'B2>1'],
  ['above', true, -1, 'B1:C3', 'B1>1'],
  ['beside', false, 2, 'B2:D3', 'B2>1'],
])('cells filled %s others continue their rules, but keep their own', (_direction, isVertical, count, cells, text) => {
  const sheet = sheetWith('', '| 1 | 2', '| 3 | 4')
  const add = (address: string, formula: string) =>
    condFormats.add(
      sheet,
      new CondFormatRule({ type: expression, dxf, ruleElements: formulas(formula), ranges: [range(address)] }),
    )
  add('B2:C3', 'B2>1')
  add('C4', 'C4>2')
  promote(sheet.getRangeByAddress('B2:C3')!, isVertical, count)
  const rules = () =>
    sheet.conditionalFormats.map(rule => [rule.ranges?.map(part => part.toA1()).join(), ...rule.formulas])
  expect(rules()).toEqual([
    [cells, text],
    ['C4', 'C4>2'],
  ])
  // The fill and the changes to its rules have to be a single step.
  sheet.workbook.history.undo()
  expect(rules()[0]).toEqual(['B2:C3', 'B2>1'])
})

test('filling again continues a rule in columns that it covers in several parts', () => {
  const sheet = sheetWith('1 | 2', '3 | 4', '5 | 6')
  const ranges = ['A1:B1', 'A2', 'A3:B3'].map(range)
  condFormats.add(sheet, new CondFormatRule({ type: expression, dxf, ruleElements: formulas('A1>1'), ranges }))
  promote(sheet.getRangeByAddress('A1:B3')!, true, 4)
  // Column A is covered in all three source rows, although by separate parts, so the rule
  // continues there. In column B the second row is missing, so it doesn't.
  expect(sheet.conditionalFormats[0]?.ranges?.map(part => part.toA1())).toEqual(['A1:B1', 'A2', 'A3:B3', 'A4:A5'])
})

// The second row is hidden by the filter in both cases. In the first, the filled area stays in one
// piece across it. In the second, the missing A2 doesn't count as a gap in the source, so the rule
// still continues to A4.
test.each([
  ['is not divided by each hidden row', ['A1'], 'A1', ['A1:A4']],
  ['can be missing in hidden rows', ['A1', 'A3'], 'A1:A3', ['A1', 'A3:A4']],
])('a rule that continues in a filtered list %s', (_case, cells, source, filled) => {
  const sheet = sheetWith('1', '2', '3', '4')
  // The filter is shared by the whole engine. Registering returns the previous one, which is put
  // back before the check below, so a failed check can't leave this one active.
  const before = registerRowFilter((_, row) => row === 1)
  setRowsHidden(sheet, true, 1)
  const ranges = cells.map(range)
  condFormats.add(sheet, new CondFormatRule({ type: expression, dxf, ruleElements: formulas('A1>1'), ranges }))
  promote(sheet.getRangeByAddress(source)!, true, 3)
  registerRowFilter(before)
  expect(sheet.conditionalFormats[0]?.ranges?.map(part => part.toA1())).toEqual(filled)
})

test('formulas of rules work again when a removed or copied sheet comes back', () => {
  const workbook = testWorkbook({ Data: ['1', '2', '3'], Other: [] })
  const { history, sheets } = workbook
  const [sheet] = sheets as [Worksheet]
  condFormats.add(
    sheet,
    new CondFormatRule({ type: expression, dxf, ruleElements: formulas('A1>1'), ranges: [range('A1:A3')] }),
  )
  const matched = (on: Worksheet) => [0, 1, 2].filter(row => cellRules(on, row, 0).formats.size > 0)
  removeWorksheet(workbook, 0)
  history.undo()
  // The formula must read its own sheet again after the undo, and its text must not have turned
  // into a reference error.
  expect([matched(sheet), sheet.conditionalFormats[0]!.formulas]).toEqual([[1, 2], ['A1>1']])
  // A correct first result is not enough: the restored formula also has to notice later edits.
  type(sheet, 0, 0, '5')
  expect(matched(sheet)).toEqual([0, 1, 2])
  copyWorksheet(workbook, sheet, { position: 1 })
  history.undo()
  history.redo()
  // The copy was made after A1 became 5, so all three of its cells match.
  expect(matched(sheets[1]!)).toEqual([0, 1, 2])
})

test('a rule that reads another sheet works again when undo brings this sheet back before anything was drawn', () => {
  const workbook = testWorkbook({ Limits: ['2'], Data: ['1', '3'] })
  // Kept in a variable because the index of this sheet changes while the other one is removed.
  const sheet = workbook.sheets[1]!
  condFormats.add(
    sheet,
    new CondFormatRule({ type: expression, dxf, ruleElements: formulas('A1>Limits!$A$1'), ranges: [range('A1:A2')] }),
  )
  const matched = () => [0, 1].filter(row => cellRules(sheet, row, 0).formats.size > 0)
  expect(matched()).toEqual([1])
  removeWorksheet(workbook, 0)
  // Nothing asks for a result between removal and undo, so the rule is not evaluated while the
  // sheet it reads is absent. It still has to find this sheet again and compare with the limit of
  // 2.
  workbook.history.undo()
  expect(matched()).toEqual([1])
})
