import { codeOfName, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { enumeration, record } from '../../base/records/records'

/** The fields that are named like slots of a theme's colours, by the numbers of the slots. */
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

/** Which colour of the theme a slot shows on a slide, a layout, a master, in a chart or in a document. */
export class CColorMapping extends record(slots) {
  /** The place in the theme's colour scheme; undefined when the mapping says nothing about the slot. */
  getSlot(slot: ThemeColorSlot): ThemeColorSlot | undefined {
    const name = slotNames.get(slot)
    return name && this[name]
  }

  /** Nothing happens for slots that are not mapped, such as those of the dark and light colours themselves. */
  setSlot(slot: ThemeColorSlot, themeSlot: ThemeColorSlot | undefined): void {
    const name = slotNames.get(slot)
    if (name !== undefined) this[name] = themeSlot
  }
}

/** For callers that have none: light background, dark text, every other slot shows itself. */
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
