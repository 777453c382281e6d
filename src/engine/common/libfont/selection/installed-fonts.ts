import { onResetEngine } from '../../base/reset-engine'
import { fontNameKey, getFontAliases } from './font-aliases'
import { createFontInfo, OpenTypeFormat, type FontInfo } from './font-info'
import { raiseFontsVersion } from '../fonts-version'
import { readInstalledFontList } from './installed-font-list'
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

const byName = new Map(installedFonts.map(font => [fontNameKey(font.name), font]))
let appFonts = new Map<string, FontInfo>()

/**
 * Takes the list of an app that knows more fonts, in the form of `readInstalledFontList`; it goes before the one here.
 * Answers whether it could be read.
 */
export function registerInstalledFonts(list: string): boolean {
  const fonts = readInstalledFontList(list)
  if (!fonts) return false
  appFonts = new Map(Array.from(fonts, ([name, font]) => [fontNameKey(name), font]))
  raiseFontsVersion()
  return true
}

onResetEngine(() => appFonts.clear())

/** What is known of a font by its name, or by another name that it goes by. */
export function findInstalledFont(name: string): FontInfo | undefined {
  const names = [name, ...getFontAliases(name)].map(fontNameKey)
  return names.map(candidate => appFonts.get(candidate) ?? byName.get(candidate)).find(font => font !== undefined)
}
