/** A column of an extended chart: what stands below it, and how high it is. */
export interface ColumnItem {
  readonly text: string
  readonly value: number
}

/** Values with equal texts are added up, in the order in which the texts first appear. */
export function sumCategories(values: Iterable<readonly [text: string, value: number]>): readonly ColumnItem[] {
  const sums = new Map<string, number>()
  for (const [text, value] of values) sums.set(text, (sums.get(text) ?? 0) + value)
  return Array.from(sums, ([text, value]) => ({ text, value }))
}
