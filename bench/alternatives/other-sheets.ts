/*
 * Builds sheets in HyperFormula with the same contents as the own ones, and returns times and
 * memory under the names that the comparison looks up. One engine is built, measured, changed by
 * an inserted row and restored by undo, in that order. A second engine holds the chain, where a
 * new first value changes all the others.
 */
import { chainOf, type Figures, formulaOf, rowCount, timeOf, usedMemory } from './figures'
import { requireAlternative } from './packages'

/** Functions of the package that are measured. */
interface OtherSheets {
  addRows(sheet: number, rows: readonly [start: number, count: number]): unknown
  undo(): unknown
  setCellContents(cell: { sheet: number; row: number; col: number }, value: unknown): unknown
}

interface OtherEngine {
  buildFromArray(rows: readonly (readonly unknown[])[], options: object): OtherSheets
}

export function measureOtherSheets(): Figures {
  const { HyperFormula: engine } = requireAlternative('hyperformula') as { HyperFormula: OtherEngine }
  // Leaves room for the row that is inserted later.
  const options = { licenseKey: 'gpl-v3', maxRows: rowCount * 2 }
  const rows = Array.from({ length: rowCount }, (_, row) => [row, row % 7, formulaOf(row)])
  // An unmeasured build first, so that the timed one runs code that is already warm.
  engine.buildFromArray(rows, options)
  const before = usedMemory()
  let sheets = engine.buildFromArray([], options)
  const build = timeOf(() => (sheets = engine.buildFromArray(rows, options)))
  const memory = usedMemory() - before
  const insert = timeOf(() => sheets.addRows(0, [rowCount / 2, 1]))
  const undo = timeOf(() => sheets.undo())

  const chained = engine.buildFromArray(
    Array.from({ length: rowCount }, (_, row) => [chainOf(row)]),
    options,
  )
  const type = (value: number): unknown => chained.setCellContents({ sheet: 0, row: 0, col: 0 }, value)
  // Typing 2 first warms up the code. The timed 3 differs from it, so the whole chain has to
  // change.
  type(2)
  const chain = timeOf(() => type(3))
  return { build, memory, insert, undo, chain }
}
