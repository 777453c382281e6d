import { millimetresPerPoint } from '../../../common/base/constants/units'
import { compiledProps, unscaledRunProps } from './compiled-props'
import type { CParagraph } from './paragraph'
import { runsOf } from './paragraph-content'
import { setParagraphIndent } from './paragraph-setters'

/** Width of a bullet or number with the gap behind it, as a part of the font size. */
const bulletWidth = 1.25

/**
 * Adapts the indent of a paragraph in a shape after its bullet or number was set or removed. If the first line doesn't
 * hang, as in most text boxes, the lines move to make room for the bullet.
 */
export function adaptIndentToBullet(paragraph: CParagraph): void {
  const { Bullet, Ind } = compiledProps(paragraph).ParaPr
  const { Left: left = 0, FirstLine: firstLine = 0 } = Ind
  const ownIndent = paragraph.pr.Ind
  if (!Bullet?.hasBullet) {
    const isForBullet =
      ownIndent.FirstLine !== undefined && ownIndent.FirstLine < 0 && ownIndent.Left === -ownIndent.FirstLine
    if (isForBullet) setParagraphIndent(paragraph, { Right: ownIndent.Right }, true)
    return
  }
  if (firstLine < 0) return
  const [first] = runsOf(paragraph)
  const { FontSize: size = 0 } = first ? unscaledRunProps(first) : {}
  const width = size * bulletWidth * millimetresPerPoint
  setParagraphIndent(paragraph, { Left: left + width, FirstLine: -width })
}
