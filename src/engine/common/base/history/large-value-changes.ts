import type { Change, HistoryTarget } from './change'
import type { ModelHistory } from './history'

const partLength = 1_048_576

/** The changes by which a long text, such as a picture's data, travels in parts. */
interface LargeValueChanges<Target extends HistoryTarget> {
  start(target: Target): Change
  /** The change of whatever holds the text, without it. */
  value?(target: Target): Change
  part(target: Target, oldPart: string, newPart: string): Change
  end(target: Target): Change
}

/** Records the change of a long text: its parts stand between a start and an end. */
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
