import { int32, record } from '../../../common/base/records/records'
import { registerDataRecords } from './data-classes'
import { anything } from './typed-values'

/** Change of a list on a sheet: an item was added, removed or replaced. */
export class ListChangeData<Value = unknown> extends record({ index: int32, from: anything, to: anything }) {
  declare from: Value | undefined
  declare to: Value | undefined

  reverse(): ListChangeData<Value> {
    const { index, from, to } = this
    return new ListChangeData<Value>({ index, from: to, to: from })
  }
}

registerDataRecords(66, ListChangeData)

/**
 * Returns the current index of the item `from`, or -1 if the list doesn't contain it. The item is usually still at its
 * old index.
 */
export function indexOfChanged<Value>(
  list: readonly Value[],
  { index, from }: Pick<ListChangeData<Value>, 'index' | 'from'>,
  isSame: (one: Value, other: Value) => boolean,
): number {
  if (from === undefined) return -1
  const known = index === undefined ? undefined : list[index]
  return known !== undefined && isSame(known, from) ? index! : list.findIndex(value => isSame(value, from))
}

/**
 * Returns the list with `from` replaced by `to`. If `to` is undefined, `from` is removed. If `from` is undefined, `to`
 * is inserted at `index`, or at the end if there is no index. If the list no longer contains `from`, `to` is added at
 * the end.
 */
export function changeList<Value>(
  list: readonly Value[],
  change: Pick<ListChangeData<Value>, 'index' | 'from' | 'to'>,
  isSame: (one: Value, other: Value) => boolean,
): readonly Value[] {
  const { index = list.length, from, to } = change
  const added = to === undefined ? [] : [to]
  if (from === undefined) return list.toSpliced(index, 0, ...added)
  const at = indexOfChanged(list, change, isSame)
  return at < 0 ? [...list, ...added] : list.toSpliced(at, 1, ...added)
}
