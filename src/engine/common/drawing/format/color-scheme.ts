import type { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { record, string } from '../../base/records/records'
import { bytes } from './bytes-kind'
import { fieldsBySlot } from './color-mapping'
import { drawingColor, type CDrawingColor } from './colors'

const slots = {
  accent1: drawingColor,
  accent2: drawingColor,
  accent3: drawingColor,
  accent4: drawingColor,
  accent5: drawingColor,
  accent6: drawingColor,
  bg1: drawingColor,
  bg2: drawingColor,
  dk1: drawingColor,
  dk2: drawingColor,
  folHlink: drawingColor,
  hlink: drawingColor,
  lt1: drawingColor,
  lt2: drawingColor,
}
const slotNames = fieldsBySlot(slots)

/** The colours of a theme. The colour of an unset slot has no type. */
export class CThemeColorScheme extends record({
  name: string,
  ...slots,
  /** Unknown records from the file, which are kept for saving. */
  extension: bytes,
}) {
  /**
   * Returns the colour of a slot. Returns undefined for slots that colour schemes don't have: the placeholder and the
   * text colours.
   */
  getColor(slot: ThemeColorSlot): Readonly<CDrawingColor> | undefined {
    const name = slotNames.get(slot)
    return name && this[name]
  }

  setColor(slot: ThemeColorSlot, color: Readonly<CDrawingColor>): void {
    const name = slotNames.get(slot)
    if (name !== undefined) this[name] = color
  }
}
