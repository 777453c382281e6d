/** XML form of pivot caches, without their records. */
import { PivotCacheField } from '../cache/cache-field'
import { CalculatedItem, PivotCacheDefinition, PivotCacheExtension, PivotCacheRecords } from '../cache/pivot-cache'
import { cacheSource } from './cache-source'
import { type AttributeForm, ElementForm, keptChild, numFmtId, one, partNamespaces, several } from './element-form'
import { cacheExtension, extensionList } from './extensions'
import { fieldGroup, sharedItems } from './shared-items'
import { pivotArea } from './table-definition'

/**
 * Shared by cache fields and calculated items. The definition itself uses `extensionList` instead,
 * because its extension has a form of its own.
 */
const extLst = keptChild('extLst')

const cacheField = new ElementForm(PivotCacheField, {
  attributes: { numFmt: numFmtId },
  children: [one('sharedItems', sharedItems), one('fieldGroup', fieldGroup), keptChild('mpMap'), extLst],
})

/**
 * Uses the same form for areas as the pivot table does, so a change to `pivotArea` affects both.
 */
const calculatedItem = new ElementForm(CalculatedItem, { children: [one('pivotArea', pivotArea), extLst] })

/**
 * Maps the `records` property to a mere count: 250 records give `recordCount="250"`.
 */
const recordCount: AttributeForm = {
  name: 'recordCount',
  // The count can't stand in for the records, so reading leaves the property unset. `write` omits
  // the attribute unless the property holds a `PivotCacheRecords`.
  read: () => undefined,
  write: records => (records instanceof PivotCacheRecords ? String(records.count) : undefined),
}

/**
 * The children are listed in the order that the SpreadsheetML schema prescribes, so keep new ones
 * in sequence.
 */
export const pivotCacheDefinition = new ElementForm(PivotCacheDefinition, {
  attributes: { records: recordCount },
  without: ['id', 'late'],
  // Id of the relationship to the records, which are the first part that the cache refers to.
  namespaces: `${partNamespaces} r:id="rId1"`,
  children: [
    one('cacheSource', cacheSource),
    several('cacheFields', 'cacheField', cacheField),
    ...['cacheHierarchies', 'kpis', 'tupleCache'].map(keptChild),
    several('calculatedItems', 'calculatedItem', calculatedItem),
    ...['calculatedMembers', 'dimensions', 'measureGroups', 'maps'].map(keptChild),
    extensionList(cacheExtension, new ElementForm(PivotCacheExtension)),
  ],
})
