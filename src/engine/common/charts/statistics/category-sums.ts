/** A column of an extended chart, with the text below it and its height. */
export interface ColumnItem {
  readonly text: string
  readonly value: number
}

/** Adds up the values with equal texts, in the order in which the texts first appear. */
export function sumCategories(values: Iterable<readonly [text: string, value: number]>): readonly ColumnItem[] {
  const sums = new Map<string, number>()
  for (const [text, value] of values) sums.set(text, (sums.get(text) ?? 0) + value)
  return Array.from(sums, ([text, value]) => ({ text, value }))
}
