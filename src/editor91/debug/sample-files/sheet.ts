/** Sheet with texts, borders, fills, a table, conditional formats and comments, to check how a grid is drawn. */
import '../../../engine/cell/model/registrations'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { HorizontalAlign, VerticalAlign } from '../../../engine/cell/format/cell-alignment'
import { BorderSide, BorderStyle, CellBorder } from '../../../engine/cell/format/cell-border'
import { CellThemeSlot, RgbColor, ThemeColor } from '../../../engine/cell/format/cell-colors'
import { CellFill, CellGradient, CellGradientStop, FillPattern } from '../../../engine/cell/format/cell-fill'
import { CellFont, CellUnderline, CellVertAlign } from '../../../engine/cell/format/cell-font'
import { CellFormat } from '../../../engine/cell/format/cell-format'
import {
  c_oZylCfvoType,
  CondFormatIconSet,
  CondFormatOperator,
  CondFormatType,
} from '../../../engine/cell/format/format-names'
import { CondColorScale } from '../../../engine/cell/model/conditional/color-scale'
import { addCondFormatRule, nextCondFormatPriority } from '../../../engine/cell/model/conditional/cond-format-list'
import { CondFormatRule } from '../../../engine/cell/model/conditional/cond-format-rule'
import { CondFormulaElement } from '../../../engine/cell/model/conditional/cond-formula'
import { CondValueObject } from '../../../engine/cell/model/conditional/cond-value-object'
import { CondDataBar } from '../../../engine/cell/model/conditional/data-bar'
import { CondIconSet } from '../../../engine/cell/model/conditional/icon-set'
import { DefaultStyles } from '../../../engine/cell/format/style-cache'
import { alignmentProperties, fontProperties, formatProperties } from '../../../engine/cell/format/style-manager'
import { CellRectangle } from '../../../engine/cell/model/cell-rectangle'
import { addComment } from '../../../engine/cell/model/comments/comment-changes'
import { CommentData } from '../../../engine/cell/model/comments/comment-data'
import { TextRun } from '../../../engine/cell/model/cells/cell-access'
import { CellValue } from '../../../engine/cell/model/cells/cell-value'
import { AutoFilterModel } from '../../../engine/cell/model/filters/auto-filter'
import { setFormat, setNumberFormat } from '../../../engine/cell/model/range/range-format'
import { mergeCells } from '../../../engine/cell/model/range/range-merge'
import { setColumnWidth, setRowsHidden } from '../../../engine/cell/model/lines/sheet-sizes'
import { replaceTable } from '../../../engine/cell/model/tables/table-changes'
import { columnNamesFromHeader } from '../../../engine/cell/model/tables/table-column-names'
import { TablePart, TableStyleInfo } from '../../../engine/cell/model/tables/table-part'
import { TableStyle, TableStyleElement } from '../../../engine/cell/model/tables/table-styles'
import { Workbook } from '../../../engine/cell/model/workbook'
import { insertSheet } from '../../../engine/cell/model/book/workbook-sheets'
import { Worksheet } from '../../../engine/cell/model/worksheet'

/**
 * Short forms for the colours and fills used below. A tint is optional; a positive one makes the
 * theme colour lighter.
 */
const rgb = (color: number) => new RgbColor({ rgb: color })
const accent = (theme: number, tint?: number) => new ThemeColor({ theme, tint })
const solid = (color: RgbColor | ThemeColor) => new CellFill({ patternType: FillPattern.solid, fgColor: color })

/**
 * Columns 0 to 3 and rows 24 to 34, counted from 0: A25:D35 in addresses, with the header in row
 * 25 and ten data rows. addTable writes to fixed addresses that must match this range, while
 * addRules derives its rows from it.
 */
const tableRange = new CellRectangle(0, 24, 3, 34)

/**
 * Builds a workbook with one sheet and returns the sheet, through which the workbook can be
 * reached. The sheet is inserted first, since all later steps change it, and these run without
 * recording, so the undo history stays empty. The table comes before the rules, which format its
 * columns.
 */
