/** Finds the records of a list that meet criteria. */
import { countStep } from '../../calculation-budget'
import { parseCriteria } from '../../criteria'
import { type Matrix, OperandType } from '../../operand-types'
import { emptyOperand, type ValueOperand } from '../../value-operands'

/** Rows of a list. The first row contains the names of the fields. */
export type Table = Matrix

function columnOf(table: Table, name: ValueOperand): number | undefined {
  const lowerCaseName = String(name.toText().value).toLowerCase()
  const found = table[0]?.findIndex(heading => String(heading.toText().value).toLowerCase() === lowerCaseName) ?? -1
  return found < 0 ? undefined : found
}

/**
 * Returns the index of a field's column. The field is given by its name or by its position, counted from 1. Returns
 * undefined if there is no such field.
 */
export function fieldColumn(table: Table, field: ValueOperand): number | undefined {
  if (field.type !== OperandType.Number) return field.type === OperandType.Empty ? undefined : columnOf(table, field)
  const column = Math.trunc(field.value) - 1
  return column >= 0 && column < (table[0]?.length ?? 0) ? column : undefined
}

/**
 * Returns the rows that meet at least one row of the criteria. All criteria in a row must be met, except empty ones.
 * Returns undefined if a heading of the criteria is not a field of the table, or if a criterion has no heading.
 */
export function matchingRecords(table: Table, criteria: Matrix): readonly (readonly ValueOperand[])[] | undefined {
  const [headings = [], ...rows] = criteria
  const columns = headings.map(heading => (heading.type === OperandType.Empty ? undefined : columnOf(table, heading)))
  const isAsked = (column: number) => rows.some(row => (row[column] ?? emptyOperand).type !== OperandType.Empty)
  if (headings.some((heading, i) => columns[i] === undefined && (heading.type !== OperandType.Empty || isAsked(i)))) {
    return undefined
  }
  const alternatives = rows.map(row =>
    row.flatMap((value, i) =>
      value.type === OperandType.Empty ? [] : [{ column: columns[i]!, criterion: parseCriteria(value) }],
    ),
  )
  return table.slice(1).filter(record =>
    alternatives.some(tests => {
      countStep()
      return tests.every(({ column, criterion }) => criterion.matches(record[column] ?? emptyOperand))
    }),
  )
}
