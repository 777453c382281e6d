import { lazy } from '../../base/lazy'
import { onResetEngine } from '../../base/reset-engine'
import { fontNameKey, getFontAliases } from './font-aliases'
import { createFontInfo, OpenTypeFormat, type FontInfo } from './font-info'
import { raiseFontsVersion } from '../fonts-version'
import { codePageBits, installedFontRows, type CodePage, type FontLook } from './installed-font-rows'
import { decodeBase64 } from '../../base/base64'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { utf8Decode } from '../../base/utf8'

/** Family class of symbol fonts. Here all fonts that never replace another font have it. */
export const SpecialFamilyClass = 0xc00

/** Family classes of the OS/2 table: transitional serif, sans serif, ornamental and script. */
const familyClasses: Readonly<Record<FontLook, number>> = {
  serif: 0x200,
  sans: 0x800,
  ornament: 0x900,
  script: 0xa00,
  special: SpecialFamilyClass,
}

/** Value of the PANOSE proportion class for fixed pitch. This class is in the fourth byte. */
const monospaced = 9

/** Fonts that documents often name, whether or not the page has them. */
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
 * Registers a font list of the app, in the format of `readInstalledFontList`. It takes precedence over the list in this
 * file. Returns false if it can't be read.
 */
export function registerInstalledFonts(list: string): boolean {
  const fonts = readInstalledFontList(list)
  if (!fonts) return false
  appFonts = new Map(Array.from(fonts, ([name, font]) => [fontNameKey(name), font]))
  raiseFontsVersion()
  return true
}

onResetEngine(() => appFonts.clear())

/** Returns the properties of a font with this name or one of its other names, or undefined if it isn't known. */
export function findInstalledFont(name: string): FontInfo | undefined {
  const names = [name, ...getFontAliases(name)].map(fontNameKey)
  return names
    .map(candidate => appFonts.get(candidate) ?? installedFonts.get(candidate)?.())
    .find(font => font !== undefined)
}

/**
 * Reads the font list of an app, in base64. It contains the names, each with the indexes of its regular, italic, bold
 * and bold italic records (-1 for a missing style), followed by the records. Their fields are in the order of
 * `toFontInfoObject`. Returns the first record of each name, or undefined if the list is damaged.
 */
function readInstalledFontList(list: string): ReadonlyMap<string, FontInfo> | undefined {
  const bytes = decodeBase64(list)
  if (!bytes) return undefined
  const reader = new BinaryStreamReader(bytes)
  const names = readMany(reader, () => ({
    name: readText(reader),
    recordIndexes: Array.from({ length: 4 }, () => reader.readInt32()),
  }))
  const records = readMany(reader, () => readRecord(reader))
  if (reader.damaged) return undefined
  const fonts = new Map<string, FontInfo>()
  for (const { name, recordIndexes } of names) {
    const record = records[recordIndexes.find(index => index !== -1) ?? -1]
    if (!record) return undefined
    fonts.set(name, record)
  }
  return fonts
}

function readMany<Item>(reader: BinaryStreamReader, read: () => Item): Item[] {
  const items: Item[] = []
  for (let remaining = reader.readInt32(); remaining > 0 && !reader.damaged; remaining--) items.push(read())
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