export function sampleSheet(): Worksheet {
  const workbook = new Workbook()
  const sheet = new Worksheet(workbook, 0)
  objectRegistry.whileLoading(() => insertSheet(workbook, sheet))
  workbook.history.withoutRecording(() => {
    addTexts(sheet)
    addBorders(sheet)
    addFills(sheet)
    addTable(sheet)
    addRules(sheet)
    // Row and column count from 0, so the comments belong to C4, which is part of a merged range,
    // and B10. The row number alone serves as the id, so two comments must not share a row.
    for (const [row, column] of [
      [3, 2],
      [9, 1],
    ] as const) {
      addComment(sheet, new CommentData({ id: `${row}`, row, column, text: 'A comment' }))
    }
  })
  return sheet
}

/**
 * Writes a text and returns its range, so that a format can be set in the same expression. The
 * address must be valid, as the result of the lookup is not checked.
 */
function put(sheet: Worksheet, address: string, text: string) {
  const range = sheet.getRangeByAddress(address)!
  range.setValueText(text)
  return range
}

function addTexts(sheet: Worksheet): void {
  setColumnWidth(sheet, 14, 1)
  // The next texts run over their neighbours only while those are empty: B1 onwards for A1, C2 and
  // B2 for D2, and B3 and D3 for C3. A value put there would cut the text off.
  put(sheet, 'A1', 'A text that runs over its empty neighbours')
  setFormat(put(sheet, 'D2', 'One that runs to the left'), alignmentProperties.horizontal, HorizontalAlign.right)
  setFormat(put(sheet, 'C3', 'and one to both sides'), alignmentProperties.horizontal, HorizontalAlign.center)
  setFormat(
    put(sheet, 'B4', 'A longer text that is wrapped into several lines of its cell'),
    alignmentProperties.wrapText,
    true,
  )
  put(sheet, 'A4', '1234567.891')
  // These formats cover grouping of thousands, a currency sign with padding, and a date. In
  // 45000.5 the whole part is the day and .5 is noon, which the date format leaves out.
  setNumberFormat(put(sheet, 'A5', '12345678901'), '#,##0.00')
  setNumberFormat(put(sheet, 'B5', '-1234.5'), '_-* #,##0.00 €_-')
  setNumberFormat(put(sheet, 'C5', '45000.5'), 'dd.mm.yyyy')
  put(sheet, 'D5', 'TRUE')
  // Merged before the text is set. Text and formats then go to C4, the first cell of the merged
  // range.
  mergeCells(sheet.getRangeByAddress('C4:D4')!)
  setFormat(put(sheet, 'C4', 'Merged'), alignmentProperties.horizontal, HorizontalAlign.center)
  setFormat(sheet.getRangeByAddress('C4')!, alignmentProperties.vertical, VerticalAlign.center)
  setFormat(sheet.getRangeByAddress('C4')!, formatProperties.fill, solid(accent(CellThemeSlot.accent4, 0.6)))

  // Up to 90 the text turns upwards by that many degrees. From 91 to 180 it turns downwards by the
  // value minus 90, so 135 means 45 degrees down. The value 255 is no angle but stacks upright
  // letters.
  const rotations = [45, 90, 135, 180, 255]
  rotations.forEach((rotation, column) => {
    const range = put(sheet, `${'ABCDE'[column]!}7`, rotation === 255 ? 'Stack' : 'Turned')
    setFormat(range, alignmentProperties.textRotation, rotation)
  })
  // Row 7 and column 0 count from 0, so this is A8. It shows several fonts within one cell.
  sheet.changeCell(7, 0, cell => {
    const base = DefaultStyles.font
    // Each font starts as a copy of the default one, because Object.assign would otherwise change
    // the default for all cells. Only the given properties differ, and ' x' has no font of its
    // own.
    const font = (fontProps: Partial<CellFont>) => Object.assign(base.copy(), fontProps).share()
    cell.value = CellValue.runs([
      new TextRun('Big', font({ size: 20, bold: true })),
      new TextRun(' red', font({ color: rgb(0xc00000).share() })),
      new TextRun(' x'),
      new TextRun('2', font({ vertAlign: CellVertAlign.superscript })),
      new TextRun(' under', font({ underline: CellUnderline.single })),
      new TextRun(' gone', font({ strike: true })),
    ])
  })
  setFormat(put(sheet, 'E8', 'Shrunk to its cell'), alignmentProperties.shrinkToFit, true)
  // This text runs from right to left, and the one in D9 mixes Chinese characters with an emoji
  // that takes two UTF-16 units. Both test more than plain Latin text does.
  setFormat(put(sheet, 'A9', 'مرحبا بالعالم'), fontProperties.size, 14)
  setFormat(put(sheet, 'C9', 'Indented'), alignmentProperties.indent, 2)
  put(sheet, 'D9', '天地玄黄 😀')
}

