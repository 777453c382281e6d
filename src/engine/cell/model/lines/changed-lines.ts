import { OperandType } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { LineSpan } from '../structure/structure-followers'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'

/** What has happened to the rows and columns of a sheet since the last user action ended. */
interface SheetChanges {
  row?: number
  column?: number
  /** Formulas that leave out hidden rows have other results. */
  hasOtherHiddenRows: boolean
}

/** Collects which rows and columns were inserted, deleted, sized, hidden or shown: a user action can do it very often. */
export class ChangedLines {
  private changes = new Map<string, SheetChanges>()

  add(sheet: Worksheet, { areRows, first }: Pick<LineSpan, 'areRows' | 'first'>, { isHiding = false } = {}): void {
    let changes = this.changes.get(sheet.id)
    if (!changes) this.changes.set(sheet.id, (changes = { hasOtherHiddenRows: false }))
    const side = areRows ? 'row' : 'column'
    changes[side] = Math.min(first, changes[side] ?? first)
    if (areRows && isHiding) changes.hasOtherHiddenRows = true
  }

  /** At the end of the action, before formulas are calculated. True when some have other results although no cell has changed. */
  finish({ dependencyGraph, eventBus }: Workbook): boolean {
    const changes = [...this.changes]
    this.changes = new Map()
    let hasOtherResults = false
    for (const [sheetId, { hasOtherHiddenRows, ...first }] of changes) {
      if (hasOtherHiddenRows) {
        for (const formula of dependencyGraph.formulasReadingSheet(sheetId)) {
          if (!leavesOutHiddenRows(formula)) continue
          dependencyGraph.markFormulaDirty(formula)
          hasOtherResults = true
        }
      }
      eventBus.trigger('linesChanged', sheetId, first)
    }
    return hasOtherResults
  }
}

const functionsOfVisibleRows = new Set(['SUBTOTAL', 'AGGREGATE'])

function leavesOutHiddenRows({ stack }: ParsedFormula): boolean {
  return stack.some(entry => {
    return (
      typeof entry === 'object' &&
      entry.type === OperandType.Function &&
      functionsOfVisibleRows.has(entry.declaration.name)
    )
  })
}
