import { fontsVersion } from '../../common/libfont/fonts-version'
import { getMinMaxContentWidth } from '../blocks/content-widths'
import type { ContentWidth } from '../text/paragraph/content-bounds'
import { CellTextDirection } from '../text/props/cell-props'
import { MeasureType } from '../text/props/shading-border-measure'
import { getSideFrame, lengthOf, validLength } from './cell-edges'
import type { CDocTableCell, CellWidth } from './table-cell'
import { getCellProps, getSurroundings } from './table-formatting'

/** Smallest width of a cell's text, in mm. */
const narrowestText = 0.1

/** Whether the text of the cell is rotated, so that it runs down or up. */
export function isTurned(cell: CDocTableCell): boolean {
  const { TextDirection: direction } = getCellProps(cell)
  return direction === CellTextDirection.tbrl || direction === CellTextDirection.btlr
}

/** Returns the smallest and largest widths of the cell, in mm. Widths in per cent are relative to `base`. */
export function getMinMaxWidth(
  cell: CDocTableCell,
  isRotated = false,
  base?: number,
  text = textWidths(cell, isRotated !== isTurned(cell)),
): CellWidth {
  const frame = getSideFrame(cell)
  const sides = frame.left + frame.right
  const stated = isRotated ? undefined : statedWidth(cell, base)
  let minimumContent = Math.max(text.minimum, narrowestText) + sides
  const maximumContent = Math.max(text.maximum + sides, minimumContent)
  let minimum = Math.max(minimumContent, stated ?? 0)
  let maximum = Math.max(maximumContent, stated ?? 0)
  // `NoWrap` only affects the size in the direction of the lines.
  if (isRotated === isTurned(cell) && getCellProps(cell).NoWrap) {
    if (lengthOf(cell.pr.TableCellW) === undefined) {
      minimumContent = Math.max(minimumContent, maximumContent)
      minimum = maximum = Math.max(minimum, maximum)
    } else minimumContent = Math.max(minimumContent, minimum)
  }
  return { minimum, maximum, minimumContent, maximumContent }
}

/**
 * Returns the width set for the cell, in mm, or undefined. A width in per cent is relative to `base`, and undefined
 * without it.
 */
export function statedWidth(cell: CDocTableCell, base?: number): number | undefined {
  const { TableCellW: width } = getCellProps(cell)
  const inMm = lengthOf(width)
  if (inMm !== undefined) return inMm || undefined
  const share = width?.Type === MeasureType.Pct ? validLength(width.W) : undefined
  return share !== undefined && base !== undefined ? (base * share) / 100 || undefined : undefined
}

/**
 * Returns the widths of the text without margins and borders. They are cached until the text, its formatting or the
 * fonts change.
 */
function textWidths(cell: CDocTableCell, isAcross: boolean): ContentWidth {
  const surroundings = getSurroundings(cell)
  if (cell.widthsVersion !== fontsVersion() || cell.widthsFor !== surroundings) {
    cell.widthsVersion = fontsVersion()
    cell.widthsFor = surroundings
    cell.widths = cell.turnedWidths = undefined
  }
  if (isAcross) return (cell.turnedWidths ??= getMinMaxContentWidth(cell.content, true))
  return (cell.widths ??= getMinMaxContentWidth(cell.content))
}
