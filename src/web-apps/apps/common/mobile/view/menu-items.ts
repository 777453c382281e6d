import type { MenuItem } from './context-menu'

/** In layout pixels: what the menu leaves free, and what an item takes besides its letters. */
const menuMargin = 24
const itemPadding = 33

/** Roughly, so that no item is cut off. */
function itemWidth({ caption }: MenuItem): number {
  const letters = Array.from(caption, letter => (letter > '\u2e7f' ? 17 : 9.5))
  return letters.reduce((sum, width) => sum + width, itemPadding)
}

/** The first items that fit stand side by side in the context menu; the others come in a list of their own. */
export function shareMenuItems(
  items: readonly MenuItem[],
  moreText: string,
): readonly [shown: readonly MenuItem[], further: readonly MenuItem[]] {
  const more = { caption: moreText, event: 'showActionSheet' }
  const room = window.innerWidth - menuMargin
  const widthOf = (shown: readonly MenuItem[]): number => shown.reduce((sum, item) => sum + itemWidth(item), 0)
  if (widthOf(items) <= room) return [items, []]
  let count = items.length - 1
  while (count > 1 && widthOf([...items.slice(0, count), more]) > room) count--
  return [[...items.slice(0, count), more], items.slice(count)]
}
