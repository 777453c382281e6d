/** Hyperlinks on the cells of a range. */
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellThemeSlot, ThemeColor } from '../../format/cell-colors'
import { CellUnderline } from '../../format/cell-font'
import { formatProperties } from '../../format/style-manager'
import { CellRectangle } from '../cell-rectangle'
import { registerCellSeams } from '../cells/cell-seams'
import type { CellPosition } from '../sheet-selection'
import type { SheetHyperlink } from '../sheet-hyperlink'
import type { Worksheet } from '../worksheet'
import { addLink, removeLink } from './area-changes'
import type { Range } from './range'
import { changeFormats, setFormat } from './range-format'

interface CellHyperlink extends CellPosition {
  readonly link: Readonly<SheetHyperlink>
}

/**
 * Returns the links of the cells, row by row. If one cell of a merged area has a link, all cells of the area have it.
 * For whole rows and columns, the list is empty.
 */
export function getHyperlinks({ sheet, rectangle, kind }: Range): readonly CellHyperlink[] {
  if (kind !== c_oZylSelectionType.RangeCells) return []
  const found = new Map<string, CellHyperlink>()
  for (const { range, data: link } of sheet.hyperlinks.meeting(rectangle)) {
    const ranges = [range, ...sheet.merges.meeting(range).map(merge => merge.range)]
    for (const area of ranges) {
      const { r1, c1, r2, c2 } = area.intersection(rectangle) ?? { r1: 0, c1: 0, r2: -1, c2: -1 }
      for (let row = r1; row <= r2; row++) {
        for (let column = c1; column <= c2; column++) {
          const key = `${row},${column}`
          if (!found.has(key)) found.set(key, { row, column, link })
        }
      }
    }
  }
  return [...found.values()].sort((one, other) => one.row - other.row || one.column - other.column)
}

/**
 * Puts a link on the range and removes other links there. Does nothing if the link is invalid or already covers the
 * range. With `keepsStyle` the cells don't get the font of links.
 */
export function addHyperlink(range: Range, link: Readonly<SheetHyperlink>, { keepsStyle = false } = {}): void {
  const { sheet, rectangle } = range
  const isPresent = sheet.hyperlinks
    .meeting(rectangle)
    .some(({ range: cells, data }) => cells.contains(rectangle) && data.isEqual(link))
  if (!link.isValid() || isPresent) return
  const { history, defaultFont } = sheet.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    freeOfLinks(sheet, rectangle)
    if (!keepsStyle) {
      const font = defaultFont.copy()
      font.underline = CellUnderline.single
      font.color = new ThemeColor({ theme: CellThemeSlot.hlink })
      setFormat(range, formatProperties.font, font)
    }
    addLink(sheet, rectangle, link)
  })
}

/** Removes the links from the cells. A link that also covers other cells stays there. */
export function freeOfLinks(sheet: Worksheet, cells: CellRectangle): void {
  for (const { range, data } of sheet.hyperlinks.meeting(cells)) {
    removeLink(sheet, range, data)
    for (const rest of range.difference(cells)) addLink(sheet, rest, data)
  }
}

/** Removes the links that lie completely inside the range. */
export function clearHyperlinks({ sheet, rectangle }: Range): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const { range, data } of sheet.hyperlinks.inside(rectangle)) removeLink(sheet, range, data)
  })
}

/**
 * Gives texts in the theme's colour of links the colour and underline of the workbook's default font. The rest of their
 * font stays.
 */
export function removeLinkFont(range: Range): void {
  const { defaultFont } = range.sheet.workbook
  changeFormats(range, formatProperties.font, (_position, before) => {
    const font = before ? before.font : defaultFont
    const isLink = font?.color instanceof ThemeColor && font.color.theme === CellThemeSlot.hlink
    const { color, underline } = defaultFont
    return isLink ? Object.assign(font.copy(), { color, underline }) : font
  })
}

registerCellSeams({
  hasHyperlink: (sheet, row, column) => sheet.hyperlinks.at(row, column) !== undefined,
  removeHyperlink: (sheet, row, column) => freeOfLinks(sheet, new CellRectangle(column, row)),
})
