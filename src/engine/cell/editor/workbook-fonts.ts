import { noteTextChars, type UsedFont } from '../../common/libfont/font-loader'
import { FontStyle } from '../../common/libfont/font-types'
import type { CellFont } from '../format/cell-font'
import { DefaultStyles, styleCache } from '../format/style-cache'
import type { Workbook } from '../model/workbook'

/**
 * Returns the fonts that the formats and texts of a workbook use. The characters of its texts are noted, so that fonts
 * that contain them are loaded as well.
 */
export function fontsOfWorkbook({ sharedStrings }: Workbook): readonly UsedFont[] {
  const fonts = new Map<string, UsedFont>()
  const add = (font: Readonly<CellFont> | undefined): void => {
    const name = font?.name
    if (!name) return
    const style =
      font.bold && font.italic
        ? FontStyle.BoldItalic
        : font.bold
          ? FontStyle.Bold
          : font.italic
            ? FontStyle.Italic
            : FontStyle.Regular
    fonts.set(`${style} ${name}`, { name, style })
  }
  add(DefaultStyles.font)
  for (let id = 1, format; (format = styleCache.getFormat(id)); id++) add(format.font)
  for (let id = 1; id <= sharedStrings.count; id++) {
    const text = sharedStrings.get(id)
    if (typeof text === 'string') noteTextChars(text)
    else {
      for (const run of text ?? []) {
        noteTextChars(run.text)
        add(run.font)
      }
    }
  }
  return [...fonts.values()]
}
