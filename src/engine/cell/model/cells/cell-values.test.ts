/*
 * Checks what a cell contains and shows after typing, setting runs, fonts, styles or values, and
 * whether the history can take these changes back and repeat them. `change` runs one step as one
 * action on the active sheet, and `read` looks at the result without creating a cell.
 * `describeWorkbook` turns a workbook into a comparable description, so that states before a
 * change, after undo and after redo can be compared as a whole. Locale, formula language and cell
 * seams apply to the whole engine, not to one workbook, so the engine is reset before each test.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../../common/base/reset-engine'
import { CellFont } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { CellStyle } from '../../format/cell-styles'
import { findLocale, setCurrentLocale } from '../../format/numbers/locales'
import { DefaultStyles } from '../../format/style-cache'
import { formatProperties } from '../../format/style-manager'
import { setFormulaTranslation } from '../../formula/text/formula-language'
import { CellRectangle } from '../cell-rectangle'
import type { Workbook } from '../workbook'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Cell } from './cell'
import { TextRun } from './cell-access'
import { setFormatPart } from './cell-changes'
import { changeRunFonts, setCellFont, setStyleName, transformRuns } from './cell-fonts'
import { cellSeams, registerCellSeams } from './cell-seams'
import { CellValue, CellValueData, MaxCellTextLength } from './cell-value'
import { setRuns, setTypedText, setValueData } from './cell-values'
import { displayedText, editedText } from './displayed-text'

beforeEach(resetEngine)

/** Changes a cell, by default A1, in an action of its own, as a user command does. */
function change(workbook: Workbook, step: (cell: Cell) => void, address = 'A1'): void {
  const { r1, c1 } = CellRectangle.fromA1(address)!
  // Each call is an action of its own, so one `undo` takes back exactly one effective call of
  // `change`.
  workbook.history.runAction(0, () => workbook.activeSheet!.changeCell(r1, c1, step))
}

/**
 * Passes undefined to `step` if the cell doesn't exist, which tests use to see that nothing was
 * created.
 */
function read<Result>(workbook: Workbook, step: (cell: Cell | undefined) => Result, address = 'A1'): Result {
  const { r1, c1 } = CellRectangle.fromA1(address)!
  return workbook.activeSheet!.visitCell(r1, c1, step)
}

describe('in a language with a decimal comma', () => {
  // Runs after the `beforeEach` of the whole file, so the reset doesn't discard the language set
  // here.
  beforeEach(() => {
    setCurrentLocale(findLocale(1031)!)
    setFormulaTranslation({ trueWord: 'WAHR', falseWord: 'FALSCH', errors: { na: '#NV' } })
  })

  // The stored value doesn't depend on the language: "#nv" becomes the error "#N/A" and is only
  // displayed as "#NV". "1,5" is the number 1.5, whereas "1.5 x" stays a text. A lone apostrophe
  // gives an empty text, and a lone "=" is no formula.
  test.each<[typed: string, value: CellValue, code: string, shown: string]>([
    ['12', CellValue.number(12), 'General', '12'],
    ['1,5', CellValue.number(1.5), 'General', '1,5'],
    ['5%', CellValue.number(0.05), '0%', '5%'],
    ['29.2.2020', CellValue.number(43890), 'dd/mm/yyyy', '29.02.2020'],
    ['wahr', CellValue.bool(true), 'General', 'WAHR'],
    ['#nv', CellValue.error('#N/A'), 'General', '#NV'],
    ["'007", CellValue.text('007'), 'General', '007'],
    ["'", CellValue.text(''), 'General', ''],
    ['1.5 x', CellValue.text('1.5 x'), 'General', '1.5 x'],
    ['=', CellValue.text('='), 'General', '='],
  ])(
    'typing %s sets the value and the number format, and the editor shows a text that gives the same',
    (typed, value, code, shown) => {
      const workbook = testWorkbook()
      change(workbook, cell => setTypedText(cell, typed))
      // A cell without a number format is reported as "General", so the table needs no undefined.
      const cellNow = () =>
        read(workbook, cell => [cell!.value, cell!.format?.num?.code ?? 'General', displayedText(cell!)])
      expect(cellNow()).toEqual([value, code, shown])
      // Typing the text of the cell editor again must not change anything.
      const before = describeWorkbook(workbook)
      // The editor's text must lead back to the same value and format. If it did not, this step
      // would add a second point to the history.
      change(workbook, cell => setTypedText(cell, editedText(cell)))
      expect(describeWorkbook(workbook)).toBe(before)
      expect(workbook.history.points).toHaveLength(1)
    },
  )
})

