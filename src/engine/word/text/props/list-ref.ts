import { record, string } from '../../../common/base/records/records'
import { level, validLevel } from './levels'

/** The list that a paragraph stands in: the id of a list instance, and the paragraph's level there. */
export class CListRef extends record({ NumId: string, Lvl: level }) {
  /** An explicit "no list", which wins over the list of a style. */
  get isNone(): boolean {
    return this.NumId === noListId
  }
}

const noListId = '0'
export const noList = new CListRef({ NumId: noListId, Lvl: 0 }).share()

/** A level outside 0 to 8 becomes 0. */
export function listRef(listId: string, listLevel: number): CListRef {
  return new CListRef({ NumId: listId, Lvl: validLevel(listLevel) })
}
