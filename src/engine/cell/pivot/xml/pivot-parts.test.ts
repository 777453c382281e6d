/*
 * Checks that pivot tables and caches survive the way from records to XML and back, and that
 * foreign or damaged markup is handled. The first two tests fill records with values that differ
 * from the defaults, write them, open the bytes again and compare. The others start from sample
 * markup, partly altered, and look at the written text or at what could be read. Opening a part
 * reads just its start, so most checks go through `late.whole`, which parses the complete part and
 * is undefined if that fails.
 */
import { expect, test } from 'vitest'
import type { Field, FieldRecord } from '../../../common/base/records/records'
import { SerialDate } from '../../format/numbers/serial-date'
import { CellRectangle } from '../../model/cell-rectangle'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { CustomFilter, CustomFilters } from '../../model/filters/custom-filter'
import { FilterColumn } from '../../model/filters/filter-column'
import type { Workbook } from '../../model/workbook'
import { testWorkbook } from '../../model/workbook.test-model'
import { FieldGroup, PivotCacheField, RangeGrouping, SharedItems } from '../cache/cache-field'
import {
  CacheSource,
  CalculatedItem,
  PivotCacheDefinition,
  PivotCacheExtension,
  WorksheetSource,
} from '../cache/pivot-cache'
import { PivotCacheRecordStore } from '../cache/record-store'
import { bytesOf, cacheXml, fileOf, openCache, recordsXml, tableXml } from '../pivot.test-model'
import { remapDataFieldRefs } from '../table/format-references'
import { withDefaults } from '../table/own-kinds'
import { PivotArea, PivotAreaReference } from '../table/pivot-area'
import { PivotValueType, SharedItemAttributes } from '../cache/cache-value'
import { ShowDataAs } from '../table/pivot-codes'
import { AutoSortScope, PivotField, PivotFieldExtension, PivotItem } from '../table/pivot-field'
import {
  PivotConditionalFormat,
  PivotDataField,
  PivotFilter,
  PivotFormat,
  PivotLocation,
  PivotPageField,
  PivotRowItem,
  PivotTable,
  PivotTableExtension,
  PivotTableStyleInfo,
} from '../table/pivot-table'
import { openPivotCache, openPivotTable, writePivotCache, writePivotTable } from './pivot-parts'

const textOf = (bytes: Uint8Array): string => new TextDecoder().decode(bytes)

/** Creates a record in which every field that is an attribute differs from its default. */
function full<Record extends FieldRecord>(
  type: { new (): Record; readonly fields: readonly Field[] },
  values: Partial<Record> = {},
): Record {
  const record = withDefaults(type)
  for (const { name, kind, set } of type.fields) {
    // A field gets the first sample that its kind accepts. The boolean is false if the default is
    // true, and true otherwise: values equal to the default aren't written, so losing such an
    // attribute would go unnoticed. The text contains characters that XML must escape.
    const samples: unknown[] = [!(kind.fallback === true), 3, `${name} & "more"`]
    const value = samples.map(sample => kind.fromPlain(sample)).find(found => found !== undefined)
    // The caller of the open functions sets `id` and `cache`, so they can't come back from the
    // XML. A value in `late` would make the write functions use it instead of writing the record.
    if (value !== undefined && !['id', 'cache', 'keptMarkup', 'late'].includes(name)) set(record, value)
  }
  // Given values replace the samples, even with undefined, which is how a test clears a field.
  return Object.assign(record, values)
}

/** Removes the namespaces, which the root element declares. */
const withoutNamespaces = { keptMarkup: undefined }

test('all fields of a pivot table are the same after writing and reading', () => {
  const workbook = testWorkbook()
  // Covers both ways to write an item: 0 becomes an x element without attributes, and 7 is put in
  // its v attribute.
  const area = full(PivotArea, { references: [full(PivotAreaReference, { x: [0, 7] }), full(PivotAreaReference)] })
  const autoFilter = new AutoFilterModel({
    ref: new CellRectangle(0, 0),
    filterColumns: [
      new FilterColumn({
        colId: 0,
        customFilters: new CustomFilters({ and: true, customFilters: [new CustomFilter({ operator: 1, val: 'a*' })] }),
      }),
    ],
  })
  const table = full(PivotTable, {
    location: full(PivotLocation, { ref: new CellRectangle(0, 2, 3, 9) }),
    pivotFields: [
      full(PivotField, {
        numFmt: '#,##0.00',
        items: [full(PivotItem), full(PivotItem)],
        autoSortScope: new AutoSortScope({ pivotArea: area }),
        extension: full(PivotFieldExtension),
      }),
    ],
    rowFields: [0, -2],
    rowItems: [full(PivotRowItem, { x: [1, 0] })],
    colFields: [3],
    colItems: [full(PivotRowItem, { x: [2] })],
    pageFields: [full(PivotPageField)],
    dataFields: [ShowDataAs.difference, ShowDataAs.percentOfParent, ShowDataAs.rankAscending].map(showDataAs =>
      full(PivotDataField, { numFmt: 'm/d/yyyy', showDataAs }),
    ),
    formats: [full(PivotFormat, { dxf: undefined, pivotArea: area })],
    conditionalFormats: [full(PivotConditionalFormat, { pivotAreas: [area, area] })],
    pivotTableStyleInfo: full(PivotTableStyleInfo),
    filters: [full(PivotFilter, { autoFilter })],
    extension: full(PivotTableExtension),
  }).share()
  // The table has no `late`, so its fields are really written instead of original bytes being
  // returned.
  const text = textOf(writePivotTable(table, fileOf(workbook).lists))
  const whole = openPivotTable(bytesOf(text), fileOf(workbook))?.late?.whole
  // The namespaces of the root element have no field and are therefore read into `keptMarkup`,
  // which the original table lacks. They are cleared in a copy because the complete record is
  // shared.
  expect(whole && table.isEqual(Object.assign(whole.copy(), withoutNamespaces))).toBe(true)
})

