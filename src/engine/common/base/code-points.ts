/** The characters of a text as numbers; a lone half of a surrogate pair stands for itself. */
export function codePointsOf(text: string): number[] {
  return Array.from(text, character => character.codePointAt(0)!)
}
