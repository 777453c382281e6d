/*
 * Translates between the gallery's bullet choices and the bullet format of the drawing, in both
 * directions. Both directions use the same two tables, in which the index is the subtype, so
 * reordering the entries changes what a given subtype means. Characters and pictures outside the
 * gallery travel as a custom record under a reserved subtype.
 */
import { AutoNumberScheme, BulletFontType, BulletType } from '../../../base/constants/drawing-codes'
import { CBullet, CBulletFont, CBulletType } from '../../format/bullets'
import type { BulletChoice } from './interface-records'

const { alphaLcParenR, alphaLcPeriod, alphaUcPeriod, arabicParenR, arabicPeriod, romanLcPeriod, romanUcPeriod } =
  AutoNumberScheme

/** Bullet characters of the gallery, by subtype. */
const signs: readonly (readonly [character: string, font: string])[] = [
  ['•', 'Arial'],
  ['•', 'Arial'],
  ['o', 'Courier New'],
  ['§', 'Wingdings'],
  ['v', 'Wingdings'],
  ['Ø', 'Wingdings'],
  ['ü', 'Wingdings'],
  ['w', 'Wingdings'],
  ['–', 'Arial'],
]
/** Numbering schemes of the gallery, by subtype. Subtypes 0 and 1 are the same. */
const schemes: readonly AutoNumberScheme[] = [
  arabicPeriod,
  arabicPeriod,
  arabicParenR,
  romanUcPeriod,
  alphaUcPeriod,
  alphaLcParenR,
  alphaLcPeriod,
  romanLcPeriod,
]

/** Subtype of a bullet character or picture that isn't in the gallery. */
export const customSubtype = 4096

const BulletChoiceType = { None: -1, Sign: 0, Number: 1 } as const

/** Sets the type of `bullet` to the given choice from the gallery. */
export function applyBulletPreset({ type, subtype, custom }: BulletChoice, bullet: CBullet): void {
  // Checked before the type, so a negative subtype removes the bullet even if the type asks for a
  // number or a sign.
  if (subtype < 0) bullet.bulletType = new CBulletType({ type: BulletType.none })
  else if (type === BulletChoiceType.Number) {
    bullet.bulletType = new CBulletType({ type: BulletType.number, autoNum: schemes[subtype] ?? arabicPeriod })
  } else if (type === BulletChoiceType.Sign) {
    const isCustom = subtype === customSubtype
    // A character takes precedence: the picture is used only if the custom record has no
    // character.
    if (isCustom && custom?.imageId && !custom.character) {
      bullet.pictureId = custom.imageId
      return
    }
    // A custom sign without a font gets Arial. A subtype beyond the table gives an empty
    // character.
    const [char, typeface] = isCustom
      ? [custom?.character ?? '', custom?.font ?? 'Arial']
      : (signs[subtype] ?? ['', 'Arial'])
    bullet.bulletType = new CBulletType({ type: BulletType.character, char })
    bullet.bulletFont = new CBulletFont({ type: BulletFontType.explicit, typeface })
  }
}

const noBullet: BulletChoice = { type: BulletChoiceType.None, subtype: -1 }

/** Returns the gallery's choice that matches a bullet. */
export function describeBullet(bullet: Readonly<CBullet> | undefined): BulletChoice {
  const { type, char, autoNum } = bullet?.bulletType ?? {}
  const typeface = bullet?.bulletFont?.typeface
  if (type === BulletType.number) {
    // Searches from the end, so the scheme that stands at both 0 and 1 is reported as 1. A scheme
    // that isn't in the table gives -1.
    const subtype = schemes.findLastIndex(scheme => scheme === autoNum)
    return { type: BulletChoiceType.Number, subtype }
  }
  const custom = (value: BulletChoice['custom']): BulletChoice => ({
    type: BulletChoiceType.Sign,
    subtype: customSubtype,
    ...(value && { custom: value }),
  })
  if (type === BulletType.picture) return custom(bullet?.pictureId ? { imageId: bullet.pictureId } : undefined)
  if (type !== BulletType.character) return noBullet
  // Without a typeface, the character alone decides, so a plain 'v' matches subtype 4. With
  // another font than the table's, it is reported as custom.
  const subtype = signs.findLastIndex(([sign, font]) => sign === char && (typeface === undefined || font === typeface))
  if (subtype >= 0) return { type: BulletChoiceType.Sign, subtype }
  return custom({ ...(char !== undefined && { character: char }), ...(typeface !== undefined && { font: typeface }) })
}
