/*
 * Checks column filters in both directions: each sample column has to be written as exactly the
 * given XML, and reading that XML and writing it again has to give the same text. `read` and
 * `write` share `formats`, a stub without any format, so the samples contain no colour filter.
 * Texts are compared instead of records, so a setting lost in reading shows up as a missing
 * attribute or element.
 */
import { expect, test } from 'vitest'
import { MemoryStream } from '../../../common/base/memory-stream'
import { XmlSaxParser, type XmlRecord } from '../../../common/base/package/xml-sax-parser'
import { CustomFilter, CustomFilters, FilterOperator } from './custom-filter'
import { DateRange, DateTimeGrouping } from './date-group'
import { DynamicFilter, DynamicFilterType } from './dynamic-filter'
import { FilterColumn } from './filter-column'
import { FilterColumnElement, writeFilterColumn, type XmlFormats } from './filter-column-xml'
import { TopFilter } from './top-filter'
import { ValueFilter } from './value-filter'

const formats: XmlFormats = { indexOf: () => 0, at: () => undefined }

function read(xml: string): FilterColumn {
  const element = new FilterColumnElement(formats)
  // The parser reports the outermost element to `root`, which hands its attributes over and
  // returns `element` to receive the inner nodes.
  const root: XmlRecord = {
    onStartNode(_name, attributes) {
      element.readAttributes(attributes)
      return element
    },
  }
  expect(new XmlSaxParser().parse(xml, root)).toBe(true)
  return element.column
}

function write(column: FilterColumn): string {
  const stream = new MemoryStream()
  writeFilterColumn(stream, column, formats)
  return new TextDecoder().decode(stream.getData())
}

/**
 * Day 43890 is 29 February 2020, and `end` is the following day, so the range covers one day.
 */
const day = new DateRange({ start: 43890, end: 43891, dateTimeGrouping: DateTimeGrouping.day })

const columns: readonly (readonly [FilterColumn, string])[] = [
  [new FilterColumn({ colId: 1 }), '<filterColumn colId="1"></filterColumn>'],
  [
    new FilterColumn({
      colId: 0,
      showButton: false,
      filters: new ValueFilter({ blank: false, values: ['a<b'], dates: [day] }),
    }),
    '<filterColumn colId="0" hiddenButton="1"><filters blank="0"><filter val="a&lt;b"/>' +
      '<dateGroupItem dateTimeGrouping="day" year="2020" month="2" day="29"/></filters></filterColumn>',
  ],
  [
    new FilterColumn({
      customFilters: new CustomFilters({
        and: true,
        customFilters: [new CustomFilter({ operator: FilterOperator.notEqual, val: ' ' })],
      }),
    }),
    '<filterColumn><customFilters and="1"><customFilter operator="notEqual" val=" "/></customFilters></filterColumn>',
  ],
  [
    new FilterColumn({ top10: new TopFilter({ val: 5, filterVal: 7, top: false }) }),
    '<filterColumn><top10 top="0" val="5" filterVal="7"/></filterColumn>',
  ],
  [
    new FilterColumn({ dynamicFilter: new DynamicFilter({ type: DynamicFilterType.M10 }) }),
    '<filterColumn><dynamicFilter type="M10"/></filterColumn>',
  ],
]

// The XML comes first in each pair because `%s` in the title takes the first argument.
test.each(columns.map(([column, xml]) => [xml, column] as const))('writes and reads %s', (xml, column) => {
  expect(write(column)).toBe(xml)
  expect(write(read(xml))).toBe(xml)
})

// `isFree` looks only at the kinds of filters, so the `colId` that is still read doesn't matter
// here.
test('ignores unknown kinds of filters', () => {
  expect(read('<filterColumn colId="2"><iconFilter iconSet="3Flags"/></filterColumn>').isFree).toBe(true)
})
