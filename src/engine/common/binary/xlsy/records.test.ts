/*
 * Checks that a workbook written to the binary format and read back holds the same data. A test
 * builds a workbook model, puts records or settings into it, sends it through `reopen` or through
 * `XlsyFileWriter` and `XlsyFileReader`, and compares the result with what went in. The first two
 * tests are tables that run one round trip per record type or sheet list; the later ones cover
 * settings whose stored form depends on other parts of the workbook. Default styles are state of
 * the whole engine, so tests that change them also register `resetEngine` to run when they finish.
 */
import { describe, expect, onTestFinished, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { randomBytes } from '../../../../../test/random-records'
import { CellAlignment, HorizontalAlign, standardAlignment } from '../../../cell/format/cell-alignment'
import { RgbColor } from '../../../cell/format/cell-colors'
import { CellFill, FillPattern } from '../../../cell/format/cell-fill'
import { CellFont } from '../../../cell/format/cell-font'
import { CellFormat, CellNumberFormat } from '../../../cell/format/cell-format'
import { CellStyle } from '../../../cell/format/cell-styles'
import { CondFormatTimePeriod, CondFormatType, ValidationOperator } from '../../../cell/format/format-names'
import { DefaultStyles } from '../../../cell/format/style-cache'
import { alignmentProperties, formatProperties, StyleManager } from '../../../cell/format/style-manager'
import { CellRectangle, lastSheetRow } from '../../../cell/model/cell-rectangle'
import { changeOutlineLevels } from '../../../cell/model/lines/sheet-outline'
import { setRowHeight } from '../../../cell/model/lines/sheet-sizes'
import { WorkbookMetadata } from '../../../cell/model/cell-metadata'
import { CommentData } from '../../../cell/model/comments/comment-data'
import { CondColorScale } from '../../../cell/model/conditional/color-scale'
import { CondFormatRule } from '../../../cell/model/conditional/cond-format-rule'
import { CondFormulaElement } from '../../../cell/model/conditional/cond-formula'
import { CondDataBar } from '../../../cell/model/conditional/data-bar'
import { CondIconSet } from '../../../cell/model/conditional/icon-set'
import {
  ExternalCell,
  ExternalDefinedName,
  ExternalRow,
  ExternalSheetData,
  ExternalValueType,
} from '../../../cell/model/external/external-cells'
import { ExternalReference, ExternalReferenceData } from '../../../cell/model/external/external-reference'
import { AutoFilterModel } from '../../../cell/model/filters/auto-filter'
import { ColorFilter } from '../../../cell/model/filters/color-filter'
import { DateRange, DateTimeGrouping } from '../../../cell/model/filters/date-group'
import { FilterColumn } from '../../../cell/model/filters/filter-column'
import { SortBy, SortCondition, SortState } from '../../../cell/model/filters/sort-state'
import { TopFilter } from '../../../cell/model/filters/top-filter'
import { ValueFilter } from '../../../cell/model/filters/value-filter'
import { HeaderFooterRecord } from '../../../cell/model/page/header-footer-record'
import { PageOptions } from '../../../cell/model/page/page-options'
import { applyFitToPage } from '../../../cell/model/page/page-changes'
import { PageSetup } from '../../../cell/model/page/page-setup'
import { BookProtectionInfo } from '../../../cell/model/protection/book-protection-info'
import { FileSharingInfo } from '../../../cell/model/protection/file-sharing-info'
import { isRangeLocked } from '../../../cell/model/protection/sheet-protection'
import { SheetProtectionInfo } from '../../../cell/model/protection/sheet-protection-info'
import { RangeUser, UserAccessRange } from '../../../cell/model/protection/user-access-range'
import { UserProtectedRange } from '../../../cell/model/protection/user-protected-range'
import { setFormat } from '../../../cell/model/range/range-format'
import { QueryTable, QueryTableField, QueryTableRefresh } from '../../../cell/model/query-table'
import { SheetHyperlink } from '../../../cell/model/sheet-hyperlink'
import { SheetProperties } from '../../../cell/model/sheet-properties'
import { FrozenPane, SheetViewRecord } from '../../../cell/model/sheet-view-record'
import {
  NamedSheetView,
  NamedSheetViewFilter,
  NsvColumnFilter,
  NsvSortRule,
} from '../../../cell/model/sheet-views/named-sheet-view'
import {
  TableColumn,
  TablePart,
  TableStyleInfo,
  TotalsRowFunction,
  XmlColumnProps,
} from '../../../cell/model/tables/table-part'
import { SlicerStyle, TableStyle, TableStyleElement } from '../../../cell/model/tables/table-styles'
import { setSheetHidden } from '../../../cell/model/sheet-settings'
import { removeColumns } from '../../../cell/model/structure/insert-delete'
import { Timeline, TimelineCache, TimelinePivotFilter, TimelinePivotTable } from '../../../cell/model/timelines'
import { ValidationFormula } from '../../../cell/model/validation/validation-formula'
import { ValidationRule, ValidationType } from '../../../cell/model/validation/validation-rule'
import { Workbook } from '../../../cell/model/workbook'
import { WorkbookProperties } from '../../../cell/model/book/workbook-properties'
import { moveWorksheet, removeWorksheet } from '../../../cell/model/book/workbook-sheets'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import type { Worksheet } from '../../../cell/model/worksheet'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { ReferenceData } from '../../base/external-data-link'
import { propertyList } from '../../base/records/forms'
import { type FieldRecord, int32, record } from '../../base/records/records'
import { BinaryCommonReader, ReadResult } from '../../base/records/type-length-records'
import { resetEngine } from '../../base/reset-engine'
import './registrations'
import { sheetRecords } from './record-kinds'
import { sheetFormatNumbers, SheetRecord } from './record-numbers'
import { XlsySaveContext } from './save-context'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter } from './xlsy-file-writer'
import { reopen } from './reopened-workbook.test-model'

