import { surroundingsOf } from '../../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import type { CListLevel } from '../../../word/text/numbering/list-level'
import { formatLevelText } from '../../../word/text/numbering/level-text'
import { NumberingFormat } from '../../../word/text/numbering/numbering-format'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { AutoNumberScheme, BulletFontType, BulletType } from '../../base/constants/drawing-codes'
import { CBullet, CBulletFont, CBulletType } from '../format/bullets'

type NumberFamily = 'arabic' | 'alphaLc' | 'alphaUc' | 'romanLc' | 'romanUc'

/** Number formats that shapes also have. All others become decimal numbers. */
const families: ReadonlyMap<NumberingFormat | undefined, NumberFamily> = new Map([
  [NumberingFormat.lowerLetter, 'alphaLc'],
  [NumberingFormat.upperLetter, 'alphaUc'],
  [NumberingFormat.lowerRoman, 'romanLc'],
  [NumberingFormat.upperRoman, 'romanUc'],
])

/** Symbol fonts also have their characters in the private range that begins here. */
const firstPrivateSign = 0xf000
const roundBullet = { char: '•', typeface: 'Arial' }
const roundSigns = ['\u00b7', '•']

const noBullet = new CBullet({ bulletType: new CBulletType({ type: BulletType.none }) }).share()

/**
 * Returns the marker of a list paragraph as a bullet, together with its indents, because text in shapes has no lists.
 * Returns undefined if the paragraph isn't in a list.
 */
export function bulletOfList(paragraph: CParagraph): Pick<CParagraphProps, 'Bullet' | 'Ind' | 'Lvl'> | undefined {
  const { numPr, pr } = paragraph
  const list = surroundingsOf(paragraph).numbering?.findList(numPr)
  if (!list) return undefined
  const { Lvl = 0 } = numPr ?? {}
  const level = list.getLevel(Lvl)
  const Ind = level.ParaPr.Ind.copy().merge(pr.Ind)
  const start = list.getOverride(Lvl)?.Start ?? level.Start
  return { Bullet: level.Format === NumberingFormat.bullet ? signOf(level) : numberOf(level, start), Ind, Lvl }
}

function signOf({ LvlText = [], TextPr }: Readonly<CListLevel>): Readonly<CBullet> {
  const code = formatLevelText(LvlText).codePointAt(0)
  if (code === undefined) return noBullet
  const sign = String.fromCodePoint(code > firstPrivateSign && code <= firstPrivateSign + 0xff ? code & 0xff : code)
  const font = TextPr.RFonts.Latin?.Name
  const { char, typeface } = roundSigns.includes(sign) ? roundBullet : { char: sign, typeface: font }
  return new CBullet({
    bulletType: new CBulletType({ type: BulletType.character, char }),
    ...(typeface !== undefined && { bulletFont: new CBulletFont({ type: BulletFontType.explicit, typeface }) }),
  })
}

function numberOf({ Format, LvlText = [] }: Readonly<CListLevel>, start = 1): Readonly<CBullet> {
  const text = formatLevelText(LvlText)
  if (text === '' || Format === NumberingFormat.none) return noBullet
  const around = text.endsWith(')') ? (text.startsWith('(') ? 'ParenBoth' : 'ParenR') : 'Period'
  const family = families.get(Format) ?? 'arabic'
  const autoNum = AutoNumberScheme[`${family}${around}`]
  return new CBullet({
    bulletType: new CBulletType({ type: BulletType.number, autoNum, ...(start !== 1 && { startAt: start }) }),
  })
}

/** Numbers in a text of a shape that continue each other. */
interface NumberedPart {
  readonly scheme: AutoNumberScheme | undefined
  readonly start: number
  readonly next: number
}

/**
 * Gives list paragraphs that were converted for a shape the numbers of the originals. In shapes, numbers begin anew
 * after text without a number, so each part of an interrupted list states its first one. Further paragraphs of an item
 * get no bullet, even if the text around them has bullets.
 */
export function keepListMarkers(originals: readonly CParagraph[], converted: readonly CParagraph[]): void {
  markFurtherParagraphs(converted)
  /** Last part on each level that can be continued. */
  const last: (NumberedPart | undefined)[] = []
  for (const [i, paragraph] of converted.entries()) {
    const original = originals[i]
    if (!original || paragraph.isEmpty()) continue
    const { Bullet, Lvl: level = 0 } = paragraph.pr
    const above = last[level]
    last.length = Math.min(last.length, level)
    const { type, autoNum: scheme, startAt = 1 } = Bullet?.bulletType ?? {}
    const numbers = type === BulletType.number ? original.parent?.getNumbers?.(original) : undefined
    const number = numbers?.[original.numPr?.Lvl ?? 0]
    if (!Bullet || number === undefined) continue
    const start = above?.next === number && above.scheme === scheme ? above.start : number
    last[level] = { scheme, start, next: number + 1 }
    if (start === startAt) continue
    const bulletType = Object.assign(Bullet.bulletType.copy(), { startAt: start })
    paragraph.pr = Object.assign(paragraph.pr.copy(), { Bullet: Object.assign(Bullet.copy(), { bulletType }) }).share()
  }
}

/** Indents that differ by less than this are the same, in mm. */
const tolerance = 0.1

/**
 * Gives indented paragraphs after a list item no bullet, and the level of the item that they continue. This is not always
 * the last item, because an item can go on below its sub-items.
 */
function markFurtherParagraphs(converted: readonly CParagraph[]): void {
  /** Indents of the items that can go on, in mm, by their level. */
  const indents: number[] = []
  for (const paragraph of converted) {
    if (paragraph.isEmpty()) continue
    const { Bullet, Ind, Lvl: level = 0 } = paragraph.pr
    const { Left: indent = 0 } = Ind
    if (Bullet) {
      indents.length = Math.min(indents.length, level)
      indents[level] = indent
    } else if (indent <= 0) {
      indents.length = 0
    } else if (indents.length > 0) {
      const item = indents.findLastIndex(ofItem => ofItem <= indent + tolerance)
      paragraph.pr = Object.assign(paragraph.pr.copy(), { Bullet: noBullet, Lvl: Math.max(0, item) }).share()
    }
  }
}
