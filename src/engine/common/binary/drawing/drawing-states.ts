/** What the modules of this folder hand on to each other while the drawings of one file are written or read. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { DocumentMedia } from './document-media'
import { DrawingNumbers, type NumberScope } from './drawing-ids'
import { ParagraphReader, ParagraphWriter } from './run-texts'

export interface ContentOptions {
  /** The drawings stand in the text of a document, whose shapes hold such text themselves. */
  readonly isDocument?: boolean
  /** Copied drawings go into another document, which does not know this one's pictures by name. */
  readonly mode?: 'file' | 'clipboard'
  /** The pictures that stand in the document. */
  readonly media?: DocumentMedia
}

/** Text boxes of documents hold everything that the document itself does: its format writes and reads them. */
export interface TextBoxWriting {
  write(stream: MemoryStream, text: CBlockContainer): void
}

export interface TextBoxReading {
  /** Reads up to the end of the stream. */
  read(stream: BinaryStreamReader, text: CBlockContainer): void
}

/** Table styles have names in files that others know, too. */
export interface TableStyleNames {
  idInFile(id: string): string | undefined
  find(idInFile: string): string | undefined
}

export class DrawingWriteState {
  readonly stream: MemoryStream
  readonly writer: DrawingBinaryWriter
  readonly numbers: DrawingNumbers
  readonly paragraphs: ParagraphWriter
  readonly isForClipboard: boolean
  readonly textBoxes: TextBoxWriting | undefined
  readonly tableStyles: TableStyleNames | undefined

  constructor(stream: MemoryStream, shared: Omit<DrawingWriteState, 'stream' | 'writer'>) {
    this.stream = stream
    this.writer = new DrawingBinaryWriter(stream)
    this.numbers = shared.numbers
    this.paragraphs = shared.paragraphs
    this.isForClipboard = shared.isForClipboard
    this.textBoxes = shared.textBoxes
    this.tableStyles = shared.tableStyles
  }
}

/** An end of a connector as the file has it. */
export interface StoredTie {
  readonly connector: GraphicObjectBase
  readonly end: 'start' | 'end'
  readonly number: number
  readonly site: number
  readonly scope: NumberScope
}

export class DrawingReadState {
  readonly stream: BinaryStreamReader
  readonly reader: DrawingBinaryReader
  readonly parent: DrawingParent | undefined
  readonly numbers: DrawingNumbers
  readonly paragraphs: ParagraphReader
  readonly ties: StoredTie[]
  readonly isDocument: boolean
  readonly textBoxes: TextBoxReading | undefined
  readonly tableStyles: TableStyleNames | undefined
  /** How many groups hold what is being read. */
  depth = 0

  constructor(
    stream: BinaryStreamReader,
    parent: DrawingParent | undefined,
    shared: Omit<DrawingReadState, 'stream' | 'reader' | 'parent' | 'depth'>,
  ) {
    this.stream = stream
    this.reader = new DrawingBinaryReader(stream)
    this.parent = parent
    this.numbers = shared.numbers
    this.paragraphs = shared.paragraphs
    this.ties = shared.ties
    this.isDocument = shared.isDocument
    this.textBoxes = shared.textBoxes
    this.tableStyles = shared.tableStyles
  }
}
