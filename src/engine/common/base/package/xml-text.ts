const entities: ReadonlyMap<string, string> = new Map([
  ['lt', '<'],
  ['gt', '>'],
  ['amp', '&'],
  ['quot', '"'],
  ['apos', "'"],
])

/** An entity, a character by its number, or a UTF-16 unit that XML itself cannot hold. */
const escapes = /&(?:(lt|gt|amp|quot|apos)|#(\d+|x[\dA-Fa-f]+));|_x([\dA-Fa-f]{4})_/g

/** Resolves the five entities and `_xHHHH_`, which is all that our own writers use. Numeric references stay. */
export function unescapeXmlText(text: string): string {
  return replaceEscapes(text, (_number, reference) => reference)
}

/** Resolves numeric references as well, as the XML of other programs needs it. */
export function decodeXmlText(text: string): string {
  return replaceEscapes(text, (number, reference) => {
    // With a zero in front, "x41" is a number of the language.
    const codePoint = Number(`0${number}`)
    return codePoint > 0 && codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : reference
  })
}

function replaceEscapes(text: string, resolve: (number: string, reference: string) => string): string {
  if (!text.includes('&') && !text.includes('_x')) return text
  return text.replace(escapes, (escape: string, entity?: string, number?: string, unit?: string) => {
    if (number !== undefined) return resolve(number, escape)
    return unit === undefined ? (entities.get(entity ?? '') ?? escape) : String.fromCharCode(parseInt(unit, 16))
  })
}

/** XML writes true as "1" or "true", and in places as "on". */
export function parseXmlBool(text: string): boolean {
  return text === '1' || text === 'true' || text === 'on'
}
