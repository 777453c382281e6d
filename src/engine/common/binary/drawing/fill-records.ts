/*
 * Defines how a fill is stored: its opacity as an attribute, then a record for its kind, then
 * whatever an earlier read could not interpret. A `KindRecord` selects the form for pictures,
 * plain colors, gradients, patterns and the kinds without data. Picture fills contain effects and
 * effects contain fills, so the effect forms are created first, with a deferred reference to the
 * fill form at the end of the module.
 */
import { c_oZylFill } from '../../base/constants/drawing-codes'
import {
  attributeBlock,
  attributesAlone,
  childRecords,
  countedRecords,
  keepRest,
  writeUnread,
  type Form,
} from '../../base/records/forms'
import { converted, int32, Kind, scaled } from '../../base/records/records'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CGroupFillSpec,
  CLinearShade,
  CNoFillSpec,
  CPathShade,
  CPatternFillSpec,
  CPictureFillSpec,
  CRelativeRect,
  CSolidFillSpec,
  CStretch,
  CTile,
  type FillKind,
} from '../../drawing/format/fills'
import { deferred } from '../stored-fields'
import { storedDrawingColor as color } from './color-records'
import { createEffectForms } from './effect-records'
import { KindRecord, whole } from './kind-records'

/**
 * Must come before `storedPictureFill`, which uses `storedEffect` while the module loads.
 * `storedFill` has no value yet at that time, so it is wrapped in a function.
 */
export const { effect: storedEffect, effectList: storedEffectList } = createEffectForms(deferred(() => storedFill))

/** A percentage, stored in thousandths of a per cent. */
const percent = scaled(int32, 1000)
/**
 * The far edge in per cent. A right side at 90 is written as 100 - 90 = 10, which `percent` stores
 * as 10000. A missing right or bottom side counts as 100 and is written as 0.
 */
const all = 100

/**
 * A rectangle inside another one, in per cent. Files measure the right and bottom sides from the far edges. Sides in
 * the wrong order are swapped. A record without any side is read as undefined.
 */
const relativeRect: Kind<CRelativeRect> = converted<CRelativeRect, CRelativeRect>(
  attributeBlock(CRelativeRect, { l: [0, percent], t: [1, percent], r: [2, percent], b: [3, percent] }),
  ({ l = 0, t = 0, r = all, b = all }) => new CRelativeRect({ l, t, r: all - r, b: all - b }),
  stored => {
    // Without this check, the defaults below would turn an empty record into the full rectangle
    // from 0 to 100.
    if (!stored.hasAny()) return undefined
    // Example of swapped sides: with l = 70 and r = 60 the right side is at 100 - 60 = 40, so the
    // result has l = 40 and r = 70.
    const { l = 0, t = 0, r = 0, b = 0 } = stored
    return new CRelativeRect({
      l: Math.min(l, all - r),
      t: Math.min(t, all - b),
      r: Math.max(l, all - r),
      b: Math.max(t, all - b),
    })
  },
)

/** The id of a picture, stored as the name that the file has for it. */
class PictureName extends Kind<string> {
  /**
   * The id itself is written if the stream has no pictures or they have no name for it.
   */
  write(stream: MemoryStream, id: string): void {
    stream.writeString(stream.pictures?.nameOf(id) ?? id)
  }

  /**
   * Falls back to the stored name in the same way, so an id written without a name is read back as
   * it was.
   */
  read(stream: BinaryStreamReader): string {
    const name = stream.readString()
    return stream.pictures?.idOf(name) ?? name
  }
}

export const storedPictureFill: Form<CPictureFillSpec> = attributeBlock(
  CPictureFillSpec,
  { rotWithShape: 0, rasterImageId: [1, new PictureName()] },
  {
    srcRect: [0, relativeRect],
    tile: [
      1,
      attributeBlock(CTile, { tx: [0, whole], ty: [1, whole], sx: [2, whole], sy: [3, whole], flip: 4, algn: 5 }),
    ],
    stretch: [2, childRecords(CStretch, { fillRect: [0, relativeRect] })],
    effects: [3, countedRecords(storedEffect)],
  },
)

/**
 * Kinds without fields still need an entry, or their records would be treated as unknown.
 */
const fillKinds = new KindRecord<FillKind>([
  [c_oZylFill.FILL_TYPE_PICTURE, storedPictureFill],
  [c_oZylFill.FILL_TYPE_NOFILL, childRecords(CNoFillSpec, {})],
  [c_oZylFill.FILL_TYPE_SOLID, childRecords(CSolidFillSpec, { color: [0, color] })],
  [
    c_oZylFill.FILL_TYPE_GRADIENT,
    attributeBlock(
      CGradientFillSpec,
      { rotWithShape: 0 },
      {
        gsLst: [0, countedRecords(attributeBlock(CGradientStop, { pos: 0 }, { color: [0, color] }))],
        lin: [1, attributeBlock(CLinearShade, { angle: 0, scale: 1 })],
        path: [2, attributeBlock(CPathShade, { path: 0 }, { rect: [0, relativeRect] })],
      },
    ),
  ],
  [
    c_oZylFill.FILL_TYPE_PATTERN,
    attributeBlock(CPatternFillSpec, { ftype: 0 }, { fgClr: [0, color], bgClr: [1, color] }),
  ],
  [c_oZylFill.FILL_TYPE_GROUP, childRecords(CGroupFillSpec, {})],
])

/**
 * An opacity of 0.5 is stored as 50000.
 */
const transparency = attributesAlone(CFillSpec, { transparent: [0, scaled(int32, 100_000)] })

/** A fill: its opacity, then one record whose type is the kind of the fill. Unknown kinds are kept unchanged. */
class FillRecord extends Kind<CFillSpec> {
  /**
   * The order has to match `read`. For an unknown kind `value.fill` is undefined, and its record
   * is written by `writeUnread` at the place where it was found.
   */
  write(stream: MemoryStream, value: CFillSpec): void {
    transparency.write(stream, value)
    if (value.fill) fillKinds.write(stream, value.fill)
    writeUnread(stream, value)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CFillSpec {
    const value = new CFillSpec()
    stream.readWithin(length, () => {
      transparency.readFields(stream, value)
      const start = stream.pos
      value.fill = fillKinds.read(stream)
      // Goes back to the start of the record, so that `keepRest` keeps an unknown kind together
      // with its type and length.
      if (!value.fill) stream.seek(start)
      keepRest(stream, value)
    })
    return value
  }
}

export const storedFill: Kind<CFillSpec> = new FillRecord()
