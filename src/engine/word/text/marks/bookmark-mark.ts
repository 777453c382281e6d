import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { ofClass, registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { string } from '../../../common/base/records/records'
import { InlineDFH } from '../containers/inline-dfh'
import type { CopyOptions } from '../run/run-copy'
import { CTextMark, markChanges } from './text-mark'

interface BookmarkGiven {
  readonly bookmarkId: string
  readonly name: string
  readonly isStart: boolean
}

/** The start or end mark of a bookmark. Both marks have the bookmark's id. */
export class CParagraphBookmark extends CTextMark {
  readonly classNumber = InlineDFH.Bookmark
  readonly itemKind = 'bookmark'
  bookmarkId: string
  /** Name of the bookmark. Names that begin with "_" are not shown in lists. Changed by `bookmarkName`. */
  name: string
  isStart: boolean
  /**
   * Whether the mark can belong to a bookmark. False for an end mark without a start mark, and for a start mark that
   * follows another one with the same id without an end mark between them. Set by `pairBookmarks`.
   */
  isValid = true

  constructor({ bookmarkId, name, isStart }: BookmarkGiven, id?: string) {
    super(id)
    this.bookmarkId = bookmarkId
    this.name = name
    this.isStart = isStart
  }

  copy({ withBookmarks }: CopyOptions): CParagraphBookmark | undefined {
    return withBookmarks ? new CParagraphBookmark(this) : undefined
  }

  writeRecord(stream: MemoryStream): void {
    stream.writeString(this.bookmarkId)
    stream.writeString(this.name)
    stream.writeBool(this.isStart)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.bookmarkId = stream.readString()
    this.name = stream.readString()
    this.isStart = stream.readBool()
  }
}

registerObjectClass(InlineDFH.Bookmark, id => new CParagraphBookmark({ bookmarkId: '', name: '', isStart: true }, id))

/** Renames one mark. Both marks of a bookmark have its name. */
export const bookmarkName = recordedValue(InlineDFH.BookmarkName, string, {
  isTarget: ofClass(InlineDFH.Bookmark),
  get: (mark: CParagraphBookmark) => mark.name,
  put(mark, name: string | undefined) {
    mark.name = name ?? ''
  },
  after() {
    markChanges.count++
  },
})
