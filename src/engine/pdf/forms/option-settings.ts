/** Changes the options of lists while a form is edited. Must be called in an undo step. */
import type { CPdfField } from './field'
import { chosenIndexes } from './field-options'
import { CPdfFieldOption, dataFields } from './field-props'

/** Adds an option at `index`, or at the end. */
export function addOption(field: CPdfField, text: string, exportValue?: string, index = Infinity): void {
  const { options = [] } = field.fieldData
  const at = Math.min(Math.max(index, 0), options.length)
  const option = new CPdfFieldOption({ text, exportValue }).share()
  changeOptions(field, options.toSpliced(at, 0, option), place => (place >= at ? place + 1 : place))
}

/** Removes an option and returns it, or returns undefined if there is none at `index`. */
export function removeOption(field: CPdfField, index: number): Readonly<CPdfFieldOption> | undefined {
  const { options = [] } = field.fieldData
  const removed = Number.isInteger(index) && index >= 0 ? options[index] : undefined
  if (removed) {
    changeOptions(field, options.toSpliced(index, 1), place =>
      place === index ? -1 : place > index ? place - 1 : place,
    )
  }
  return removed
}

/**
 * Replaces the options without changing which are chosen. `follow` converts the old index of an option to the new one,
 * or to -1 if it was removed.
 */
function changeOptions(
  field: CPdfField,
  options: readonly Readonly<CPdfFieldOption>[],
  follow: (index: number) => number,
): void {
  const { holder } = field
  const chosen =
    holder.data.indexes &&
    chosenIndexes(holder.data)
      .map(follow)
      .filter(index => index >= 0)
  dataFields.options.set(holder, options.length > 0 ? options : undefined)
  dataFields.indexes.set(holder, chosen?.length ? chosen : undefined)
}
