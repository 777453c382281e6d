import type { MemoryStream } from './memory-stream'

/** Writes text content that reads back as `text`: `_xHHHH_` stands for each character that XML cannot hold. */
export function writeXmlContent(stream: MemoryStream, text: string): void {
  for (const character of escaped(text, textPattern)) stream.writeXmlTextChar(character.codePointAt(0) ?? 0)
}

/** The same for an attribute value between double quotes. */
export function writeXmlAttributeText(stream: MemoryStream, text: string): void {
  for (const character of escaped(text, attributePattern)) stream.writeXmlAttributeChar(character.codePointAt(0) ?? 0)
}

const impossible = String.raw`\0-\x08\x0b-\x1f\ufffe\uffff\p{Surrogate}`
const textPattern = escapePattern(impossible)
/** Parsers turn the tabs and line breaks of attributes into spaces. */
const attributePattern = escapePattern(String.raw`${impossible}\t\n`)

/** Finds the characters of a class, and each underscore that would begin an escape afterwards. */
function escapePattern(characters: string): RegExp {
  return new RegExp(`[${characters}]|_(?=x[\\dA-Fa-f]{4}[_${characters}])`, 'gu')
}

function escaped(text: string, pattern: RegExp): string {
  return text.replace(pattern, character => {
    const code = character.charCodeAt(0).toString(16).toUpperCase()
    return `_x${code.padStart(4, '0')}_`
  })
}
