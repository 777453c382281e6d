/** What the data fields of a pivot table sum up. */
import type { ErrorValue } from '../../formula/error-value'
import { errorValue } from '../../formula/error-value'
import type { ValueOperand } from '../../formula/value-operands'
import type { CellValue } from '../../model/cells/cell-value'
import { ItemFormula } from '../cache/item-formula'
import type { PivotDraft } from '../pivot-draft'
import { DataFieldFunction } from '../table/pivot-codes'
import { type ValueColumn, valueColumn } from './aggregate'
import { operandOf, valueOfOperand } from './operands'

export interface Measure {
  readonly field: number
  /** Undefined for a field without records. */
  readonly values: ValueColumn | undefined
  /** The function with which calculated items read it. */
  readonly subtotal: DataFieldFunction
  /** Undefined for a field that only a formula names. */
  readonly dataField: number | undefined
}

export class Measures {
  readonly list: Measure[] = []
  private readonly draft: PivotDraft
  /** By data field. */
  private readonly places: readonly number[]
  private readonly formulas: readonly (ItemFormula | undefined)[]

  /** Data fields on the same field share what is kept of its values, unless calculated items give each its own. */
  constructor(draft: PivotDraft) {
    this.draft = draft
    const { dataFields = [] } = draft.table
    this.places = dataFields.map(({ fld = -1, subtotal = DataFieldFunction.sum }, dataField) =>
      this.add(fld, subtotal, dataField),
    )
    this.formulas = dataFields.map(({ fld = -1 }) => this.formulaOf(fld))
    for (const formula of this.formulas) if (formula) this.addNamed(formula, new Set())
  }

  private add(field: number, subtotal: DataFieldFunction, dataField?: number): number {
    const { cache } = this.draft
    const isShared = !cache.calculatedItems?.length
    const known = this.list.findIndex(each => each.field === field && (isShared || each.dataField === dataField))
    if (known >= 0) return known
    const column = cache.records?.columns?.[field]
    const values = column && valueColumn(column, cache.cacheFields?.[field]?.sharedItems?.items)
    return this.list.push({ field, values, subtotal, dataField }) - 1
  }

  private addNamed(formula: ItemFormula, passed: Set<number>): void {
    for (const { name } of formula.names) {
      const field = this.fieldNamed(name)
      if (field < 0 || passed.has(field)) continue
      passed.add(field)
      this.add(field, DataFieldFunction.sum)
      const inner = this.formulaOf(field)
      if (inner) this.addNamed(inner, passed)
    }
  }

  private formulaOf(field: number): ItemFormula | undefined {
    const { formula } = this.draft.cache.cacheFields?.[field] ?? {}
    return formula === undefined ? undefined : new ItemFormula(formula, this.draft.sheet)
  }

  private fieldNamed(name: string): number {
    const wanted = name.toUpperCase()
    return this.draft.cache.cacheFields?.findIndex(field => field.name?.toUpperCase() === wanted) ?? -1
  }

  placeOf(dataField: number): number {
    return this.places[dataField] ?? -1
  }

  functionOf(dataField: number): DataFieldFunction {
    return this.draft.table.dataFields?.[dataField]?.subtotal ?? DataFieldFunction.sum
  }

  /** Of a calculated field, whose formula gets the sums of the fields that it names; undefined for others. */
  calculate(dataField: number, sumOf: (measure: number) => CellValue): CellValue | undefined {
    const formula = this.formulas[dataField]
    return formula && valueOfOperand(this.result(formula, sumOf, 0))
  }

  private result(
    formula: ItemFormula,
    sumOf: (measure: number) => CellValue,
    depth: number,
  ): ValueOperand | ErrorValue {
    const result = formula.calculate(({ name }) => {
      const field = this.fieldNamed(name)
      const inner = this.formulaOf(field)
      // Formulas of files can name each other in a circle.
      if (inner && depth > this.list.length) return errorValue('ref')
      if (inner) return this.result(inner, sumOf, depth + 1)
      const measure = this.list.findIndex(each => each.field === field)
      return measure < 0 ? errorValue('name') : operandOf(sumOf(measure))
    })
    return operandOf(valueOfOperand(result))
  }
}
