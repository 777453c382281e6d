import type { CPdfFieldData, CPdfFieldOption } from './field-props'

export const exportValueOf = ({ text = '', exportValue = text }: Readonly<CPdfFieldOption>): string => exportValue

/**
 * Returns the indexes of the options with these values, each only once. Values are compared with export values first,
 * then with the texts of options that have none.
 */
function indexesOfValues(options: readonly Readonly<CPdfFieldOption>[], values: readonly string[]): readonly number[] {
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

type Choice = Readonly<Partial<Pick<CPdfFieldData, 'value' | 'values' | 'indexes' | 'options'>>>

/**
 * Returns the indexes of the chosen options. `indexes` only tells options with the same value apart: it is ignored if
 * it doesn't match the value, because many programs change the value alone.
 */
export function chosenIndexes({ value = '', values, indexes, options = [] }: Choice): readonly number[] {
  const chosenValues = values ?? [value]
  const matches = (textOf: (option: Readonly<CPdfFieldOption>) => string | undefined): boolean =>
    indexes?.length === chosenValues.length &&
    indexes.every((index, i) => options[index] && textOf(options[index]) === chosenValues[i])
  if (indexes && matches(exportValueOf)) return indexes
  const found = indexesOfValues(options, values ?? (value === '' ? [] : [value]))
  // Some programs write the text of an option as its value.
  return indexes && found.length === 0 && matches(({ text }) => text) ? indexes : found
}
