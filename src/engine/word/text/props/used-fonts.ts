import type { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import { FontSlot, type FontRecord, type FontStyle } from '../../../common/libfont/font-types'
import { fontOfSlot, styleOf } from '../../../common/libfont/slot-fonts'
import type { CRunProps } from './run-props'

/** Font that is needed to show some text. */
export interface FontKey {
  readonly name: string
  readonly style: FontStyle
  /** Size in points. */
  readonly size: number
}

/**
 * Adds all fonts that the run properties use to `keys`, including theme fonts. A map key is made of name, style and
 * size.
 */
export function collectFontKeys(
  props: Readonly<CRunProps>,
  keys: Map<string, FontKey>,
  scheme: Readonly<CThemeFontScheme>,
): void {
  for (const font of collectUsedFonts(props, allSlots, scheme)) {
    const { name, size } = font
    const style = styleOf(font)
    keys.set(`${name}_${style}_${size}`, { name, style, size })
  }
}

const slots = [
  ['Latin', FontSlot.Latin],
  ['CS', FontSlot.CS],
  ['HAnsi', FontSlot.HAnsi],
  ['EastAsia', FontSlot.EastAsia],
] as const
const allSlots = FontSlot.Latin | FontSlot.CS | FontSlot.HAnsi | FontSlot.EastAsia

/**
 * Returns the different fonts of the requested slots, with theme fonts resolved. `requestedSlots` is a sum of `FontSlot`
 * values.
 */
export function collectUsedFonts(
  props: Readonly<CRunProps>,
  requestedSlots: number,
  scheme: Readonly<CThemeFontScheme>,
): readonly FontRecord[] {
  const resolved = props.copy()
  resolved.resolveThemeFonts(scheme)
  const used: FontRecord[] = []
  for (const [name, slot] of slots) {
    if ((requestedSlots & slot) === 0 || !resolved.RFonts[name]?.Name) continue
    const font = fontOfSlot(resolved, slot)
    const isKnown = used.some(
      other => other.name === font.name && other.size === font.size && styleOf(other) === styleOf(font),
    )
    if (!isKnown) used.push(font)
  }
  return used
}
