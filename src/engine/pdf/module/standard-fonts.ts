/** Families of the standard fonts, with a pattern for the names that files use. */
const families: readonly (readonly [RegExp, string])[] = [
  [/^(?:helv|hebo|arial)/i, 'Arial'],
  [/^(?:cour|cobo)/i, 'Courier New'],
  [/^(?:times|tiro|tibo|tiit)/i, 'Times New Roman'],
]

/** Returns the family of a standard font, or undefined for any other font. */
export const standardFamily = (name: string): string | undefined =>
  families.find(([pattern]) => pattern.test(name))?.[1]
