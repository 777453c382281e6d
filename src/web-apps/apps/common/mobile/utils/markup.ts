const entities = new Map([
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['"', '&quot;'],
  ["'", '&#39;'],
])

/** The text as markup that shows it. */
export function htmlEncode(text: string): string {
  return text.replace(/[&<>"']/g, character => entities.get(character) ?? character)
}
