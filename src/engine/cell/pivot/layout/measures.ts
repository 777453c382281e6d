/** Measures of a pivot table: the fields whose values are aggregated for its data fields. */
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
  /** Values of all records, or undefined for a field without records. */
  readonly values: ValueColumn | undefined
  /** Function by which calculated items get the value of the field. */
  readonly subtotal: DataFieldFunction
  /** Data field for which the measure was created. Undefined for a field that is only used in formulas. */
  readonly dataField: number | undefined
}

export class Measures {
  readonly list: Measure[] = []
  private readonly draft: PivotDraft
  /** Position of the measure of each data field. */
  private readonly positions: readonly number[]
  private readonly formulas: readonly (ItemFormula | undefined)[]

  /**
   * Creates the measures. Data fields that show the same field share a measure, unless the cache has calculated items,
   * which can give each of them another value.
   */
  constructor(draft: PivotDraft) {
    this.draft = draft
    const { dataFields = [] } = draft.table
    this.positions = dataFields.map(({ fld = -1, subtotal = DataFieldFunction.sum }, dataField) =>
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
    const upperCaseName = name.toUpperCase()
    return this.draft.cache.cacheFields?.findIndex(field => field.name?.toUpperCase() === upperCaseName) ?? -1
  }

  positionOf(dataField: number): number {
    return this.positions[dataField] ?? -1
  }

  functionOf(dataField: number): DataFieldFunction {
    return this.draft.table.dataFields?.[dataField]?.subtotal ?? DataFieldFunction.sum
  }

  /**
   * Returns the result of a calculated field, whose formula uses the sums of other fields. Returns undefined for other
   * fields.
   */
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
      // Formulas in files can refer to each other in a circle.
      if (inner && depth > this.list.length) return errorValue('ref')
      if (inner) return this.result(inner, sumOf, depth + 1)
      const measure = this.list.findIndex(each => each.field === field)
      return measure < 0 ? errorValue('name') : operandOf(sumOf(measure))
    })
    return operandOf(valueOfOperand(result))
  }
}
