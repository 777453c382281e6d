/*
 * Converts a drawing colour to and from one binary record. A type byte picks an entry in a table
 * of forms, and that form handles the attributes of the base colour inside the length-prefixed
 * body. Modifiers follow as a child record. Children of other types are collected while reading
 * and attached to the colour, so that writing it again can put them back.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { DrawingColorKind } from '../../base/constants/drawing-codes'
import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader } from '../../base/records/attribute-block-records'
import {
  attributeBlock,
  attributesAlone,
  countedRecords,
  UnreadRecords,
  writeUnread,
  type Form,
} from '../../base/records/forms'
import { Kind } from '../../base/records/records'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import { CColorModifier, CColorModifierList } from '../../drawing/format/color-modifiers'
import {
  CDrawingColor,
  CDrawingRgbColor,
  CPresetColor,
  CSchemeColorRef,
  CStyleColor,
  CSystemColor,
  type ColorKind,
} from '../../drawing/format/colors'

/**
 * Writing and reading share this table, so an entry added here works in both directions. The
 * numbers identify the attributes in stored records, so changing one makes existing files read
 * wrongly.
 */
const forms: ReadonlyMap<number, Form<ColorKind>> = new Map<number, Form<ColorKind>>([
  [DrawingColorKind.rgb, attributesAlone(CDrawingRgbColor, { R: 0, G: 1, B: 2 })],
  [DrawingColorKind.preset, attributesAlone(CPresetColor, { id: 0 })],
  [DrawingColorKind.scheme, attributesAlone(CSchemeColorRef, { id: 0 })],
  [DrawingColorKind.system, attributesAlone(CSystemColor, { id: 0, R: 1, G: 2, B: 3 })],
  [DrawingColorKind.style, attributesAlone(CStyleColor, { val: 0, auto: 1 })],
])

const modifiers = countedRecords(attributeBlock(CColorModifier, { name: 0, val: 1 }))
const modifiersChild = 0
const opaque = 255
/** Type of a colour that only has modifiers, because its base colour is defined elsewhere. */
const noKind = 0

/**
 * Returns the modifiers of a colour for a file. The alpha value of an RGB colour becomes the first modifier, so that
 * the others change it.
 */
export function storedModifiers({ color, mods }: CDrawingColor): readonly Readonly<CColorModifier>[] {
  // Only an RGB colour brings its own alpha. A missing alpha counts as 255, which adds no
  // modifier.
  const alpha = color?.type === DrawingColorKind.rgb ? (color.A ?? opaque) : opaque
  const stored = mods?.mods ?? []
  if (alpha === opaque) return stored
  // Scales 0 to 255 to 0 to 100,000, so alpha 128 becomes 50,196. Reading doesn't reverse this:
  // the value stays a modifier, and the colour's A isn't set.
  return [new CColorModifier({ name: 'alpha', val: Math.round((alpha * 100_000) / opaque) }), ...stored]
}

/** A colour as one record. Its type tells the source of the colour, and a record inside it contains the modifiers. */
class ColorRecord extends Kind<CDrawingColor> {
  write(stream: MemoryStream, value: CDrawingColor): void {
    const { color } = value
    stream.writeByte(color?.type ?? noKind)
    stream.writeLengthPrefixed(undefined, () => {
      if (color) forms.get(color.type)?.write(stream, color)
      const stored = storedModifiers(value)
      if (stored.length > 0) new BinaryCommonWriter(stream).writeValue(modifiersChild, modifiers, stored)
      writeUnread(stream, value)
    })
  }

  read(stream: BinaryStreamReader): CDrawingColor | undefined {
    if (stream.bytesLeft === 0) return undefined
    const type = stream.readByte()
    const form = forms.get(type)
    return stream.readWithin(stream.readUInt32(), () => {
      // Type 0 has no form either, but is valid: the record then goes straight to its modifiers.
      // Another type without a form gives undefined.
      if (!form && type !== noKind) return undefined
      const color = form?.create()
      if (form && color) form.readFields(stream, color)
      const result = new CDrawingColor({ color })
      if (stream.bytesLeft === 0) return result
      const unread = new UnreadRecords(stream)
      new DrawingBinaryReader(stream).readChildren(childType => {
        if (childType !== modifiersChild) return unread.add()
        const mods = modifiers.read(stream, stream.readUInt32()) ?? []
        if (mods.length > 0) result.mods = new CColorModifierList({ mods })
      })
      // Comes after the loop, when all unknown children have been collected.
      unread.addTo(result)
      return result
    })
  }
}

export const storedDrawingColor: Kind<CDrawingColor> = new ColorRecord()
