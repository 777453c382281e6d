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

/** Where `from` stands by now: nearly always at the place that it had. -1 when it has gone. */
export function placeOfChanged<Value>(
  list: readonly Value[],
  { place, from }: Pick<ListChangeData<Value>, 'place' | 'from'>,
  isSame: (one: Value, other: Value) => boolean,
): number {
  if (from === undefined) return -1
  const known = place === undefined ? undefined : list[place]
  return known !== undefined && isSame(known, from) ? place! : list.findIndex(value => isSame(value, from))
}

/** `from` is found wherever it stands by now; `place` says where a new value comes. */
export function changeList<Value>(
  list: readonly Value[],
  change: Pick<ListChangeData<Value>, 'place' | 'from' | 'to'>,
  isSame: (one: Value, other: Value) => boolean,
): readonly Value[] {
  const { place = list.length, from, to } = change
  const added = to === undefined ? [] : [to]
  if (from === undefined) return list.toSpliced(place, 0, ...added)
  const at = placeOfChanged(list, change, isSame)
  return at < 0 ? [...list, ...added] : list.toSpliced(at, 1, ...added)
}
