import { getFontAliases } from './font-aliases'
import { createFontInfo, OpenTypeFormat, type FontInfo } from './font-info'
import { codePageBits, installedFontRows, type CodePage, type FontLook } from './installed-font-rows'

/** The class of symbol fonts, and here of all that never stand in for another font. */
export const SpecialFamilyClass = 0xc00

/** IBM font classes: transitional serifs, sans serifs, ornamentals and scripts. */
const familyClasses: Readonly<Record<FontLook, number>> = {
  serif: 0x200,
  sans: 0x800,
  ornament: 0x900,
  script: 0xa00,
  special: SpecialFamilyClass,
}

/** The value of the PANOSE proportion class for fixed pitch; the class stands in the fourth byte. */
const monospaced = 9

/** The fonts that documents usually name, whether the page has them or not. */
export const installedFonts: readonly FontInfo[] = installedFontRows.map(
  ([name, look, panoseBytes, codePages, weight = 400, width = 5]) => {
    const panose = Array.from(panoseBytes.match(/../g)!, value => parseInt(value, 16))
    return createFontInfo({
      name,
      panose,
      fixedPitch: panose[3] === monospaced,
      familyClass: familyClasses[look],
      ranges: [0, 0, 0, 0, codePageSet(codePages), 0],
      weight,
      width,
      format: OpenTypeFormat,
    })
  },
)

export function codePageSet(codePages: readonly CodePage[]): number {
  return codePages.reduce((bits, codePage) => bits | (1 << codePageBits[codePage]), 0) >>> 0
}

const byName = new Map(installedFonts.map(font => [font.name.toLowerCase(), font]))

/** What is known of a font by its name, or by another name that it goes by. */
export function findInstalledFont(name: string): FontInfo | undefined {
  const candidates = [name, ...getFontAliases(name)].map(candidate => byName.get(candidate.trim().toLowerCase()))
  return candidates.find(font => font !== undefined)
}