/**
 * Declares only the one field that the outline level test needs. That test binds the field to its
 * number in files with `propertyList`, so it can look at the written bytes without going through
 * the workbook reader.
 */
class StoredLevels extends record({ outlineLevelRow: int32 }) {}

/**
 * Lets the table-driven test below set and get a property by a name that is known only at run
 * time.
 */
type Holder = { [name: string]: unknown }
const ofWorkbook = (workbook: Workbook): object => workbook
/**
 * Takes the first sheet, which the test therefore uses both for filling the record and for finding
 * it again after reopening.
 */
const ofSheet = ({ sheets }: Workbook): object => sheets[0]!

// Each row names a property that holds one record, and the class of that record. Values come from
// random bytes instead of being listed here, so a field added to one of these classes is covered
// as soon as its `read` handles it. To cover another record, add a row; a holder other than
// 'sheet' is taken as the workbook.
test.each<[holder: string, name: string, type: new () => FieldRecord]>([
  ['workbook', 'properties', WorkbookProperties],
  ['workbook', 'metadata', WorkbookMetadata],
  ['workbook', 'protection', BookProtectionInfo],
  ['workbook', 'fileSharing', FileSharingInfo],
  ['sheet', 'properties', SheetProperties],
  ['sheet', 'protection', SheetProtectionInfo],
  ['sheet', 'headerFooter', HeaderFooterRecord],
])('saving keeps every field of the record "%s.%s"', (holder, name, type) => {
  const holderOf = holder === 'sheet' ? ofSheet : ofWorkbook
  // Created once, outside the loop, so that the 20 rounds go on through one sequence of random
  // values instead of repeating the first record.
  const random = new Random(7)
  const workbook = testWorkbook()
  for (let round = 0; round < 20; round++) {
    // `record` stays the expected value, while the workbook gets the result of `share()`. One
    // workbook serves all rounds, and each round replaces the record of the round before.
    const record = new type().read(new BinaryStreamReader(randomBytes(random)))
    // Reduces the field to two states: false stays, and anything else becomes undefined, which
    // `plain` leaves out. Without this, a random true would have to come back as true and not
    // merely as a missing field.
    if (record instanceof HeaderFooterRecord) record.scaleWithDoc = record.scaleWithDoc === false ? false : undefined
    ;(holderOf(workbook) as Holder)[name] = record.share()
    const read = (holderOf(reopen(workbook)) as Holder)[name]
    // A record may be missing after reopening, for instance if none of its fields needed saving.
    // It then counts as a new, unfilled record, so the test still fails if the expected record has
    // any field that `plain` keeps.
    expect(plain((read as FieldRecord | undefined) ?? new type())).toEqual(plain(record))
  }
})

/**
 * Returns the record's fields in a form that can be compared. Empty lists, empty texts and the fields in `ids` are left
 * out, because files don't keep them.
 */
