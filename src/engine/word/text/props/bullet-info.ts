import {
  AutoNumberScheme,
  BulletColorType,
  BulletFontType,
  BulletSizeType,
  BulletType,
} from '../../../common/base/constants/drawing-codes'
import type { CBullet } from '../../../common/drawing/format/bullets'
import type { ColorContext } from '../../../common/drawing/format/colors'
import { toInterfaceColor, zyl_CColor } from '../../../common/drawing/format/interface-colors'
import { imageAddress } from '../../../common/images/image-addresses'
import type { CParagraphProps } from './paragraph-props'

/** The bullet of a paragraph in a shape, in the form that the screens and the drawing of markers need. */
export interface BulletInfo {
  readonly type: BulletType
  readonly character?: string
  readonly scheme?: AutoNumberScheme
  /** First number of the list. */
  readonly start?: number
  readonly pictureAddress?: string
  /** Colour of the bullet. If missing, that of the text. */
  readonly color?: zyl_CColor
  /** Font of the bullet. If missing, that of the text. */
  readonly font?: string
  /** Size of the bullet. If missing, that of the text. */
  readonly size?: BulletSize
}

interface BulletSize {
  /** A factor for the text's size, or a size in points. */
  readonly value: number
  readonly isFactor: boolean
}

const defaultCharacter = 0x2022

/** Returns the bullet of a paragraph in a shape. Without a context, the bullet has the text's colour. */
export function getBulletInfo({ Bullet: bullet }: Readonly<CParagraphProps>, context?: ColorContext): BulletInfo {
  if (!bullet?.hasBullet) return { type: BulletType.none }
  return {
    ...typeInfo(bullet),
    color: colorOf(bullet, context),
    font: fontOf(bullet),
    size: sizeOf(bullet),
  }
}

function typeInfo({ bulletType, pictureId }: Readonly<CBullet>): BulletInfo {
  const { char = '', autoNum: scheme = AutoNumberScheme.arabicPeriod, startAt: start = 1 } = bulletType
  switch (bulletType.type) {
    case BulletType.character:
      return { type: BulletType.character, character: String.fromCodePoint(char.codePointAt(0) ?? defaultCharacter) }
    case BulletType.number:
      return { type: BulletType.number, scheme, start }
    default:
      return { type: BulletType.picture, pictureAddress: pictureId && imageAddress(pictureId) }
  }
}

function colorOf({ bulletColor }: Readonly<CBullet>, context?: ColorContext): zyl_CColor | undefined {
  if (bulletColor?.type === BulletColorType.none) return new zyl_CColor(0, 0, 0, 0)
  const isExplicit = bulletColor?.type === BulletColorType.explicit && !bulletColor.color.isEmpty()
  return isExplicit && context ? toInterfaceColor(bulletColor.color, context) : undefined
}

function fontOf({ bulletFont, bulletType }: Readonly<CBullet>): string | undefined {
  const hasOwn = bulletFont?.type === BulletFontType.explicit && bulletType.type === BulletType.character
  return hasOwn ? bulletFont.typeface : undefined
}

function sizeOf({ bulletSize }: Readonly<CBullet>): BulletSize | undefined {
  const { type, val } = bulletSize ?? {}
  if (val === undefined) return undefined
  if (type === BulletSizeType.percent) return { value: val / 100_000, isFactor: true }
  return type === BulletSizeType.points ? { value: val / 100, isFactor: false } : undefined
}
