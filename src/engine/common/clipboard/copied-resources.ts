/** Adds what pasted text uses to the document into which it is pasted. */
import { copyElements } from '../../word/blocks/element-controls'
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CBlockContainer } from '../../word/blocks/block-container'
import type { Document } from '../../word/document/document'
import { drawnTexts } from '../../word/document/document-texts'
import { createNote } from '../../word/sections/notes/note-copies'
import { CNoteContent } from '../../word/sections/notes/note-content'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { CListDefinition } from '../../word/text/numbering/list-definition'
import { CListInstance } from '../../word/text/numbering/list-instance'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { listRef, type CListRef } from '../../word/text/props/list-ref'
import { CNoteElement } from '../../word/text/run/note-references'
import type { CopyOptions } from '../../word/text/run/run-copy'
import { CWordStyleProps } from '../../word/text/styles/style-props'
import { WordStyle } from '../../word/text/styles/word-style'

/** Returns `content`, followed by the content of its notes and of the texts in its drawings. */
export function withOtherTexts(content: readonly BlockElement[]): readonly BlockElement[] {
  const withNotes = [...content, ...notesOf(content).flatMap(note => note.content)]
  return [...withNotes, ...drawnTexts({ content: withNotes }).flatMap(text => text.content)]
}

/** Returns the notes to which the text refers. */
function notesOf(content: readonly BlockElement[]): readonly CNoteContent[] {
  const notes: CNoteContent[] = []
  for (const paragraph of paragraphsOf({ content })) {
    for (const { elements, holdsNotes } of runsOf(paragraph)) {
      if (!holdsNotes) continue
      for (const element of elements) {
        if (element instanceof CNoteElement && element.isReference && element.note instanceof CNoteContent) {
          notes.push(element.note)
        }
      }
    }
  }
  return notes
}

/**
 * Adds the styles that the text uses and `target` lacks. Returns the ids of the styles in `target` by their ids in
 * `source`.
 */
export function addUsedStyles(
  source: Document,
  target: Document,
  content: readonly BlockElement[],
  lists: CopiedLists,
): ReadonlyMap<string, string> {
  const styles = new CopiedStyles(source, target, content)
  for (const style of styles.added) style.props = withLists(style.props, lists)
  for (const style of styles.added) target.styles.add(style)
  return styles.ids
}

/**
 * The styles that pasted text adds to a document. Styles are matched by name: a style that the target document already
 * has is not changed.
 */
class CopiedStyles {
  /** Ids of the styles in the target document, by their ids in the source document. */
  readonly ids = new Map<string, string>()
  /** Copies of missing styles, which aren't part of a document yet. */
  readonly added: WordStyle[] = []

  constructor({ styles }: Document, target: Document, content: readonly BlockElement[]) {
    for (const { id, props } of styles.items) {
      const known = props.Name === undefined ? undefined : target.styles.findIdByName(props.Name)
      if (known !== undefined) this.ids.set(id, known)
    }
    const missing: WordStyle[] = []
    for (const id of usedStyles(content)) {
      for (const style of styles.chainOf(styles.get(id))) {
        if (this.ids.has(style.id) || missing.includes(style)) continue
        missing.push(style)
      }
    }
    for (const style of missing) {
      const copy = new WordStyle(new CWordStyleProps())
      this.ids.set(style.id, copy.id)
      this.added.push(copy)
    }
    missing.forEach(({ props }, i) => {
      const copy = props.copy()
      for (const name of ['BasedOn', 'Next', 'Link'] as const) {
        const id = props[name]
        copy[name] = id === undefined ? undefined : this.ids.get(id)
      }
      this.added[i]!.props = copy.share()
    })
  }
}

function usedStyles(content: readonly BlockElement[]): ReadonlySet<string> {
  const used = new Set<string>()
  const add = (id: string | undefined): void => {
    if (id !== undefined) used.add(id)
  }
  const addTables = (elements: readonly BlockElement[]): void => {
    for (const element of elements) {
      if (element instanceof Table) add(element.styleId)
      for (const { content: inner } of element.getContainers()) addTables(inner)
    }
  }
  addTables(content)
  for (const paragraph of paragraphsOf({ content })) {
    add(paragraph.pr.PStyle)
    for (const run of runsOf(paragraph)) {
      add(run.pr.RStyle)
    }
  }
  return used
}

