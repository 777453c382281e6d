import { lazy } from '../../base/lazy'
import { onResetEngine } from '../../base/reset-engine'
import { fontNameKey, getFontAliases } from './font-aliases'
import { createFontInfo, OpenTypeFormat, type FontInfo } from './font-info'
import { raiseFontsVersion } from '../fonts-version'
import { codePageBits, installedFontRows, type CodePage, type FontLook } from './installed-font-rows'
import { decodeBase64 } from '../../base/base64'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { utf8Decode } from '../../base/utf8'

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
const installedFonts: ReadonlyMap<string, () => FontInfo> = new Map(
  installedFontRows.map(([name, look, panoseBytes, codePages, weight = 400, width = 5]) => {
    const describe = lazy(() => {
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
    })
    return [fontNameKey(name), describe]
  }),
)

export function codePageSet(codePages: readonly CodePage[]): number {
  return codePages.reduce((bits, codePage) => bits | (1 << codePageBits[codePage]), 0) >>> 0
}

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
  return names
    .map(candidate => appFonts.get(candidate) ?? installedFonts.get(candidate)?.())
    .find(font => font !== undefined)
}

/**
 * Reads a list of fonts as apps carry it, in base64: the names, each with the places of its regular, italic, bold and
 * bold italic records (-1 for a style that it lacks), then the records, whose fields stand as in `toFontInfoObject`.
 * Answers the first record of each name; undefined when the list is damaged.
 */
function readInstalledFontList(list: string): ReadonlyMap<string, FontInfo> | undefined {
  const bytes = decodeBase64(list)
  if (!bytes) return undefined
  const reader = new BinaryStreamReader(bytes)
  const names = readMany(reader, () => ({
    name: readText(reader),
    places: Array.from({ length: 4 }, () => reader.readInt32()),
  }))
  const records = readMany(reader, () => readRecord(reader))
  if (reader.damaged) return undefined
  const fonts = new Map<string, FontInfo>()
  for (const { name, places } of names) {
    const record = records[places.find(place => place !== -1) ?? -1]
    if (!record) return undefined
    fonts.set(name, record)
  }
  return fonts
}

function readMany<Item>(reader: BinaryStreamReader, read: () => Item): Item[] {
  const items: Item[] = []
  for (let left = reader.readInt32(); left > 0 && !reader.damaged; left--) items.push(read())
  return items
}

function readText(reader: BinaryStreamReader): string {
  return utf8Decode(reader.readBytes(reader.readInt32()))
}

function readRecord(reader: BinaryStreamReader): FontInfo {
  const bits = () => reader.readUInt32()
  return {
    name: readText(reader),
    path: readText(reader),
    faceIndex: reader.readInt32(),
    bold: reader.readBool(),
    italic: reader.readBool(),
    fixedPitch: reader.readBool(),
    panose: Array.from({ length: 10 }, () => reader.readSignedByte()),
    ranges: [bits(), bits(), bits(), bits(), bits(), bits()],
    weight: reader.readInt32(),
    width: reader.readInt32(),
    familyClass: reader.readInt32(),
    format: reader.readInt32(),
    averageCharWidth: reader.readInt32(),
    ascent: reader.readInt32(),
    descent: reader.readInt32(),
    lineGap: reader.readInt32(),
    xHeight: reader.readInt32(),
    capHeight: reader.readInt32(),
  }
}