const typed = (text: string) => (cell: Cell) => setTypedText(cell, text)
const codeOfCell = (cell: Cell | undefined) => cell?.format?.num?.code
/**
 * A copy of the default font, so that this run font has the default size and the other default
 * properties, not just bold. It is changed before `share` is called.
 */
const bold = DefaultStyles.font.copy()
bold.bold = true
bold.share()
/**
 * Sets nothing but the size, so tests recognize this font by the 20.
 */
const red = new CellFont({ size: 20 }).share()

test('typing keeps the number format of the cell, and in the text format everything is text', () => {
  const workbook = testWorkbook()
  const withCode = (code: string) => (cell: Cell) =>
    void setFormatPart(cell, formatProperties.num, new CellNumberFormat({ code }))
  change(workbook, withCode('0.000'))
  // "$5" would bring a currency format into a fresh cell. Here the cell already has "0.000", which
  // stays, and just the number 5 is taken over.
  change(workbook, typed('$5'))
  expect(read(workbook, cell => [cell!.number, codeOfCell(cell)])).toEqual([5, '0.000'])
  change(workbook, withCode('@'))
  // In the format "@" neither numbers, formulas nor booleans are recognized; each text is stored
  // as typed.
  for (const text of ['12', '=1+1', 'TRUE']) {
    change(workbook, typed(text))
    expect(read(workbook, cell => cell!.value)).toEqual(CellValue.text(text))
  }
})

// The second text brings its own format if it is of another kind than the first: a date replaces
// "$", and a time replaces a date. A plain 7 keeps the date format and shows as the seventh day,
// 1/7/1900. Within the same kind the old format stays, so "9:30:15" shows as "9:30" after "8:30".
// "€20" after "£ 5" changes the symbol but keeps the space, and "£20" after "£ 5.25" keeps the two
// decimals.
test.each([
  ['$5', '1/2/2020', '1/2/2020'],
  ['5%', '1/2/2020', '1/2/2020'],
  ['1/2/2020', '$5', '$5'],
  ['$5', '12%', '12%'],
  ['1,200', '7.5%', '7.50%'],
  ['1/2/2020', '7', '1/7/1900'],
  ['1/2/2020', '1/2/2020 10:00', '1/2/2020'],
  ['00:10.9', '0:10.98', '00:10.98'],
  ['8:30', '9:30:15', '9:30'],
  ['1/2/2020', '10:00', '10:00'],
  ['10:00', '1/2/2020', '1/2/2020'],
  ['£ 5', '€20', '€ 20'],
  ['£ 5.25', '£20', '£ 20.00'],
])('after %s, typing %s into the same cell shows %s', (first, second, shown) => {
  const workbook = testWorkbook()
  change(workbook, typed(first))
  change(workbook, typed(second))
  expect(read(workbook, cell => displayedText(cell!))).toBe(shown)
  // The second entry may have changed both value and format. One undo must restore both, or the
  // first text wouldn't be displayed again.
  workbook.history.undo()
  expect(read(workbook, cell => displayedText(cell!))).toBe(first)
})

