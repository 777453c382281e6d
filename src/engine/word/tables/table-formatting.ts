import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import type { CDocTableCell } from './table-cell'

export interface TableFormatting {
  readonly isKnown: true
}

/** Where the text of a cell finds its formatting. */
export function getSurroundings({ table }: CDocTableCell): TextSurroundings | undefined {
  return table?.parent?.surroundings
}
