/** Reads and writes column filters as spreadsheet XML. */
import type { MemoryStream } from '../../../common/base/memory-stream'
import type { UnescapeXml, XmlAttributes, XmlRecord } from '../../../common/base/package/xml-sax-parser'
import {
  writeXmlAttributeBool,
  writeXmlAttributeNumber,
  writeXmlAttributesEnd,
  writeXmlAttributeString,
  writeXmlNodeEnd,
  writeXmlNodeStart,
} from '../../../common/base/package/xml-writer'
import { attributes } from '../../../common/base/records/forms'
import type { CellFormat } from '../../format/cell-format'
import { ColorFilter } from './color-filter'
import { CustomFilter, CustomFilters } from './custom-filter'
import { DateGroupItem, type DateRange } from './date-group'
import { DynamicFilter } from './dynamic-filter'
import { FilterColumn } from './filter-column'
import { TopFilter } from './top-filter'
import { ValueFilter } from './value-filter'

/** Separate list of formats in the file. Colour filters refer to them by index. */
export interface XmlFormats {
  /**
   * Both methods have to use the same numbering, because a `dxfId` written with `indexOf` is
   * looked up with `at` when the file is read.
   */
  indexOf(format: Readonly<CellFormat>): number
  at(index: number): Readonly<CellFormat> | undefined
}

const dateGroupForm = attributes(DateGroupItem)
const customFilterForm = attributes(CustomFilter)
/**
 * The conditions are left out of the attributes, because each becomes a child element of its own.
 */
const customFiltersForm = attributes(CustomFilters, { customFilters: false })
const dynamicFilterForm = attributes(DynamicFilter)
const topFilterForm = attributes(TopFilter)
/**
 * The format is left out because the attribute `dxfId` holds its index instead.
 */
const colorFilterForm = attributes(ColorFilter, { dxf: false })

type Texts = ReadonlyMap<string, string>

/**
 * Without `writeContent` the element closes itself, as in `<top10 val="5"/>`. With it, there is a
 * separate end tag even if nothing is written in between.
 */
function writeElement(stream: MemoryStream, name: string, texts: Texts, writeContent?: () => void): void {
  writeXmlNodeStart(stream, name)
  for (const [attribute, text] of texts) writeXmlAttributeString(stream, attribute, text)
  writeXmlAttributesEnd(stream, writeContent === undefined)
  if (!writeContent) return
  writeContent()
  writeXmlNodeEnd(stream, name)
}

/** Writes the filter of a column. `prefix` is added to the names of the inner elements, such as "x:". */
export function writeFilterColumn(
  stream: MemoryStream,
  column: Readonly<FilterColumn>,
  formats: XmlFormats,
  name = 'filterColumn',
  prefix = '',
): void {
  const { colId, showButton, colorFilter, customFilters, dynamicFilter, filters, top10 } = column
  writeXmlNodeStart(stream, name)
  if (colId !== undefined) writeXmlAttributeNumber(stream, 'colId', colId)
  // Undefined and true both mean that the button is there, so only false is written, inverted to
  // `hiddenButton="1"`.
  if (showButton === false) writeXmlAttributeBool(stream, 'hiddenButton', true)
  writeXmlAttributesEnd(stream)
  if (colorFilter) {
    const texts = colorFilterForm.write(colorFilter)
    // A colour filter without a format gets no `dxfId`.
    if (colorFilter.dxf) texts.set('dxfId', String(formats.indexOf(colorFilter.dxf)))
    writeElement(stream, `${prefix}colorFilter`, texts)
  }
  if (customFilters) {
    writeElement(stream, `${prefix}customFilters`, customFiltersForm.write(customFilters), () => {
      for (const condition of customFilters.customFilters ?? []) {
        writeElement(stream, `${prefix}customFilter`, customFilterForm.write(condition))
      }
    })
  }
  if (dynamicFilter) writeElement(stream, `${prefix}dynamicFilter`, dynamicFilterForm.write(dynamicFilter))
  if (filters) writeValueFilter(stream, filters, `${prefix}filters`, prefix)
  if (top10) writeElement(stream, `${prefix}top10`, topFilterForm.write(top10))
  writeXmlNodeEnd(stream, name)
}

function writeValueFilter(
  stream: MemoryStream,
  { blank, values = [], dates = [] }: Readonly<ValueFilter>,
  name = 'filters',
  prefix = '',
): void {
  // Undefined leaves the attribute out, whereas false is written as "0", so the two remain
  // distinct after reading.
  const texts = new Map(blank === undefined ? [] : [['blank', blank ? '1' : '0']])
  writeElement(stream, name, texts, () => {
    for (const value of values) writeElement(stream, `${prefix}filter`, new Map([['val', value]]))
    for (const date of dates) {
      const item = DateGroupItem.fromRange(date)
      // A range for which `fromRange` gives no item is skipped and is therefore missing when the
      // file is read again.
      if (item) writeElement(stream, `${prefix}dateGroupItem`, dateGroupForm.write(item))
    }
  })
}

