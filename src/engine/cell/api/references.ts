import { splitReferences } from '../formula/text/reference-parser'
import { CellRectangle } from '../model/cell-rectangle'

/** Of an address such as "A1:B3", or several with commas between them. Undefined when one is none. */
export function rectanglesOf(text: string): readonly CellRectangle[] | undefined {
  const areas = splitReferences(text).map(part => CellRectangle.fromA1(part.trim()))
  return areas.every(area => area !== undefined) ? areas : undefined
}
