/** State that the modules of this folder share while the drawings of one file are written or read. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import type { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { DrawingNumbers, NumberScope } from './drawing-ids'
import type { ReadPictureNames } from './image-references'
import type { ParagraphReader, ParagraphWriter } from './run-texts'

// Text boxes of documents can hold everything that a document can, so the document's own format writes and reads them.

type WriteTextBox = (text: CBlockContainer) => void
/** Reads a text box up to the end of the stream. */
type ReadTextBox = (text: CBlockContainer) => void

/** Writing state that is the same for all drawings of a file. */
export interface SharedWriteState {
  readonly numbers: DrawingNumbers
  readonly paragraphs: ParagraphWriter
  /** Whether the drawings are copied, so that other kinds of documents may read them. */
  readonly isForClipboard: boolean
  readonly writeTextBox: WriteTextBox | undefined
  /** Returns the name of a table style in the file. Without this function, the id of the style is used. */
  readonly nameTableStyle: ((id: string) => string | undefined) | undefined
}

export interface DrawingWriteState extends SharedWriteState {
  readonly stream: MemoryStream
  readonly writer: DrawingBinaryWriter
}

/** One end of a connector as stored in the file. */
interface StoredTie {
  readonly connector: GraphicObjectBase
  readonly end: 'start' | 'end'
  readonly number: number
  readonly site: number
  readonly scope: NumberScope
}

/** Reading state that is the same for all drawings of a file. */
export interface SharedReadState {
  readonly numbers: DrawingNumbers
  readonly paragraphs: ParagraphReader
  readonly pictures: ReadPictureNames
  readonly ties: StoredTie[]
  /** Whether the drawings are in the text of a document. Their shapes then contain document text too. */
  readonly isDocument: boolean
  readonly readTextBox: ReadTextBox | undefined
  readonly findTableStyle: ((nameInFile: string) => string | undefined) | undefined
}

export interface DrawingReadState extends SharedReadState {
  readonly stream: BinaryStreamReader
  readonly reader: DrawingBinaryReader
  readonly parent: DrawingParent | undefined
  /** Number of groups and charts around the drawing that is being read. */
  depth: number
}
