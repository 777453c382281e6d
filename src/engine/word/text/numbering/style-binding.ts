import { isLevel } from '../props/levels'
import { listRef, type CListRef } from '../props/list-ref'
import { styleFields } from '../styles/style-changes'
import type { CStyleCollection } from '../styles/style-collection'
import type { WordStyle } from '../styles/word-style'
import type { CListInstance } from './list-instance'
import { setListLevel } from './numbering-changes'
import type { CNumberingTable } from './numbering-table'

/** Puts the paragraphs of a style into the list at this level. Without a style, the level is no longer bound to any. */
export function bindStyleToLevel(
  list: CListInstance,
  index: number,
  styleId: string | undefined,
  styles: CStyleCollection,
): void {
  if (!isLevel(index)) return
  const style = styles.get(styleId)
  const before = styles.get(list.getLevel(index).PStyle)
  const isHere = (bound: WordStyle) => bound.props.ParaPr.NumPr?.isEqual(listRef(list.id, index))
  if (before && before !== style && isHere(before)) setListOfStyle(before, undefined)
  if (style && !isHere(style)) {
    leaveLevel(style, list.collection)
    setListOfStyle(style, listRef(list.id, index))
  }
  setStyleOfLevel(list, index, style?.id)
}

/** Removes the style from the list level to which it is still bound. */
function leaveLevel({ id, props }: WordStyle, table: CNumberingTable | undefined): void {
  const { NumPr: reference } = props.ParaPr
  const list = table?.findList(reference)
  const { Lvl: index = 0 } = reference ?? {}
  if (list?.getLevel(index).PStyle === id) setStyleOfLevel(list, index, undefined)
}

function setStyleOfLevel(list: CListInstance, index: number, styleId: string | undefined): void {
  const level = list.getLevel(index).copy()
  level.PStyle = styleId
  setListLevel(list, index, level)
}

function setListOfStyle(style: WordStyle, reference: CListRef | undefined): void {
  const props = style.props.ParaPr.copy()
  props.NumPr = reference
  styleFields.ParaPr.set(style, props)
}
