import type { CPdfFieldData, CPdfFieldOption } from './field-props'

export const exportValueOf = ({ text = '', exportValue = text }: Readonly<CPdfFieldOption>): string => exportValue

/** The options that these values stand for, each once: first by what they export, then plain ones by their text. */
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

/** The chosen options of a field. */
export function chosenIndexes({ value, values, indexes, options = [] }: Readonly<CPdfFieldData>): readonly number[] {
  if (indexes) return indexes.filter(index => options[index] !== undefined)
  return indexesOfValues(options, values ?? (value === undefined ? [] : [value]))
}
