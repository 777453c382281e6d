import { CBlockContainer } from '../../blocks/block-container'
import type { ContainerOwner } from '../../blocks/container-owner'
import type { TextPlace } from '../../text/paragraph/text-walk'
import type { SectionsDocument } from '../sections-document'

/** Holds the text of one note: it alone can say where that stands. */
export class NoteOwner implements ContainerOwner {
  readonly containerKind = 'note'
  readonly id: string
  readonly document: SectionsDocument
  /** Where the text refers to the note. */
  reference: TextPlace | undefined = undefined
  firstPage = 0

  constructor(document: SectionsDocument, id: string) {
    this.document = document
    this.id = id
  }

  get outerContainer(): CBlockContainer {
    return this.document.body
  }

  absolutePage(page: number): number {
    return this.firstPage + page
  }

  getNoteReference(): TextPlace | undefined {
    return this.reference
  }

  onContentChanged(): void {}
}

/** The text of a footnote or an endnote. */
export class CNoteContent extends CBlockContainer {}
