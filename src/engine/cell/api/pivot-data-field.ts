import { ScriptObject } from '../../common/scripting/script-object'
import { choiceOf } from '../../word/api/api-object'
import type { PivotDraft } from '../pivot/pivot-draft'
import { moveToColumnFields, moveToPageFields, moveToRowFields } from '../pivot/table/axis-fields'
import { applyDataFieldSettings, dataFieldIndexByName, moveDataField } from '../pivot/table/data-fields'
import { DataFieldFunction } from '../pivot/table/pivot-codes'
import { type EditedPivot, type ListPosition, moveInList, positionAfter } from './pivot-lists'
import { reportApiError } from './script-change'
import { positionOf } from './script-values'

const functions: Readonly<Record<string, DataFieldFunction>> = {
  Average: DataFieldFunction.average,
  CountNumbers: DataFieldFunction.countNums,
  Count: DataFieldFunction.count,
  Max: DataFieldFunction.max,
  Min: DataFieldFunction.min,
  Product: DataFieldFunction.product,
  StdDev: DataFieldFunction.stdDev,
  StdDevP: DataFieldFunction.stdDevp,
  Sum: DataFieldFunction.sum,
  Var: DataFieldFunction.var,
  VarP: DataFieldFunction.varp,
}

const moves = { Rows: moveToRowFields, Columns: moveToColumnFields, Filters: moveToPageFields } as const

/** A data field of a pivot table, such as "Sum of Sales". It is identified by its name, which is unique. */
export class ApiPivotDataField extends ScriptObject {
  private readonly pivot: EditedPivot
  private name: string

  constructor(pivot: EditedPivot, name: string) {
    super()
    this.pivot = pivot
    this.name = name
  }

  /** Position among the data fields, or undefined if the data field no longer exists. */
  private get list(): ListPosition | undefined {
    const { table } = this.pivot
    const index = table ? dataFieldIndexByName(table, this.name) : -1
    return index < 0 ? undefined : { index, count: table?.dataFields?.length ?? 0 }
  }

  private edit(step: (draft: PivotDraft, dataFieldIndex: number) => void): void {
    const { list } = this
    if (list) this.pivot.edit(draft => step(draft, list.index))
  }

  GetName(): string | null {
    return this.list ? this.name : null
  }

  /** Returns the position among the data fields, counted from 1. */
  GetPosition(): number | null {
    const { list } = this
    return list ? list.index + 1 : null
  }

  SetPosition(position?: unknown): void {
    const { list } = this
    if (list) moveInList(position, list, to => this.edit((draft, from) => moveDataField(draft, from, to)))
  }

  /** Moves the underlying field to an axis, or this data field to another position among the data fields. */
  Move(type?: unknown, index?: unknown): void {
    const { list, pivot } = this
    if (!list) return
    if (type === 'Values') return this.SetPosition(index)
    const to = positionAfter(type, list)
    if (to !== undefined) return this.SetPosition(to + 1)
    const move = choiceOf(moves, type)
    if (!move) return reportApiError('Bad move type.')
    const { fld = -1 } = pivot.table?.dataFields?.[list.index] ?? {}
    const position = positionOf(index)
    this.edit((draft, dataFieldIndex) =>
      move(draft, fld, dataFieldIndex, position === undefined ? undefined : Math.max(0, position)),
    )
  }

  SetFunction(name?: unknown): void {
    const subtotal = choiceOf(functions, name)
    if (subtotal === undefined) return reportApiError('Invalid function type.')
    const { list } = this
    this.edit((draft, dataFieldIndex) => applyDataFieldSettings(draft, dataFieldIndex, { subtotal }))
    // The new function can also change the name, such as from "Sum of Sales" to "Average of Sales".
    if (list) this.name = this.pivot.table?.dataFields?.[list.index]?.name ?? this.name
  }

  GetFunction(): string | undefined {
    const { subtotal } = this.pivot.table?.dataFields?.[this.list?.index ?? -1] ?? {}
    return Object.keys(functions).find(name => functions[name] === subtotal)
  }
}