/**
 * Gives an empty map if the element has no attributes. Values are unescaped here, so `a&lt;b`
 * becomes `a<b`.
 */
function readTexts(getAttributes: XmlAttributes, unescape: UnescapeXml): Texts {
  return new Map([...(getAttributes() ?? [])].map(([name, text]) => [name, unescape(text)]))
}

/**
 * Turns "x:filters" into "filters". Without a colon `indexOf` gives -1, so the slice starts at 0
 * and keeps the whole name.
 */
const localName = (name: string): string => name.slice(name.indexOf(':') + 1)

/** Reads the contents of a `filterColumn` element. Unknown kinds of filters are ignored. */
export class FilterColumnElement implements XmlRecord {
  /**
   * Filled step by step. Custom and value filters are missing until their elements have ended.
   */
  readonly column = new FilterColumn()
  private readonly formats: XmlFormats

  constructor(formats: XmlFormats) {
    this.formats = formats
  }

  /**
   * Has to be called by whoever meets the element itself, since `onStartNode` receives only its
   * children.
   */
  readAttributes(getAttributes: XmlAttributes): void {
    const texts = getAttributes()
    const colId = texts?.get('colId')
    if (colId !== undefined) this.column.colId = FilterColumn.rows.colId.fromPlain(colId)
    // `showButton` serves merely as a converter for a boolean text here. `hiddenButton` takes
    // precedence: with `hiddenButton="1"` the button is hidden whatever `showButton` says.
    const isHidden = FilterColumn.rows.showButton.fromPlain(texts?.get('hiddenButton'))
    this.column.showButton =
      isHidden === undefined ? FilterColumn.rows.showButton.fromPlain(texts?.get('showButton')) : !isHidden
  }

  /**
   * Filters that consist of attributes alone are stored at once. The two kinds with child elements
   * return a record that collects these, and `onEndNode` stores the result.
   */
  onStartNode(name: string, getAttributes: XmlAttributes, unescape: UnescapeXml): XmlRecord | undefined {
    const { column } = this
    const texts = readTexts(getAttributes, unescape)
    switch (localName(name)) {
      case 'colorFilter': {
        const filter = colorFilterForm.read(texts)
        // A missing index becomes NaN rather than 0, so that it isn't taken for the first format.
        filter.dxf = this.formats.at(Number(texts.get('dxfId') ?? NaN))
        column.colorFilter = filter
        return undefined
      }
      case 'customFilters':
        return new CustomFiltersElement(customFiltersForm.read(texts))
      case 'dynamicFilter':
        column.dynamicFilter = dynamicFilterForm.read(texts)
        return undefined
      case 'filters':
        return new ValueFilterElement(texts)
      case 'top10':
        column.top10 = topFilterForm.read(texts)
        return undefined
      default:
        return undefined
    }
  }

  /**
   * `child` is what `onStartNode` returned for the element that ends. For the other kinds it is
   * undefined, and nothing is left to store.
   */
  onEndNode(child: XmlRecord | undefined): void {
    if (child instanceof CustomFiltersElement) this.column.customFilters = child.filters
    if (child instanceof ValueFilterElement) this.column.filters = child.filter
  }
}

class CustomFiltersElement implements XmlRecord {
  readonly filters: CustomFilters

  constructor(filters: CustomFilters) {
    this.filters = filters
  }

  onStartNode(name: string, getAttributes: XmlAttributes, unescape: UnescapeXml): undefined {
    if (localName(name) !== 'customFilter') return
    const condition = customFilterForm.read(readTexts(getAttributes, unescape))
    // The list is undefined until the first condition arrives, because the form doesn't read it.
    // Conditions keep their order in the file.
    this.filters.customFilters = [...(this.filters.customFilters ?? []), condition]
  }
}

class ValueFilterElement implements XmlRecord {
  private readonly blank: boolean | undefined
  private readonly values: string[] = []
  private readonly dates: DateRange[] = []

  constructor(texts: Texts) {
    this.blank = ValueFilter.rows.blank.fromPlain(texts.get('blank'))
  }

  /**
   * Builds a new record from what has been collected so far, so it should be read only after the
   * element has ended.
   */
  get filter(): ValueFilter {
    return new ValueFilter({ blank: this.blank, values: this.values, dates: this.dates })
  }

  onStartNode(name: string, getAttributes: XmlAttributes, unescape: UnescapeXml): undefined {
    const texts = readTexts(getAttributes, unescape)
    // A `filter` without `val` counts as the empty text instead of being dropped.
    if (localName(name) === 'filter') this.values.push(texts.get('val') ?? '')
    // Year 2020, month 2 and day 29 with the grouping "day" become the range from 43890 to 43891.
    // An item that gives no range is ignored.
    const range = localName(name) === 'dateGroupItem' ? dateGroupForm.read(texts).toRange() : undefined
    if (range) this.dates.push(range)
  }
}
