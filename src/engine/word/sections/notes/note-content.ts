import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import { CBlockContainer } from '../../blocks/block-container'
import type { ContainerOwner } from '../../blocks/container-owner'
import type { DocumentPart } from '../../text/fields/field-document'
import type { TextPlace } from '../../text/cursor/text-walk'
import type { CNoteElement } from '../../text/run/note-references'
import { SectionDFH } from '../section-dfh'
import type { SectionsDocument } from '../sections-document'

/** Connects the text of a note with its document and with the reference in the main text. */
export class NoteOwner implements ContainerOwner, DocumentPart {
  readonly containerKind = 'note'
  readonly id: string
  readonly document: SectionsDocument
  /** Reference to the note in the main text. `NoteList` sets it when it collects the notes. */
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
      text.partLayouts = []
      text.changeCount++
    }
    this.document.onNoteChanged(this)
  }
}

/** Layout of one part of a note, on one page. Lengths are in mm. */
export interface NotePart {
  readonly page: number
  readonly width: number
  /** Height that was available for the part. */
  readonly room: number
  /** Height that the part uses. */
  readonly height: number
  /** Whether the note continues after this part. */
  readonly isCut: boolean
  /** Whether not even the first line has room. */
  readonly isOutside: boolean
}

/** Text of a footnote or an endnote. */
export class CNoteContent extends CBlockContainer {
  override readonly classNumber = SectionDFH.Note
  declare owner: NoteOwner | undefined
  /** Layout of the note's parts. Empty if the note has changed since. */
  partLayouts: readonly NotePart[] = []
  /** Number of changes in the note so far. */
  changeCount = 0

  override pageOfColumn(column: number): number {
    return this.columns[column]?.page ?? this.startPage + column
  }
}

registerObjectClass(SectionDFH.Note, id => new CNoteContent(undefined, { id }))
