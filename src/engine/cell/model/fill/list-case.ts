/**
 * The place of a text in a list, or -1. A text of mixed letters is looked up in the form that it was probably meant to have:
 * "MOnday" as "MONDAY", "mONDAY" as "monday", "MonDay" as "Monday".
 */
export function findInListByCase(list: readonly string[], text: string): number {
  return list.indexOf(caseFormOf(text))
}

function caseFormOf(text: string): string {
  const [lower, upper] = [text.toLowerCase(), text.toUpperCase()]
  if (text === lower || text === upper) return text
  const [first = ''] = text
  const start = text.slice(0, first.length + 1)
  if (first === first.toLowerCase()) return lower
  if (start === start.toUpperCase()) return upper
  return first + lower.slice(first.length)
}
