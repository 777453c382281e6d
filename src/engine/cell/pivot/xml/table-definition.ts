/** Forms that read and write the XML of pivot tables. */
import { writeXmlText } from '../../../common/base/package/xml-writer'
import { CellFormat } from '../../format/cell-format'
import { PivotArea, PivotAreaReference } from '../table/pivot-area'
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
import {
  type AttributeForm,
  type ChildForm,
  ElementForm,
  keptChild,
  looseNumbers,
  numbers,
  numFmtId,
  one,
  partNamespaces,
  several,
  writtenCount,
} from './element-form'
import {
  dataFieldExtension,
  extensionList,
  fieldExtension,
  readExtensions,
  tableExtension,
  writeExtensions,
} from './extensions'
import { filterChild } from './pivot-filter-xml'

const extLst = keptChild('extLst')

/**
 * The field `x` takes part twice: its attribute form gives the number of entries, and the child
 * form `looseNumbers` handles the entries themselves. For [0, 3] the count is 2, and for a value
 * that isn't an array it is 0.
 */
const reference = new ElementForm(PivotAreaReference, {
  attributes: { x: writtenCount(value => (Array.isArray(value) ? value.length : 0)) },
  children: [looseNumbers('x'), extLst],
})
/**
 * Sort scopes, formats and conditional formats share this form, so a change here affects all of
 * them. It has to stand above them, because the forms are built while the module loads.
 */
export const pivotArea = new ElementForm(PivotArea, {
  children: [several('references', 'reference', reference), extLst],
})

const item = new ElementForm(PivotItem)
const field = new ElementForm(PivotField, {
  attributes: { numFmt: numFmtId },
  children: [
    several('items', 'item', item),
    one('autoSortScope', new ElementForm(AutoSortScope, { children: [one('pivotArea', pivotArea)] })),
    extensionList(fieldExtension, new ElementForm(PivotFieldExtension)),
  ],
})

/** Display modes that are stored in the data field itself. */
const olderModes = Object.entries(ShowDataAs).filter(([, code]) => code < ShowDataAs.percentOfParent)
/** Display modes that are stored in an extension of the data field. */
const newerModes = Object.entries(ShowDataAs).filter(([, code]) => code >= ShowDataAs.percentOfParent)
/**
 * Searches only the given list, so a mode from the other list gives undefined, just like an
 * unknown or absent name.
 */
const codeOf = (modes: typeof olderModes, name: string | undefined): ShowDataAs | undefined =>
  modes.find(mode => mode[0] === name)?.[1]
/**
 * The reverse of `codeOf`. Because a code from the other list gives undefined, the attribute and
 * the extension never both write a name for the same mode.
 */
const nameOf = (modes: typeof olderModes, code: unknown): string | undefined =>
  modes.find(mode => mode[1] === code)?.[0]

/**
 * Handles the modes below `percentOfParent`. For `percentOfParent` itself, `nameOf` finds nothing
 * in `olderModes`, so `write` returns undefined here and the name is left to
 * `dataFieldExtensions`.
 */
const showDataAs: AttributeForm = {
  name: 'showDataAs',
  read: text => codeOf(olderModes, text),
  // The normal mode is expressed by the absence of the attribute, so it gives undefined instead of
  // its name.
  write: value => (value === ShowDataAs.normal ? undefined : nameOf(olderModes, value)),
}

/**
 * Handles the modes from `percentOfParent` upwards. They end up in the same field `showDataAs`
 * that the attribute form fills, so users of the data field needn't know where a mode was stored.
 */
const dataFieldExtensions: ChildForm<PivotDataField> = {
  name: 'extLst',
  read: (reader, owner) =>
    readExtensions(reader, dataFieldExtension, () => {
      const attributes = reader.readAttributes()
      const mode = codeOf(newerModes, attributes.get('pivotShowAs'))
      // An unknown name leaves `showDataAs` as it was, so a mode already read from the attribute
      // survives.
      if (mode !== undefined) owner.showDataAs = mode
      // True only if `showDataAs` now holds everything that the attributes said. A second
      // attribute makes this false even though the mode has been taken over.
      return mode !== undefined && attributes.size === 1
    }),
  write(writer, owner, keptMarkup) {
    const name = nameOf(newerModes, owner.showDataAs)
    // Kept markup that already mentions this URI prevents a new element, so that the data field
    // doesn't get the same extension twice.
    const isKept = keptMarkup.includes(dataFieldExtension.uri)
    const write =
      name !== undefined && !isKept
        ? () => writeXmlText(writer.stream, `<${dataFieldExtension.element} pivotShowAs="${name}"/>`)
        : undefined
    // This call is needed even when `write` is undefined, since it also receives the kept markup.
    writeExtensions(writer, dataFieldExtension, write, keptMarkup)
  },
}

/**
 * In memory a format is referred to by the object itself, in the file by its position in a list.
 * The position is looked up again on writing, so it may differ from the one that was read.
 */
const dxfId: AttributeForm = {
  name: 'dxfId',
  // The empty text needs its own case: `Number('')` is 0, which would select the first format of
  // the list.
  read: (text, lists) => (text === '' ? undefined : lists.format(Number(text))),
  write: (value, lists) => (value instanceof CellFormat ? String(lists.indexOfFormat(value)) : undefined),
}

/**
 * Rows and columns share this form: it serves both `rowItems` and `colItems` below.
 */
const rowItem = new ElementForm(PivotRowItem, { children: [looseNumbers('x')] })
export const pivotLocation = new ElementForm(PivotLocation)
export const pageFields = several('pageFields', 'pageField', new ElementForm(PivotPageField, { children: [extLst] }))

/**
 * The children are listed in the sequence that the SpreadsheetML schema prescribes for this
 * element, with the extension list last. A new child belongs at its place in that sequence, not
 * simply at the end.
 */
export const pivotTableDefinition = new ElementForm(PivotTable, {
  without: ['id', 'cache', 'late'],
  namespaces: partNamespaces,
  children: [
    one('location', pivotLocation),
    several('pivotFields', 'pivotField', field),
    numbers('rowFields', 'field', 'x'),
    several('rowItems', 'i', rowItem),
    numbers('colFields', 'field', 'x'),
    several('colItems', 'i', rowItem),
    pageFields,
    several(
      'dataFields',
      'dataField',
      new ElementForm(PivotDataField, {
        attributes: { showDataAs, numFmt: numFmtId },
        children: [dataFieldExtensions],
      }),
    ),
    several(
      'formats',
      'format',
      new ElementForm(PivotFormat, { attributes: { dxf: dxfId }, children: [one('pivotArea', pivotArea), extLst] }),
    ),
    several(
      'conditionalFormats',
      'conditionalFormat',
      new ElementForm(PivotConditionalFormat, { children: [several('pivotAreas', 'pivotArea', pivotArea), extLst] }),
    ),
    keptChild('chartFormats'),
    keptChild('pivotHierarchies'),
    one('pivotTableStyleInfo', new ElementForm(PivotTableStyleInfo)),
    several('filters', 'filter', new ElementForm(PivotFilter, { children: [filterChild, extLst] })),
    keptChild('rowHierarchiesUsage'),
    keptChild('colHierarchiesUsage'),
    extensionList(tableExtension, new ElementForm(PivotTableExtension)),
  ],
})
