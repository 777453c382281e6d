import { getCurrentParagraph } from '../../blocks/container-cursor'
import { paragraphsOf } from '../../blocks/container-selection'
import { CSimpleField } from '../../text/containers/simple-field'
import type { CFieldCharGroup } from '../../text/fields/complex-field'
import { quoteArgument } from '../../text/fields/field-instruction'
import { collectFields } from '../../text/fields/field-manager'
import { FieldKind } from '../../text/fields/instruction-rows'
import { setInstruction } from '../../text/fields/field-parts'
import { getEndPos, getStartPos } from '../../text/cursor/paragraph-selection'
import { placeAt } from '../../text/cursor/text-walk'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { selectBetween } from '../field-edits'
import { insertFieldAtCursor, moveCursorBehind } from '../fields/insert-field'
import { recomputeFields } from '../fields/update-fields'
import { currentText } from '../position-types'
import { cellAround, cellsTowards, textOfCell } from './table-references'

/** Returns the formula field in the table cell with the cursor. */
export function findTableFormula(document: Document): CFieldCharGroup | undefined {
  const cell = cellAround(getCurrentParagraph(currentText(document)))
  const fields = cell ? paragraphsOf(cell.content).flatMap(({ content }) => collectFields(content)) : []
  for (const field of fields) {
    if (!(field instanceof CSimpleField) && field.instruction.kind === FieldKind.Formula) return field
  }
  return undefined
}

/**
 * Returns the formula to propose for the cell with the cursor: the existing one, or the sum of the numbers above or on
 * the left. Without any of these it is "=".
 */
export function defaultTableFormula(document: Document): string {
  const known = findTableFormula(document)
  if (known) return `=${known.instruction.args[0] ?? ''}`
  const cell = cellAround(getCurrentParagraph(currentText(document)))
  if (!cell) return '='
  for (const direction of ['ABOVE', 'LEFT'] as const) {
    const hasNumber = cellsTowards(cell, direction).some(other =>
      /^\s*[-+\u2212]?\p{Sc}?\s*\d/u.test(textOfCell(other)),
    )
    if (hasNumber) return `=SUM(${direction})`
  }
  return '='
}

/** Puts a formula into the cell with the cursor, or changes the formula there. `format` is a numeric picture. */
export function setTableFormula(document: Document, formula: string, format = ''): boolean {
  const expression = formula.replace(/^\s*=?\s*/, '')
  const instruction = ` =${expression}${format === '' ? '' : ` \\# ${quoteArgument(format)}`} `
  const known = findTableFormula(document)
  return runAction(document, DocumentAction.Fields, () => {
    if (known) {
      setInstruction(known, instruction)
      recomputeFields(document, [known])
      moveCursorBehind(document, known)
    } else {
      // If the cell contains only a number, the formula replaces it.
      const paragraph = getCurrentParagraph(currentText(document))
      const cell = cellAround(paragraph)
      const start = paragraph && placeAt(paragraph, getStartPos(paragraph))
      const end = paragraph && placeAt(paragraph, getEndPos(paragraph))
      if (cell && start && end && /^[\d .,%+\u2212-]*\d[\d .,%]*\n$/.test(textOfCell(cell)))
        selectBetween(document, start, end)
      insertFieldAtCursor(document, instruction)
    }
  })
}
