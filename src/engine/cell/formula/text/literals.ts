/** Numbers and texts as formulas write them. */

const numberPatterns = {
  '.': /(?:\d+\.?\d*|\.\d+)(?:E[+-]?\d+)?/iy,
  ',': /(?:\d+,?\d*|,\d+)(?:E[+-]?\d+)?/iy,
}

/** The number that begins at `start`, without a sign, and its end. A number that is too large is none. */
export function scanNumber(text: string, start: number, decimalSeparator: string): [number, number] | undefined {
  const pattern = numberPatterns[decimalSeparator === ',' ? ',' : '.']
  pattern.lastIndex = start
  const found = pattern.exec(text)?.[0]
  if (found === undefined) return undefined
  const value = Number(found.replace(',', '.'))
  return Number.isFinite(value) ? [value, start + found.length] : undefined
}

/** The text in double quotes that begins at `start`, and its end; a quote inside is written twice. */
export function scanText(text: string, start: number): [string, number] | undefined {
  for (let end = text.indexOf('"', start + 1); end >= 0; end = text.indexOf('"', end + 1)) {
    if (text[end + 1] !== '"') return [text.slice(start + 1, end).replaceAll('""', '"'), end + 1]
    end++
  }
  return undefined
}

/** All digits that the number has. */
export function numberText(value: number, decimalSeparator: string): string {
  const text = String(value).toUpperCase()
  return decimalSeparator === '.' ? text : text.replace('.', decimalSeparator)
}

export function quotedText(value: string): string {
  return `"${value.replaceAll('"', '""')}"`
}
