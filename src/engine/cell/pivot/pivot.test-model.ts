/** Builds a workbook with sales data and two pivot tables that summarise it, in the form of a file. */
import './pivot-followers'
import type { Workbook } from '../model/workbook'
import { testWorkbook } from '../model/workbook.test-model'
import type { PivotCacheDefinition } from './cache/pivot-cache'
import { replacePivotCache, replacePivotTable } from './pivot-store'
import { openPivotCache, openPivotTable, type OpenedFile } from './xml/pivot-parts'

const main = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"'
const relations = 'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"'
const newer = 'xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main"'

/**
 * The first line holds the field names and the others are the four records, with cells separated
 * by "|". Together they fill A1:D5 of the sheet "Data", the source in `cacheXml`. A changed line
 * must also be changed in the shared items there and in `recordsXml`.
 */
export const sales = [
  'Region|Product|Day|Sales',
  'North|Bread|1/5/2024|10',
  'South|Bread|2/6/2024|20',
  'North|Milk|2/7/2024|30',
  'East|Milk|3/8/2024|40',
]

/** XML of a pivot cache. Its parts have the order of real files, and no value is a default. */
export const cacheXml = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<pivotCacheDefinition ${main} ${relations} r:id="rId1" refreshedBy="Ann &amp; Bob" refreshedDate="45000.5" createdVersion="6" refreshedVersion="6" minRefreshableVersion="3" recordCount="4"><cacheSource type="worksheet"><worksheetSource ref="A1:D5" sheet="Data"/></cacheSource><cacheFields count="6"><cacheField name="Region" numFmtId="0"><sharedItems count="3"><s v="North"/><s v="South"/><s v="East" u="1" c="Far &lt;East&gt;"><tpls c="1"><tpl hier="1" item="2"/></tpls></s></sharedItems><fieldGroup par="4"/></cacheField><cacheField name="Product" numFmtId="0"><sharedItems count="2"><s v="Bread"/><s v="Milk"/></sharedItems></cacheField><cacheField name="Day" numFmtId="14"><sharedItems containsSemiMixedTypes="0" containsNonDate="0" containsDate="1" containsString="0" minDate="2024-01-05T00:00:00" maxDate="2024-03-09T00:00:00" count="4"><d v="2024-01-05T00:00:00"/><d v="2024-02-06T00:00:00"/><d v="2024-02-07T00:00:00"/><d v="2024-03-08T00:00:00"/></sharedItems><fieldGroup par="5" base="2"><rangePr groupBy="months" startDate="2024-01-05T00:00:00" endDate="2024-03-09T00:00:00"/><groupItems count="14"><s v="&lt;1/5/2024"/><s v="Jan"/><s v="Feb"/><s v="Mar"/><s v="Apr"/><s v="May"/><s v="Jun"/><s v="Jul"/><s v="Aug"/><s v="Sep"/><s v="Oct"/><s v="Nov"/><s v="Dec"/><s v="&gt;3/9/2024"/></groupItems></fieldGroup></cacheField><cacheField name="Sales" numFmtId="4"><sharedItems containsSemiMixedTypes="0" containsString="0" containsNumber="1" containsInteger="1" minValue="10" maxValue="40"/></cacheField><cacheField name="Region2" numFmtId="0" databaseField="0"><fieldGroup base="0"><discretePr count="3"><x v="1"/><x v="1"/><x v="0"/></discretePr><groupItems count="2"><s v="East"/><s v="Group1"/></groupItems></fieldGroup></cacheField><cacheField name="Years" numFmtId="0" databaseField="0"><fieldGroup base="2"><rangePr groupBy="years" startDate="2024-01-05T00:00:00" endDate="2024-03-09T00:00:00"/><groupItems count="3"><s v="&lt;1/5/2024"/><s v="2024"/><s v="&gt;3/9/2024"/></groupItems></fieldGroup></cacheField></cacheFields><calculatedItems count="1"><calculatedItem formula="North*2"><pivotArea cacheIndex="1" outline="0" fieldPosition="0"><references count="1"><reference field="0"><x v="2"/></reference></references></pivotArea></calculatedItem></calculatedItems><extLst><ext uri="{725AE2AE-9491-48be-B2B4-4EB974FC3084}" ${newer}><x14:pivotCacheDefinition pivotCacheId="7"/></ext><ext uri="{unknown}"><other a='"'>text</other></ext></extLst></pivotCacheDefinition>`

/**
 * An `x` is an index into the shared items of its field, and an `n` is the number itself. The last
 * record has 2, 1, 3 and 40: East, Milk, the fourth day and sales of 40. Records have four values
 * for six cache fields, because the two grouping fields with `databaseField="0"` aren't in the
 * source.
 */
export const recordsXml = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<pivotCacheRecords ${main} ${relations} count="4"><r><x v="0"/><x v="0"/><x v="0"/><n v="10"/></r><r><x v="1"/><x v="0"/><x v="1"/><n v="20"/></r><r><x v="0"/><x v="1"/><x v="2"/><n v="30"/></r><r><x v="2"/><x v="1"/><x v="3"/><n v="40"/></r></pivotCacheRecords>`

/**
 * Only the name and the place differ between tables. The items of the first field are East, North
 * under the name "Nord", and a hidden South, followed by the subtotal. The row items refer to
 * positions in that list, so the rows are East, Nord and the grand total. The page field selects
 * no item and therefore shows "(All)".
 */
