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
  /** Whether the payload is copied text. */
  readonly paste?: boolean
  /**
   * Whether the document is read to be compared with another one. Table rows that were added or removed as tracked
   * changes are then left out. Cells and equations are read without their tracked changes.
   */
  readonly compare?: boolean
}

/** State of reading one payload, with everything found so far. */
export class DocyReadState implements IdTranslation {
  readonly document: Document
  readonly stream: BinaryStreamReader
  readonly reader: BinaryCommonReader
  readonly isPaste: boolean
  readonly isComparison: boolean
  /** Whether tracked changes were left out for a comparison. */
  hasTrackedChanges = false
  /** Whether there are drawings that were not read and will be saved again unchanged. */
  hasUnreadDrawings = false

  /** Ids of styles in the document, by their ids in the file. */
  readonly styleIds = new Map<string, string>()
  /** Ids of lists in the document, by their numbers in the file. */
  readonly listIds = new Map<string, string>()
  /** Ids of comments in the document, by their numbers in the file. */
  readonly commentIds = new Map<number, string>()
  /** Ids of comments whose range has begun or ended. */
  readonly rangedComments = new Set<string>()
  readonly footnotes = new Map<number, CNoteContent>()
  readonly endnotes = new Map<number, CNoteContent>()
  /** The note whose text is being read. */
  currentNote: CNoteContent | undefined = undefined
  /** Headers and footers that a section refers to. */
  readonly referredParts = new Set<CHeaderFooterPart>()
  /** Notes to which a reference has been read. Another reference to the same note gets a copy. */
  readonly referredNotes = new Set<CNoteContent>()
  /** Names of bookmarks by their ids in the file, where the end of a bookmark has no name. */
  readonly bookmarkNames = new Map<string, string>()
  readonly tables: Table[] = []
  /** Contents of cells whose text is stored separately, by the number of that text. */
  readonly deepTexts = new Map<number, CBlockContainer>()
  /** Marks that were found between table rows or cells. The next paragraph begins with them. */
  pendingMarks: ParagraphItem[] = []
  readonly headers: CollectedPart[] = []
  readonly footers: CollectedPart[] = []
  /** Number of elements that the main text has in the file. */
  elementCount = 0
  /** Whether the last paragraph of copied text was copied with its mark. */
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
