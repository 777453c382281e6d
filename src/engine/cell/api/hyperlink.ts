import { completeAddress, hasScheme, maxHyperlinkLength } from '../../common/base/links'
import { scanSheetPrefix } from '../formula/text/reference-parser'
import { CellRectangle } from '../model/cell-rectangle'
import { Range } from '../model/range/range'
import { addHyperlink } from '../model/range/range-hyperlinks'
import { SheetHyperlink } from '../model/sheet-hyperlink'
import type { Worksheet } from '../model/worksheet'
import { change, currentSheetScript, refuseUnless, reportApiError } from './script-change'

/**
 * Adds a hyperlink to a cell, and selects the cell. `args` contains the cell, an address, a place in the workbook, the
 * text to show and a tooltip. If the address has no scheme, such as "https:", the link leads to the place, if one is
 * given. Does nothing if the cell isn't a single one. Returns false if the link can't be added for another reason.
 */
export function setHyperlink(sheet: Worksheet, args: readonly unknown[]): false | undefined {
  const [range, address, location, shown, tip] = args.map(each => (typeof each === 'string' ? each : ''))
  const refuse = (message: string): false => {
    reportApiError(message)
    return false
  }
  if (!range || !address) return refuse('Incorrect required parameters')
  const named = sheet.getRangeByAddress(range)?.rectangle
  if (!named?.isOneCell()) return undefined
  const cell = new CellRectangle(named.c1, named.r1)
  const tooltip = tip || undefined
  const hyperlink = location && !hasScheme(address) ? undefined : completeAddress(address)
  const isWrong = hyperlink === undefined ? hasScheme(address) : hyperlink.length > maxHyperlinkLength
  if (isWrong) return refuse('Incorrect "sAddress".')
  const link = hyperlink === undefined ? linkInto(sheet, location ?? '') : new SheetHyperlink({ hyperlink })
  if (!link) return refuse('Invalid "subAddress".')
  link.tooltip = tooltip
  const text = shown || (hyperlink ?? location ?? '')
  return change(sheet, [cell], ['insertHyperlinks', 'contents'], false, () => {
    select(sheet, cell)
    // An additional apostrophe keeps the text as it is. Otherwise "=" would begin a formula, and a first apostrophe
    // would not be shown.
    const typed = /^['=]/.test(text) ? `'${text}` : text
    refuseUnless(new Range(sheet, cell).setValueText(typed))
    addHyperlink(new Range(sheet, cell), link.share())
    return undefined
  })
}

/**
 * Returns a link to a place such as "Sheet!A1" or, on this sheet, "A1". Returns undefined if there is no such place.
 */
function linkInto(sheet: Worksheet, location: string): SheetHyperlink | undefined {
  const [prefix, start] = scanSheetPrefix(location, 0) ?? []
  const named = prefix ? sheet.workbook.getWorksheetByName(prefix.first) : sheet
  const isPlain = prefix?.book === undefined && prefix?.first === prefix?.last
  const link = new SheetHyperlink({
    locationSheet: named?.name,
    locationRange: location.slice(start).trim(),
  }).buildLocation()
  return named && isPlain && link.locationBounds ? link : undefined
}

function select({ selection }: Worksheet, cell: CellRectangle): void {
  const before = selection.copy()
  currentSheetScript()?.onEnd.push(isKept => {
    if (!isKept) Object.assign(selection, before)
  })
  selection.reset(cell)
}
