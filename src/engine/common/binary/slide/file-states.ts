/** What the modules of this folder hand on to each other while one presentation is written or read. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import type { CommentAuthors } from '../../../slide/model/comments/comment-records'
import type { CPresentation } from '../../../slide/model/presentation'
import type { DrawingContentLoader } from '../drawing/content-loader'
import type { DrawingContentWriter } from '../drawing/content-writer'

export interface SlideWriteState {
  readonly presentation: CPresentation
  readonly stream: MemoryStream
  readonly drawings: DrawingContentWriter
  /** Of the comments that have been written so far. */
  readonly authors: CommentAuthors
}

export interface SlideReadState {
  readonly presentation: CPresentation
  readonly stream: BinaryStreamReader
  readonly drawings: DrawingContentLoader
  /** By the numbers that the file has for them. */
  readonly authorNames: ReadonlyMap<number, string>
  /** Each reads a page for which code is still to come, and throws `NeedsCode` until that is there. */
  readonly waiting: (() => void)[]
}
