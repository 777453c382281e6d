/*
 * Resolves the formats of single cells from layers that the tests fill by hand, and checks which
 * layer wins. From bottom to top these are table styles, the format of the cell or else of its row
 * or column, and conditions. Small numbers serve as fill colours, so a resolved colour tells from
 * which layer it came. The sheet is a stub that supplies only hidden rows and the formats of rows
 * and columns.
 */
import { expect, test } from 'vitest'
import { CellAlignment, HorizontalAlign } from '../../format/cell-alignment'
import { BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFont } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { DefaultStyles } from '../../format/style-cache'
import { CellRectangle } from '../cell-rectangle'
import { resolveCellFormat, SheetFormattingLayers, type ConditionalItem, type FormattedSheet } from './layers'
import { tableBands } from './table-bands'

const white = new RgbColor({ rgb: 0xffffff })
const red = new RgbColor({ rgb: 0xff0000 })
const solid = (fgColor: RgbColor): CellFill => new CellFill({ patternType: FillPattern.solid, fgColor })
const filled = (rgb: number): CellFormat => new CellFormat({ fill: solid(new RgbColor({ rgb })) })
const num = (code: string): CellNumberFormat => new CellNumberFormat({ code })
const cells = (text: string): CellRectangle => CellRectangle.fromA1(text)!

interface SheetParts {
  readonly hiddenRows?: readonly number[]
  readonly rowFormat?: CellFormat
  readonly columnFormat?: CellFormat
}

/**
 * `prepareFormatting` does nothing here, so the layers stay as the test has filled them.
 */
function sheetOf({ hiddenRows = [], rowFormat, columnFormat }: SheetParts = {}): FormattedSheet {
  return {
    prepareFormatting() {},
    countHiddenRows: (first, end) => hiddenRows.filter(row => row >= first && row < end).length,
    countHiddenColumns: () => 0,
    getRowFormat: () => rowFormat,
    getColumnFormat: () => columnFormat,
  }
}

/**
 * `getFormat` ignores the position, so the ranges alone decide whether the rule applies.
 */
function condition(range: string, priority: number, dxf: CellFormat): ConditionalItem {
  return { ranges: [cells(range)], priority, dxf, getFormat: () => dxf }
}

const fillOf = (format: Readonly<CellFormat> | undefined): number | undefined =>
  format?.fill?.fgColor?.getRgb(undefined)

test('Cell formats override table formats, and conditional formats override both', () => {
  const layers = new SheetFormattingLayers()
  const header = new CellFormat({
    font: new CellFont({ bold: true, color: white }),
    fill: solid(red),
    border: new CellBorder({ bottom: new BorderSide({ style: BorderStyle.thin }) }),
    num: num('0%'),
  })
  layers.addTableStyle(cells('A1:C1'), header)
  const look = (cell?: CellFormat): Readonly<CellFormat> =>
    resolveCellFormat(layers, sheetOf(), 0, 0, { cell: { format: cell } })!

  // Without a cell format, the font starts from the default one: its name stays, but its default
  // colour gives way to the white of the table.
  const plain = look()
  expect([plain.font?.name, plain.font?.bold, plain.font?.color, plain.num?.code]).toEqual([
    'Calibri',
    true,
    white,
    '0%',
  ])
  expect([plain.fill, plain.border?.bottom?.hasLine()]).toEqual([header.fill, true])

  // A fill with the pattern `none` isn't visible, so the red of the table shows through. Red isn't
  // the default font colour and '0.0' isn't the general code, so both stay. Borders are merged by
  // side: top from the cell, bottom from the table.
  const cellFormat = new CellFormat({
    font: new CellFont({ name: 'Arimo', bold: false, color: red }),
    fill: new CellFill({ patternType: FillPattern.none }),
    border: new CellBorder({ top: new BorderSide({ style: BorderStyle.hair }) }),
    num: num('0.0'),
    align: new CellAlignment({ horizontal: HorizontalAlign.center }),
    xfId: 3,
  })
  const set = look(cellFormat)
  expect([set.font?.name, set.font?.bold, set.font?.color, set.num?.code]).toEqual(['Arimo', false, red, '0.0'])
  expect([set.fill, set.border?.top?.style, set.border?.bottom?.style]).toEqual([
    header.fill,
    BorderStyle.hair,
    BorderStyle.thin,
  ])
  expect([set.align, set.xfId]).toEqual([cellFormat.align, 3])
  // This is the same object, not just an equal one, because `underCell` remembers the result for a
  // pair of formats.
  expect(look(cellFormat)).toBe(set)

  // The name and size in a conditional font are dropped, so 'Arimo' remains. The rule sets neither
  // colour nor bold, so these come from below.
  const alarm = new CellFormat({ font: new CellFont({ name: 'Tinos', size: 30, italic: true }), fill: solid(white) })
  layers.setConditions([condition('A1', 1, alarm)])
  const { font, fill } = look(cellFormat)
  expect([font?.name, font?.italic, font?.color, font?.bold, fill]).toEqual(['Arimo', true, red, false, alarm.fill])
  layers.removeTableStyles()
  // Neither the cell nor a table supplies a font now, so `overCell` completes it from the default
  // font and still ignores 'Tinos'.
  expect(look(filled(1)).font?.name).toBe('Calibri')
})