/**
 * Creates one store with strings, an error, a missing value, a boolean, a date and numbers, so
 * that a single round trip covers these types. The strings must be added to the same workbook that
 * later reads the file.
 */
const itemsWith = (workbook: Workbook): PivotCacheRecordStore => {
  const { Bool, Date: DateType, Number: NumberType } = PivotValueType
  const store = new PivotCacheRecordStore(workbook.sharedStrings)
  // Ampersand, quotes and line break would be damaged in an attribute if they weren't escaped.
  store.addString('a & "b"\n')
  store.addString('', full(SharedItemAttributes, { isReal: undefined }).share())
  store.addError(2)
  store.addMissing(1, withDefaults(SharedItemAttributes, { c: 'nothing' }).share())
  store.addValue(Bool, 1)
  // The fraction is a time of day: .25 is 6:00, which is lost if just the date is written.
  store.addValue(DateType, 45_000.25)
  store.addValue(NumberType, 0.1)
  store.addValue(NumberType, 0x7fffffff)
  return store
}

test('all fields of a pivot cache are the same after writing and reading', () => {
  const workbook = testWorkbook()
  // One moment is a whole day and the other is at noon (.5), so dates with and without a time are
  // covered.
  const moments = { startDate: SerialDate.fromDate(2024, 0, 5), endDate: SerialDate.fromSerial(45_300.5) }
  const pivotArea = full(PivotArea, { references: [] })
  // `records` is cleared because records are in a part of their own, and none is passed when the
  // cache is opened below.
  const cache = full(PivotCacheDefinition, {
    cacheSource: full(CacheSource, { worksheetSource: full(WorksheetSource) }),
    cacheFields: [
      full(PivotCacheField, {
        numFmt: 'm/d/yyyy',
        sharedItems: full(SharedItems, {
          minDate: moments.startDate,
          maxDate: moments.endDate,
          items: itemsWith(workbook),
        }),
        fieldGroup: full(FieldGroup, {
          rangePr: full(RangeGrouping, moments),
          discretePr: [2, 0, 1],
          groupItems: itemsWith(workbook),
        }),
      }),
    ],
    calculatedItems: [full(CalculatedItem, { pivotArea })],
    extension: full(PivotCacheExtension),
    records: undefined,
  }).share()
  const text = textOf(writePivotCache(cache, fileOf(workbook).lists))
  const whole = openPivotCache(bytesOf(text), undefined, fileOf(workbook))?.late?.whole
  expect(whole && cache.isEqual(Object.assign(whole.copy(), withoutNamespaces))).toBe(true)
})

