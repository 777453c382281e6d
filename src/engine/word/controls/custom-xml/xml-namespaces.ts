import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'

/** Namespaces that an XML text declares, each with its last prefix. */
export class CXmlNamespaceMap {
  /** Namespace that was declared first. */
  first = ''
  private readonly prefixes = new Map<string, string>()
  private readonly uris = new Map<string, string>()

  /** Adds a declaration. Without a prefix, it is only used for `first`. */
  add(prefix: string, uri: string): void {
    if (uri !== '') this.first ||= uri
    if (prefix === '' || uri === '') return
    const before = this.prefixes.get(uri)
    if (before !== undefined) this.uris.delete(before)
    this.prefixes.set(uri, prefix)
    this.uris.set(prefix, uri)
  }

  prefixOf(uri: string): string | undefined {
    return this.prefixes.get(uri)
  }

  uriOf(prefix: string): string | undefined {
    return this.uris.get(prefix)
  }

  get all(): readonly string[] {
    return [...this.prefixes.keys()]
  }
}

/** Schemas that are listed for XML data. */
export class CCustomXmlSchemaList {
  private readonly uris: string[]

  constructor(uris: readonly string[] = []) {
    this.uris = [...uris]
  }

  get all(): readonly string[] {
    return [...this.uris]
  }

  /** Adds a schema. Returns false if it is blank or already in the list. */
  add(uri: string): boolean {
    if (uri.trim() === '' || this.uris.includes(uri)) return false
    this.uris.push(uri)
    return true
  }

  write(stream: MemoryStream): void {
    stream.writeInt32(this.uris.length)
    for (const uri of this.uris) stream.writeString(uri)
  }

  read(stream: BinaryStreamReader): this {
    for (let count = stream.available(stream.readUInt32()); count > 0 && !stream.damaged; count--) {
      this.uris.push(stream.readString())
    }
    return this
  }
}
