import { codeOfName, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { enumeration, record } from '../../base/records/records'

/** Returns the fields that are named after theme colours, by the slot of the colour. */
export function fieldsBySlot<Rows extends object>(
  rows: Rows,
): ReadonlyMap<ThemeColorSlot, Extract<keyof Rows, string>> {
  const fields = new Map<ThemeColorSlot, Extract<keyof Rows, string>>()
  for (const name in rows) {
    const slot = codeOfName(ThemeColorSlot, name)
    if (slot !== undefined) fields.set(slot, name)
  }
  return fields
}

const slot = enumeration(ThemeColorSlot)
const slots = {
  accent1: slot,
  accent2: slot,
  accent3: slot,
  accent4: slot,
  accent5: slot,
  accent6: slot,
  bg1: slot,
  bg2: slot,
  folHlink: slot,
  hlink: slot,
  tx1: slot,
  tx2: slot,
}
const slotNames = fieldsBySlot(slots)

/**
 * Maps colour names to the colours of a theme. Slides, layouts, masters, charts and documents can each have their own
 * mapping.
 */
export class CColorMapping extends record(slots) {
  /** Returns the theme colour for a colour name, or undefined if the mapping doesn't contain it. */
  getSlot(slot: ThemeColorSlot): ThemeColorSlot | undefined {
    const name = slotNames.get(slot)
    return name && this[name]
  }

  /**
   * Maps a colour name to a theme colour. Does nothing for names that can't be mapped, such as the dark and light
   * colours themselves.
   */
  setSlot(slot: ThemeColorSlot, themeSlot: ThemeColorSlot | undefined): void {
    const name = slotNames.get(slot)
    if (name !== undefined) this[name] = themeSlot
  }
}

/** The mapping for objects without their own: light background, dark text, and every other colour unchanged. */
export const defaultColorMap: Readonly<CColorMapping> = new CColorMapping({
  accent1: ThemeColorSlot.accent1,
  accent2: ThemeColorSlot.accent2,
  accent3: ThemeColorSlot.accent3,
  accent4: ThemeColorSlot.accent4,
  accent5: ThemeColorSlot.accent5,
  accent6: ThemeColorSlot.accent6,
  bg1: ThemeColorSlot.lt1,
  bg2: ThemeColorSlot.lt2,
  folHlink: ThemeColorSlot.folHlink,
  hlink: ThemeColorSlot.hlink,
  tx1: ThemeColorSlot.dk1,
  tx2: ThemeColorSlot.dk2,
}).share()
