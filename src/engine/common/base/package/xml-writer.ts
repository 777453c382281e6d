import type { MemoryStream } from '../memory-stream'
import { writeXmlAttributeText } from '../xml-escapes'

/** Writes markup as it is: the XML declaration, names of namespaces. Text content goes through `writeXmlContent`. */
export function writeXmlText(stream: MemoryStream, markup: string): void {
  stream.writeUtf8(markup)
}

/** Begins a start tag. Attributes follow, then `writeXmlAttributesEnd`. */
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

/** Ends a start tag. An empty element ends with it and has no `writeXmlNodeEnd`. */
export function writeXmlAttributesEnd(stream: MemoryStream, isEmpty = false): void {
  writeXmlText(stream, isEmpty ? '/>' : '>')
}

export function writeXmlNodeEnd(stream: MemoryStream, name: string): void {
  writeXmlText(stream, `</${name}>`)
}
