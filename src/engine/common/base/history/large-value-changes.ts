import type { Change, HistoryTarget } from './change'
import type { ModelHistory } from './history'

/** Largest number of characters in one part. */
const partLength = 1_048_576

/** Creates the changes that transfer a long text, such as a picture's data, in parts. */
interface LargeValueChanges<Target extends HistoryTarget> {
  start(target: Target): Change
  /** Creates the change of everything except the long text, such as the other properties of a picture fill. */
  value?(target: Target): Change
  part(target: Target, oldPart: string, newPart: string): Change
  end(target: Target): Change
}

/** Records the change of a long text as several changes: a start, its parts and an end. */
export function addLargeValueChanges<Target extends HistoryTarget>(
  history: ModelHistory,
  target: Target,
  oldValue: string,
  newValue: string,
  changes: LargeValueChanges<Target>,
): void {
  history.add(changes.start(target))
  const value = changes.value?.(target)
  if (value) history.add(value)
  for (let start = 0; start < Math.max(oldValue.length, newValue.length); start += partLength) {
    const end = start + partLength
    history.add(changes.part(target, oldValue.slice(start, end), newValue.slice(start, end)))
  }
  history.add(changes.end(target))
}
