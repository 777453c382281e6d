import type { MemoryStream } from '../memory-stream'
import { writeXmlAttributeText } from '../xml-escapes'

/** Writes markup unchanged, such as the XML declaration or namespace names. For text content, use `writeXmlContent`. */
export function writeXmlText(stream: MemoryStream, markup: string): void {
  stream.writeUtf8(markup)
}

/** Begins a start tag. Write its attributes next, then call `writeXmlAttributesEnd`. */
export function writeXmlNodeStart(stream: MemoryStream, name: string): void {
  writeXmlText(stream, `<${name}`)
}

export function writeXmlAttributeString(stream: MemoryStream, name: string, value: string): void {
  writeXmlText(stream, ` ${name}="`)
  writeXmlAttributeText(stream, value)
  writeXmlText(stream, '"')
}

export function writeXmlAttributeBool(stream: MemoryStream, name: string, value: boolean): void {
  writeXmlAttributeString(stream, name, value ? '1' : '0')
}

export function writeXmlAttributeNumber(stream: MemoryStream, name: string, value: number): void {
  writeXmlAttributeString(stream, name, String(value))
}

/** Ends a start tag. If `isEmpty` is true, this also ends the element, and `writeXmlNodeEnd` must not be called. */
export function writeXmlAttributesEnd(stream: MemoryStream, isEmpty = false): void {
  writeXmlText(stream, isEmpty ? '/>' : '>')
}

export function writeXmlNodeEnd(stream: MemoryStream, name: string): void {
  writeXmlText(stream, `</${name}>`)
}
