/** Extends formulas that read all rows of a table when it gets new ones. */
import { withNewRows } from '../../formula/changes/new-rows'
import { textOfStack } from '../../formula/parsed-formula'
import { CellRectangle } from '../cell-rectangle'
import { CellFormulaParent } from '../cells/cell-formula-parent'
import { runsOfFormula } from '../cells/formula-cells'
import { onTableResized } from '../tables/table-changes'
import { type Rewrite, rewriteCell } from './rewritten-formulas'

onTableResized((sheet, before, after) => {
  const { dependencyGraph: graph } = sheet.workbook
  // Only growth at the bottom counts, and only if a table of the sheet now has exactly the new
  // data range.
  if (after.r2 <= before.r2 || !sheet.tables.some(({ dataRange }) => dataRange?.isEqual(after))) return
  const growth = { sheet, before, after }
  // A formula that reads all rows also reads the last one, so its readers include every formula
  // that may need to grow.
  const lastRow = new CellRectangle(before.c1, before.r2, before.c2, before.r2)
  // The loop runs over a copy, because the edits below can change which formulas read the row.
  for (const formula of [...graph.readersOf(sheet.id, lastRow)]) {
    const { owner, stack, shared, sheet: formulaSheet } = formula
    const name = graph.names.ownerRecord(owner)
    // A relative reference in a name means other cells in each formula.
    const grown = withNewRows(stack, growth, !name)
    // An unchanged stack comes back as the same object, so comparing identities is enough.
    if (grown === stack) continue
    if (name) graph.names.edit(name, { ...name, reference: textOfStack(grown, formulaSheet) }, { skipsChecks: true })
    if (!(owner instanceof CellFormulaParent)) continue
    for (const { c1: column, r1, r2 } of shared ? runsOfFormula(formula, shared.range) : [owner.getCell()]) {
      for (let row = r1; row <= r2; row++) {
        // Cells in the rows of the table are treated like names here, with the last argument
        // false.
        const isBeside = formulaSheet === sheet && row >= after.r1 && row <= after.r2
        const rewrite: Rewrite = oldStack => withNewRows(oldStack, growth, !isBeside)
        formulaSheet.changeCell(row, column, cell => rewriteCell(cell, rewrite))
      }
    }
  }
})
