import { int32, record } from '../../../common/base/records/records'
import { registerDataRecords } from './data-classes'
import { anything } from './typed-values'

/** Something came into a list of a sheet, went from it, or has something else in its place. */
export class ListChangeData<Value = unknown> extends record({ place: int32, from: anything, to: anything }) {
  declare from: Value | undefined
  declare to: Value | undefined

  reverse(): ListChangeData<Value> {
    const { place, from, to } = this
    return new ListChangeData<Value>({ place, from: to, to: from })
  }
}

registerDataRecords(66, ListChangeData)

/** `from` is found wherever it stands by now; `place` says where a new value comes. */
export function changeList<Value>(
  list: readonly Value[],
  { place = list.length, from, to }: Pick<ListChangeData<Value>, 'place' | 'from' | 'to'>,
  isSame: (one: Value, other: Value) => boolean,
): readonly Value[] {
  const added = to === undefined ? [] : [to]
  if (from === undefined) return list.toSpliced(place, 0, ...added)
  const at = list.findIndex(value => isSame(value, from))
  return at < 0 ? [...list, ...added] : list.toSpliced(at, 1, ...added)
}
