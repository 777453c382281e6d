/** The colours that the screens offer: those of the workbook's theme, and the standard ones. */
import { themePalette, zyl_CColor } from '../../common/drawing/format/interface-colors'
import type { SpreadsheetEditor } from './spreadsheet-editor'

/** 0xRRGGBB. */
const standardColors = [
  ...[0xc00000, 0xff0000, 0xffc000, 0xffff00, 0x92d050, 0x00b050, 0x00b0f0, 0x0070c0, 0x002060, 0x7030a0],
]

export function tellThemeColors(editor: SpreadsheetEditor): void {
  const standard = standardColors.map(rgb => new zyl_CColor(rgb >> 16, (rgb >> 8) & 0xff, rgb & 0xff))
  editor.raise('zyl_onThemeColors', themePalette({ theme: editor.workbook.theme }), standard)
}
