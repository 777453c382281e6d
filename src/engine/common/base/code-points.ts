/** Returns the Unicode code points of a text. An unpaired surrogate is returned as it is. */
export function codePointsOf(text: string): number[] {
  return Array.from(text, character => character.codePointAt(0)!)
}
