import { formatListNumber } from '../../../word/text/numbering/list-number-text'
import type { HtmlNode } from './html-node'
import { ownTypeOf, numberFormatOf } from './html-lists'
import type { StyleCascade } from './style-cascade'

/** Markers of list items as text, such as "1." or "•". */
export class ListMarkers {
  private readonly styles: StyleCascade
  /** Number of the last item that was read, by list. */
  private readonly numbers = new Map<HtmlNode | undefined, number>()

  constructor(styles: StyleCascade) {
    this.styles = styles
  }

  /** Returns the marker of an item, or "" if it has none. The items of a list must be read in their order. */
  next(item: HtmlNode): string {
    const { styles, numbers } = this
    const { parent: list } = item
    const before = numbers.get(list) ?? Number(list?.attribute('start') ?? 1) - 1
    const number = Number(item.attribute('value') ?? before + 1)
    numbers.set(list, number)
    const type = ownTypeOf(item, styles) ?? (list && ownTypeOf(list, styles)) ?? ''
    // A marker such as "1.1." is written as a text in quotes.
    const ownText = /^(["'])(.*)\1$/.exec(type)?.[2]
    if (ownText !== undefined) return ownText.trim()
    if (type === 'none') return ''
    return list?.name === 'ol' ? `${formatListNumber(number, numberFormatOf(type))}.` : '•'
  }
}
