import type { DependencyGraph } from '../calculation/dependency-graph'
import { errorValue } from '../error-value'
import { formulaSeams, type TableInfo } from '../formula-seams'
import { OperandType } from '../operand-types'
import type { StructuredReference } from '../text/structured-reference'
import { recordFormula } from './formula-repairs'

/**
 * Applies a change of a table's name or columns to the formulas that refer to the table. References to removed columns
 * become the #REF! error.
 */
export function followTableColumns(
  graph: DependencyGraph,
  tableName: string,
  change: (reference: StructuredReference, table: TableInfo) => StructuredReference | undefined,
): void {
  const matches = (name: string) => name.toUpperCase() === tableName.toUpperCase()
  for (const formula of graph.readersOfName(tableName)) {
    const table = formulaSeams.findTable(tableName, formula.sheet)
    if (!table) continue
    recordFormula(graph, formula)
    graph.changeFormula(formula, () => {
      formula.stack = formula.stack.map(entry => {
        if (typeof entry === 'number' || entry.type !== OperandType.Table || !matches(entry.tableName)) return entry
        return change(entry, table) ?? errorValue('ref')
      })
    })
    formula.owner?.onFormulaTextChanged(formula.text, { kind: 'tableChanged', tableName })
    graph.markFormulaDirty(formula)
  }
}
