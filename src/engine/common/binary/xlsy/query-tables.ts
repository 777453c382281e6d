/** Where the data of tables come from. */
import { QueryTable, QueryTableField, QueryTableRefresh } from '../../../cell/model/query-table'
import type { SortState } from '../../../cell/model/filters/sort-state'
import { recordList, recordsOf, type Form } from '../../base/records/forms'
import { string } from '../../base/records/records'
import { listEntry, queryTableFieldNumbers, queryTableNumbers, queryTableRefreshNumbers } from './record-numbers'
import { numbered } from './stored-fields'

const fields = recordsOf(listEntry, recordList(QueryTableField, queryTableFieldNumbers))

/**
 * The caller passes the form of the sort state, which is then stored as property 7 of the refresh
 * settings, not of the query table itself.
 */
export function queryTableForm(sortState: Form<SortState>): Form<QueryTable> {
  const refresh = recordList(
    QueryTableRefresh,
    numbered(queryTableRefreshNumbers, {
      sortState,
      queryTableFields: fields,
      queryTableDeletedFields: recordsOf(listEntry, string),
    }),
  )
  // The refresh settings are nested as property 22, so deleted fields are reached through
  // `queryTableRefresh`.
  return recordList(QueryTable, numbered(queryTableNumbers, { queryTableRefresh: refresh }))
}
