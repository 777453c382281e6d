import { type CListRef, listRef } from '../../../word/text/props/list-ref'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import type { CRunProps } from '../../../word/text/props/run-props'

/**
 * Translates the ids of styles and lists from the model to a file, or the other way round. Both functions return
 * undefined if the style or list is missing.
 */
export interface IdTranslation {
  style(id: string): string | undefined
  list(id: string): string | undefined
}

/**
 * Ids of styles and lists in the file that they came from. They are used again on saving, because unread content refers
 * to them.
 */
const idsInFile = new WeakMap<object, string>()

export function keepIdInFile(object: object, id: string): void {
  idsInFile.set(object, id)
}

export function getIdInFile(object: object): string | undefined {
  return idsInFile.get(object)
}

/** Number that means "no list", in files and in the model. */
const noListNumber = '0'

export function runPropsWithIds(props: Readonly<CRunProps>, ids: IdTranslation): Readonly<CRunProps> {
  const { RStyle, PrChange: change } = props
  if (RStyle === undefined && !change) return props
  const copy = props.copy()
  if (RStyle !== undefined) copy.RStyle = ids.style(RStyle)
  if (change) copy.PrChange = { before: runPropsWithIds(change.before, ids), info: change.info }
  return copy
}

export function paragraphPropsWithIds(props: Readonly<CParagraphProps>, ids: IdTranslation): Readonly<CParagraphProps> {
  const { PStyle, NumPr, PrChange: change } = props
  if (PStyle === undefined && !NumPr && !change) return props
  const copy = props.copy()
  if (PStyle !== undefined) copy.PStyle = ids.style(PStyle)
  if (NumPr) copy.NumPr = listRefWithIds(NumPr, ids)
  if (change) copy.PrChange = { before: paragraphPropsWithIds(change.before, ids), info: change.info }
  return copy
}

/** Translates a reference to a list. If the list is missing, the result refers to no list. */
function listRefWithIds(reference: Readonly<CListRef>, ids: IdTranslation): Readonly<CListRef> {
  const { NumId: id, Lvl: level = 0 } = reference
  return id === undefined ? reference : listRef((!reference.isNone && ids.list(id)) || noListNumber, level)
}
