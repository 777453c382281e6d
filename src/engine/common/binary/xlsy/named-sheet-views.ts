/**
 * The binary form of named sheet views. Their records belong to the drawing format, but contain some of the workbook
 * format.
 */
import { CellFormat } from '../../../cell/format/cell-format'
import type { FilterColumn } from '../../../cell/model/filters/filter-column'
import { SortBy, type SortCondition } from '../../../cell/model/filters/sort-state'
import { rectangleText } from '../../../cell/model/rectangle-kinds'
import {
  NamedSheetView,
  NamedSheetViewFilter,
  NsvColumnFilter,
  NsvSortRule,
} from '../../../cell/model/sheet-views/named-sheet-view'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { MemoryStream } from '../../base/memory-stream'
import { attributeBlock, countedRecords, recordsOf, repeated } from '../../base/records/forms'
import { converted, type Kind, list, nested, record, string, uint32 } from '../../base/records/records'
import { DifferentialFormats, storedDxf } from './differential-formats'
import { sheetRecords } from './record-kinds'
import {
  listEntry,
  namedViewAttributes,
  namedViewChildren,
  SheetRecord,
  viewColumnChildren,
  viewFilterAttributes,
  viewFilterChildren,
  viewRowAttributes,
  viewSortRuleChildren,
  viewSortRulesChildren,
} from './record-numbers'
import { numbered, rawBytes } from '../stored-fields'
import { filterForms } from './tables-and-filters'

type Formats = readonly Readonly<CellFormat>[]

/** Returns the body of a record, and the formats that it refers to, which are stored beside it. */
function writeBody<Value>(kindFor: (dxfs: DifferentialFormats) => Kind<Value>, value: Value): [Uint8Array, Formats] {
  // Each body gets its own collection, which fills while the value is written. The formats must
  // therefore be taken after `write`, and they belong to this body alone.
  const dxfs = new DifferentialFormats()
  const stream = new MemoryStream()
  kindFor(dxfs).write(stream, value)
  return [stream.getData(), dxfs.all]
}

function readBody<Value>(
  kindFor: (dxfs: DifferentialFormats) => Kind<Value>,
  body: Uint8Array,
  dxfs: Formats,
): Value | undefined {
  const reader = new BinaryStreamReader(body)
  const value = kindFor(new DifferentialFormats(dxfs)).read(reader, body.length)
  // Damage is noted by the reader and not thrown, so it has to be asked for before the value is
  // used.
  if (reader.damaged) throw new Error('The payload is damaged')
  return value
}

const dxfList = list(nested(CellFormat))
/**
 * The forms depend on the collection of formats, so they are made anew for each body instead of
 * once for the module.
 */
const filterColumnFor = (dxfs: DifferentialFormats): Kind<FilterColumn> => filterForms(dxfs).filterColumn
const sortConditionFor = (dxfs: DifferentialFormats): Kind<SortCondition> => filterForms(dxfs).sortCondition

/** A column filter in files, where the filter is the only element of a list. */
class StoredColumnFilter extends record({ colId: uint32, id: string, dxfs: dxfList, filter: list(rawBytes) }) {}

const columnFilter = converted(
  attributeBlock(
    StoredColumnFilter,
    viewRowAttributes,
    numbered(viewColumnChildren, { dxfs: repeated(storedDxf()), filter: countedRecords(rawBytes) }),
  ),
  ({ colId, id, filter }: NsvColumnFilter) => {
    // The formats come from writing the filter, not from the `dxfs` of the column filter. Without
    // a filter, both stay undefined.
    const [body, dxfs] = filter ? writeBody(filterColumnFor, filter) : []
    return new StoredColumnFilter({ colId, id, dxfs, filter: body && [body] })
  },
  ({ colId, id, dxfs = [], filter = [] }) => {
    // If a file has several elements in the list, the last one counts. An empty or missing list
    // gives no filter.
    const body = filter.at(-1)
    return new NsvColumnFilter({ colId, id, dxfs, filter: body && readBody(filterColumnFor, body, dxfs) })
  },
)

class StoredSortRule extends record({ colId: uint32, id: string, dxfs: dxfList, sortCondition: rawBytes }) {}

