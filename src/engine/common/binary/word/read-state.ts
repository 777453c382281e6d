import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { SharedReading } from '../../base/records/forms'
import { BinaryCommonReader } from '../../base/records/type-length-records'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { Document } from '../../../word/document/document'
import type { CHeaderFooterPart } from '../../../word/sections/header-footer-part'
import type { CNoteContent } from '../../../word/sections/notes/note-content'
import type { Table } from '../../../word/tables/table'
import type { ParagraphItem } from '../../../word/text/item-contract'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import type { CRunProps } from '../../../word/text/props/run-props'
import { type IdTranslation, paragraphPropsWithIds, runPropsWithIds } from './file-ids'
import { storedParagraphProps } from './paragraph-props'
import { storedRunProps } from './run-props'
import type { CollectedPart } from './save-context'

export interface ReadOptions {
  /** The payload is text that was copied. */
  readonly paste?: boolean
  /** The document is compared with another one: what was changed in it and not yet accepted is left out. */
  readonly compare?: boolean
}

/** What the reading of one payload has found so far. */
export class DocyReadState implements IdTranslation {
  readonly document: Document
  readonly stream: BinaryStreamReader
  readonly reader: BinaryCommonReader
  readonly isPaste: boolean
  readonly isComparison: boolean
  /** Comparison has left out changes that nobody had accepted. */
  hasTrackedChanges = false
  /** Some drawings are only kept as they are. */
  hasUnreadDrawings = false

  /** What the document calls what the file names. */
  readonly styleIds = new Map<string, string>()
  readonly listIds = new Map<string, string>()
  readonly commentIds = new Map<number, string>()
  /** Comments whose range has begun or ended. */
  readonly rangedComments = new Set<string>()
  readonly footnotes = new Map<number, CNoteContent>()
  readonly endnotes = new Map<number, CNoteContent>()
  /** The one whose text is being read. */
  currentNote: CNoteContent | undefined = undefined
  /** Headers and footers to which a section has referred. */
  readonly referredParts = new Set<CHeaderFooterPart>()
  /** Notes to which a reference was read: a second one gets a copy. */
  readonly referredNotes = new Set<CNoteContent>()
  /** The end of a bookmark has no name in files. */
  readonly bookmarkNames = new Map<string, string>()
  readonly tables: Table[] = []
  /** The cells whose texts stand elsewhere, by the numbers of these. */
  readonly deepTexts = new Map<number, CBlockContainer>()
  /** What stood between rows or cells: the next paragraph begins with it. */
  pendingMarks: ParagraphItem[] = []
  readonly headers: CollectedPart[] = []
  readonly footers: CollectedPart[] = []
  /** How many elements the main text has in the file. */
  elementCount = 0
  /** The last paragraph of copied text was copied with its mark. */
  isLastMarkCopied = true

  readonly runFormats = new SharedReading<CRunProps>({
    read: (stream, length) => runPropsWithIds(storedRunProps.read(stream, length), this),
  })
  readonly paragraphFormats = new SharedReading<CParagraphProps>({
    read: (stream, length) => paragraphPropsWithIds(storedParagraphProps.read(stream, length), this),
  })

  constructor(document: Document, stream: BinaryStreamReader, { paste = false, compare = false }: ReadOptions = {}) {
    this.document = document
    this.stream = stream
    this.reader = new BinaryCommonReader(stream)
    this.isPaste = paste
    this.isComparison = compare
  }

  style(idInFile: string): string | undefined {
    return this.styleIds.get(idInFile)
  }

  list(number: string): string | undefined {
    return this.listIds.get(number)
  }
}
