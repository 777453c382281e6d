/** What cells ask of parts of the model that build on them. Each part registers its answers when it loads. */
import type { Worksheet } from '../worksheet'

export interface CellSeams {
  /** The user may not see what stands in the cell. */
  isCellWithheld(sheet: Worksheet, row: number, column: number): boolean
}

export const cellSeams: CellSeams = {
  isCellWithheld: () => false,
}

export function registerCellSeams(answers: Partial<CellSeams>): void {
  Object.assign(cellSeams, answers)
}
