import { getFontAliases } from './font-aliases'
import type { FaceMetrics } from '../face-metrics'
import type { FontFamilyInfo } from '../font-family-info'
import { createFontInfo, OpenTypeFormat, type FontInfo } from './font-info'
import { selectBestFont, type FontSelectionRequest } from './font-picker'
import { EmbeddedFontNamePrefix, fontRegistry } from '../font-registry'
import { keepUntilFontsChange } from '../fonts-version'
import { FontLoadStatus, FontStyle } from '../font-types'
import { codePageSet, findInstalledFont, SpecialFamilyClass } from './installed-fonts'
import type { CodePage } from './installed-font-rows'
import { findSymbolFont, type SymbolRemapping } from './symbol-fonts'
import { getScript } from '../unicode/scripts'

/** Font family that is used for a font name. */
export interface FontMapping {
  readonly family: FontFamilyInfo
  /** Defined for a symbol font: every character must be converted with `remapSymbolChar`. */
  readonly remapping?: SymbolRemapping
  /** Line metrics of a symbol font, as parts of the em. If missing, those of the family apply. */
  readonly lines?: FaceMetrics | undefined
}

/** Functions that find the mapping of a font name. The index is the number of the style. */
const mappingsByStyle = Object.values(FontStyle).map(style =>
  keepUntilFontsChange((name: string) => findMapping(name, style)),
)

/** Returns the family that is used for a font name in a document, or undefined if there are no fonts at all. */
export function mapFontName(name: string, style: FontStyle = FontStyle.Regular): FontMapping | undefined {
  return mappingsByStyle[style]!(name)
}

function findMapping(name: string, style: FontStyle): FontMapping | undefined {
  if (name.startsWith(EmbeddedFontNamePrefix)) {
    const embedded = fontRegistry.findEmbedded(name)
    const file = embedded?.getFileForStyle(style)?.file
    file?.loadFile()
    if (embedded && file?.status === FontLoadStatus.Loaded) return { family: embedded }
    return findMapping(name.slice(EmbeddedFontNamePrefix.length), style)
  }
  const isUsable = (family: FontFamilyInfo | undefined): family is FontFamilyInfo => {
    const file = family?.getFileForStyle(style)?.file
    if (!family || !file || file.isGivenUp) return false
    // A file may lack the face that the registry lists.
    return file.status !== FontLoadStatus.Loaded || family.findLoadedStyle(style) !== undefined
  }
  const named = [name, ...getFontAliases(name)].map(candidate => fontRegistry.findFamily(candidate)).find(isUsable)
  if (named) return { family: named }

  const symbolFont = findSymbolFont(name)
  const signs = symbolFont?.families.map(family => fontRegistry.findFamily(family)).find(isUsable)
  if (symbolFont && signs) return { family: signs, remapping: symbolFont.remapping(), lines: symbolFont.lines }

  return findSimilarFamily(name, fontRegistry.families.filter(isUsable))
}

const eastAsianCodePages = codePageSet(['japanese', 'simplifiedChinese', 'korean', 'traditionalChinese'])
/** Family that is preferred for text in an East Asian script if others are equally suitable. */
const usualEastAsianFamily = 'SimSun'

function findSimilarFamily(name: string, usable: readonly FontFamilyInfo[]): FontMapping | undefined {
  const request = requestFor(name)
  const isEastAsian = hasEastAsianCodePage(request)
  const candidates = usable.map(family => ({ family, info: describeFamily(family) }))
  const suitable = candidates.filter(
    ({ info }) => info.familyClass !== SpecialFamilyClass && hasEastAsianCodePage(info) === isEastAsian,
  )
  const fonts = suitable.length > 0 ? suitable : candidates
  const preferred = isEastAsian ? fonts.findIndex(({ info }) => info.name === usualEastAsianFamily) : -1
  const best = selectBestFont(
    request,
    fonts.map(({ info }) => info),
    { preferred },
  )
  return fonts[best] && { family: fonts[best].family }
}

function hasEastAsianCodePage({ ranges }: FontSelectionRequest): boolean {
  return ranges !== undefined && (ranges[4] & eastAsianCodePages) !== 0
}

function requestFor(name: string): FontSelectionRequest {
  const known = findInstalledFont(name)
  if (known) {
    const { panose, ranges, fixedPitch, weight, width, familyClass } = known
    // The PANOSE classes of East Asian fonts only describe their Latin letters.
    if (hasEastAsianCodePage(known)) return { name, ranges, weight, familyClass }
    return { name, panose, ranges, fixedPitch, weight, width, familyClass }
  }
  const codePages = Array.from(name, character => codePageOfScript[getScript(character.codePointAt(0)!)])
  const codePage = codePages.findLast(page => page !== undefined)
  return codePage ? { name, ranges: [0, 0, 0, 0, codePageSet([codePage]), 0] } : { name }
}

const codePageOfScript: Readonly<Record<string, CodePage | undefined>> = {
  Hani: 'simplifiedChinese',
  Hira: 'japanese',
  Kana: 'japanese',
  Hang: 'korean',
}

function describeFamily(family: FontFamilyInfo): FontInfo {
  return findInstalledFont(family.name) ?? createFontInfo({ name: family.name, format: OpenTypeFormat })
}
