/** XML forms for lists of distinct values: the shared items of fields, and the items of groups. */
import { writeXmlText } from '../../../common/base/package/xml-writer'
import { FieldGroup, RangeGrouping, SharedItems } from '../cache/cache-field'
import { PivotCacheRecordStore } from '../cache/record-store'
import { type ChildForm, ElementForm, numbers, one, writtenCount } from './element-form'
import type { PivotXmlReader } from './pivot-xml-reader'
import { readValues, writeValues } from './value-elements'

/** Reads the values inside the element at which the reader is. */
function readItems(reader: PivotXmlReader): PivotCacheRecordStore {
  const store = new PivotCacheRecordStore(reader.strings)
  // Elements whose names aren't value types add nothing to the store: `readValue` returns false
  // for them, and `readValues` goes on with the next child.
  readValues(reader, store)
  return store
}

/**
 * The field `items` holds the store itself, while the attribute of that name gives only the
 * store's size, or 0 if there is no store.
 */
export const sharedItems = new ElementForm(SharedItems, {
  attributes: { items: writtenCount(items => (items instanceof PivotCacheRecordStore ? items.size : 0)) },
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

/**
 * Here the values have a list element of their own, so `write` also has to put the start and end
 * tags around what `writeValues` writes.
 */
const groupItems: ChildForm<FieldGroup> = {
  name: 'groupItems',
  field: 'groupItems',
  read(reader, owner) {
    owner.groupItems = readItems(reader)
  },
  write(writer, { groupItems: items }) {
    // A group without a store gets no element at all, but an empty store still gives one, with a
    // count of 0.
    if (!items) return
    writeXmlText(writer.stream, `<groupItems count="${items.size}">`)
    writeValues(writer, items)
    // The end tag can go straight to the stream because `writeValues` flushes its buffer before it
    // returns.
    writeXmlText(writer.stream, '</groupItems>')
  },
}

export const fieldGroup = new ElementForm(FieldGroup, {
  children: [one('rangePr', new ElementForm(RangeGrouping)), numbers('discretePr', 'x', 'v'), groupItems],
})
