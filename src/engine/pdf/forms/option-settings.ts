/** The options of lists, as those change them who edit the form. Part of a step. */
import type { CPdfField } from './field'
import { chosenIndexes } from './field-options'
import { CPdfFieldOption, dataFields } from './field-props'

/** At the end, unless an index is given. */
export function addOption(field: CPdfField, text: string, exportValue?: string, index = Infinity): void {
  const { options = [] } = field.fieldData
  const at = Math.min(Math.max(index, 0), options.length)
  const option = new CPdfFieldOption({ text, exportValue }).share()
  changeOptions(field, options.toSpliced(at, 0, option), place => (place >= at ? place + 1 : place))
}

/** Undefined when there is none at that place. */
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

/** What is chosen stays so. */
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
