import { BulletType } from '../../../common/base/constants/drawing-codes'
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { compiledProps, unscaledRunProps } from './compiled-props'
import type { CParagraph } from './paragraph'
import { runsOf } from './paragraph-content'
import { setParagraphIndent } from './paragraph-setters'

/** Widths of a bullet and of a number such as "10." with the gap behind it, as parts of the font size. */
const bulletWidth = 1.25
const numberWidth = 1.6

/**
 * Adapts the indent of a paragraph in a shape after its bullet or number was set or removed. If the first line doesn't
 * hang, as in most text boxes, the lines move to make room for the bullet.
 */
export function adaptIndentToBullet(paragraph: CParagraph): void {
  const { Bullet, Ind } = compiledProps(paragraph).ParaPr
  const { Left: left = 0, FirstLine: firstLine = 0 } = Ind
  const ownIndent = paragraph.pr.Ind
  const isForBullet =
    ownIndent.FirstLine !== undefined && ownIndent.FirstLine < 0 && ownIndent.Left === -ownIndent.FirstLine
  if (!Bullet?.hasBullet) {
    if (isForBullet) setParagraphIndent(paragraph, { Right: ownIndent.Right }, true)
    return
  }
  const [first] = runsOf(paragraph)
  const { FontSize: size = 0 } = first ? unscaledRunProps(first) : {}
  const isNumber = Bullet.bulletType?.type === BulletType.number
  const width = size * (isNumber ? numberWidth : bulletWidth) * millimetresPerPoint
  if (firstLine >= 0) setParagraphIndent(paragraph, { Left: left + width, FirstLine: -width })
  // The list had bullets before, and numbers need more room.
  else if (isForBullet && -firstLine < width) setParagraphIndent(paragraph, { Left: width, FirstLine: -width })
}
