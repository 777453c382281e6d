/** What files call the fonts that every program has. */
const families: readonly (readonly [RegExp, string])[] = [
  [/^(?:helv|arial)/i, 'Arial'],
  [/^(?:cour|cobo)/i, 'Courier New'],
  [/^(?:times|tiro|tibo|tiit)/i, 'Times New Roman'],
]

/** Undefined for any other font. */
export const standardFamily = (name: string): string | undefined =>
  families.find(([pattern]) => pattern.test(name))?.[1]
