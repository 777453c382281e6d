/** Applies named cell styles to whole rows and columns. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellStyle } from '../../format/cell-styles'
import { type FormatHolder, formatProperties, StyleManager } from '../../format/style-manager'
import { ZylCH } from '../history/change-kinds'
import { LineFormatData } from '../history/undo-data'
import { formatForUndo, getLineFormat, putLineFormat, setLineFormatPart } from '../range/line-formats'
import { rectangleOf, type LinePlace } from '../range/range-traversal'
import type { Worksheet } from '../worksheet'

/**
 * Applies a named style to a row or column, including the formats that the style contains. Returns the style, or
 * undefined if the row or column already has it or no style has this name. If changes aren't being recorded, the
 * separate parts of the format aren't set.
 */
export function setLineStyle(sheet: Worksheet, line: LinePlace, name: string): Readonly<CellStyle> | undefined {
  const { cellStyles, history } = sheet.workbook
  const style = cellStyles.find(name)
  if (!style) return undefined
  return history.runAction(ActionDescription.Unnamed, () => {
    const before = getLineFormat(sheet, line)
    const forUndo = formatForUndo(sheet, line)
    if (!applyLineStyle(sheet, line, style)) return undefined
    if (!history.isOn()) return style
    const kind = line.isRow ? ZylCH.Row.StyleNameChanged : ZylCH.Column.StyleNameChanged
    const property = formatFields.indexOf('xfId')
    const data = new LineFormatData(line.index, line.isRow, property, cellStyles.getStyleName(before), name, forUndo)
    history.addChange(kind, sheet.id, rectangleOf(line), data)
    const { font, fill, border, num } = style.getParts()
    if (font) setLineFormatPart(sheet, line, formatProperties.font, font)
    if (fill) setLineFormatPart(sheet, line, formatProperties.fill, fill)
    if (border) setLineFormatPart(sheet, line, formatProperties.border, border)
    if (num) setLineFormatPart(sheet, line, formatProperties.num, num)
    return style
  })
}

const formatFields = Object.keys(formatProperties)

/** Sets the named style of a row or column without recording the change. Returns false if it already has the style. */
export function applyLineStyle(sheet: Worksheet, line: LinePlace, style: Readonly<CellStyle>): boolean {
  const holder: FormatHolder = { format: getLineFormat(sheet, line) }
  const { oldFormat, newFormat } = StyleManager.setNamedStyle(holder, style)
  if (oldFormat === newFormat) return false
  putLineFormat(sheet, line, newFormat)
  return true
}