const sortRule = converted(
  attributeBlock(
    StoredSortRule,
    viewRowAttributes,
    numbered(viewSortRuleChildren, { dxfs: repeated(storedDxf()), sortCondition: rawBytes }),
  ),
  ({ colId, id, sortCondition: condition }: NsvSortRule) => {
    // The format is only stored beside the condition.
    const plain = condition && Object.assign(condition.copy(), { dxf: undefined })
    // Since the copy has no format, the formats that `writeBody` returns are not needed here. The
    // one of the condition is stored through `dxfs` below.
    const [sortCondition] = plain ? writeBody(sortConditionFor, plain) : []
    return new StoredSortRule({ colId, id, dxfs: condition?.dxf && [condition.dxf], sortCondition })
  },
  ({ colId, id, dxfs = [], sortCondition: body }) => {
    // The stored formats are passed on because a body may refer to one of them itself, even though
    // the writer above leaves that out.
    const storedCondition = body && readBody(sortConditionFor, body, dxfs)
    const isByColor = storedCondition?.sortBy === SortBy.cellColor || storedCondition?.sortBy === SortBy.fontColor
    // A condition that sorts by colour gets its format back from the list beside it, unless its
    // body already gave one. Conditions with another `sortBy` stay as they were read.
    const sortCondition = isByColor
      ? Object.assign(storedCondition.copy(), { dxf: storedCondition.dxf ?? dxfs[0] })
      : storedCondition
    return new NsvSortRule({ colId, id, sortCondition })
  },
)

/** The sort rules of a view in files. Settings that apply to the whole sort are not kept. */
class StoredSortRules extends record({ rules: list(nested(NsvSortRule)) }) {}
/**
 * In memory the rules are a plain array. The record around them exists just in files, where it is
 * written without attributes.
 */
const sortRules = converted(
  attributeBlock(StoredSortRules, {}, numbered(viewSortRulesChildren, { rules: countedRecords(sortRule) })),
  (rules: readonly NsvSortRule[]) => new StoredSortRules({ rules }),
  ({ rules }) => rules,
)

const viewFilter = attributeBlock(
  NamedSheetViewFilter,
  numbered(viewFilterAttributes, { ref: rectangleText }),
  numbered(viewFilterChildren, { columnFilters: countedRecords(columnFilter), sortRules }),
)
const namedViews = recordsOf(
  listEntry,
  attributeBlock(
    NamedSheetView,
    namedViewAttributes,
    numbered(namedViewChildren, { filters: countedRecords(viewFilter) }),
  ),
)

/** Returns a copy of the view, with the fields that `change` returns set in each of its filters. */
function withFilters(
  view: Readonly<NamedSheetView>,
  change: (filter: Readonly<NamedSheetViewFilter>) => Partial<NamedSheetViewFilter>,
): NamedSheetView {
  // Each filter is copied before its fields are set, so the filters of the given view don't
  // change. A view without filters stays without them.
  const filters = view.filters?.map(filter => Object.assign(filter.copy(), change(filter)))
  return Object.assign(view.copy(), { filters })
}

sheetRecords.register(SheetRecord.NamedSheetViews, {
  write(sheet, { stream, tableIds }) {
    // Filters find their table by name in memory but by number in files. If `tableIds` gives 3 for
    // the name, 3 is stored. For a name that is not in the map, the number that the filter already
    // had is kept.
    const stored = sheet.namedViews.map(view =>
      withFilters(view, ({ tableName, tableId }) => ({ tableId: tableIds.get(tableName ?? '') ?? tableId })),
    )
    namedViews.write(stream, stored)
  },
  read(sheet, context) {
    const views = namedViews.read(context.stream) ?? []
    // The records are read at once, while the stream is at them, but the names have to wait until
    // the tables of the sheets are known by number. If no table has the number, `tableName`
    // becomes undefined.
    context.whenSheetsAreRead(() => {
      sheet.namedViews = views.map(view =>
        withFilters(view, ({ tableId = 0 }) => ({ tableName: context.tablesByFileId.get(tableId)?.name })).share(),
      )
    })
  },
})