function plain(record: FieldRecord, ids: readonly string[] = []): unknown {
  // `JSON.stringify` calls the function for nested properties too, so the rules hold at every
  // depth. A signed spin count of -1 becomes 4294967295 through `>>> 0`, which makes both sides
  // comparable whichever way the number was read. Returning undefined drops a property of an
  // object, but inside a list it gives null, so an empty text in a list doesn't change the length
  // of the list.
  const text = JSON.stringify(record.toObject(), (name, value: unknown) => {
    // Files store these as unsigned numbers.
    if (/spinCount$/i.test(name) && typeof value === 'number') return value >>> 0
    return ids.includes(name) || value === '' || (Array.isArray(value) && value.length === 0) ? undefined : value
  })
  // Parsing again gives plain objects without classes, so that only the values of the fields count
  // in the comparison.
  return JSON.parse(text)
}

const red = new RgbColor({ rgb: 0xff0000 })
/**
 * This format and `other` below differ on purpose. The records that follow refer to one or the
 * other, so a format that ends up at the wrong place after reopening makes the comparison fail.
 */
const dxf = new CellFormat({
  fill: new CellFill({ patternType: FillPattern.solid, fgColor: red }),
  font: new CellFont({ bold: true }),
  num: new CellNumberFormat({ code: '0.0 "km"' }),
})
const other = new CellFormat({ font: new CellFont({ color: red }) })
/**
 * The corners are column and row, then column and row again, counted from 0 and both included:
 * this is A1:C6.
 */
const ref = new CellRectangle(0, 0, 2, 5)
const byColor = new SortCondition({ ref, sortBy: SortBy.cellColor, dxf })
/**
 * Used by the table, the named view and the timeline cache, so the same color filter with its
 * format has to survive in three different surroundings.
 */
const colored = new FilterColumn({ colId: 1, colorFilter: new ColorFilter({ cellColor: true, dxf: other }) })
const dates = [new DateRange({ start: 43_862, end: 43_891, dateTimeGrouping: DateTimeGrouping.month })]
/**
 * The remainder is 852516352. It is below 2 ** 31, so the number is the same whether its 32 bits
 * are read as signed or unsigned.
 */
const hash = { hashValue: 'aGFzaA==', saltValue: 'c2FsdA==', spinCount: 3_000_000_000 % 2 ** 31 }

/**
 * Combines the nested parts of a table in one record: sorting, three kinds of column filters,
 * columns with formats and a query. The table covers A1:C6 and has one totals row, which is why
 * its filter ends a row earlier, at A1:C5. The filter columns are listed as 1, 0, 2, and since
 * lists are compared in order, saving must not sort them. The line break in the first column name
 * has to survive as well.
 */
const table = new TablePart({
  ref,
  displayName: 'Sales',
  totalsRowCount: 1,
  altText: 'What was sold',
  extraId: 12,
  tableStyleInfo: new TableStyleInfo({ name: 'TableStyleLight1', showFirstColumn: true }),
  sortState: new SortState({ ref, sortConditions: [byColor] }),
  autoFilter: new AutoFilterModel({
    ref: new CellRectangle(0, 0, 2, 4),
    filterColumns: [
      colored,
      new FilterColumn({
        colId: 0,
        showButton: false,
        filters: new ValueFilter({ values: ['x'], dates, blank: true }),
      }),
      new FilterColumn({ colId: 2, top10: new TopFilter({ top: false, val: 3, filterVal: 7 }) }),
    ],
  }),
  columns: [
    new TableColumn({ name: 'Q1\ntotal', totalsRowLabel: 'Sum', dataDxf: dxf }),
    new TableColumn({ name: 'B', totalsRowFunction: TotalsRowFunction.sum, dataDxf: other }),
    new TableColumn({ name: 'C', xmlColumnPr: new XmlColumnProps({ mapId: 1, xpath: '/a', xmlDataType: 3 }) }),
  ],
  queryTable: new QueryTable({
    name: 'Query',
    queryTableRefresh: new QueryTableRefresh({
      nextId: 4,
      queryTableFields: [new QueryTableField({ id: 1, name: 'A', tableColumnId: 2 })],
      queryTableDeletedFields: ['gone'],
    }),
  }),
})

/**
 * The first two rules are written out, one with a formula and one with two ranges. The other three
 * hold a data bar, an icon set and a color scale filled from random bytes. Their priorities are 2,
 * 3 and 4 because the first rule already has 1.
 */