test('a typed fraction is a number in a cell that shows fractions', () => {
  const workbook = testWorkbook()
  // The leading "0 " makes this a fraction and gives the cell the format "# ?/?". The later texts
  // rely on it: "5/4" then becomes 1.25 instead of something else, and the format stays.
  change(workbook, typed('0 1/4'))
  const values = ['1/2', '-3/4', '5/4', '2 1/2'].map(text => {
    change(workbook, typed(text))
    return read(workbook, cell => [cell!.number, codeOfCell(cell)].join(' '))
  })
  expect(values).toEqual(['0.5 # ?/?', '-0.75 # ?/?', '1.25 # ?/?', '2.5 # ?/?'])
})

test('an apostrophe in front makes a text, until something is typed without one', () => {
  const workbook = testWorkbook()
  // Returns the content together with the mark for a leading apostrophe, which belongs to the
  // format and not to the text.
  const prefixed = () => read(workbook, cell => [cell!.number ?? cell!.text, cell!.format?.quotePrefix])
  change(workbook, typed("'=1"))
  expect(prefixed()).toEqual(['=1', true])
  change(workbook, typed('7'))
  expect(prefixed()).toEqual([7, undefined])
  // The apostrophe is a run of its own. It disappears from the runs and sets the mark, while "0"
  // and "8" stay separate because their fonts differ. Number and text are undefined for a cell
  // with runs.
  change(workbook, cell => setRuns(cell, [new TextRun("'", bold), new TextRun('0'), new TextRun('8', bold)]))
  expect(prefixed()).toEqual([undefined, true])
  expect(read(workbook, cell => cell!.runs!.map(({ text }) => text))).toEqual(['0', '8'])
  // Nothing is left after the apostrophe, so the cell gets an empty plain text instead of an empty
  // list of runs.
  change(workbook, cell => setRuns(cell, [new TextRun("'", bold)]))
  expect(prefixed()).toEqual(['', true])
})

test('a text that is too long for a cell is cut off', () => {
  const workbook = testWorkbook()
  const long = 'x'.repeat(MaxCellTextLength + 5)
  change(workbook, typed(long))
  expect(read(workbook, cell => cell!.text!.length)).toBe(MaxCellTextLength)
  // The limit applies to all runs together: the first uses one character, so 32,766 remain for the
  // second.
  change(workbook, cell => setRuns(cell, [new TextRun('a', bold), new TextRun(long)]))
  expect(read(workbook, cell => cell!.runs!.map(({ text }) => text.length))).toEqual([1, MaxCellTextLength - 1])
})