/**
 * Returns the id of the list in the target document that the pasted list `id` continues, or undefined if there is none.
 */
type FindList = (id: string, definition: CListDefinition) => string | undefined

/** Maps the lists of pasted text to lists of the target document, and adds missing ones. */
export class CopiedLists {
  private readonly source: Document
  private readonly target: Document
  private readonly findKnown: FindList
  private readonly lists = new Map<string, string>()
  private readonly definitions = new Map<string, string>()

  constructor(source: Document, target: Document, findKnown: FindList) {
    this.source = source
    this.target = target
    this.findKnown = findKnown
  }

  referenceFor(reference: Readonly<CListRef>): Readonly<CListRef> | undefined {
    const { NumId: id } = reference
    if (reference.isNone || id === undefined) return reference
    const known = this.lists.get(id) ?? this.copyList(id)
    return known === undefined ? undefined : listRef(known, reference.Lvl ?? 0).share()
  }

  private copyList(id: string): string | undefined {
    const list = this.source.numbering.findList(listRef(id, 0))
    const { definition } = list ?? {}
    if (!list || !definition) return undefined
    const { numbering } = this.target
    const known = this.findKnown(id, definition)
    if (known !== undefined && ![...this.lists.values()].includes(known)) {
      this.lists.set(id, known)
      return known
    }
    let definitionId = this.definitions.get(definition.id)
    if (definitionId === undefined) {
      const props = definition.props.copy()
      props.StyleLink = props.NumStyleLink = undefined
      // The copied levels aren't linked to paragraph styles, because a style can belong to only one list.
      props.Levels = props.Levels?.map(level => Object.assign(level.copy(), { PStyle: undefined }).share())
      const copy = new CListDefinition(props.share())
      numbering.add(copy)
      this.definitions.set(definition.id, (definitionId = copy.id))
    }
    const copy = new CListInstance(Object.assign(list.props.copy(), { Definition: definitionId }).share())
    numbering.add(copy)
    this.lists.set(id, copy.id)
    return copy.id
  }
}

function withLists(props: Readonly<CWordStyleProps>, lists: CopiedLists): Readonly<CWordStyleProps> {
  const { NumPr: reference } = props.ParaPr
  if (!reference) return props
  const copy = props.copy()
  copy.ParaPr = Object.assign(props.ParaPr.copy(), { NumPr: lists.referenceFor(reference) })
  return copy.share()
}

/**
 * Changes the list references of pasted paragraphs to lists of the target document. The paragraphs aren't part of a
 * document yet.
 */
export function nameLists(paragraphs: readonly CParagraph[], lists: CopiedLists): void {
  for (const paragraph of paragraphs) {
    const { NumPr: reference } = paragraph.pr
    const list = reference && lists.referenceFor(reference)
    if (list !== reference) paragraph.pr = Object.assign(paragraph.pr.copy(), { NumPr: list }).share()
  }
}

/** Creates a new note in `target` for each note reference in copied paragraphs. Returns the new notes. */
export function createNotesFor(
  paragraphs: readonly Pick<CParagraph, 'content'>[],
  target: Document,
  options: CopyOptions,
): readonly CNoteContent[] {
  const notes: CNoteContent[] = []
  for (const paragraph of paragraphs) {
    for (const run of runsOf(paragraph)) {
      if (!run.holdsNotes) continue
      run.elements.forEach((element, position) => {
        if (!(element instanceof CNoteElement && element.isReference && element.note instanceof CNoteContent)) return
        const note = createNote(target)
        fillText(note, element.note.content, options)
        run.takeOut(position, 1)
        run.putIn(position, [element.withNote(note)])
        notes.push(note)
      })
    }
  }
  return notes
}

function fillText(text: CBlockContainer, content: readonly BlockElement[], options: CopyOptions): void {
  const elements = copyElements(content, options, text)
  if (elements.length === 0) return
  text.takeOut(0, text.content.length)
  text.putIn(0, elements)
}
