/** A document of plain lines of text, and its payload. */
import { RecordedList } from '../../base/history/content-change'
import { objectRegistry, type RegisteredObject } from '../../base/object-registry'
import { utf8Decode } from '../../base/utf8'
import type { DocumentCodec } from '../document-io/document-codecs'
import type { DocumentKind, PayloadSignature } from '../document-io/format-of-bytes'

export class LinesDocument implements RegisteredObject {
  readonly id = objectRegistry.newId()
  lines: string[] = []

  constructor() {
    objectRegistry.register(this)
  }
}

/** Change numbers, at the end of the ground floor's block. */
const LineChange = { Add: 990, Remove: 991 } as const

const lineList = new RecordedList<LinesDocument, string>({
  addType: LineChange.Add,
  removeType: LineChange.Remove,
  isTarget: object => object instanceof LinesDocument,
  items: document => document.lines,
  form: { write: (stream, line) => stream.writeString(line), read: stream => stream.readString() },
})

/**
 * The line is replaced by a removal and an insertion at the same index, the two kinds of change
 * that the list knows. The order matters: if the new text were inserted first, the old line would
 * move to index + 1 and the removal would take out the new text.
 */
export function replaceLine(document: LinesDocument, index: number, text: string): void {
  lineList.remove(document, index)
  lineList.insert(document, index, [text])
}

const signatures: Record<DocumentKind, PayloadSignature> = { word: 'DOCY', cell: 'XLSY', slide: 'PPTY' }

/** The payload holds the signature, a version and the number of bytes that follow, then the lines as UTF-8. */
export function linesCodec(kind: DocumentKind, document: LinesDocument): DocumentCodec {
  const signature = signatures[kind]
  return {
    kind,
    signature,
    read(bytes) {
      // Signature, version and separators take 9 bytes, so the first 24 bytes have room for a
      // length of up to 15 digits. Without a match, the header stays empty and the next check
      // throws.
      const [header = '', length] = /^\w{4};v0;(\d+);/.exec(String.fromCharCode(...bytes.subarray(0, 24))) ?? []
      const text = bytes.subarray(header.length)
      if (!header || text.length !== Number(length)) throw new Error('The payload is not whole')
      // Even an empty text gives one empty line, so a document that has been read has at least one
      // line to type into.
      document.lines = utf8Decode(text).split('\n')
    },
    write() {
      const text = new TextEncoder().encode(document.lines.join('\n'))
      // The length counts UTF-8 bytes, not characters. The lines "ä" and "b" make 4 bytes, so a
      // text document starts with "DOCY;v0;4;".
      const header = new TextEncoder().encode(`${signature};v0;${text.length};`)
      const bytes = new Uint8Array(header.length + text.length)
      bytes.set(header)
      bytes.set(text, header.length)
      return bytes
    },
  }
}
