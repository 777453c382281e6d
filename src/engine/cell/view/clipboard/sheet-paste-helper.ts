/** Where copied cells go. */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'

interface CopiedSize {
  readonly width: number
  readonly height: number
}

/**
 * One selected range that the copied cells fill several times is filled with them; any other gets them once, from its first cell on.
 * Of several ranges each has to suit; undefined when one does not.
 */
export function pasteTargetRanges(
  selected: readonly CellRectangle[],
  { width, height }: CopiedSize,
): readonly CellRectangle[] | undefined {
  const fits = (range: CellRectangle): boolean =>
    range.isOneCell() ||
    (range.width % width === 0 && (range.height % height === 0 || height === 1)) ||
    (range.height % height === 0 && width === 1)
  if (selected.length > 1 && !selected.every(fits)) return undefined
  return selected.map(range => {
    const { c1, r1 } = range
    const isFilled = range.width % width === 0 && range.height % height === 0
    return isFilled ? range : new CellRectangle(c1, r1, c1 + width - 1, r1 + height - 1)
  })
}

export function isOnSheet({ c2, r2 }: CellRectangle): boolean {
  return c2 <= lastSheetColumn && r2 <= lastSheetRow
}

/** The target in blocks of the copied size. */
export function* blocksOf({ c1, r1, c2, r2 }: CellRectangle, { width, height }: CopiedSize): Generator<CellRectangle> {
  for (let row = r1; row <= r2; row += height) {
    for (let column = c1; column <= c2; column += width) {
      yield new CellRectangle(column, row, Math.min(column + width - 1, c2), Math.min(row + height - 1, r2))
    }
  }
}
