import { xmlAttributeEntities, xmlTextEntities, type MemoryStream } from './memory-stream'

/** Writes text content of an XML element. Characters that XML can't contain are written as `_xHHHH_`. */
export function writeXmlContent(stream: MemoryStream, text: string): void {
  stream.writeUtf8(escaped(text, contentPattern, xmlTextEntities))
}

/**
 * Writes an attribute value for double quotes. Tabs, line breaks and characters that XML can't contain are written as
 * `_xHHHH_`.
 */
export function writeXmlAttributeText(stream: MemoryStream, text: string): void {
  stream.writeUtf8(escapedXmlAttribute(text))
}

/** Returns an attribute value for double quotes, escaped as in `writeXmlAttributeText`. */
export function escapedXmlAttribute(text: string): string {
  return escaped(text, attributePattern, xmlAttributeEntities)
}

const impossible = String.raw`\0-\x08\x0b-\x1f\ufffe\uffff\p{Surrogate}`
const contentPattern = escapePattern(impossible, "&'<>")
/** Attributes also need escapes for tabs and line breaks, because parsers turn these into spaces. */
const attributePattern = escapePattern(String.raw`${impossible}\t\n`, '&<>"')

/**
 * Returns a pattern for all characters that must be escaped, including underscores that would be read as the beginning
 * of an escape.
 */
function escapePattern(characters: string, marks: string): RegExp {
  return new RegExp(`[${characters}${marks}]|_(?=x[\\dA-Fa-f]{4}[_${characters}])`, 'gu')
}

function escaped(text: string, pattern: RegExp, entities: ReadonlyMap<number, string>): string {
  return text.replace(pattern, character => {
    const code = character.charCodeAt(0)
    return entities.get(code) ?? `_x${code.toString(16).toUpperCase().padStart(4, '0')}_`
  })
}