describe('a text with several fonts', () => {
  test('becomes plain text if all runs have the same font, which the cell then gets', () => {
    const workbook = testWorkbook()
    change(workbook, cell => setRuns(cell, [new TextRun('a', bold), new TextRun('b', bold)]))
    expect(read(workbook, cell => [cell!.text, cell!.format?.font?.bold])).toEqual(['ab', true])
    // Once the runs are joined to plain text, it is interpreted like typed text: "1" and "2"
    // become the number 12.
    change(workbook, cell => setRuns(cell, [new TextRun('1', bold), new TextRun('2', bold)]))
    expect(read(workbook, cell => cell!.number)).toBe(12)
  })

  test('gives the cell the font properties that all runs have in common', () => {
    const workbook = testWorkbook()
    // `bold` is shared with other tests and must not be changed, hence the copy.
    const large = bold.copy()
    large.size = 30
    // Both fonts are bold, so the cell becomes bold. The sizes 11 and 30 differ, so the cell keeps
    // its own size of 11.
    change(workbook, cell => setRuns(cell, [new TextRun('a', bold), new TextRun('b', large)]))
    expect(read(workbook, cell => [cell!.runs!.length, cell!.format!.font!.bold, cell!.format!.font!.size])).toEqual([
      2,
      true,
      11,
    ])
  })

  test('becomes plain text when the font of the cell is set', () => {
    const workbook = testWorkbook()
    // The second run has no font of its own and counts as one in the font of the cell.
    change(workbook, cell => setRuns(cell, [new TextRun('a', bold), new TextRun('b')]))
    const before = describeWorkbook(workbook)
    change(workbook, cell => setCellFont(cell, red))
    expect(read(workbook, cell => [cell!.text, cell!.format?.font?.size])).toEqual(['ab', 20])
    // Removing the runs and changing the font are recorded in the same history point, so a single
    // undo brings back the runs and the old font together.
    expect(workbook.history.points.at(-1)!.items).toHaveLength(3)
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
  })

  test('keeps its runs when their fonts become equal, unless the cell has the same font', () => {
    const workbook = testWorkbook()
    const runs = [new TextRun('a', bold), new TextRun('b', DefaultStyles.font)]
    const setBold = (isBold: boolean | undefined) => (cell: Cell) =>
      changeRunFonts(
        cell,
        font => font.bold === true,
        font => (font.bold = isBold),
      )
    change(workbook, cell => setRuns(cell, runs))
    // Now both runs are bold, but the cell itself isn't. Joining them would lose the bold, so they
    // stay runs.
    change(workbook, setBold(true))
    expect(read(workbook, cell => cell!.runs?.map(({ font }) => font?.bold))).toEqual([true, true])
    // Without bold both runs match the font of the cell, and the text can become plain again.
    change(workbook, setBold(undefined))
    expect(read(workbook, cell => cell!.text)).toBe('ab')
  })

  test('can be transformed as a whole', () => {
    // The bars separate the cells of a row: A1 is a text, B1 a number, C1 a text with an
    // apostrophe, and D1 doesn't exist.
    const workbook = testWorkbook({ Sheet1: ["abc | 12 | '007"] })
    const upper = (cell: Cell) =>
      transformRuns(cell, runs => runs.map(({ text, font }) => new TextRun(text.toUpperCase(), font)))
    for (const address of ['A1', 'B1', 'C1', 'D1']) change(workbook, upper, address)
    // Plain contents are transformed too. The number and the apostrophe survive, because "12" and
    // "007" are the same in capitals, and the missing D1 isn't created.
    expect(
      ['A1', 'B1', 'C1', 'D1'].map(address => read(workbook, cell => cell && displayedText(cell), address)),
    ).toEqual(['ABC', '12', '007', undefined])
    change(workbook, cell => setRuns(cell, [new TextRun('a', bold), new TextRun('b')]))
    change(workbook, upper)
    expect(read(workbook, cell => cell!.runs!.map(({ text }) => text))).toEqual(['A', 'B'])
  })
})

test('undo removes a cell that the action created, and the format of a cell that had none', () => {
  // A1 is missing and B1 holds a text without a format, so undo has to remove the first cell but
  // only restore the second.
  const workbook = testWorkbook({ Sheet1: ['| x'] })
  const before = describeWorkbook(workbook)
  const makeBold = (cell: Cell) => setCellFont(cell, bold)
  for (const address of ['A1', 'B1']) {
    change(workbook, makeBold, address)
    change(workbook, typed('5%'), address)
  }
  const after = describeWorkbook(workbook)
  workbook.history.undo({ all: true })
  expect(describeWorkbook(workbook)).toBe(before)
  expect(read(workbook, cell => cell)).toBeUndefined()
  // The loop has no body; `redo` itself does the work and returns a falsy value when nothing is
  // left to repeat.
  while (workbook.history.redo());
  expect(describeWorkbook(workbook)).toBe(after)
})

test('a change without an effect creates neither a cell nor an undo step', () => {
  const workbook = testWorkbook({ Sheet1: ['x'] })
  // Four changes that leave everything as it was: the same text again, an empty text in a missing
  // cell, and the default font and default style in another. The last three would create cells if
  // the check for an effect came too late.
  change(workbook, typed('x'))
  change(workbook, typed(''), 'B1')
  change(workbook, cell => setCellFont(cell, DefaultStyles.font), 'C1')
  change(workbook, cell => setFormatPart(cell, formatProperties.xfId, DefaultStyles.format.xfId), 'C1')
  expect(workbook.history.canUndo()).toBe(false)
  expect(workbook.activeSheet!.cellColumnCount).toBe(1)
})