/**
 * Draws one cell for each border style, labelled with the name of the style, and one with
 * diagonals beside them.
 */
function addBorders(sheet: Worksheet): void {
  const styles = Object.entries(BorderStyle).filter(([name]) => name !== 'none')
  styles.forEach(([name, style], index) => {
    const side = new BorderSide({ style, color: rgb(0x203040) }).share()
    const border = new CellBorder({ start: side, top: side, end: side, bottom: side })
    // Four cells go into a row, and every second row stays empty so that neighbouring borders
    // don't meet. Index 5 gives row 12 and column B, hence address B13. Up to 16 styles fit; a
    // seventeenth would land in A19, where the fills begin.
    const row = 10 + 2 * Math.floor(index / 4)
    const range = put(sheet, `${'ABCD'[index % 4]!}${row + 1}`, name)
    setFormat(range, formatProperties.border, border)
  })
  const diagonal = new BorderSide({ style: BorderStyle.medium, color: rgb(0xa03020) }).share()
  // Both diagonals share one side object, so they have the same style and colour.
  setFormat(
    sheet.getRangeByAddress('E11')!,
    formatProperties.border,
    new CellBorder({ diagonal, diagonalDown: true, diagonalUp: true }),
  )
}

function addFills(sheet: Worksheet): void {
  const patterns = [FillPattern.darkGrid, FillPattern.lightUp, FillPattern.gray125, FillPattern.darkTrellis]
  // The pattern is drawn in fgColor over bgColor. The cells are A19 to D19, one for each pattern.
  patterns.forEach((patternType, column) => {
    const fill = new CellFill({ patternType, fgColor: accent(CellThemeSlot.accent1), bgColor: rgb(0xf4f0e0) })
    setFormat(sheet.getRangeByAddress(`${'ABCD'[column]!}19`)!, formatProperties.fill, fill)
  })
  const stops = [
    new CellGradientStop({ position: 0, color: rgb(0xffffff) }),
    new CellGradientStop({ position: 1, color: accent(CellThemeSlot.accent2) }),
  ]
  // All three use the same two stops, from white to an accent colour. The first two differ only in
  // their angle; the third has its four edges at 0.5, so they meet in the middle of the cell.
  const gradients = [
    new CellGradient({ stops, degree: 0 }),
    new CellGradient({ stops, degree: 45 }),
    new CellGradient({ stops, type: 1, left: 0.5, top: 0.5, right: 0.5, bottom: 0.5 }),
  ]
  gradients.forEach((gradient, column) => {
    setFormat(sheet.getRangeByAddress(`${'ABC'[column]!}21`)!, formatProperties.fill, new CellFill({ gradient }))
  })
}

/**
 * Describes a table style by differences only. The header gets a strong fill with bold, light
 * text, and one of the two row stripes gets a pale tint of the same accent. The other stripe has
 * no element and so keeps the look of the cells.
 */
function blueTable(): TableStyle {
  const element = (dxf: Partial<CellFormat>) => new TableStyleElement({ dxf: Object.assign(new CellFormat(), dxf) })
  return new TableStyle({
    name: 'Blue',
    firstRowStripe: element({ fill: solid(accent(CellThemeSlot.accent1, 0.8)) }),
    headerRow: element({
      fill: solid(accent(CellThemeSlot.accent1)),
      font: new CellFont({ bold: true, color: accent(CellThemeSlot.lt1) }),
    }),
  })
}

/**
 * Fills A25:D35 and makes a table of it. The header texts must be written first, because the
 * column names are read from those cells.
 */
