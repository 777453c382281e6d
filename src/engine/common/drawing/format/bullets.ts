import {
  AutoNumberScheme,
  BulletColorType,
  BulletFontType,
  BulletSizeType,
  BulletType,
} from '../../base/constants/drawing-codes'
import { enumeration, int32, nested, part, record, string } from '../../base/records/records'
import { drawingColor } from './colors'
import { comparable } from './field-kinds'
import { CPictureFillSpec } from './fills'

export class CBulletType extends record(
  {
    type: enumeration(BulletType),
    char: string,
    autoNum: enumeration(AutoNumberScheme),
    /** First number of the list. Undefined means 1. */
    startAt: int32,
    blip: comparable(CPictureFillSpec, (a, b) => a.compare(b)),
  },
  'flags',
) {
  /** Merges another bullet type. If `other` is of another type, it replaces this one completely. */
  override merge(other: this): this {
    if (other.type !== undefined && other.type !== this.type) this.clear()
    const char = other.char || this.char
    super.merge(other)
    this.char = char
    return this
  }
}

export class CBulletColor extends record({ type: enumeration(BulletColorType), color: drawingColor }, 'flags') {}

/** Size of a bullet. Depending on `type`, `val` is in 1/100,000 of the text size or in 1/100 point. */
export class CBulletSize extends record({ type: enumeration(BulletSizeType), val: int32 }, 'flags') {}

export class CBulletFont extends record({ type: enumeration(BulletFontType), typeface: string }, 'flags') {}

/** Bullet of a paragraph in a drawing. Unset properties are those of the text. */
export class CBullet extends record(
  {
    bulletType: part(CBulletType),
    bulletColor: nested(CBulletColor),
    bulletSize: nested(CBulletSize),
    bulletFont: nested(CBulletFont),
  },
  'flags',
) {
  get hasBullet(): boolean {
    const { type = BulletType.none } = this.bulletType
    return type !== BulletType.none
  }

  /** Name of the picture in the document's media, or its address. Setting it turns this into a picture bullet. */
  get pictureId(): string | undefined {
    return this.bulletType.blip?.rasterImageId
  }

  set pictureId(rasterImageId: string) {
    this.bulletType = new CBulletType({ type: BulletType.picture, blip: new CPictureFillSpec({ rasterImageId }) })
  }
}

/** Returns the common properties of two bullets. Returns undefined if their types differ or are unset. */
export function compareBullets(a: Readonly<CBullet>, b: Readonly<CBullet>): CBullet | undefined {
  const { type } = a.bulletType
  return type === undefined || type !== b.bulletType.type ? undefined : a.copy().intersect(b)
}
