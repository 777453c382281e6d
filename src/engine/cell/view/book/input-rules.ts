import type { CellPosition } from '../../model/sheet-selection'
import { checkTypedValue, type ValidationRefusal } from '../../model/validation/typed-value-check'
import type { Worksheet } from '../../model/worksheet'

/** What the user is asked about the text, which is no formula. Undefined when the cell takes it. */
export function questionTypedText(
  sheet: Worksheet,
  { row, column }: CellPosition,
  text: string,
): ValidationRefusal | undefined {
  const answer = checkTypedValue(sheet, row, column, text)
  return answer === 'yes' ? undefined : answer
}
