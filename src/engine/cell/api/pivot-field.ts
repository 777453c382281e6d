/*
 * Lets scripts move, sort, filter and remove one field of a pivot table and choose its subtotals.
 * The field is held as an index, and its record, axis and position are looked up in the current
 * table at each use, so they stay right after an edit. Changes go through `edit` of the held
 * pivot, which hands a draft to the functions that do the work. Wrong arguments are mostly
 * reported as messages, after which the script goes on. Scripts count positions from 1, while the
 * lists and drafts count from 0.
 */
import { ScriptObject } from '../../common/scripting/script-object'
import { isRecord } from '../../common/scripting/script-values'
import { choiceOf } from '../../word/api/api-object'
import { filterByConditions } from '../pivot/edits/field-filters'
import { applyFieldSettings } from '../pivot/edits/field-settings'
import { applyFieldSort } from '../pivot/edits/field-sort'
import type { PivotDraft } from '../pivot/pivot-draft'
import {
  moveColumnField,
  movePageField,
  moveRowField,
  moveToColumnFields,
  moveToPageFields,
  moveToRowFields,
  removeFieldFromAxis,
} from '../pivot/table/axis-fields'
import { dataFieldIndexByName, displayName, moveToDataFields, removeDataField } from '../pivot/table/data-fields'
import { PivotSortType, subtotalFlags } from '../pivot/table/pivot-codes'
import type { PivotField } from '../pivot/table/pivot-field'
import type { PivotTable } from '../pivot/table/pivot-table'
import { type FilterFamily, readConditions } from './pivot-filters'
import { type EditedPivot, type ListPosition, moveInList, positionAfter } from './pivot-lists'
import { reportApiError } from './script-change'
import { positionOf } from './script-values'

/**
 * What rows, columns and filters have in common, so that moves need no separate code for each
 * axis.
 */
interface Axis {
  /**
   * Returns the indexes of the fields on the axis, in their order there.
   */
  fields(table: Readonly<PivotTable>): readonly (number | undefined)[] | undefined
  /**
   * Brings a field to this axis from elsewhere. `position` is counted from 0, and is left
   * undefined if the script gives none.
   */
  moveTo(draft: PivotDraft, field: number, dataField?: number, position?: number): void
  /**
   * Reorders within the axis. Both numbers are places in the list of `fields`, not indexes of
   * pivot fields.
   */
  move(draft: PivotDraft, from: number, to: number): void
}

const axes: Readonly<Record<string, Axis>> = {
  Rows: { fields: ({ rowFields }) => rowFields, moveTo: moveToRowFields, move: moveRowField },
  Columns: { fields: ({ colFields }) => colFields, moveTo: moveToColumnFields, move: moveColumnField },
  Filters: {
    // Page fields are objects that carry the index in `fld`, whereas the lists of rows and columns
    // contain the indexes themselves.
    fields: ({ pageFields }) => pageFields?.map(({ fld }) => fld),
    moveTo: moveToPageFields,
    move: movePageField,
  },
}

/** Destination for each argument of `SetOrientation`: an axis, the values, or "Hidden" to remove the field. */
const orientations: Readonly<Record<string, string>> = {
  xlRowField: 'Rows',
  xlColumnField: 'Columns',
  xlPageField: 'Filters',
  xlDataField: 'Values',
  xlHidden: 'Hidden',
  Rows: 'Rows',
  Columns: 'Columns',
  Filters: 'Filters',
  Values: 'Values',
  Hidden: 'Hidden',
}

/**
 * Names used by scripts, with the flag of the field record that each stands for. "Count" goes with
 * `countASubtotal`, and "CountNumbers" with `countSubtotal`. The same flags are the keys for
 * `subtotalFlags`.
 */
const subtotals = {
  Sum: 'sumSubtotal',
  Count: 'countASubtotal',
  Average: 'avgSubtotal',
  Max: 'maxSubtotal',
  Min: 'minSubtotal',
  Product: 'productSubtotal',
  CountNumbers: 'countSubtotal',
  StdDev: 'stdDevSubtotal',
  StdDevP: 'stdDevPSubtotal',
  Var: 'varSubtotal',
  VarP: 'varPSubtotal',
} as const