test('a text typed on a link has the font of the cell, and emptying the cell removes the link', () => {
  const workbook = testWorkbook()
  // Stands for the links of the sheet, as "row,column" counted from 0, so "0,0" is A1.
  const links = new Set(['0,0'])
  // Copied before the seams are replaced, so that the `finally` block can register the previous
  // ones even if an expectation fails.
  const before = { ...cellSeams }
  registerCellSeams({
    hasHyperlink: (_sheet, row, column) => links.has(`${row},${column}`),
    removeHyperlink: (_sheet, row, column) => void links.delete(`${row},${column}`),
  })
  try {
    change(workbook, cell => setRuns(cell, [new TextRun('a', bold), new TextRun('b')]))
    // On a link the run fonts are dropped: the text is plain and the cell gets no format, not even
    // the bold of the first run. The link itself stays.
    expect(read(workbook, cell => [cell!.text, cell!.format])).toEqual(['ab', undefined])
    expect(links.size).toBe(1)
    change(workbook, typed(''))
    expect(links.size).toBe(0)
  } finally {
    registerCellSeams(before)
  }
})

test.each([
  [0.5, 'm/d/yyyy', '12:00:00'],
  [1e15, 'm/d/yyyy', '1000000000000000'],
  [1.25, 'h:mm', '30:00:00'],
  [43890.5, 'h:mm', '2/29/2020 12:00:00'],
  [0.625, 'h:mm AM/PM', '3:00:00 PM'],
  [0.625, '上午/下午h:mm', 'PM3:00:00'],
  [43890.625, 'm/d/yy h AM/PM', '2/29/2020 3:00:00 PM'],
  [1378.25 / 86400, 'mm:ss.0', '0:22:58.25'],
  [43200.007 / 86400, 'h:mm AM/PM', '12:00:00.007 PM'],
  [1 + 1.5 / 86400, '[h]:mm:ss', '24:00:01.5'],
  [43890 + 1.5 / 86400, 'm/d/yy', '2/29/2020 0:00:01.5'],
  [1.5e-19, 'General', '1.5E-19'],
])('%f in the format %s is edited as %s', (number, code, text) => {
  const workbook = testWorkbook()
  change(workbook, cell => {
    // The format is set directly and the value without interpreting any text, so the number in the
    // cell is exactly the one in the table.
    cell.format = new CellFormat({ num: new CellNumberFormat({ code }) })
    setValueData(cell, new CellValueData(CellValue.number(number)))
  })
  expect(read(workbook, cell => editedText(cell!))).toBe(text)
  change(workbook, cell => setTypedText(cell, text))
  // Compared without tolerance: typing the edited text must give the very same floating-point
  // number, even for 43200.007 / 86400.
  expect(read(workbook, cell => cell!.number)).toBe(number)
})

test('an unknown error from another program is displayed as "#N/A", but kept', () => {
  const workbook = testWorkbook()
  // The error name is none that the display knows. It stays in the value, so the original name
  // isn't lost when the cell is displayed.
  change(workbook, cell => setValueData(cell, new CellValueData(CellValue.error('#BLOCKED!'))))
  expect(read(workbook, cell => [displayedText(cell!), cell!.text])).toEqual(['#N/A', '#BLOCKED!'])
})

test('"changeDocument" is raised for every value that is set, even if it is equal', () => {
  const workbook = testWorkbook()
  const told: unknown[] = []
  workbook.eventBus.handle('changeDocument', (...[kind, what]) => void told.push([kind, typeof what]))
  change(workbook, cell => setValueData(cell, new CellValueData(CellValue.number(1))))
  // Equal to the value already set, yet listeners must be told again. This differs from typing an
  // equal text, which leaves no trace in the history.
  change(workbook, cell => setValueData(cell, new CellValueData(CellValue.number(1))))
  expect(told).toHaveLength(2)
})

