/** Slicer styles that every workbook has: a light and a dark one in each accent colour and in the text colour. */
import { CellThemeSlot, RgbColor, ThemeColor } from './cell-colors'
import { CellFill, FillPattern } from './cell-fill'
import { CellFont } from './cell-font'
import { CellFormat } from './cell-format'

const items = [
  'unselectedItemWithData',
  'selectedItemWithData',
  'unselectedItemWithNoData',
  'selectedItemWithNoData',
  'hoveredUnselectedItemWithData',
  'hoveredSelectedItemWithData',
  'hoveredUnselectedItemWithNoData',
  'hoveredSelectedItemWithNoData',
] as const
type BuiltInSlicerLook = Readonly<Record<(typeof items)[number], Readonly<CellFormat>>>

const { lt1, dk1, accent1 } = CellThemeSlot
const accentCount = 6
const grey = new RgbColor({ rgb: 0x7a7a7a }).share()

/** Returns a tint halfway between this one and white. */
const weaker = (tint: number): number => (1 + tint) / 2
/** Returns a slightly darker tint. */
const darker = (tint: number): number => tint - 0.1

function lookOf(color: number, isDark: boolean): BuiltInSlicerLook {
  const look = (name: string): Readonly<CellFormat> => {
    // The test ignores case because hovered names contain `Unselected` with a capital. Looking for
    // "selected" instead would also match the unselected names.
    const isSelected = !/unselected/i.test(name)
    const isWhite = !isSelected && !isDark
    // Unselected items of a light style are `lt1` at tint 0. In a dark style, selected items have
    // the full colour and unselected ones tint 0.8.
    const full = isWhite ? 0 : isDark ? (isSelected ? 0 : 0.8) : 0.6
    const hasData = !name.endsWith('NoData')
    const strength = hasData || isWhite ? full : weaker(full)
    // Hovering darkens after the weakening for missing data. A hovered, selected item without data
    // in a light style goes from 0.6 to 0.8 and then to 0.7; the reverse order would give 0.75.
    const tint = name.startsWith('hovered') ? darker(strength) : strength
    const fgColor = new ThemeColor({ theme: isWhite ? lt1 : color, tint })
    const text = new ThemeColor({ theme: isDark && isSelected ? lt1 : dk1 })
    return new CellFormat({
      fill: new CellFill({ patternType: FillPattern.solid, fgColor }),
      font: new CellFont({ color: hasData ? text : grey }),
    }).share()
  }
  return Object.fromEntries(items.map(name => [name, look(name)])) as BuiltInSlicerLook
}

export function createBuiltInSlicerLooks(): ReadonlyMap<string, BuiltInSlicerLook> {
  // Index 0 gives `SlicerStyleLight1` with slot 4 and index 5 gives `SlicerStyleLight6` with slot
  // 9, so the accent slots must stay consecutive.
  const accents = Array.from({ length: accentCount }, (_, i) => i)
  return new Map([
    ...accents.map(i => [`SlicerStyleLight${i + 1}`, lookOf(accent1 + i, false)] as const),
    ['SlicerStyleOther1', lookOf(dk1, false)],
    ['SlicerStyleOther2', lookOf(dk1, true)],
    ...accents.map(i => [`SlicerStyleDark${i + 1}`, lookOf(accent1 + i, true)] as const),
  ])
}
