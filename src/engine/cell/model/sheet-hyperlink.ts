import { record, string } from '../../common/base/records/records'
import { referenceStyle } from '../formula/text/formula-language'
import { scanR1C1 } from '../formula/text/r1c1'
import { scanSheetPrefix, sheetPrefixText, type SheetPrefix } from '../formula/text/reference-parser'
import { CellRectangle } from './cell-rectangle'
import { rectangle } from './rectangle-kinds'
import type { Workbook } from './workbook'

/** Target of a link on cells: an external address, or a place in the workbook. */
export class SheetHyperlink extends record({
  /** External address, or undefined for a link into the workbook. */
  hyperlink: string,
  /**
   * Target in the workbook: a sheet name, "!" and a range, such as "'My Sheet'!A1", or only a range or a defined name.
   */
  location: string,
  locationSheet: string,
  locationRange: string,
  locationBounds: rectangle,
  /** Text that is shown when the pointer is over the cells. */
  tooltip: string,
}) {
  /** Sets `location` from `locationSheet` and `locationRange`. The range can be in either reference style. */
  buildLocation(): this {
    const { locationSheet, locationRange } = this
    this.location = undefined
    if (locationRange === undefined) return this
    const bounds = locationSheet === undefined ? undefined : readRange(locationRange)
    if (bounds) {
      this.locationBounds = bounds
      this.locationRange = bounds.toA1()
    }
    const prefix = locationSheet === undefined ? '' : sheetPrefixText(prefixOf(locationSheet))
    this.location = prefix + this.locationRange!
    return this
  }

  /**
   * Turns an address that begins with "#" into a link into the workbook, and shows the address in the tooltip. If the
   * rest is not a range, for example a defined name, it is kept unchanged and only resolved when the link is followed.
   */
  convertHashAddress({ activeSheet, sheets }: Workbook): this {
    const { hyperlink } = this
    if (!hyperlink?.startsWith('#')) return this
    const address = hyperlink.slice(1)
    const [prefix, start] = scanSheetPrefix(address, 0) ?? []
    // References to another workbook or to several sheets are not supported here.
    const upperCaseName =
      prefix?.book === undefined && prefix?.first === prefix?.last ? prefix?.first.toUpperCase() : undefined
    const named = sheets.find(({ name }) => name.toUpperCase() === upperCaseName)
    const sheet = prefix ? named : activeSheet
    const text = address.slice(start)
    const bounds = sheet && readRange(text)
    this.hyperlink = undefined
    this.tooltip = hyperlink
    if (!bounds) {
      this.location = address
      return this
    }
    this.locationSheet = named?.name
    this.locationBounds = bounds
    this.locationRange = bounds.toA1()
    this.location = sheetPrefixText(prefixOf(sheet.name)) + this.locationRange
    return this
  }

  /**
   * Returns a copy of the link for display and navigation, in which a "#" address is resolved to a place in the
   * workbook.
   */
  resolvedIn(workbook: Workbook): SheetHyperlink {
    return Object.assign(this.copy().convertHashAddress(workbook), { tooltip: this.tooltip })
  }

  /** Returns the link updated for a renamed sheet, or undefined if it doesn't lead to that sheet. */
  afterRename(before: string, after: string): SheetHyperlink | undefined {
    const { hyperlink, location = '' } = this
    const isAddress = hyperlink !== undefined
    if (isAddress && !hyperlink.startsWith('#')) return undefined
    const target = isAddress ? hyperlink.slice(1) : location
    const [prefix, start] = scanSheetPrefix(target, 0) ?? []
    const matches =
      prefix?.book === undefined &&
      prefix?.first === prefix?.last &&
      prefix?.first.toUpperCase() === before.toUpperCase()
    if (!matches) return undefined
    const next = sheetPrefixText(prefixOf(after)) + target.slice(start)
    const locationSheet = this.locationSheet === undefined ? undefined : after
    return Object.assign(this.copy(), isAddress ? { hyperlink: `#${next}` } : { location: next, locationSheet })
  }

  /** Sets the sheet and the range from a location read from a file. References in files are always in A1 style. */
  resolveLocation(): this {
    const { location = '' } = this
    const [prefix, start] = scanSheetPrefix(location, 0) ?? []
    const bounds = prefix && CellRectangle.fromA1(location.slice(start))
    this.locationSheet = bounds && prefix.first
    this.locationBounds = bounds
    this.locationRange = bounds ? bounds.toA1() : this.location
    return this
  }

  isValid(): boolean {
    return Boolean(this.hyperlink ?? this.location)
  }
}

const prefixOf = (name: string): SheetPrefix => ({ book: undefined, first: name, last: name })

/** Parses a range in the user's reference style or, if that fails, in the other one. */
function readRange(text: string): CellRectangle | undefined {
  const readR1C1 = (): CellRectangle | undefined => {
    const [range, end] = scanR1C1(text, 0, new CellRectangle(0, 0)) ?? []
    return end === text.length ? range : undefined
  }
  return referenceStyle.isR1C1 ? (readR1C1() ?? CellRectangle.fromA1(text)) : (CellRectangle.fromA1(text) ?? readR1C1())
}
