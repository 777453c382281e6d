import { OperandType } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import type { LineSpan } from '../structure/structure-followers'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'

/** First row and first column of a sheet that have changed since the last user action ended. */
interface SheetChanges {
  row?: number
  column?: number
  /** Whether rows were hidden or shown. This changes the results of formulas that leave out hidden rows. */
  hasOtherHiddenRows: boolean
}

/**
 * Collects the rows and columns that a user action inserts, deletes, resizes, hides or shows. Listeners are notified
 * only once per sheet, at the end of the action, because there can be very many changes.
 */
export class ChangedLines {
  private changes = new Map<string, SheetChanges>()

  add(sheet: Worksheet, { areRows, first }: Pick<LineSpan, 'areRows' | 'first'>, { isHiding = false } = {}): void {
    let changes = this.changes.get(sheet.id)
    if (!changes) this.changes.set(sheet.id, (changes = { hasOtherHiddenRows: false }))
    const side = areRows ? 'row' : 'column'
    changes[side] = Math.min(first, changes[side] ?? first)
    if (areRows && isHiding) changes.hasOtherHiddenRows = true
  }

  /**
   * Notifies listeners at the end of an action, before formulas are calculated. Returns whether formulas have to be
   * calculated although no cell has changed.
   */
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
