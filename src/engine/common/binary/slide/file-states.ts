/** State that the modules of this folder share while one presentation is written or read. */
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
  /** Authors of the comments that have been written so far. */
  readonly authors: CommentAuthors
}

export interface SlideReadState {
  readonly presentation: CPresentation
  readonly stream: BinaryStreamReader
  readonly drawings: DrawingContentLoader
  /** Names of comment authors by their numbers in the file. */
  readonly authorNames: ReadonlyMap<number, string>
  /** Functions that each read a page whose code isn't loaded yet. They throw `NeedsCode` until it is. */
  readonly waiting: (() => void)[]
}