export const tableXml = (name: string, ref: string): string => `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<pivotTableDefinition ${main} name="${name}" cacheId="3" applyNumberFormats="0" applyWidthHeightFormats="1" dataCaption="Values" updatedVersion="6" minRefreshableVersion="3" useAutoFormatting="1" itemPrintTitles="1" createdVersion="6" indent="0" outline="1" outlineData="1" multipleFieldFilters="0"><location ref="${ref}" firstHeaderRow="1" firstDataRow="1" firstDataCol="1" rowPageCount="1" colPageCount="1"/><pivotFields count="6"><pivotField axis="axisRow" showAll="0"><items count="4"><item x="2"/><item n="Nord" x="0"/><item h="1" x="1"/><item t="default"/></items></pivotField><pivotField axis="axisPage" showAll="0"><items count="3"><item x="0"/><item x="1"/><item t="default"/></items></pivotField><pivotField numFmtId="14" showAll="0"/><pivotField dataField="1" showAll="0"/><pivotField showAll="0"/><pivotField showAll="0"/></pivotFields><rowFields count="1"><field x="0"/></rowFields><rowItems count="3"><i><x/></i><i><x v="1"/></i><i t="grand"><x/></i></rowItems><colItems count="1"><i/></colItems><pageFields count="1"><pageField fld="1" hier="-1"/></pageFields><dataFields count="1"><dataField name="Sum of Sales" fld="3" baseField="0" baseItem="0" numFmtId="4"/></dataFields><formats count="1"><format dxfId="0"><pivotArea outline="0" collapsedLevelsAreSubtotals="1" fieldPosition="0"/></format></formats><pivotTableStyleInfo name="PivotStyleLight16" showRowHeaders="1" showColHeaders="1" showRowStripes="0" showColStripes="0" showLastColumn="1"/></pivotTableDefinition>`

const encoder = new TextEncoder()
export const bytesOf = (text: string): Uint8Array => encoder.encode(text)

/** Returns a file context without lists of formats: format numbers mean built-in formats. */
export const fileOf = ({ sharedStrings: strings }: Workbook): OpenedFile => ({
  strings,
  lists: {
    // The XML above uses only the numbers 0, 4 and 14.
    numberFormat: id => (id === 4 ? '#,##0.00' : id === 14 ? 'm/d/yyyy' : 'General'),
    // Any code other than the two named here becomes 4, so a test with further number formats
    // needs its own lists.
    numberFormatId: code => (code === 'General' ? 0 : code === 'm/d/yyyy' ? 14 : 4),
    // The format of the table with `dxfId="0"` thus has no content when it is read, and
    // `indexOfFormat` gives the same 0 when it is written.
    format: () => undefined,
    indexOfFormat: () => 0,
  },
})

/**
 * Tests can pass their own XML or records. Unreadable XML throws here, so that a mistake in test
 * data doesn't show up later as a missing cache.
 */
export function openCache(workbook: Workbook, xml = cacheXml, records = recordsXml): Readonly<PivotCacheDefinition> {
  const cache = openPivotCache(bytesOf(xml), bytesOf(records), fileOf(workbook))
  if (!cache) throw new Error('The cache cannot be read')
  // The cache needs an id, as `replacePivotCache` doesn't store one without it. `pivotWorkbook`
  // gives its tables the same id.
  return Object.assign(cache, { id: 'cache' }).share()
}

/**
 * Creates a workbook with two pivot tables on the sheet "Report", at A3 and E3. Each has a page field two rows above.
 */
export function pivotWorkbook(): Workbook {
  // Row 1 has the page fields, row 2 is empty and row 3 has the headings. The empty cells between
  // the bars are columns C and D, which put the second table at E.
  const report = ['Product|(All)|||Product|(All)', '', 'Row Labels|Sum of Sales|||Row Labels|Sum of Sales']
  // Nord has 10 + 30 = 40 and East has 40. The total is 80 and not 100 because the 20 of the
  // hidden South don't count.
  const lines = ['East|40|||East|40', 'Nord|40|||Nord|40', 'Grand Total|80|||Grand Total|80']
  // The results are given as plain cells, since adding a pivot table to the sheet doesn't write
  // any.
  const workbook = testWorkbook({ Data: sales, Report: [...report, ...lines] })
  const [, sheet] = workbook.sheets
  // The tables should be there from the start, as in an opened file, and not be something that a
  // test can undo.
  workbook.history.withoutRecording(() => {
    // The cache comes first, so that the id in the tables already leads to a cache when they are
    // added.
    replacePivotCache(workbook, undefined, openCache(workbook))
    for (const [id, ref] of [
      ['One', 'A3:B6'],
      ['Two', 'E3:F6'],
    ] as const) {
      // The id is also the name of the table, so `placesOf` gives "One A3:B6" and "Two E3:F6" for
      // this sheet.
      const table = openPivotTable(bytesOf(tableXml(id, ref)), fileOf(workbook))!
      replacePivotTable(sheet!, undefined, Object.assign(table, { id, cache: 'cache' }).share())
    }
  })
  return workbook
}

/** Returns the source of the workbook's first pivot cache, such as "Data!A1:D5". */
export function sourceOf({ pivotCaches }: Workbook): string {
  // The first cache is the one that was added to the map first. Without a cache or a worksheet
  // source, all three parts are undefined.
  const { sheet, ref, name } = [...pivotCaches.values()][0]?.cacheSource?.worksheetSource ?? {}
  // Undefined parts are left out, so a source that has only a name gives just that name, without
  // an exclamation mark.
  return [sheet, ref, name].filter(text => text !== undefined).join('!')
}

/** Returns the name and range of each pivot table, by sheet. */
export const placesOf = ({ sheets }: Workbook): string[][] =>
  sheets.map(({ pivotTables }) => pivotTables.map(({ name, location }) => `${name} ${location?.ref?.toA1()}`))
