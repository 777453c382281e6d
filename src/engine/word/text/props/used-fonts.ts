import type { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import { FontSlot, type FontRecord, type FontStyle } from '../../../common/libfont/font-types'
import { fontOfSlot, styleOf } from '../../../common/libfont/slot-fonts'
import type { CRunProps } from './run-props'

/** A font that some text needs. */
export interface FontKey {
  readonly name: string
  readonly style: FontStyle
  /** In points. */
  readonly size: number
}

/** Adds the fonts of the run properties, the theme's among them, each under a key of its own. */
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

/** The different fonts of the asked slots (`FontSlot` values, added up), without references to the theme. */
export function collectUsedFonts(
  props: Readonly<CRunProps>,
  asked: number,
  scheme: Readonly<CThemeFontScheme>,
): readonly FontRecord[] {
  const resolved = props.copy()
  resolved.resolveThemeFonts(scheme)
  const used: FontRecord[] = []
  for (const [name, slot] of slots) {
    if ((asked & slot) === 0 || !resolved.RFonts[name]?.Name) continue
    const font = fontOfSlot(resolved, slot)
    const isKnown = used.some(
      other => other.name === font.name && other.size === font.size && styleOf(other) === styleOf(font),
    )
    if (!isKnown) used.push(font)
  }
  return used
}