test('The condition with the lowest priority number and the last table style take precedence', () => {
  const layers = new SheetFormattingLayers()
  const look = (): number | undefined => fillOf(resolveCellFormat(layers, sheetOf(), 1, 1))
  expect(look()).toBeUndefined()
  layers.addTableStyle(cells('A1:C9'), filled(1))
  layers.addTableStyle(cells('B2'), filled(2))
  expect(look()).toBe(2)
  // The layers get the negated priorities -2, -1 and -3 as their order, so the rule with priority
  // 1 is applied last and gives 4. It is in the middle of the list, so the position in the list
  // can't be what decides.
  layers.setConditions([
    condition('B:B', 2, filled(3)),
    condition('A1:B2', 1, filled(4)),
    condition('2:2', 3, filled(5)),
  ])
  expect(look()).toBe(4)
  layers.removeTableStyles()
  layers.setConditions([])
  expect(look()).toBeUndefined()
})

test('Missing cells have the format of their row or column', () => {
  const layers = new SheetFormattingLayers()
  const both = sheetOf({ rowFormat: filled(1), columnFormat: filled(2) })
  expect(fillOf(resolveCellFormat(layers, both, 0, 0))).toBe(1)
  expect(fillOf(resolveCellFormat(layers, sheetOf({ columnFormat: filled(2) }), 0, 0))).toBe(2)
  // An existing cell without a format doesn't fall back to its row or column.
  expect(resolveCellFormat(layers, both, 0, 0, { cell: { format: undefined } })).toBeUndefined()
})

test.each([
  ['two rows and one row', 2, 1, [], '112112112'],
  ["a hidden row isn't counted", 2, 1, [1], '1.1211211'],
  ['a size of 0 counts as 1', 0, 2, [], '122122122'],
])('Table stripes: %s', (_what, firstSize, secondSize, hiddenRows, expected) => {
  const layers = new SheetFormattingLayers()
  const bands = tableBands(true, firstSize, secondSize)
  bands.forEach((band, i) => layers.addTableStyle(cells('A3:B11'), filled(i + 1), band))
  // Hidden rows are given relative to the table, which starts at row index 2.
  const sheet = sheetOf({ hiddenRows: hiddenRows.map(row => row + 2) })
  const stripes = Array.from({ length: 9 }, (_, row) =>
    hiddenRows.includes(row) ? '.' : fillOf(resolveCellFormat(layers, sheet, row + 2, 0)),
  )
  expect(stripes.join('')).toBe(expected)
})

/** Returns the lines at the start, top, end and bottom of each cell: "K" for thick, "h" for hair, "-" for none. */
function linesOf(layers: SheetFormattingLayers, range: CellRectangle): string[] {
  return Array.from({ length: range.height }, (_row, row) =>
    Array.from({ length: range.width }, (_column, column) => {
      const { border } = resolveCellFormat(layers, sheetOf(), row, column) ?? DefaultStyles.format
      const sides = [border?.start, border?.top, border?.end, border?.bottom]
      const names = new Map<number | undefined, string>([
        [BorderStyle.thick, 'K'],
        [BorderStyle.hair, 'h'],
      ])
      return sides.map(side => names.get(side?.style) ?? '-').join('')
    }).join(' '),
  )
}

test('Inner borders of a table are between its cells', () => {
  const thick = new BorderSide({ style: BorderStyle.thick })
  const hair = new BorderSide({ style: BorderStyle.hair })
  const outer = { start: thick, top: thick, end: thick, bottom: thick }
  const range = cells('A1:C3')

  const whole = new SheetFormattingLayers()
  const border = new CellBorder({ ...outer, vertical: hair, horizontal: hair, diagonal: hair, diagonalUp: true })
  whole.addTableStyle(range, new CellFormat({ border }))
  // A1 is at the start and top edges, which are thick. Its end and bottom are inner sides and get
  // the vertical and horizontal hair lines.
  expect(linesOf(whole, range)).toEqual(['KKhh hKhh hKKh', 'Khhh hhhh hhKh', 'KhhK hhhK hhKK'])
  expect(resolveCellFormat(whole, sheetOf(), 1, 1)?.border?.diagonalUp).toBe(false)

  const striped = new SheetFormattingLayers()
  const [first] = tableBands(false, 2, 1)
  striped.addTableStyle(range, new CellFormat({ border: new CellBorder(outer) }), first)
  // The stripe covers columns A and B, so B has a thick end although the table goes on. Between A
  // and B there is no line, because the border sets no `vertical`. C is in the gap and gets no
  // format.
  expect(linesOf(striped, range)).toEqual(['KK-- -KK- ----', 'K--- --K- ----', 'K--K --KK ----'])
})

test("Conditions without a number format aren't evaluated for the text of a cell", () => {
  const layers = new SheetFormattingLayers()
  const percent = new CellFormat({ num: num('0%') })
  const scale: ConditionalItem = {
    ...condition('A1', 1, filled(1)),
    // Neither this rule nor the table style has a number format, so `collect` skips both before it
    // calls their `getFormat`.
    getFormat() {
      throw new Error('A colour was asked for')
    },
  }
  layers.setConditions([scale, condition('A1', 2, percent)])
  layers.addTableStyle(cells('A1'), filled(2))
  expect(layers.collect(sheetOf(), 0, 0, { numberFormatsOnly: true })).toEqual({ table: [], conditional: [percent] })
  expect(resolveCellFormat(layers, sheetOf(), 0, 0, { numberFormatsOnly: true })?.num?.code).toBe('0%')
})
