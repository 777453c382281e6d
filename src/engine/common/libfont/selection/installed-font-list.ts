import { decodeBase64 } from '../../base/base64'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { utf8Decode } from '../../base/utf8'
import type { FontInfo } from './font-info'

/**
 * Reads a list of fonts as apps carry it, in base64: the names, each with the places of its regular, italic, bold and
 * bold italic records (-1 for a style that it lacks), then the records, whose fields stand as in `toFontInfoObject`.
 * Answers the first record of each name; undefined when the list is damaged.
 */
export function readInstalledFontList(list: string): ReadonlyMap<string, FontInfo> | undefined {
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
