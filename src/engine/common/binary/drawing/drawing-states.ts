/** What the modules of this folder hand on to each other while the drawings of one file are written or read. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import type { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { DrawingNumbers, NumberScope } from './drawing-ids'
import type { ReadPictureNames } from './image-references'
import type { ParagraphReader, ParagraphWriter } from './run-texts'

// Text boxes of documents hold everything that the document itself does: its format writes and reads them

type WriteTextBox = (text: CBlockContainer) => void
/** Reads up to the end of the stream. */
type ReadTextBox = (text: CBlockContainer) => void

/** The same for all drawings of a file. */
export interface SharedWriteState {
  readonly numbers: DrawingNumbers
  readonly paragraphs: ParagraphWriter
  /** Other kinds of documents may read it. */
  readonly isForClipboard: boolean
  readonly writeTextBox: WriteTextBox | undefined
  /** What the file calls a table style; missing: its id. */
  readonly nameTableStyle: ((id: string) => string | undefined) | undefined
}

export interface DrawingWriteState extends SharedWriteState {
  readonly stream: MemoryStream
  readonly writer: DrawingBinaryWriter
}

/** An end of a connector as the file has it. */
interface StoredTie {
  readonly connector: GraphicObjectBase
  readonly end: 'start' | 'end'
  readonly number: number
  readonly site: number
  readonly scope: NumberScope
}

/** The same for all drawings of a file. */
export interface SharedReadState {
  readonly numbers: DrawingNumbers
  readonly paragraphs: ParagraphReader
  readonly pictures: ReadPictureNames
  readonly ties: StoredTie[]
  /** The drawings stand in the text of a document, whose shapes hold such text themselves. */
  readonly isDocument: boolean
  readonly readTextBox: ReadTextBox | undefined
  readonly findTableStyle: ((nameInFile: string) => string | undefined) | undefined
}

export interface DrawingReadState extends SharedReadState {
  readonly stream: BinaryStreamReader
  readonly reader: DrawingBinaryReader
  readonly parent: DrawingParent | undefined
  /** How many groups hold what is being read. */
  depth: number
}
