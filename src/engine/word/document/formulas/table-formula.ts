import { getCurrentParagraph } from '../../blocks/container-cursor'
import { paragraphsOf } from '../../blocks/container-selection'
import { CSimpleField } from '../../text/containers/simple-field'
import type { CFieldCharGroup } from '../../text/fields/complex-field'
import { collectFields } from '../../text/fields/field-manager'
import { FieldKind } from '../../text/fields/instruction-rows'
import type { Document } from '../document'
import { currentText } from '../position-types'
import { cellAround, cellsTowards, textOfCell } from './table-references'

/** The formula in the cell with the cursor. */
export function findTableFormula(document: Document): CFieldCharGroup | undefined {
  const cell = cellAround(getCurrentParagraph(currentText(document)))
  const fields = cell ? paragraphsOf(cell.content).flatMap(({ content }) => collectFields(content)) : []
  for (const field of fields) {
    if (!(field instanceof CSimpleField) && field.instruction.kind === FieldKind.Formula) return field
  }
  return undefined
}

/** What to propose for the cell with the cursor: the formula that is there, or the sum of the numbers above or beside it. */
export function defaultTableFormula(document: Document): string {
  const known = findTableFormula(document)
  if (known) return known.instructionText
  const cell = cellAround(getCurrentParagraph(currentText(document)))
  if (!cell) return '='
  for (const direction of ['ABOVE', 'LEFT'] as const) {
    const hasNumber = cellsTowards(cell, direction).some(other => /^\s*[-+]?\d/.test(textOfCell(other)))
    if (hasNumber) return `=SUM(${direction})`
  }
  return '='
}