function addTable(sheet: Worksheet): void {
  ;['Item', 'Place', 'Sold', 'Change'].forEach((name, column) => put(sheet, `${'ABCD'[column]!}25`, name))
  // For row 3 this writes 'Item 4', 'North', 11 (111 % 100) and -2 into row 29. The sold numbers
  // are all different and in no order, and the changes run from -5 to 4, so both signs appear.
  for (let row = 0; row < 10; row++) {
    put(sheet, `A${row + 26}`, `Item ${row + 1}`)
    put(sheet, `B${row + 26}`, ['North', 'South', 'East'][row % 3]!)
    put(sheet, `C${row + 26}`, String((row * 37) % 100))
    put(sheet, `D${row + 26}`, String(row - 5))
  }
  // The hidden rows lie within the data of the table, so stripes, bars and icons have to be drawn
  // around a gap.
  setRowsHidden(sheet, true, 28, 29)
  const autoFilter = new AutoFilterModel({ ref: tableRange })
  // The table refers to its style by name. The key here and the name in TableStyleInfo must
  // therefore stay the same.
  sheet.workbook.tableStyles.tableStyles.custom.set('Blue', blueTable())
  const tableStyleInfo = new TableStyleInfo({ name: 'Blue', showRowStripes: true })
  const columns = columnNamesFromHeader(sheet, tableRange)
  // With undefined in place of an old table, the new one is only added.
  replaceTable(
    sheet,
    undefined,
    new TablePart({ ref: tableRange, displayName: 'Sales', columns, autoFilter, tableStyleInfo }),
  )
}

/** Adds data bars, icons, a colour scale, and a format for negative numbers. */
function addRules(sheet: Worksheet): void {
  // The first data row, 25 counted from 0, so that no rule includes the header. columnOf(2) then
  // covers C26:C35.
  const top = tableRange.r1 + 1
  const columnOf = (column: number) => [new CellRectangle(column, top, column, tableRange.r2)]
  const bar = new CondDataBar()
  bar.applyPreset(1)
  const icons = new CondIconSet({ iconSet: CondFormatIconSet['3Arrows'] })
  const { min, max } = c_oZylCfvoType
  const scale = new CondColorScale({
    valueObjects: [new CondValueObject({ type: min }), new CondValueObject({ type: max })],
    colors: [rgb(0xf8696b), rgb(0x63be7b)],
  })
  const { dataBar, iconSet, colorScale, cellIs } = CondFormatType
  // The priority is asked for anew with each rule, after the earlier ones have been added, so the
  // rules get different priorities in the order of these calls.
  const add = (settings: Partial<CondFormatRule>) => {
    addCondFormatRule(sheet, new CondFormatRule({ priority: nextCondFormatPriority(sheet), ...settings }))
  }
  add({ type: dataBar, ruleElements: [bar], ranges: columnOf(2) })
  add({ type: iconSet, ruleElements: [icons], ranges: columnOf(3) })
  // Columns E to G stand beside the table and are not part of it. E gets ten different values from
  // 0 to 10; F and G both get -4 to 5. In row 25 these are 175 % 11 = 10 and 25 - 25 - 4 = -4.
  for (let row = top; row <= tableRange.r2; row++) {
    put(sheet, `E${row + 1}`, String((row * 7) % 11))
    put(sheet, `F${row + 1}`, String(row - top - 4))
    put(sheet, `G${row + 1}`, String(row - top - 4))
  }
  // The lowest value in column E is shown in red, the highest in green, and those between in mixed
  // colours.
  add({ type: colorScale, ruleElements: [scale], ranges: columnOf(4) })
  // Uses the same bar object as column C. There the values are 0 or more, while here four are
  // negative, so both kinds of bars are drawn.
  add({ type: dataBar, ruleElements: [bar], ranges: columnOf(5) })
  // Matches the four values from -4 to -1 in column G; 0 is not less than 0 and keeps its normal
  // look. The rule compares with a formula, which is why the limit is the text '0'.
  add({
    type: cellIs,
    operator: CondFormatOperator.lessThan,
    ruleElements: [new CondFormulaElement({ Text: '0' })],
    ranges: columnOf(6),
    dxf: Object.assign(new CellFormat(), {
      font: new CellFont({ bold: true, color: rgb(0x9c0006) }),
      fill: solid(rgb(0xffc7ce)),
    }),
  })
}