test('a named style applies its formats, and applying it again changes nothing', () => {
  const workbook = testWorkbook()
  const num = new CellNumberFormat({ code: '0.0' })
  const format = new CellFormat({ font: bold, num })
  // The style has a number format but doesn't apply it, so the cell keeps "General" while it takes
  // over the bold font and `xfId` 7.
  workbook.cellStyles.add(new CellStyle({ name: 'Good', xfId: 7, format, applyNumberFormat: false }))
  const before = describeWorkbook(workbook)
  // "constructor" isn't a style of the workbook, but every plain object inherits a property of
  // that name. Looking it up must find no style and change nothing, so the three calls leave one
  // point in the history.
  for (const name of ['Good', 'Good', 'constructor']) change(workbook, cell => setStyleName(cell, name))
  expect(read(workbook, cell => [cell!.format?.xfId, cell!.format?.font?.bold, codeOfCell(cell)])).toEqual([
    7,
    true,
    'General',
  ])
  expect(workbook.history.points).toHaveLength(1)
  const after = describeWorkbook(workbook)
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  workbook.history.redo()
  expect(describeWorkbook(workbook)).toBe(after)
})

test('typing the same formula again changes nothing and keeps its result', () => {
  const workbook = testWorkbook({ Sheet1: ['2'] })
  // The second round types a formula the cell already has. It must neither add a point nor discard
  // the result, 2 * 3 = 6.
  for (let i = 0; i < 2; i++) change(workbook, typed('=A1*3'), 'B1')
  expect(workbook.history.points).toHaveLength(1)
  expect(read(workbook, cell => [cell!.number, editedText(cell!)], 'B1')).toEqual([6, '=A1*3'])
})

test('undo and redo of random changes give the same cells', () => {
  // The fixed seed makes each run choose the same steps, so a failure can be repeated.
  const random = new Random(5)
  const workbook = testWorkbook({ Sheet1: ['1 | a | =A1+1', '', '2'] })
  const steps: ((cell: Cell) => void)[] = [
    typed('12'),
    typed('5%'),
    typed("'1"),
    typed(''),
    typed('=A1&"x"'),
    cell => setCellFont(cell, random.pick(bold, red)),
    cell => setRuns(cell, [new TextRun('a', bold), new TextRun(random.pick('b', 'c'), red)]),
    cell => setFormatPart(cell, formatProperties.num, new CellNumberFormat({ code: random.pick('0', '@') })),
    cell =>
      changeRunFonts(
        cell,
        () => true,
        font => (font.italic = random.pick(true, undefined)),
      ),
  ]
  const states = [describeWorkbook(workbook)]
  // The addresses include existing cells, missing ones and one with a formula, so the steps meet
  // all these cases in changing order.
  for (let i = 0; i < 300; i++) {
    change(workbook, random.pick(...steps), random.pick('A1', 'B1', 'C1', 'D1', 'A2', 'B2', 'A3'))
    const state = describeWorkbook(workbook)
    // `states` also holds the initial state and is thus one longer than the list of points. After
    // a step with an effect both lengths are equal, for example 1 and 1 after the first, and the
    // new state is added. Without a new point, the workbook must be unchanged.
    if (workbook.history.points.length === states.length) states.push(state)
    else expect(state).toBe(states.at(-1))
  }
  // The last state is the present one, so going back starts with the one before it and ends at the
  // initial state.
  for (const state of states.toReversed().slice(1)) {
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(state)
  }
  // Starts from the initial state, where the undo loop ended, so the first `redo` must give the
  // second state in the list.
  for (const state of states.slice(1)) {
    workbook.history.redo()
    expect(describeWorkbook(workbook)).toBe(state)
  }
})