const sortTypes: Readonly<Record<string, PivotSortType>> = {
  xlAscending: PivotSortType.ascending,
  xlDescending: PivotSortType.descending,
  xlManual: PivotSortType.manual,
}

const hiddenMessage = (verb: string): string =>
  `The field is hidden.\nIf you need to ${verb} the position of the data field then use ApiPivotDataField.${verb === 'get' ? 'Get' : 'Set'}Position.\nSee ApiPivotTable.GetDataFields or ApiPivotTable.GetPivotFields with dataField identifier to get ApiPivotDataField object`

export class ApiPivotField extends ScriptObject {
  private readonly pivot: EditedPivot
  /**
   * Index in `pivotFields` of the table. The lists of the axes refer to the field by the same
   * number.
   */
  private readonly field: number

  constructor(pivot: EditedPivot, field: number) {
    super()
    this.pivot = pivot
    this.field = field
  }

  private get record(): Readonly<PivotField> | undefined {
    return this.pivot.table?.pivotFields?.[this.field]
  }

  /** Axis and position of the field, or undefined if it is not on an axis. */
  private get list(): (ListPosition & { readonly axis: Axis }) | undefined {
    const { table } = this.pivot
    for (const axis of Object.values(axes)) {
      // Without a table, or without a list for this axis, the field counts as not found there.
      const fields = (table && axis.fields(table)) ?? []
      const index = fields.indexOf(this.field)
      if (index >= 0) return { axis, index, count: fields.length }
    }
    return undefined
  }

  GetName(): string | null {
    const { source } = this.pivot
    return source ? displayName(source, this.field) : null
  }

  // Position

  /**
   * Moves the field to an axis or the values, moves it within its axis, or removes it from the table. `index` is
   * counted from 1.
   */
  Move(type?: unknown, index?: unknown): void {
    const { list, pivot, field } = this
    const position = positionOf(index) ?? 0
    const axis = choiceOf(axes, type)
    // A missing index, or one below 1, becomes undefined, so the destination gets no position. An
    // index of 1 becomes 0, which puts the field first.
    const at = position > 0 ? position - 1 : undefined
    // Has to come before the general move to an axis, as the field is already there and is only
    // reordered. Without an index the position is 0, which `SetPosition` reports as invalid.
    if (axis && axis === list?.axis) return this.SetPosition(position)
    if (axis) return void pivot.edit(draft => axis.moveTo(draft, field, undefined, at))
    if (type === 'Values') return void pivot.edit(draft => void moveToDataFields(draft, field, at))
    if (type === 'Hidden') return this.Remove()
    // The empty list stands in for a hidden field, so that a wrong word is still told apart from
    // "Up" or "Down", and each gets its own message.
    const to = positionAfter(type, list ?? { index: 0, count: 0 })
    if (to === undefined) return reportApiError('Bad move type.')
    if (!list) return reportApiError('Field is hidden.')
    // For the first field, "Up" gives 0 again. `SetPosition` then gets 1, the present position,
    // and reports it.
    this.SetPosition(to + 1)
  }

  GetPosition(): number | undefined {
    const { list } = this
    if (list) return list.index + 1
    reportApiError(hiddenMessage('get'))
    return undefined
  }

  SetPosition(position?: unknown): void {
    const { list, pivot } = this
    // Other types pass on to `moveInList`, which reports the wrong type before it looks at the
    // list. The empty list below is therefore never used for a move.
    if (typeof position === 'number' && !list) return reportApiError(hiddenMessage('set'))
    const { axis, index, count } = list ?? { index: 0, count: 0 }
    moveInList(position, { index, count }, to => void pivot.edit(draft => axis?.move(draft, index, to)))
  }

  SetOrientation(type?: unknown): void {
    const orientation = choiceOf(orientations, type)
    if (orientation === undefined) return reportApiError('Invalid "type" value.')
    // The first comparison is needed for "Values" and "Hidden", which aren't axes. For a field on
    // no axis, both sides of the second would be undefined and so equal.
    const isThere = choiceOf(axes, orientation) !== undefined && choiceOf(axes, orientation) === this.list?.axis
    if (isThere) return reportApiError('The field already has that orientation.')
    this.Move(orientation)
  }

