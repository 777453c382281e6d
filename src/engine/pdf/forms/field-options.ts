import type { CPdfFieldData, CPdfFieldOption } from './field-props'

export const exportValueOf = ({ text = '', exportValue = text }: Readonly<CPdfFieldOption>): string => exportValue

/**
 * Returns the indexes of the options with these values, each only once. Values are compared with export values first,
 * then with the texts of options that have none.
 */
export function indexesOfValues(
  options: readonly Readonly<CPdfFieldOption>[],
  values: readonly string[],
): readonly number[] {
  const found: number[] = []
  const find = (isMeant: (option: Readonly<CPdfFieldOption>) => boolean): number =>
    options.findIndex((option, index) => !found.includes(index) && isMeant(option))
  for (const value of values) {
    const exported = find(option => option.exportValue === value)
    const index = exported >= 0 ? exported : find(option => option.exportValue === undefined && option.text === value)
    if (index >= 0) found.push(index)
  }
  return found
}

/** Returns the indexes of the chosen options of a field. */
export function chosenIndexes({ value, values, indexes, options = [] }: Readonly<CPdfFieldData>): readonly number[] {
  if (indexes) return indexes.filter(index => options[index] !== undefined)
  return indexesOfValues(options, values ?? (value === undefined ? [] : [value]))
}
