import { xmlAttributeEntities, xmlTextEntities, type MemoryStream } from './memory-stream'

/** Writes text content that reads back as `text`: `_xHHHH_` stands for each character that XML cannot hold. */
export function writeXmlContent(stream: MemoryStream, text: string): void {
  stream.writeUtf8(escaped(text, contentPattern, xmlTextEntities))
}

/** The same for an attribute value between double quotes. */
export function writeXmlAttributeText(stream: MemoryStream, text: string): void {
  stream.writeUtf8(escapedXmlAttribute(text))
}

/** For whoever puts markup together before it is written. */
export function escapedXmlAttribute(text: string): string {
  return escaped(text, attributePattern, xmlAttributeEntities)
}

const impossible = String.raw`\0-\x08\x0b-\x1f\ufffe\uffff\p{Surrogate}`
const contentPattern = escapePattern(impossible, "&'<>")
/** Parsers turn the tabs and line breaks of attributes into spaces. */
const attributePattern = escapePattern(String.raw`${impossible}\t\n`, '&<>"')

/** Finds the characters that become an escape or an entity, and each underscore that would begin an escape afterwards. */
function escapePattern(characters: string, marks: string): RegExp {
  return new RegExp(`[${characters}${marks}]|_(?=x[\\dA-Fa-f]{4}[_${characters}])`, 'gu')
}

function escaped(text: string, pattern: RegExp, entities: ReadonlyMap<number, string>): string {
  return text.replace(pattern, character => {
    const code = character.charCodeAt(0)
    return entities.get(code) ?? `_x${code.toString(16).toUpperCase().padStart(4, '0')}_`
  })
}
