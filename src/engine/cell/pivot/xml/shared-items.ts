/** XML forms for lists of distinct values: the shared items of fields, and the items of groups. */
import { writeXmlText } from '../../../common/base/package/xml-writer'
import { FieldGroup, RangeGrouping, SharedItems } from '../cache/cache-field'
import { PivotCacheRecordStore } from '../cache/record-store'
import { type AttributeForm, type ChildForm, ElementForm, numbers, one } from './element-form'
import type { PivotXmlReader } from './pivot-xml-reader'
import { readValues, writeValues } from './value-elements'

/** Reads the values inside the element at which the reader is. */
function readItems(reader: PivotXmlReader): PivotCacheRecordStore {
  const store = new PivotCacheRecordStore(reader.strings)
  readValues(reader, store)
  return store
}

/** Attribute with the number of items. It is written, but ignored when a file is read. */
const count: AttributeForm = {
  name: 'count',
  read: () => undefined,
  write: items => (items instanceof PivotCacheRecordStore && items.size > 0 ? String(items.size) : undefined),
}

export const sharedItems = new ElementForm(SharedItems, {
  attributes: { items: count },
  content: {
    field: 'items',
    read(reader, owner) {
      owner.items = readItems(reader)
    },
    write(writer, { items }) {
      if (items) writeValues(writer, items)
    },
  },
})

const groupItems: ChildForm<FieldGroup> = {
  name: 'groupItems',
  field: 'groupItems',
  read(reader, owner) {
    owner.groupItems = readItems(reader)
  },
  write(writer, { groupItems: items }) {
    if (!items) return
    writeXmlText(writer.stream, `<groupItems count="${items.size}">`)
    writeValues(writer, items)
    writeXmlText(writer.stream, '</groupItems>')
  },
}

export const fieldGroup = new ElementForm(FieldGroup, {
  children: [one('rangePr', new ElementForm(RangeGrouping)), numbers('discretePr', 'x', 'v'), groupItems],
})
