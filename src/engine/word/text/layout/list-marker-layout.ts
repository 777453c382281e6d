import { BulletType } from '../../../common/base/constants/drawing-codes'
import type { TextDirection } from '../../../common/libfont/font-types'
import { measureBullet, type ShapeBullet } from '../numbering/shape-bullets'
import { Suff } from '../numbering/list-level'
import type { ListMarker } from '../numbering/list-marker-drawing'
import type { MarkerNumbers } from '../numbering/numbering-calc'
import { compiledMarkProps, compiledProps, compiledRunProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { getListMarkerTextPr } from '../paragraph/paragraph-text'
import { getBulletInfo } from '../props/bullet-info'
import type { CListRef } from '../props/list-ref'
import { type CParagraphProps, Jc } from '../props/paragraph-props'
import { ReviewType } from '../props/review-info'
import { CListMarkerItem } from '../run/list-marker-item'
import type { CTextRun } from '../run/text-run'
import type { ParagraphMarker } from './layout-records'
import type { CParagraphRecalcState } from './recalc-state'
import { findTabTarget } from './tabs'
import { finite } from '../props/text-constants'
import { textStyleOf } from './text-measuring'

/**
 * Measures the list number or bullet before the paragraph. The state's `x` is where the text would begin without it.
 */
export function layOutListMarker(state: CParagraphRecalcState): ParagraphMarker | undefined {
  const { shape } = surroundingsOf(state.paragraph)
  return shape ? layOutBullet(state) : layOutNumber(state)
}

function layOutNumber(state: CParagraphRecalcState): ParagraphMarker | undefined {
  const { paragraph, line, range, x } = state
  const { numPr, numPrBefore, reviewInfo, listMarker } = paragraph
  const current = listMarkerOf(paragraph, numPr, 'current')
  const isTakenAway = numPrBefore !== numPr || reviewInfo?.Type === ReviewType.Removed
  const previous = isTakenAway ? listMarkerOf(paragraph, numPrBefore, 'previous') : undefined
  const shown = current ?? previous
  if (!shown) return undefined
  const item = listMarker?.list ?? new CListMarkerItem()
  item.measure(current, previous)

  const { Jc: side = Jc.Left, Suff: suffix = Suff.Tab } = shown.list.getLevel(shown.level)
  const { textWidth, ascent } = item
  const offset = side === Jc.Right ? -textWidth : side === Jc.Center ? -textWidth / 2 : 0
  const textEnd = offset + textWidth
  if (suffix === Suff.Tab) item.suffixWidth = findTabTarget(state, x + textEnd).width
  else if (suffix === Suff.Space) item.suffixWidth = textStyleOf(shown.props).spaceWidth
  return { list: item, bullet: undefined, offset, textWidth, width: textEnd + item.suffixWidth, ascent, line, range }
}

function listMarkerOf(
  paragraph: CParagraph,
  reference: Readonly<CListRef> | undefined,
  which: keyof MarkerNumbers,
): ListMarker | undefined {
  const list = surroundingsOf(paragraph).numbering?.findList(reference)
  const numbers = list && paragraph.parent?.getNumbers?.(paragraph, which)
  if (!numbers || !reference) return undefined
  const direction = directionOf(compiledProps(paragraph).ParaPr)
  return { list, level: reference.Lvl ?? 0, numbers, props: getListMarkerTextPr(paragraph), direction }
}

const directionOf = ({ Bidi }: Readonly<CParagraphProps>): TextDirection => (Bidi === true ? 'rtl' : 'ltr')

/** Returns the bullet before a paragraph in a shape, or undefined if it has none. Empty paragraphs have none. */
export function findBullet(paragraph: CParagraph): ShapeBullet | undefined {
  return paragraph.isEmpty() ? undefined : bulletWithText(paragraph, compiledProps(paragraph).ParaPr, runsOf(paragraph))
}

/** Returns the bullet that a paragraph in a shape has as soon as there is text in it, or undefined if it has none. */
function bulletWithText(
  paragraph: CParagraph,
  props: Readonly<CParagraphProps>,
  runs: Iterable<CTextRun>,
): ShapeBullet | undefined {
  const bullet = getBulletInfo(props, surroundingsOf(paragraph).colorContext)
  if (bullet.type === BulletType.none) return undefined
  const first = [...runs].find(run => !run.isEmpty())
  const firstRun = first ? compiledRunProps(first) : compiledMarkProps(paragraph)
  const number = paragraph.parent?.getNumbers?.(paragraph)?.[0] ?? bullet.start ?? 1
  return { bullet, firstRun, number, direction: directionOf(props) }
}

function layOutBullet({ paragraph, props, text, line, range }: CParagraphRecalcState): ParagraphMarker | undefined {
  const bullet = bulletWithText(paragraph, props, text.runs)
  if (!bullet) return undefined
  const width = roomForBullet(bullet, finite(props.Ind.FirstLine))
  const marker = { list: undefined, offset: 0, width, ascent: 0, line, range }
  // The first letter then appears where the cursor was.
  if (paragraph.isEmpty()) return { ...marker, bullet: undefined, textWidth: 0 }
  return { ...marker, bullet, textWidth: measureBullet(bullet) }
}

/** Returns the distance, in mm, between the start of a bullet and the text. `firstLine` is the first-line indent. */
export function roomForBullet(shown: ShapeBullet, firstLine: number): number {
  const width = measureBullet(shown)
  if (width < -firstLine) return -firstLine
  // A number such as "10." can be wider than the hanging indent, but must not touch the text.
  return width + (shown.bullet.type === BulletType.number ? textStyleOf(shown.firstRun).spaceWidth : 0)
}
