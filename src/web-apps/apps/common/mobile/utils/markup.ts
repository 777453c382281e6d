const entities = new Map([
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['"', '&quot;'],
  ["'", '&#39;'],
])

/** Returns markup that shows the text. */
export function htmlEncode(text: string): string {
  return text.replace(/[&<>"']/g, character => entities.get(character) ?? character)
}