  /** Removes the field from the table, both from its axis and from the values. */
  Remove(): void {
    const { pivot, field } = this
    // Both removals share one edit, as a field can be on an axis and among the values at the same
    // time.
    pivot.edit(draft => {
      removeFieldFromAxis(draft, field)
      removeDataField(draft, field)
    })
  }

  // Subtotals, sorting and filters

  GetSubtotals(): Readonly<Record<string, boolean>> | null {
    const { record } = this
    if (!record) return null
    // A missing `defaultSubtotal` counts as on. If it is false, all results are false, whatever
    // the other flags say.
    const hasThem = record.defaultSubtotal !== false
    return Object.fromEntries(Object.entries(subtotals).map(([key, flag]) => [key, hasThem && record[flag] === true]))
  }

  /** Shows only the subtotals that are true in `shown`. Does nothing if none is true or the field has no subtotals. */
  SetSubtotals(shown?: unknown): void {
    if (typeof shown !== 'object' || shown === null) return reportApiError('Invalid type of "subtotals".')
    const shownSubtotals = isRecord(shown) ? shown : {}
    const { pivot, field, record } = this
    const subtotalFunctions = Object.entries(subtotals).flatMap(([key, flag]) => {
      // Any truthy value selects a subtotal, but inherited properties don't count. `{ Max: true,
      // Count: 1 }` selects both, in the order of `subtotals`, so Count comes first. `{ Sum: 0 }`
      // selects none.
      return Object.hasOwn(shownSubtotals, key) && shownSubtotals[key] ? subtotalFlags[flag] : []
    })
    if (!record || record.defaultSubtotal === false || subtotalFunctions.length === 0) return
    pivot.edit(draft => applyFieldSettings(draft, field, { subtotalFunctions }))
  }

  /**
   * Sorts the items of the field by the values of the data field named `dataField`. If there is no such data field, the
   * items are sorted by their own labels.
   */
  AutoSort(order?: unknown, dataField?: unknown): void {
    if (typeof order !== 'string') return reportApiError('Invalid type for "order" parameter. Expected string.')
    if (typeof dataField !== 'string') return reportApiError('Invalid type for "field" parameter. Expected string.')
    const sortType = choiceOf(sortTypes, order)
    if (sortType === undefined) {
      return reportApiError('Invalid sort order. Use "xlAscending", "xlDescending", or "xlManual".')
    }
    const { pivot, field } = this
    pivot.edit(draft => {
      // Looked up in the draft, so that the index belongs to the table that is being sorted.
      const dataFieldIndex = dataFieldIndexByName(draft.table, dataField)
      applyFieldSort(draft, field, sortType, dataFieldIndex < 0 ? undefined : dataFieldIndex)
    })
  }

  AddLabelFilter(type?: unknown, value1?: unknown, value2?: unknown): boolean {
    return this.filter(['caption', 'date'], [type, value1, value2])
  }

  /** Filters by the values of a data field, which is given by its name or by its number from 1. */
  AddValueFilter(dataField?: unknown, type?: unknown, value1?: unknown, value2?: unknown): boolean {
    const { table } = this.pivot
    // A name is trimmed first. A missing number gives -1, where there is no data field, so the
    // result is false.
    const dataFieldIndex =
      typeof dataField === 'string' && table
        ? dataFieldIndexByName(table, dataField.trim())
        : (positionOf(dataField) ?? 0) - 1
    // Checked before the conditions are read, so an unknown data field gives false without a
    // message about missing values.
    return (
      table?.dataFields?.[dataFieldIndex] !== undefined &&
      this.filter(['value'], [type, value1, value2], dataFieldIndex)
    )
  }

  private filter(families: readonly FilterFamily[], args: readonly unknown[], dataField?: number): boolean {
    const [type, value1, value2] = args
    const conditions = readConditions(type, families, value1, value2)
    const { pivot, field } = this
    // `readConditions` has already reported a missing value. An unknown type, or one from another
    // family, gives false without a message.
    if (!conditions) return false
    const { custom, isDate } = conditions
    return pivot.edit(draft => filterByConditions(draft, field, custom, { isDate, dataField }))
  }
}
