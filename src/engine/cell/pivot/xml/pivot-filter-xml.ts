/** XML form of the conditions of a pivot filter, which are stored as an auto filter. */
import { XmlSaxParser } from '../../../common/base/package/xml-sax-parser'
import { writeXmlText } from '../../../common/base/package/xml-writer'
import { CellRectangle } from '../../model/cell-rectangle'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { FilterColumnElement, writeFilterColumn, type XmlFormats } from '../../model/filters/filter-column-xml'
import type { PivotFilter } from '../table/pivot-table'
import type { ChildForm } from './element-form'
import type { FileLists } from './pivot-xml-reader'

const formatsOf = (lists: FileLists): XmlFormats => ({
  indexOf: format => lists.indexOfFormat(format),
  at: index => lists.format(index),
})

/**
 * Written as the range of a filter that has none, so that the element has a ref attribute in
 * either case.
 */
const firstCell = new CellRectangle(0, 0)

export const filterChild: ChildForm<PivotFilter> = {
  name: 'autoFilter',
  field: 'autoFilter',
  // Takes the markup of the whole element from the pivot reader, which also moves that reader past
  // it, and parses this text again with the event parser that the filter column code works with.
  read(reader, owner) {
    const formats = formatsOf(reader.lists)
    const columns: FilterColumnElement[] = []
    let ref: CellRectangle | undefined
    new XmlSaxParser().parse(reader.readElement(), {
      onStartNode(name, attributes) {
        if (name === 'autoFilter') ref = CellRectangle.fromA1(attributes()?.get('ref') ?? '')
        // Returning `this` keeps this handler in charge, while a returned column receives the
        // content of its own element. Columns are stored in the order of the file.
        if (name !== 'filterColumn') return this
        const column = new FilterColumnElement(formats)
        column.readAttributes(attributes)
        columns.push(column)
        return column
      },
    })
    owner.autoFilter = new AutoFilterModel({ ref, filterColumns: columns.map(({ column }) => column) })
  },
  write({ stream, lists }, { autoFilter }, keptMarkup) {
    if (autoFilter) {
      const { ref = firstCell, filterColumns = [] } = autoFilter
      writeXmlText(stream, `<autoFilter ref="${ref.toA1()}">`)
      for (const column of filterColumns) writeFilterColumn(stream, column, formatsOf(lists))
      writeXmlText(stream, '</autoFilter>')
    }
    // Runs even without a filter, because this markup can belong to unknown elements that followed
    // the filter.
    writeXmlText(stream, keptMarkup)
  },
}
