/** Pasted text brings along what it uses: styles, lists, comments and notes of the document that it comes from. */
import { runWithoutHistory } from '../base/history/run-without-history'
import { fieldsFor } from '../base/records/records'
import { CSelectedFragment } from '../../word/blocks/selected-fragment'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { copyElements } from '../../word/blocks/element-controls'
import type { CBlockContainer } from '../../word/blocks/block-container'
import type { Document } from '../../word/document/document'
import { drawnTexts } from '../../word/document/document-texts'
import { findListAround } from '../../word/document/list-around'
import { currentText } from '../../word/document/position-types'
import { createNote } from '../../word/sections/notes/note-copies'
import { CNoteContent } from '../../word/sections/notes/note-content'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { DocComment } from '../../word/text/marks/doc-comment'
import { CListDefinition } from '../../word/text/numbering/list-definition'
import { CListInstance } from '../../word/text/numbering/list-instance'
import { compiledProps, compiledRunProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { elementsOf, endRunOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { CParagraphIndent } from '../../word/text/props/indent-spacing'
import { listRef, type CListRef } from '../../word/text/props/list-ref'
import { CRunProps } from '../../word/text/props/run-props'
import { CNoteElement } from '../../word/text/run/note-references'
import type { CopyOptions } from '../../word/text/run/run-copy'
import type { TextFormatting } from '../../word/text/styles/compile-style-props'
import { CWordStyleProps } from '../../word/text/styles/style-props'
import { WordStyle } from '../../word/text/styles/word-style'
import type { PastedText } from '../binary/word/paste-reader'
import { tieCopies } from '../drawing/objects/connector-ties'

/**
 * Copies of the pasted elements, which stand nowhere yet and refer to things of the target only. To be called inside an action,
 * since styles, lists and comments come into the document at once.
 */
export function takeOver(
  { content, isLastMarkCopied, document, hasOwnLook = false }: PastedText,
  target: Document,
): CSelectedFragment {
  const all = withOtherTexts(content)
  const styles = new TakenStyles(document, target, all)
  const lists = new TakenLists(document, target)
  for (const style of styles.added) style.props = withLists(style.props, lists)
  for (const style of styles.added) target.styles.add(style)
  if (!hasOwnLook) keepLooks(all, target, styles.ids)

  const drawings: NonNullable<CopyOptions['drawings']> = new Map()
  const options: CopyOptions = { styleIds: styles.ids, withComments: true, withBookmarks: true, drawings }
  const fragment = new CSelectedFragment()
  // What stands nowhere is no change of the document.
  runWithoutHistory(() => {
    const copies = copyElements(content, options)
    copies.forEach((copy, i) => fragment.add(copy, isLastMarkCopied || i < copies.length - 1))
    takeNotes(fragment, target, options)
    tieCopies(drawings)
  })
  for (const paragraph of paragraphsOf({ content: withOtherTexts(fragment.elements.map(({ element }) => element)) })) {
    const { NumPr: own } = paragraph.pr
    const list = own && lists.referenceFor(own)
    if (list !== own) paragraph.pr = Object.assign(paragraph.pr.copy(), { NumPr: list }).share()
  }
  fragment.linkElements()
  takeComments(fragment, document, target)
  return fragment
}

/** The elements, and those of the notes and the texts in drawings that belong to them. */
function withOtherTexts(content: readonly BlockElement[]): readonly BlockElement[] {
  const withNotes = [...content, ...notesOf(content).flatMap(note => note.content)]
  return [...withNotes, ...drawnTexts({ content: withNotes }).flatMap(text => text.content)]
}

/** The notes that the text refers to. */
function notesOf(content: readonly BlockElement[]): readonly CNoteContent[] {
  return paragraphsOf({ content })
    .flatMap(elementsOf)
    .flatMap(element =>
      element instanceof CNoteElement && element.isReference && element.note instanceof CNoteContent
        ? element.note
        : [],
    )
}

/** Styles are known by their names: one that the target has keeps its look, and only others are added. */
class TakenStyles {
  /** What the styles of the source are called in the target. */
  readonly ids = new Map<string, string>()
  /** They stand in no document yet. */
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
 * Each becomes a list of the target. One that looks like a list where the text comes goes on in that one, so that clauses can be moved.
 */
class TakenLists {
  private readonly source: Document
  private readonly target: Document
  private readonly lists = new Map<string, string>()
  private readonly definitions = new Map<string, string>()

  constructor(source: Document, target: Document) {
    this.source = source
    this.target = target
  }

  referenceFor(own: Readonly<CListRef>): Readonly<CListRef> | undefined {
    const { NumId: id } = own
    if (own.isNone || id === undefined) return own
    const known = this.lists.get(id) ?? this.take(id)
    return known === undefined ? undefined : listRef(known, own.Lvl ?? 0).share()
  }

  private take(id: string): string | undefined {
    const list = this.source.numbering.findList(listRef(id, 0))
    const { definition } = list ?? {}
    if (!list || !definition) return undefined
    const { numbering } = this.target
    const cursor = getCurrentParagraph(currentText(this.target))
    const around = cursor && findListAround(this.target, cursor, definition)?.id
    if (around !== undefined && ![...this.lists.values()].includes(around)) {
      this.lists.set(id, around)
      return around
    }
    let definitionId = this.definitions.get(definition.id)
    if (definitionId === undefined) {
      const props = definition.props.copy()
      props.StyleLink = props.NumStyleLink = undefined
      // No style of the target may be bound to two lists.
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

function withLists(props: Readonly<CWordStyleProps>, lists: TakenLists): Readonly<CWordStyleProps> {
  const { NumPr: own } = props.ParaPr
  if (!own) return props
  const copy = props.copy()
  copy.ParaPr = Object.assign(props.ParaPr.copy(), { NumPr: lists.referenceFor(own) })
  return copy.share()
}

/**
 * Where the target's styles look different, the text gets what differs as formatting of its own. Changes the pasted elements, which
 * belong to nobody.
 */
function keepLooks(content: readonly BlockElement[], target: Document, styleIds: ReadonlyMap<string, string>): void {
  const { styles, theme, numbering } = target
  const around = new Map<TextSurroundings, TextSurroundings>()
  for (const paragraph of paragraphsOf({ content })) {
    const before = surroundingsOf(paragraph)
    let after = around.get(before)
    if (!after) {
      const tableStyle = before.tableStyle && overDefaults(before.tableStyle, before.styles.props, styles.props)
      after = new TextSurroundings({ styles, theme, numbering, ...(tableStyle && { tableStyle }) })
      around.set(before, after)
    }
    keepParagraphLook(paragraph, after, styleIds)
  }
}

/** What a table's style gives has the defaults of its document below it: here, those of another one. */
function overDefaults({ TextPr, ParaPr }: TextFormatting, own: TextFormatting, other: TextFormatting): TextFormatting {
  return {
    TextPr: other.TextPr.copy().merge(runDifference(TextPr, own.TextPr)).share(),
    ParaPr: other.ParaPr.copy().merge(ParaPr.difference(own.ParaPr)).share(),
  }
}

function keepParagraphLook(
  paragraph: CParagraph,
  after: TextSurroundings,
  styleIds: ReadonlyMap<string, string>,
): void {
  const { PStyle: style } = paragraph.pr
  const { ParaPr: wanted } = compiledProps(paragraph)
  const looks = Array.from(runsOf(paragraph), compiledRunProps)
  const there = paragraph.pr.copy()
  there.PStyle = style === undefined ? undefined : styleIds.get(style)
  there.NumPr = undefined
  const pasted = there.share()
  const difference = wanted.difference(after.paragraph(pasted).ParaPr)
  difference.PStyle = difference.NumPr = undefined
  // The levels of a list say where its items stand.
  if (paragraph.pr.NumPr) Object.assign(difference, { Ind: new CParagraphIndent(), Tabs: undefined })
  if (difference.hasAny()) paragraph.pr = difference.merge(paragraph.pr).share()
  let i = 0
  for (const run of runsOf(paragraph)) {
    const look = looks[i++]!
    const own = run.pr.copyWithStyleIds(styleIds).share()
    const now = after.text(pasted, own)
    if (now !== look) run.pr = runDifference(look, now).merge(run.pr).share()
  }
  const end = endRunOf(paragraph)
  if (end) paragraph.markPr = end.pr
}

const runFields = fieldsFor(CRunProps, 'the difference of two texts').filter(({ name }) => name !== 'RStyle')

function runDifference(look: Readonly<CRunProps>, other: Readonly<CRunProps>): CRunProps {
  const changed = new CRunProps()
  for (const { kind, get, set } of runFields) {
    const [value, before] = [get(look), get(other)]
    const isSame = typeof value === 'object' && typeof before === 'object' && kind.isSame(value, before)
    if (value !== before && !isSame) set(changed, value)
  }
  return changed
}

/** A comment comes with the text that it is about. */
function takeComments(fragment: CSelectedFragment, source: Document, target: Document): void {
  const ids = new Map<string, string>()
  for (const mark of fragment.comments) {
    const { commentId } = mark
    const comment = source.comments.getComment(commentId)
    if (!ids.has(commentId) && comment) {
      const copy = new DocComment(comment.data)
      target.comments.add(copy)
      ids.set(commentId, copy.id)
    }
    mark.commentId = ids.get(commentId) ?? ''
  }
}

function takeNotes(fragment: CSelectedFragment, target: Document, options: CopyOptions): void {
  for (const paragraph of fragment.getParagraphs()) {
    for (const run of runsOf(paragraph)) {
      run.elements.forEach((element, position) => {
        if (!(element instanceof CNoteElement && element.isReference && element.note instanceof CNoteContent)) return
        const note = createNote(target)
        fillText(note, element.note.content, options)
        run.takeOut(position, 1)
        run.putIn(position, [element.withNote(note)])
      })
    }
  }
}

function fillText(text: CBlockContainer, content: readonly BlockElement[], options: CopyOptions): void {
  const elements = copyElements(content, options, text)
  if (elements.length === 0) return
  text.takeOut(0, text.content.length)
  text.putIn(0, elements)
}
