// Finds the cells that a cell's formula reads, and the cells whose formulas read a cell.

import { CellRectangle, packCell } from '../../model/cell-rectangle'
import { CellFormulaParent } from '../../model/cells/cell-formula-parent'
import { formulaAt, visitFormulaCells } from '../../model/cells/formula-cells'
import { stackFrom } from '../../model/cells/formula-results'
import type { Worksheet } from '../../model/worksheet'
import { isFormulaReference } from '../text/parse-result'
import { OperandType } from '../operand-types'
import { joinCells } from './area-sweep'
import { groupReaders } from './formula-listening'

/** Cells to which an arrow leads. */
export interface TracedCells {
  readonly range: CellRectangle
  readonly sheetName: string
  /** Sheet of the cells, or undefined for another workbook. */
  readonly sheet: Worksheet | undefined
  /** Number of the other workbook in the list of links, from 1. */
  readonly link?: number
}

/**
 * Returns the cells that the formula of a cell reads, in the order of the formula. Names and tables are replaced by the
 * cells to which they refer.
 */
export function precedentsOf(sheet: Worksheet, row: number, column: number): TracedCells[] {
  const formula = formulaAt(sheet, row, column)
  if (!formula) return []
  const cell = new CellRectangle(column, row)
  return stackFrom(formula, row, column).flatMap((entry): TracedCells[] => {
    if (!isFormulaReference(entry)) return []
    if (entry.type === OperandType.Unbound && entry.prefix.book !== undefined) {
      const { target, prefix } = entry
      if (typeof target === 'string') return []
      const link = Number(prefix.book)
      return [{ range: target, sheetName: prefix.first, sheet: undefined, ...(link > 0 && { link }) }]
    }
    const area = 'resolveToArea' in entry ? entry.resolveToArea(cell) : entry
    if (!('range' in area)) return []
    return [{ range: area.range, sheetName: area.sheet.name, sheet: area.sheet }]
  })
}

/** Returns the cells whose formulas read a cell. Adjacent cells with the same formula are joined. */
export function dependentsOf(sheet: Worksheet, row: number, column: number): TracedCells[] {
  const cell = new CellRectangle(column, row)
  const readers = [...sheet.workbook.dependencyGraph.readersOf(sheet.id, cell)]
  return readers.flatMap(formula => {
    const { owner, shared, array, sheet: readerSheet } = formula
    if (!(owner instanceof CellFormulaParent)) return []
    const found: number[] = []
    for (const range of shared ? groupReaders(formula, sheet, cell) : [array?.range ?? formula.cell]) {
      visitFormulaCells(readerSheet, range, (other, r, c) => {
        if (other === formula) found.push(packCell(r, c))
      })
    }
    return joinCells(found).map(range => ({ range, sheetName: readerSheet.name, sheet: readerSheet }))
  })
}
