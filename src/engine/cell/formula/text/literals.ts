/** Reads and writes numbers and texts in formulas. */

const numberPatterns = {
  '.': /(?:\d+\.?\d*|\.\d+)(?:E[+-]?\d+)?/iy,
  ',': /(?:\d+,?\d*|,\d+)(?:E[+-]?\d+)?/iy,
}

/**
 * Returns the number that begins at `start`, without a sign, and its end. Returns undefined if there is none or it is
 * too large.
 */
export function scanNumber(text: string, start: number, decimalSeparator: string): [number, number] | undefined {
  const pattern = numberPatterns[decimalSeparator === ',' ? ',' : '.']
  pattern.lastIndex = start
  const found = pattern.exec(text)?.[0]
  if (found === undefined) return undefined
  const value = Number(found.replace(',', '.'))
  return Number.isFinite(value) ? [value, start + found.length] : undefined
}

/** Returns the text in double quotes that begins at `start`, and its end. Quotes inside the text are written twice. */
export function scanText(text: string, start: number): [string, number] | undefined {
  for (let end = text.indexOf('"', start + 1); end >= 0; end = text.indexOf('"', end + 1)) {
    if (text[end + 1] !== '"') return [text.slice(start + 1, end).replaceAll('""', '"'), end + 1]
    end++
  }
  return undefined
}

/** Writes a number with all of its digits. */
export function numberText(value: number, decimalSeparator: string): string {
  const text = String(value).toUpperCase()
  return decimalSeparator === '.' ? text : text.replace('.', decimalSeparator)
}

export function quotedText(value: string): string {
  return `"${value.replaceAll('"', '""')}"`
}
