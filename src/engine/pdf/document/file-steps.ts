import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { Change } from '../../common/base/history/change'
import { makeChange } from '../../common/base/history/history'
import { registerChange } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { PdfDFH } from './pdf-dfh'
import type { CPdfDocument } from './pdf-document'

type Bytes = Uint8Array<ArrayBuffer>

/** Another file has taken the place of the open one, with the same pages, and perhaps others behind them. Undo puts the very bytes back. */
class FileChange implements Change<CPdfDocument> {
  readonly type = PdfDFH.File
  readonly target: CPdfDocument
  private before: Bytes
  private now: Bytes

  constructor(target: CPdfDocument, before: Bytes, now: Bytes) {
    this.target = target
    this.before = before
    this.now = now
  }

  undo(): void {
    this.target.file?.replace(this.before)
  }

  redo(): void {
    this.target.file?.replace(this.now)
  }

  writeBody(stream: MemoryStream): void {
    for (const bytes of [this.before, this.now]) {
      stream.writeInt32(bytes.length)
      stream.writeBytes(bytes)
    }
  }

  readBody(stream: BinaryStreamReader): void {
    const read = (): Bytes => new Uint8Array(stream.readBytes(stream.readUInt32()))
    this.before = read()
    this.now = read()
  }
}

registerChange(
  PdfDFH.File,
  (document: CPdfDocument) => new FileChange(document, new Uint8Array(), new Uint8Array()),
  object => 'changedObjects' in object,
)

/** Part of a step. */
export function replaceFile(document: CPdfDocument, bytes: Bytes): void {
  if (document.file) makeChange(new FileChange(document, document.file.bytes, bytes))
}