const rules = [
  new CondFormatRule({
    type: CondFormatType.expression,
    priority: 1,
    dxf,
    ranges: [ref],
    ruleElements: [new CondFormulaElement({ Text: 'ISNA(A1)' })],
  }),
  new CondFormatRule({
    type: CondFormatType.timePeriod,
    timePeriod: CondFormatTimePeriod.today,
    ranges: [ref, new CellRectangle(5, 5)],
  }),
  ...[new CondDataBar(), new CondIconSet(), new CondColorScale()].map(
    (element, i) =>
      new CondFormatRule({
        priority: i + 2,
        ranges: [ref],
        ruleElements: [element.read(new BinaryStreamReader(randomBytes(new Random(i))))],
      }),
  ),
]
const validation = new ValidationRule({
  type: ValidationType.list,
  operator: ValidationOperator.notBetween,
  ranges: [ref],
  formula1: new ValidationFormula({ text: '"a,b"' }),
  error: 'No',
})
/**
 * The filter points at the table by the name 'Sales', which must match `displayName` of `table`
 * above. The four ids are different from each other, and the test compares them, so mixing them up
 * would be noticed.
 */
const view = new NamedSheetView({
  name: 'Mine',
  id: '{1}',
  filters: [
    new NamedSheetViewFilter({
      filterId: '{2}',
      ref,
      tableName: 'Sales',
      tableId: 1,
      columnFilters: [new NsvColumnFilter({ colId: 1, id: '{3}', filter: colored, dxfs: [other] })],
      sortRules: [new NsvSortRule({ colId: 0, id: '{4}', sortCondition: byColor })],
    }),
  ],
})
/**
 * Both comments have the same user name but different user ids and providers, so a reader that
 * told users apart by name alone would fail here. The two times differ by 120 milliseconds, which
 * shows whether each is kept separately. The reply leaves out most fields, to check that missing
 * ones stay missing.
 */
const comment = new CommentData({
  row: 1,
  column: 2,
  text: 'Why?',
  time: '1714558830000',
  utcTime: '1714558830120',
  userId: 'u1',
  userName: 'Ann',
  providerId: 'p',
  quoteText: 'quoted',
  guid: '{5}',
  solved: true,
  replies: [new CommentData({ text: 'So', userId: 'u2', userName: 'Ann', providerId: 'q', guid: '{6}' })],
})

// Each row names a list of the sheet and the records to put there. The records are compared in
// order, so saving has to keep the order as well as the contents.
test.each<[keyof Worksheet, readonly FieldRecord[]]>([
  ['tables', [table]],
  ['conditionalFormats', rules],
  ['validations', [validation]],
  ['namedViews', [view]],
  ['comments', [comment]],
  ['timelines', [new Timeline({ name: 'Dates', cache: 'c', level: 2, showHeader: true, style: 4 })]],
  ['passwordRanges', [new UserProtectedRange({ ranges: [ref], name: 'Mine', ...hash })]],
  [
    'userAccessRanges',
    [new UserAccessRange({ id: '1', range: ref, users: [new RangeUser({ id: 'a', access: 1 })], type: 2 })],
  ],
])('saving keeps the list of the sheet: %s', (name, records) => {
  const workbook = testWorkbook({ Data: ['Q1 | B | C'] })
  // Puts shared versions into the sheet and leaves the constants above as they are, because they
  // serve as expected values afterwards.
  const put = (list: keyof Worksheet, values: readonly FieldRecord[]) =>
    Object.assign(workbook.sheets[0]!, { [list]: values.map(each => each.share()) })
  // The named view filters the table 'Sales', so that table has to be in the sheet before the view
  // is saved.
  if (name === 'namedViews') put('tables', [table])
  put(name, records)
  const read = reopen(workbook).sheets[0]![name] as readonly FieldRecord[]
  // These names are skipped at every depth, for example also the `id` of a query table field
  // inside a table. Named views are compared with all their ids, since their parts are identified
  // by them. A new field with one of these names won't be compared for the other lists.
  const ids = name === 'namedViews' ? [] : ['id', 'parentId', 'level']
  expect(read.map(each => plain(each, ids))).toEqual(records.map(each => plain(each, ids)))
})