test('unknown markup is preserved in the order that files require', () => {
  const workbook = testWorkbook()
  const file = fileOf(workbook)
  // The complete record has no `late` itself, so writing it produces new XML. Writing the opened
  // cache would return its original bytes, and the test would prove nothing.
  const cache = openCache(workbook).late!.whole!
  const text = textOf(writePivotCache(cache, file.lists))
  // Here the namespaces needn't be removed: they were read from a file, kept, and written again,
  // so both records have them.
  expect(openPivotCache(bytesOf(text), undefined, file)?.late?.whole?.isEqual(cache)).toBe(true)
  const strange = [
    `<tpls c="1"><tpl hier="1" item="2"/></tpls>`,
    `<ext uri="{unknown}"><other a='"'>text</other></ext>`,
  ]
  // Keeps the parts that are missing in the text, so a failure shows which markup was lost.
  expect(strange.filter(part => !text.includes(part))).toEqual([])

  // Inserts children before the style element and adds a list with an extension without URI, which
  // is unknown and must be kept. The sample has to contain the style element exactly once, since
  // only the first two pieces of the split are used.
  const inTable = (children: string): string => {
    const [start, end] = tableXml('One', 'A3:B6').split('<pivotTableStyleInfo')
    // In the replacement text, $& stands for the closing tag that was found, so the list is placed
    // right before it.
    return `${start}${children}<pivotTableStyleInfo${end}`.replace(
      '</pivotTableDefinition>',
      '<extLst><ext/></extLst>$&',
    )
  }
  const hierarchies = '<pivotHierarchies count="1"><pivotHierarchy><mps><mp/></mps></pivotHierarchy></pivotHierarchies>'
  // The x15 element has no place in the schema. It is kept together with the last known child
  // before it, and so must be written directly after the hierarchies.
  const xml = inTable(`<chartFormats/><!-- none -->${hierarchies}<x15:new xmlns:x15="later">&amp;</x15:new>`)
  const whole = openPivotTable(bytesOf(xml), file)!.late!.whole!
  // Adds elements on both sides of the preserved markup: conditional formats belong before the
  // chart formats, and filters after the style. Appending new elements at the end would break this
  // order.
  const edited = Object.assign(whole.copy(), {
    filters: [withDefaults(PivotFilter, { fld: 0, id: 1 })],
    conditionalFormats: [withDefaults(PivotConditionalFormat, { priority: 1 })],
  })
  const written = textOf(writePivotTable(edited, file.lists))
  const order = [
    '<formats',
    '<conditionalFormats',
    '<chartFormats/>',
    hierarchies,
    '<x15:new xmlns:x15="later">&amp;</x15:new>',
  ]
  const positions = [...order, '<pivotTableStyleInfo', '<filters', '<extLst'].map(part => written.indexOf(part))
  // A part that isn't found has position -1, which would still look sorted at the start of the
  // list, so this is checked separately.
  expect([positions.includes(-1), positions]).toEqual([false, positions.toSorted((a, b) => a - b)])
})

test('references of a format have the number of their items, also after some are removed', () => {
  const file = fileOf(testWorkbook())
  const reference = '<reference field="4294967294" count="2"><x/><x v="1"/></reference>'
  // Replaces the end of a self-closing area, which turns it into an element with content and its
  // own closing tag.
  const area = `fieldPosition="0"><references count="1">${reference}</references></pivotArea>`
  const xml = tableXml('One', 'A3:B6').replace('fieldPosition="0"/>', area)
  const table = openPivotTable(bytesOf(xml), file)!.late!.whole!.copy()
  expect(textOf(writePivotTable(table, file.lists))).toContain(reference)
  // The map sends item 1 to 0 and has no entry for item 0, which is therefore removed. The items 0
  // and 1 become the single item 0, and the written count must drop from 2 to 1.
  remapDataFieldRefs(table, new Map([[1, 0]]))
  expect(textOf(writePivotTable(table, file.lists))).toContain(
    '<reference field="4294967294" count="1"><x/></reference>',
  )
})

test.each([
  ['incomplete markup', tableXml('One', 'A3:B6').slice(0, 900)],
  ['an invalid range', tableXml('One', 'nowhere')],
  ['another root element', '<worksheet/>'],
  ['no markup', ''],
])("a pivot table with %s can't be read completely", (_, text) => {
  // Accepts failure at either stage: without a valid root or range there is no table at all, while
  // a table cut off after its location can still be opened but has no complete definition.
  expect(openPivotTable(bytesOf(text), fileOf(testWorkbook()))?.late?.whole).toBeUndefined()
})

test('element names can have a prefix', () => {
  const workbook = testWorkbook()
  // Adds the prefix x to element names, except those of extension content and ext itself; extLst
  // still gets it because of the word boundary. The default namespace becomes a prefixed one,
  // since a prefix is removed on reading only if the root declares no default namespace.
  const prefixed = (text: string): Uint8Array =>
    bytesOf(text.replace(/(<\/?)(?=[a-z])(?!x14|tpl|other|ext\b)/g, '$1x:').replace(' xmlns=', ' xmlns:x='))
  // Reading the records first needs the fields of the complete cache, to know which of them have a
  // column, so the value below depends on the prefix being removed in both parts.
  const cache = openPivotCache(prefixed(cacheXml), prefixed(recordsXml), fileOf(workbook))
  expect(cache?.records?.columns?.[3]?.get(3).val).toBe(40)
  // The page fields are found while the table is opened, and the data fields when it is read
  // completely, so both ways are checked.
  const table = openPivotTable(prefixed(tableXml('One', 'A3:B6')), fileOf(workbook))
  expect([table?.late?.whole?.dataFields?.[0]?.name, table?.pageFields?.length]).toEqual(['Sum of Sales', 1])
})
