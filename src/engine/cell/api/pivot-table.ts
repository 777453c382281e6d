import { ScriptObject } from '../../common/scripting/script-object'
import { isRecord } from '../../common/scripting/script-values'
import { CellRectangle } from '../model/cell-rectangle'
import { type PivotEdit, runPivotChange } from '../pivot/edits/pivot-change'
import type { PivotDraft } from '../pivot/pivot-draft'
import { findPivotCache, findPivotTable } from '../pivot/pivot-store'
import { addColumnField, addPageField, addRowField, removeFieldFromAxis } from '../pivot/table/axis-fields'
import { dataFieldIndexByName, fieldIndexByName } from '../pivot/table/data-fields'
import { cellsOfPivotTable } from '../pivot/table/page-cells'
import { valuesField } from '../pivot/table/pivot-codes'
import type { PivotTable } from '../pivot/table/pivot-table'
import type { HeldCells } from './held-cells'
import { ApiPivotDataField } from './pivot-data-field'
import { ApiPivotField } from './pivot-field'
import type { EditedPivot } from './pivot-lists'
import { change, refuseOn, refuseUnless, reportApiError } from './script-change'
import { positionOf } from './script-values'
import type { ApiWorksheet } from './worksheet'

const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value)
const listOf = (value: unknown): readonly unknown[] =>
  isList(value) ? value : value === undefined || value === null ? [] : [value]

export class ApiPivotTable extends ScriptObject implements EditedPivot {
  readonly worksheet: ApiWorksheet
  private readonly id: string

  constructor(worksheet: ApiWorksheet, id: string) {
    super()
    this.worksheet = worksheet
    this.id = id
  }

  /** The current pivot table, or undefined if it was removed or is damaged. */
  get table(): Readonly<PivotTable> | undefined {
    return findPivotTable(this.worksheet.sheet, this.id)
  }

  get source(): Pick<PivotDraft, 'table' | 'cache'> | undefined {
    const { table } = this
    const cache = findPivotCache(this.worksheet.sheet.workbook, table?.cache)
    return table && cache && { table, cache }
  }

  /**
   * Changes the pivot table in one edit, so that its cells are laid out and written only once. Returns false if the
   * change is refused.
   */
  edit(step: PivotEdit): boolean {
    const { id, table } = this
    const { sheet } = this.worksheet
    const cells = table && cellsOfPivotTable(table)
    if (!cells) return false
    return change(sheet, [cells], ['pivotTables'], false, () => {
      const { error, needsConfirmation = false } = runPivotChange(sheet, id, step)
      refuseOn(error)
      if (needsConfirmation) reportApiError('The pivot table would replace other cells.')
      refuseUnless(!needsConfirmation)
      return true
    })
  }

  GetName(): string | null {
    return this.table?.name ?? null
  }

  /**
   * Adds fields to the rows, columns and pages. They are given by their names or by their numbers from 1. Unless `add`
   * is true, the existing fields are removed first.
   */
  AddFields(options?: unknown): void {
    const { rows, columns, pages, add } = isRecord(options) ? options : {}
    this.edit(draft => {
      const { rowFields = [], colFields = [], pageFields = [] } = draft.table
      const placed = [...rowFields, ...colFields, ...pageFields.flatMap(({ fld }) => fld ?? [])]
      if (add !== true) {
        for (const field of placed) if (field !== valuesField) removeFieldFromAxis(draft, field)
      }
      for (const [fields, addField] of [
        [rows, addRowField],
        [columns, addColumnField],
        [pages, addPageField],
      ] as const) {
        for (const each of listOf(fields)) {
          const field = fieldNamed(draft, each)
          if (field === undefined) reportApiError('There is no field with such an identifier.')
          else addField(draft, field)
        }
      }
    })
  }

  /** Returns all data fields, or the one with the given name or number from 1. */
  GetDataFields(nameOrNumber?: unknown): readonly ApiPivotDataField[] | ApiPivotDataField | null {
    const { dataFields = [] } = this.table ?? {}
    const handles = dataFields.map(({ name = '' }) => new ApiPivotDataField(this, name))
    return nameOrNumber === undefined ? handles : found(this.dataFieldNamed(nameOrNumber))
  }

  private dataFieldNamed(nameOrNumber: unknown): ApiPivotDataField | undefined {
    const { table } = this
    const index =
      typeof nameOrNumber === 'string' && table
        ? dataFieldIndexByName(table, nameOrNumber.trim())
        : (positionOf(nameOrNumber) ?? 0) - 1
    const { name } = table?.dataFields?.[index] ?? {}
    return name === undefined ? undefined : new ApiPivotDataField(this, name)
  }

  /** Returns all fields, or the one with the given name or number from 1. The name can also be that of a data field. */
  GetPivotFields(nameOrNumber?: unknown): readonly ApiPivotField[] | ApiPivotField | ApiPivotDataField | null {
    const { source } = this
    const { cacheFields = [] } = source?.cache ?? {}
    if (nameOrNumber === undefined) return cacheFields.map((_, field) => new ApiPivotField(this, field))
    const field = source && fieldNamed(source, nameOrNumber)
    if (field !== undefined) return new ApiPivotField(this, field)
    return found(typeof nameOrNumber === 'string' ? this.dataFieldNamed(nameOrNumber) : undefined)
  }

  /** Returns the cells of the pivot table, including its page fields. */
  GetTableRange(): HeldCells | null {
    const { table, worksheet } = this
    const cells = table?.location?.ref && cellsOfPivotTable(table)
    return cells ? worksheet.rangeOf([new CellRectangle(cells.c1, cells.r1, cells.c2, cells.r2)]) : null
  }
}

function found<Field>(field: Field | undefined): Field | null {
  if (field) return field
  reportApiError('A field with such an identifier does not exist.')
  return null
}

/**
 * Returns the index of a field that is given by its name or by its number from 1. Returns undefined if there is none.
 */
function fieldNamed(source: Pick<PivotDraft, 'table' | 'cache'>, nameOrNumber: unknown): number | undefined {
  const { length } = source.cache.cacheFields ?? []
  const field =
    typeof nameOrNumber === 'string'
      ? fieldIndexByName(source, nameOrNumber.trim())
      : (positionOf(nameOrNumber) ?? 0) - 1
  return field >= 0 && field < length ? field : undefined
}