describe('saved workbooks', () => {
  test('keep the styles of cells, tables and slicers', () => {
    const workbook = testWorkbook()
    // The format starts from copies of the default format and font. Assigning to `DefaultStyles`
    // directly would make italic the default for everything else that uses the engine.
    const style = new CellStyle({
      name: 'Mine',
      xfId: 3,
      applyFill: false,
      format: Object.assign(DefaultStyles.format.copy(), {
        font: Object.assign(DefaultStyles.font.copy(), { italic: true }),
      }),
    })
    workbook.cellStyles.add(style)
    const { tableStyles } = workbook
    // The key has to be the name of the style, because `defaultTableStyle` below and the lookups
    // after reopening use that name.
    tableStyles.tableStyles.custom.set(
      'T',
      new TableStyle({ name: 'T', pivot: false, wholeTable: new TableStyleElement({ dxf, size: 2 }) }).share(),
    )
    tableStyles.slicerStyles.custom.set('S', new SlicerStyle({ name: 'S', headerRow: other }).share())
    tableStyles.defaultTableStyle = 'T'
    const opened = reopen(workbook)
    const [read] = opened.cellStyles.all
    expect([read?.name, read?.xfId, read?.applyFill, read?.format?.font?.italic]).toEqual(['Mine', 3, false, true])
    expect(opened.tableStyles.defaultTableStyle).toBe('T')
    // The saved workbook can still get more styles.
    workbook.cellStyles.add(new CellStyle({ name: 'Next', xfId: 4 }))
    expect(workbook.cellStyles.find('Next')?.xfId).toBe(4)
    expect(opened.tableStyles.tableStyles.custom.get('T')?.wholeTable?.dxf?.num?.code).toBe('0.0 "km"')
    // Compares by content, since the reopened workbook has its own format objects.
    expect(opened.tableStyles.slicerStyles.custom.get('S')?.headerRow?.isEqual(other)).toBe(true)
  })

  test('keep whether the messages of validation rules are hidden', () => {
    const workbook = testWorkbook({ Shown: [], Hidden: [] })
    workbook.sheets[1]!.hidesInputMessages = true
    // The flag may be undefined on a sheet where it was never set, and that counts as false here.
    expect(reopen(workbook).sheets.map(sheet => sheet.hidesInputMessages ?? false)).toEqual([false, true])
  })

  test('keep a sheet off the menus of other programs until somebody shows it', () => {
    const workbook = testWorkbook({ Shown: [], Secret: [] })
    Object.assign(workbook.sheets[1]!, { isHidden: true, isKeptOffMenus: true })
    const opened = reopen(workbook)
    const [, sheet] = opened.sheets
    // Saves `opened` in its current state and reads the flags from the new copy, so the checks
    // concern what gets into the file and not just the model in memory.
    const saved = () => reopen(opened).sheets.map(({ isHidden, isKeptOffMenus }) => [isHidden, isKeptOffMenus])
    expect(saved()[1]).toEqual([true, true])
    setSheetHidden(sheet!, false)
    expect(saved()[1]).toEqual([false, false])
    // Showing the sheet cleared both flags. Hiding it again sets only `isHidden`: a sheet that was
    // hidden in the usual way can be found in menus, even if it was once kept off them.
    setSheetHidden(sheet!, true)
    expect(saved()[1]).toEqual([true, false])
    // `undo` returns a falsy value when nothing is left to undo, which ends the loop. Both changes
    // are taken back, so the flag that was lost by showing the sheet must return too.
    while (opened.history.undo()) continue
    expect(saved()[1]).toEqual([true, true])
  })

  test('keep the columns that a query fills, also after another column was deleted', () => {
    const workbook = testWorkbook({ Data: ['A | B | C', '1 | 2 | 3'] })
    const names = ['A', 'B', 'C']
    const queryTableFields = names.map((name, i) => new QueryTableField({ id: i + 1, name, tableColumnId: i + 1 }))
    const sheet = workbook.sheets[0]!
    // Fields and columns refer to each other: `tableColumnId` of a field and `queryTableFieldId`
    // of a column both count from 1 here. The table covers A1:C2.
    const filled = new TablePart({
      ref: new CellRectangle(0, 0, 2, 1),
      displayName: 'Filled',
      columns: names.map((name, i) => new TableColumn({ name, queryTableFieldId: i + 1 })),
      queryTable: new QueryTable({ queryTableRefresh: new QueryTableRefresh({ queryTableFields }) }),
    })
    sheet.tables = [filled.share()]
    // Index 1 is column B. Its query field has to go with it, and the field of C, which pointed at
    // table column 3, must then point at column 2.
    removeColumns(sheet, 1)
    const { queryTableRefresh } = reopen(workbook).sheets[0]!.tables[0]!.queryTable!
    const places = queryTableRefresh!.queryTableFields!.map(({ name, tableColumnId }) => [name, tableColumnId])
    expect(places).toEqual([
      ['A', 1],
      ['C', 2],
    ])
  })

  test('keep a flag of protected sheets that has no effect here', () => {
    const workbook = testWorkbook()
    workbook.sheets[0]!.protection = new SheetProtectionInfo({ sheet: true, content: true }).share()
    expect(reopen(workbook).sheets[0]!.protection?.content).toBe(true)
  })

  test('keep cells without a fill if the default format has one', () => {
    // Registered before the default format changes, so that the engine is reset even if an
    // expectation fails. Otherwise the red fill would leak into the tests after this one.
    onTestFinished(resetEngine)
    const workbook = testWorkbook({ Data: ['a'] })
    StyleManager.init(new CellFormat({ fill: dxf.fill }))
    // The cell gets an explicit empty fill. If saving treated that as nothing to save, the cell
    // would take over the solid red default when it is opened.
    setFormat(workbook.sheets[0]!.getRangeByIndexes(0, 0), formatProperties.fill, new CellFill())
    const [sheet] = reopen(workbook).sheets
    // Expects exactly false: undefined, from a cell without a format or fill of its own, would
    // fail.
    expect(sheet!.visitCell(0, 0, cell => cell?.format?.fill?.hasVisibleFill())).toBe(false)
  })

  test('keep the alignment of the default format and of cells that differ from it', () => {
    onTestFinished(resetEngine)
    const workbook = testWorkbook({ Data: ['a'] })
    const align = new CellAlignment({ horizontal: HorizontalAlign.center, wrapText: true }).over(standardAlignment)
    StyleManager.init(new CellFormat({ align: align.share() }))
    setFormat(workbook.sheets[0]!.getRangeByIndexes(0, 0), alignmentProperties.wrapText, false)
    // Writing and reading are separate steps here because the engine must be reset between them.
    // The centered default can then come only from the file, not from what `init` left in memory.
    const payload = new XlsyFileWriter(workbook).write()
    resetEngine()
    const opened = new Workbook()
    new XlsyFileReader().read(payload, opened)
    // Reading the file has set the default styles of the engine, so they have to be looked at
    // after `read`.
    const { horizontal, wrapText } = DefaultStyles.align
    expect([horizontal, wrapText]).toEqual([HorizontalAlign.center, true])
    const ofCell = opened.sheets[0]!.visitCell(0, 0, cell => cell?.format?.align)
    // The cell differs from the default only in `wrapText`. Its centering shows that the rest of
    // the alignment still follows the default.
    expect([ofCell?.horizontal, ofCell?.wrapText]).toEqual([HorizontalAlign.center, false])
  })

  test('keep empty cells unlocked if the default format is unlocked', () => {
    onTestFinished(resetEngine)
    const workbook = testWorkbook({ Data: ['a'] })
    StyleManager.init(new CellFormat({ locked: false }))
    const payload = new XlsyFileWriter(workbook).write()
    resetEngine()
    const opened = new Workbook()
    new XlsyFileReader().read(payload, opened)
    // The second workbook is saved from the first one that was opened, so the unlocked default
    // must also survive in a workbook that got it from a file. The range is A1:B2, of which only
    // A1 has a value; the other cells depend on the default alone.
    for (const { sheets } of [opened, reopen(opened)]) {
      expect(isRangeLocked(sheets[0]!, new CellRectangle(0, 0, 1, 1))).toBe(false)
    }
  })

  test('open a link with an empty address as a link to a place in the workbook', () => {
    const workbook = testWorkbook()
    const link = new SheetHyperlink({ hyperlink: '', location: 'Sheet1!B2' }).share()
    workbook.sheets[0]!.hyperlinks.add(new CellRectangle(0, 0), link)
    const [read] = reopen(workbook).sheets[0]!.hyperlinks.all()
    expect([read?.data.hyperlink, read?.data.locationRange]).toEqual([undefined, 'B2'])
  })

  test('keep links to other workbooks, and the bytes of other kinds of links', () => {
    const workbook = testWorkbook()
    const cell = new ExternalCell({ reference: 'A1', value: '5', valueType: ExternalValueType.number })
    const data = new ExternalReferenceData({
      path: 'folder/a b.xlsx',
      sheetNames: ['One'],
      sheetDataSets: [new ExternalSheetData({ rows: [new ExternalRow({ rowNumber: 1, cells: [cell] })] })],
      definedNames: [new ExternalDefinedName({ name: 'N', reference: '=One!$A$1' })],
      referenceData: new ReferenceData({ fileKey: 'k', instanceId: 'i' }),
    })
    // A link of another kind is kept as its type and bytes. The bytes include 0 and 255, which
    // would hardly survive being handled as text.
    const raw = { type: 2, data: Uint8Array.of(1, 0, 255), referenceData: new ReferenceData({ fileKey: 'm' }) }
    workbook.externalReferences.push(new ExternalReference(data), raw)
    // The order of the links is kept, so the first is the workbook link. `other` is the second
    // link here and hides the format of the same name declared above.
    const [link, other] = reopen(workbook).externalReferences
    expect((link as ExternalReference).data.toObject()).toEqual(data.toObject())
    expect(other).toEqual(raw)
  })

  test('keep macros and custom functions, which share one text in files', () => {
    const workbook = testWorkbook()
    workbook.macros = '{"macrosArray":[{"name":"A"}]}'
    workbook.customFunctions.text = '[{"name":"F"}]'
    const opened = reopen(workbook)
    expect([opened.macros, opened.customFunctions.text]).toEqual([workbook.macros, workbook.customFunctions.text])
    const payload = new XlsyFileWriter(opened).write()
    const data = new Workbook()
    // With 'data', the reader leaves out both texts, although the payload contains them.
    new XlsyFileReader('data').read(payload, data)
    expect([data.macros, data.customFunctions.text]).toEqual([undefined, undefined])
    // A macro text that can't be parsed as JSON must not make saving fail or get lost. It is saved
    // here without custom functions beside it.
    workbook.macros = 'no JSON'
    workbook.customFunctions.text = undefined
    expect(reopen(workbook).macros).toBe('no JSON')
  })

  test('keep the pivot table filters of timelines', () => {
    const workbook = testWorkbook()
    const pivotFilter = new TimelinePivotFilter({
      useWholeDay: true,
      autoFilter: new AutoFilterModel({ ref, filterColumns: [colored] }),
    })
    workbook.timelineCaches = [new TimelineCache({ name: 'c', pivotFilter }).share()]
    expect(reopen(workbook).timelineCaches[0]?.toObject()).toEqual(workbook.timelineCaches[0]?.toObject())
  })

  test('keep timelines connected to their pivot tables after sheets are moved and removed', () => {
    const workbook = testWorkbook({ One: [], Two: [], Three: [] })
    const pivotTables = [1, 2, 3].map(tabId => new TimelinePivotTable({ name: `of ${tabId}`, tabId }))
    workbook.timelineCaches = [new TimelineCache({ pivotTables }).share()]
    const opened = reopen(workbook)
    // The sheets One, Two, Three become Three, One, Two, and removing index 1 leaves Three, Two.
    // When this is saved, Three is tab 1 and Two is tab 2, so the ids of the pivot tables must be
    // renumbered, and the one on the removed sheet One disappears.
    moveWorksheet(opened, 2, 0)
    removeWorksheet(opened, 1)
    const tables = reopen(opened).timelineCaches[0]?.pivotTables?.map(({ name, tabId }) => [name, tabId])
    expect(tables).toEqual([
      ['of 2', 2],
      ['of 3', 1],
    ])
  })

  test('keep the measurements of paper without a code, and an unknown paper code', () => {
    const workbook = testWorkbook()
    // The third setup names width and height as undefined because `Object.assign` copies undefined
    // as well, which clears whatever `setDefaults` put there.
    const setups = [
      { width: 100, height: 200 },
      { width: 297, height: 420 },
      { paperSize: 200, width: undefined, height: undefined },
    ]
    for (const setup of setups) {
      const pageSetup = Object.assign(new PageSetup().setDefaults(), setup)
      workbook.sheets[0]!.pageOptions = Object.assign(new PageOptions().setDefaults(), { pageSetup }).share()
      expect(reopen(workbook).sheets[0]!.pageOptions.pageSetup.toObject()).toEqual(pageSetup.toObject())
    }
  })
})

