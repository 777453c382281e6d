import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import { CBlockContainer } from '../../blocks/block-container'
import type { ContainerOwner } from '../../blocks/container-owner'
import type { DocumentPart } from '../../text/fields/field-document'
import type { TextPlace } from '../../text/cursor/text-walk'
import type { CNoteElement } from '../../text/run/note-references'
import { SectionDFH } from '../section-dfh'
import type { SectionsDocument } from '../sections-document'

/** Holds the text of one note: it alone can say where that stands. */
export class NoteOwner implements ContainerOwner, DocumentPart {
  readonly containerKind = 'note'
  readonly id: string
  readonly document: SectionsDocument
  /** Stands in the main text. Whoever lists the notes finds it. */
  reference: CNoteElement | undefined = undefined

  constructor(document: SectionsDocument, id: string) {
    this.document = document
    this.id = id
  }

  get kind(): 'footnote' | 'endnote' {
    return this.reference?.ofFootnote === false ? 'endnote' : 'footnote'
  }

  get outerContainer(): CBlockContainer {
    return this.document.body
  }

  getNoteReference(): TextPlace | undefined {
    const { run } = this.reference ?? {}
    return run && this.reference && { run, position: run.elements.indexOf(this.reference) }
  }

  onContentChanged(text: CBlockContainer): void {
    if (text instanceof CNoteContent) {
      text.stands = []
      text.changeCount++
    }
    this.document.onNoteChanged(this)
  }
}

/** How a page of a note was laid out. Lengths are in mm. */
export interface NotePart {
  readonly page: number
  readonly width: number
  /** What there was for it, and what it has taken. */
  readonly room: number
  readonly height: number
  /** The note goes on behind this part. */
  readonly isCut: boolean
  /** Not even the first line has room. */
  readonly isOutside: boolean
}

/** The text of a footnote or an endnote. */
export class CNoteContent extends CBlockContainer {
  override readonly classNumber = SectionDFH.Note
  declare owner: NoteOwner | undefined
  /** Its parts, as long as nothing in the note has changed. */
  stands: readonly NotePart[] = []
  /** How often something in the note has changed. */
  changeCount = 0

  override absolutePage(page: number): number {
    return this.pages[page]?.page ?? this.startPage + page
  }
}

registerObjectClass(SectionDFH.Note, id => new CNoteContent(undefined, { id }))
