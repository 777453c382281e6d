/** Default formats and built-in cell styles that every workbook has. */
import { createBuiltInCellStyles } from '../../format/built-in-cell-styles'
import { standardAlignment } from '../../format/cell-alignment'
import { CellBorder } from '../../format/cell-border'
import { CellThemeSlot, ThemeColor } from '../../format/cell-colors'
import { CellFill } from '../../format/cell-fill'
import { CellFont, FontScheme } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { CellStyles } from '../../format/cell-styles'
import { generalCode } from '../../format/numbers/format-tokens'
import { DefaultStyles } from '../../format/style-cache'
import { StyleManager } from '../../format/style-manager'
import type { Workbook } from '../workbook'

const fallbackFont = 'Calibri'

/** Sets the default formats for a workbook that doesn't define any, with the font of its theme. */
export function initDefaultCellFormats({ theme }: Workbook): void {
  const name = theme.props.fontScheme.minor.latin || fallbackFont
  const color = new ThemeColor({ theme: CellThemeSlot.dk1 })
  StyleManager.init(
    new CellFormat({
      font: new CellFont({ name, scheme: FontScheme.minor, size: 11, color }).share(),
      fill: new CellFill().share(),
      border: new CellBorder().share(),
      num: new CellNumberFormat({ code: generalCode }).share(),
      align: standardAlignment,
    }),
  )
}

/** Combines the workbook's own cell styles, of which the first is "Normal", with the built-in ones. */
export function initCellStyles(workbook: Workbook, ownStyles = workbook.cellStyles.all): void {
  const builtIn = createBuiltInCellStyles(workbook.theme)
  const [normal] = builtIn
  workbook.cellStyles = new CellStyles(builtIn)
  const first = normal && ownStyles.length === 0 ? [Object.assign(normal.copy(), { xfId: 0 }).share()] : ownStyles
  for (const style of first) workbook.cellStyles.add(style)
  DefaultStyles.xfId ??= 0
}