test('files contain the highest outline level of the rows, whatever follows those rows', () => {
  const workbook = testWorkbook({ Sheet1: ['a', 'b', 'c'] })
  const sheet = workbook.sheets[0]!
  changeOutlineLevels(sheet, { areRows: true, first: 0, last: 1 }, () => 2)
  // Gives the third row a record of its own without an outline level. Code that took the level of
  // the last row, instead of the highest one, would then store something other than 2.
  setRowHeight(sheet, 30, 2, 2)
  const context = new XlsySaveContext(workbook)
  // Writes only the records of the sheet, into the stream of the context, so they can be read back
  // one by one without the rest of a file.
  sheetRecords.write(sheet, context)
  const stream = new BinaryStreamReader(context.stream.getData())
  const levels = propertyList(StoredLevels, { outlineLevelRow: sheetFormatNumbers.outlineLevelRow })
  const found: unknown[] = []
  // The callback gets the type of each record. Answering `ReadUnknown` leaves the other records to
  // the reader to pass over, and only the sheet format record is decoded.
  new BinaryCommonReader(stream).readRecords(stream.bytesLeft, type => {
    if (type !== SheetRecord.SheetFormatPr) return ReadResult.ReadUnknown
    found.push(levels.read(stream).outlineLevelRow)
    return ReadResult.ReadOk
  })
  // Comparing the list, not just its last value, also checks that the record is written exactly
  // once.
  expect(found).toEqual([2])
})

