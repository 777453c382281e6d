import type { MemoryStream } from '../memory-stream'
import {
  writeXmlAttributesEnd,
  writeXmlAttributeString,
  writeXmlNodeEnd,
  writeXmlNodeStart,
  writeXmlText,
} from './xml-writer'

const namespace = 'http://schemas.openxmlformats.org/package/2006/content-types'

/** The part `[Content_Types].xml`, which lists the content types of all parts in a package. */
export class ContentTypesPart {
  /** Content types by file extension. */
  readonly Default = new Map<string, string>()
  /** Content types by part name, for parts whose type differs from that of their extension. */
  readonly Override = new Map<string, string>()

  write(stream: MemoryStream): void {
    writeXmlText(stream, '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n')
    writeXmlNodeStart(stream, 'Types')
    writeXmlText(stream, ` xmlns="${namespace}"`)
    writeXmlAttributesEnd(stream)
    writeEntries(stream, 'Default', 'Extension', this.Default)
    writeEntries(stream, 'Override', 'PartName', this.Override)
    writeXmlNodeEnd(stream, 'Types')
  }
}

function writeEntries(stream: MemoryStream, element: string, key: string, types: ReadonlyMap<string, string>): void {
  for (const [name, contentType] of types) {
    writeXmlNodeStart(stream, element)
    writeXmlAttributeString(stream, key, name)
    writeXmlAttributeString(stream, 'ContentType', contentType)
    writeXmlAttributesEnd(stream, true)
  }
}
