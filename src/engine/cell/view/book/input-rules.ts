import type { CellPosition } from '../../model/sheet-selection'
import { checkTypedValue } from '../../model/validation/typed-value-check'
import type { Worksheet } from '../../model/worksheet'

/** What the user is asked about a value that a rule of its cell does not allow. */
export interface ValidationQuestion {
  /** "stop" never lets the value in; the others leave it to the user. */
  readonly style: 'stop' | 'warning' | 'information'
  readonly title: string
  readonly text: string
}

type InputRule = (sheet: Worksheet, cell: CellPosition, text: string) => ValidationQuestion | undefined

let questionInput: InputRule = (sheet, { row, column }, text) => {
  const answer = checkTypedValue(sheet, row, column, text)
  return answer === 'yes' ? undefined : answer
}

/** In place of the validation of cells. */
export function registerInputRule(rule: InputRule): void {
  questionInput = rule
}

/** Undefined when the cell takes the text, which is no formula. */
export function questionTypedText(sheet: Worksheet, cell: CellPosition, text: string): ValidationQuestion | undefined {
  return questionInput(sheet, cell, text)
}
