import { record, string } from '../../../common/base/records/records'
import { level, validLevel } from './levels'

/** Reference of a paragraph to its list: the id of the list, and the paragraph's level in it. */
export class CListRef extends record({ NumId: string, Lvl: level }) {
  /** Whether this explicitly means "no list", which overrides the list of a style. */
  get isNone(): boolean {
    return this.NumId === noListId
  }
}

const noListId = '0'
export const noList = new CListRef({ NumId: noListId, Lvl: 0 }).share()

/** Creates a reference to a list. A level outside 0 to 8 becomes 0. */
export function listRef(listId: string, listLevel: number): CListRef {
  return new CListRef({ NumId: listId, Lvl: validLevel(listLevel) })
}
