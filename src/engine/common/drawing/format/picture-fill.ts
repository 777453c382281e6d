import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { c_oZylFill, RectAlignment, TileFlip } from '../../base/constants/drawing-codes'
import type { MemoryStream } from '../../base/memory-stream'
import { bool, double, enumeration, nested, record, string } from '../../base/records/records'
import { imageIdOf } from '../../images/image-addresses'
import { CEffectAlphaModFix, effect } from './effect-kinds'
import { filledList, readOptional, readWithLists, variant, writeOptional, writeWithLists } from './field-kinds'

/** A part of a picture or shape in per cent. All sides are measured from the left and top edges: 0, 0, 100, 100 is all. */
export class CRelativeRect extends record({ l: double, t: double, r: double, b: double }, 'flags') {}

const rect = nested(CRelativeRect)
/** Change records have a second flag in front of it, which always says the same as the first. */
const sourceRect = Object.assign(nested(CRelativeRect), {
  write(stream: MemoryStream, value: CRelativeRect): void {
    writeOptional(stream, rect, value)
  },
  read: (stream: BinaryStreamReader): CRelativeRect | undefined => readOptional(stream, rect),
})

export class CStretch extends record({ fillRect: rect }, 'flags') {}

export class CTile extends record(
  {
    tx: double,
    ty: double,
    sx: double,
    sy: double,
    flip: enumeration(TileFlip),
    algn: enumeration(RectAlignment),
  },
  'flags',
) {}

export class CPictureFillSpec extends variant(c_oZylFill.FILL_TYPE_PICTURE, {
  rotWithShape: bool.aside,
  /** The part of the picture that is shown. */
  srcRect: sourceRect,
  tile: nested(CTile),
  stretch: nested(CStretch),
  /** The picture's name in the document's media, or its address. */
  rasterImageId: string,
  effects: filledList(effect),
}) {
  /** Selected drawings with the same picture have the fill of the first in common. */
  compare(other: this): this | undefined {
    return this.rasterImageId === other.rasterImageId ? this.copy() : undefined
  }

  /** The alpha that the effects give the whole picture, in 1/100,000. */
  getAlpha(): number | undefined {
    return this.effects?.filter(held => held instanceof CEffectAlphaModFix).findLast(held => held.amt !== undefined)
      ?.amt
  }

  override write(stream: MemoryStream): void {
    writeWithLists(stream, this, CPictureFillSpec.fields)
  }

  override read(stream: BinaryStreamReader): this {
    readWithLists(stream, this, CPictureFillSpec.fields)
    // Another user may have named the picture by its address.
    const id = imageIdOf(this.rasterImageId ?? '')
    if (id !== undefined) this.rasterImageId = id
    return this
  }
}
