import type { ThemeColors } from '../../../common/drawing/format/colors'
import { bool, record } from '../../../common/base/records/records'
import type { CellColor } from '../../format/cell-colors'
import type { CellFill } from '../../format/cell-fill'
import { differentialFormat } from '../../format/format-records'
import type { RowTest } from './filtered-cell'

/** Shows the rows whose cell in the column has a certain colour. */
export class ColorFilter extends record({
  /** Whether the cell background is compared. Otherwise it is the colour of the text. */
  cellColor: bool.default(true),
  /** Format whose fill has the wanted colour, even if text colours are compared. */
  dxf: differentialFormat,
}) {
  createTest(theme: ThemeColors): RowTest {
    const fill = this.dxf?.fill
    if (!fill) return () => false
    const filterColor = colorOfFill(fill)
    const isWanted = (color: Readonly<CellColor> | undefined): boolean => isSameColor(color, filterColor, theme)
    // A missing cell has no fill.
    if (this.cellColor ?? true) return cell => isWanted(colorOfFill(cell?.format?.fill))
    return cell => {
      if (!cell) return false
      const ofCell = cell.format?.font?.color
      return cell.runs ? cell.runs.some(({ font }) => isWanted(font?.color ?? ofCell)) : isWanted(ofCell)
    }
  }
}

function colorOfFill(fill: Readonly<CellFill> | undefined): Readonly<CellColor> | undefined {
  return fill?.fgColor ?? fill?.bgColor
}

/** Whether two colours are the same in the theme. A missing colour counts as black. */
function isSameColor(
  color: Readonly<CellColor> | undefined,
  other: Readonly<CellColor> | undefined,
  theme: ThemeColors,
): boolean {
  return color === other || (color?.getRgb(theme) ?? 0) === (other?.getRgb(theme) ?? 0)
}
