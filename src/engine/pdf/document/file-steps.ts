import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { Change } from '../../common/base/history/change'
import { makeChange } from '../../common/base/history/history'
import { registerChange } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { PdfDFH } from './pdf-dfh'
import type { CPdfDocument } from './pdf-document'

type Bytes = Uint8Array<ArrayBuffer>

/**
 * Replaces the bytes of the open file. The new file has the same pages, and may have more after them. Undo restores the
 * exact old bytes. Files are large, so the change doesn't store the bytes that both versions begin with.
 */
class FileChange implements Change<CPdfDocument> {
  readonly type = PdfDFH.File
  readonly target: CPdfDocument
  /** Number of bytes at the beginning that are the same in both versions. */
  private shared = 0
  private before: Bytes
  private now: Bytes
  /** Whether the new file lacks content that nobody may read again. */
  private isRedacted: boolean

  constructor(target: CPdfDocument, before: Bytes, now: Bytes, isRedacted = false) {
    this.target = target
    this.isRedacted = isRedacted
    while (this.shared < before.length && before[this.shared] === now[this.shared]) this.shared++
    this.before = before.slice(this.shared)
    this.now = now.slice(this.shared)
  }

  undo(): void {
    this.replaceEnd(this.before, -1)
  }

  redo(): void {
    this.replaceEnd(this.now, 1)
  }

  private replaceEnd(end: Bytes, steps: 1 | -1): void {
    const { file } = this.target
    if (!file) return
    if (this.isRedacted) file.redactions += steps
    const bytes = new Uint8Array(this.shared + end.length)
    bytes.set(file.bytes.subarray(0, this.shared))
    bytes.set(end, this.shared)
    file.replace(bytes)
  }

  writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.shared)
    for (const bytes of [this.before, this.now]) {
      stream.writeInt32(bytes.length)
      stream.writeBytes(bytes)
    }
    stream.writeBool(this.isRedacted)
  }

  readBody(stream: BinaryStreamReader): void {
    const read = (): Bytes => new Uint8Array(stream.readBytes(stream.readUInt32()))
    this.shared = stream.readUInt32()
    this.before = read()
    this.now = read()
    this.isRedacted = stream.readBool()
  }
}

registerChange(
  PdfDFH.File,
  (document: CPdfDocument) => new FileChange(document, new Uint8Array(), new Uint8Array()),
  object => 'changedObjects' in object,
)

/**
 * Replaces the bytes of the open file. `isRedacted` says whether they lack content that nobody may read again. Must be
 * called in an action.
 */
export function replaceFile(document: CPdfDocument, bytes: Bytes, isRedacted = false): void {
  if (document.file) makeChange(new FileChange(document, document.file.bytes, bytes, isRedacted))
}
