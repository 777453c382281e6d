/** Changes the options of lists, for editing a form and for its scripts. */
import type { CPdfField } from './field'
import { chosenIndexes } from './field-options'
import { CPdfFieldOption, dataFields } from './field-props'

type Options = readonly Readonly<CPdfFieldOption>[]

/** A list after a change. */
export interface ChangedOptions {
  readonly options: Options
  /** Converts the old index of an option to the new one, or to -1 if it was removed. */
  readonly follow: (index: number) => number
}

/** Returns the list with another option at `index`, or at the end. */
export function withOption(before: Options, text: string, exportValue?: string, index = Infinity): ChangedOptions {
  const at = Math.min(Math.max(index, 0), before.length)
  const option = new CPdfFieldOption({ text, exportValue }).share()
  return { options: before.toSpliced(at, 0, option), follow: oldIndex => (oldIndex >= at ? oldIndex + 1 : oldIndex) }
}

/** Returns the list without the option at `index`, or undefined if there is none. */
export function withoutOption(before: Options, index: number): ChangedOptions | undefined {
  if (!Number.isInteger(index) || index < 0 || index >= before.length) return undefined
  const follow = (oldIndex: number): number => (oldIndex === index ? -1 : oldIndex > index ? oldIndex - 1 : oldIndex)
  return { options: before.toSpliced(index, 1), follow }
}

// Functions that must be called in an undo step

/** Adds an option at `index`, or at the end. */
export function addOption(field: CPdfField, text: string, exportValue?: string, index?: number): void {
  changeOptions(field, withOption(field.fieldData.options ?? [], text, exportValue, index))
}

/** Removes an option and returns it, or returns undefined if there is none at `index`. */
export function removeOption(field: CPdfField, index: number): Readonly<CPdfFieldOption> | undefined {
  const { options = [] } = field.fieldData
  const changed = withoutOption(options, index)
  if (changed) changeOptions(field, changed)
  return changed && options[index]
}

/** Replaces the options without changing which are chosen. */
function changeOptions(field: CPdfField, { options, follow }: ChangedOptions): void {
  const { holder } = field
  const chosen =
    holder.data.indexes &&
    chosenIndexes(holder.data)
      .map(follow)
      .filter(index => index >= 0)
  setOptions(field, options, chosen)
}

/** Sets the options, and which of them are chosen. */
export function setOptions({ holder }: CPdfField, options: Options, chosen?: readonly number[]): void {
  dataFields.options.set(holder, options.length > 0 ? options : undefined)
  dataFields.indexes.set(holder, chosen?.length ? chosen : undefined)
}
