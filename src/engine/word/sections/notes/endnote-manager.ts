import type { RendererBase } from '../../../common/graphics/renderer-base'
import { drawColumn } from '../../blocks/container-drawing'
import { RunElementKind } from '../../text/item-contract'
import type { CSectionProps } from '../section-props'
import type { SectionsDocument } from '../sections-document'
import { placeEndnotes, type EndnoteColumn, type EndnotePart, type NoteArea } from './endnote-placement'
import type { CNoteContent } from './note-content'
import { sectionOfReference } from './note-numbers'
import type { SelectableNotes } from './note-selection'
import { columnAt } from './notes-at-point'
import { NotesSeparator } from './separator-element'

/** Places the endnotes of a document after the text of each section, or after the whole text. */
export class CEndnoteManager implements SelectableNotes {
  readonly document: SectionsDocument
  current: CNoteContent | undefined = undefined
  selectedFrom: CNoteContent | undefined = undefined
  /** Columns of notes after each section. */
  private readonly columns = new WeakMap<CSectionProps, readonly EndnoteColumn[]>()
  private readonly separator: NotesSeparator

  constructor(document: SectionsDocument) {
    this.document = document
    this.separator = new NotesSeparator(document, RunElementKind.NoteSeparator)
  }

  get notes(): readonly CNoteContent[] {
    return this.document.noteList.endnotes.contents
  }

  /** Whether endnotes follow their own section instead of the whole text. */
  get followSections(): boolean {
    return this.document.lastSection.settings.endnotePr.pos === 'sectEnd'
  }

  /** Returns the notes that are placed after a section, which is given by its index. */
  notesBehind(section: number): readonly CNoteContent[] {
    const { document, notes } = this
    const isLast = section === document.sections.count - 1
    if (!this.followSections) return isLast ? notes : []
    return document.noteList.endnotes.referred
      .filter(({ reference }) => sectionOfReference(document, reference) === section)
      .map(({ note }) => note)
  }

  /**
   * Places the notes of a section after its last line. Returns the last column that they use, or undefined if there are
   * none.
   */
  place(index: number, first: NoteArea, next: (area: NoteArea) => NoteArea): EndnoteColumn | undefined {
    const notes = this.notesBehind(index)
    const { section } = this.document.sections.entries[index]!
    this.columns.delete(section)
    if (notes.length === 0) return undefined
    const columns = placeEndnotes(notes, first, next, ({ page, x, xLimit, y }) =>
      this.separator.layOut(page, x, y, xLimit - x),
    )
    this.columns.set(section, columns)
    return columns.at(-1)
  }

  private columnsOn(page: number): readonly EndnoteColumn[] {
    return this.document.sections.entries.flatMap(({ section }) =>
      (this.columns.get(section) ?? []).filter(column => column.page === page),
    )
  }

  /** Returns the parts of notes on a page, column by column. */
  partsOn(page: number): readonly EndnotePart[] {
    return this.columnsOn(page).flatMap(({ placed }) => placed)
  }

  drawPage(page: number, renderer: RendererBase): void {
    for (const { placed, hasSeparator, x, xLimit, y } of this.columnsOn(page)) {
      if (hasSeparator) this.separator.draw(page, x, y, xLimit - x, renderer)
      for (const { note, part } of placed) drawColumn(note, part, renderer)
    }
  }

  /** Returns the notes of all sections that are in the text column at a horizontal position, in mm. */
  private placedAt(x: number, page: number): readonly EndnotePart[] {
    return this.document.sections.entries.flatMap(({ section }) => {
      const withNotes = this.columns.get(section)?.filter(column => column.page === page) ?? []
      if (withNotes.length === 0) return []
      const columns = section.getColumns(page)
      const index = columns.indexOf(columnAt(columns, x)!)
      return withNotes.find(({ column }) => column === index)?.placed ?? []
    })
  }

  /**
   * Whether a point of a page, in mm, belongs to the endnotes. If they follow the whole text, everything below the top
   * of the first note in the column does.
   */
  isPointInArea(x: number, y: number, page: number): boolean {
    return this.placedAt(x, page).some(({ note, part }) => {
      const { top, bottom } = note.columns[part]!.bounds
      return top <= y && (!this.followSections || y <= bottom)
    })
  }

  /**
   * Returns the note at a point of a page, in mm: the last one in the column that begins above the point, or else the
   * first one.
   */
  noteAt(x: number, y: number, page: number): EndnotePart | undefined {
    const placed = this.placedAt(x, page)
    return placed.findLast(({ note, part }) => note.columns[part]!.bounds.top <= y) ?? placed[0]
  }
}