test('settings that are displayed differently from how they are stored are saved unchanged', () => {
  const workbook = testWorkbook({ One: ['a', 'b'], 'My data': [] })
  const [sheet] = workbook.sheets
  // One row is frozen while the sheet is scrolled to row 200, so the stored cell is far from the
  // first row below the pane.
  const pane = new FrozenPane({ state: 'frozen', xSplit: 0, ySplit: 1, topLeftCell: new CellRectangle(1, 199) })
  sheet!.view = new SheetViewRecord({ pane }).share()
  sheet!.hyperlinks.add(new CellRectangle(0, 0), new SheetHyperlink({ hyperlink: "#'My data'!A2" }).share())
  const align = new CellAlignment({ horizontal: HorizontalAlign.storedCenter })
  sheet!.changeCell(1, 0, cell => void (cell.format = new CellFormat({ align })))
  applyFitToPage(sheet!, true)
  // The range reaches the last row of the sheet, so the level becomes a setting of all rows. It is
  // checked both there and for a single row after reopening.
  changeOutlineLevels(sheet!, { areRows: true, first: 0, last: lastSheetRow }, () => 1)
  const opened = reopen(workbook)
  const [read] = opened.sheets
  expect([read!.allRows.outlineLevel, read!.rows.getOutlineLevel(1)]).toEqual([1, 1])
  expect(read!.view.pane?.toObject()).toEqual(pane.toObject())
  expect(read!.hyperlinks.at(0, 0)?.data.hyperlink).toBe("#'My data'!A2")
  expect(read!.visitCell(1, 0, cell => cell?.format?.align?.horizontal)).toBe(HorizontalAlign.storedCenter)
  const { fitToWidth, fitToHeight } = read!.pageOptions.pageSetup
  // Fitting to the page is on, but the numbers of pages were never set. They must stay undefined
  // rather than be filled in with values by saving or opening.
  expect([read!.properties.pageSetUpPr.fitToPage, fitToWidth, fitToHeight]).toEqual([true, undefined, undefined])
  // Another round trip must give exactly the same bytes, which would reveal a setting that changes
  // a little with each save.
  expect(new XlsyFileWriter(reopen(opened)).write()).toEqual(new XlsyFileWriter(opened).write())
})

test('custom functions are saved if there are no macros', () => {
  const workbook = testWorkbook()
  workbook.macros = ''
  workbook.customFunctions.text = '[{"name":"f"}]'
  // The name belongs to no sheet and refers to the constant 2 instead of cells. It has to come
  // back along with the custom functions.
  workbook.dependencyGraph.editName(undefined, { name: 'Rate', reference: '2', sheetId: undefined, isTable: false })
  const opened = reopen(workbook)
  expect(opened.customFunctions.text).toBe('[{"name":"f"}]')
  expect(opened.dependencyGraph.names.all().map(({ name }) => name)).toEqual(['Rate'])
})
