import { MemoryStream } from '../../base/memory-stream'
import type { Form } from '../../base/records/forms'
import type { FieldRecord } from '../../base/records/records'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { Document } from '../../../word/document/document'
import type { CHeaderFooterPart } from '../../../word/sections/header-footer-part'
import type { NoteContent } from '../../../word/text/run/note-references'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import type { CRunProps } from '../../../word/text/props/run-props'
import { CListInstance } from '../../../word/text/numbering/list-instance'
import { levelIndexes } from '../../../word/text/props/levels'
import { getIdInFile, type IdTranslation, paragraphPropsWithIds, runPropsWithIds } from './file-ids'
import { keptNotes } from './kept-records'
import { storedParagraphProps } from './paragraph-props'
import { storedRunProps } from './run-props'

/** Numbers things in the order in which they are first met. */
export class MetOrder<Thing> {
  private readonly numbers = new Map<Thing, number>()
  private readonly keptNumbers = new Set<number>()
  private next: number

  constructor(first: number) {
    this.next = first
  }

  /**
   * Sets the number that `thing` had before, unless another thing has it already. Must be called before anything gets a
   * new number.
   */
  keep(thing: Thing, number: number): void {
    if (this.keptNumbers.has(number)) return
    this.keptNumbers.add(number)
    this.numbers.set(thing, number)
    this.next = Math.max(this.next, number + 1)
  }

  numberOf(thing: Thing): number {
    const known = this.numbers.get(thing)
    if (known !== undefined) return known
    const number = this.next++
    this.numbers.set(thing, number)
    return number
  }

  has(thing: Thing): boolean {
    return this.numbers.has(thing)
  }

  get met(): ReadonlyMap<Thing, number> {
    return this.numbers
  }
}

/** Styles that copied text uses. Other styles aren't copied. */
export class DocyCopyCollector {
  /** Ids of styles. */
  readonly styles = new Set<string>()
}

export interface CollectedPart {
  /** A value of `HeaderFooterKind`. */
  readonly kind: number
  readonly part: CHeaderFooterPart
}

/** State of writing one payload, with everything collected so far. */
export class DocySaveContext implements IdTranslation {
  readonly document: Document
  readonly stream = new MemoryStream(1 << 16)
  readonly writer = new BinaryCommonWriter(this.stream)
  readonly collector: DocyCopyCollector | undefined

  /** Ids of styles in the file, by their ids in the document. */
  readonly styleIds: ReadonlyMap<string, string>
  readonly lists = new MetOrder<string>(1)
  readonly footnotes: MetOrder<NoteContent>
  readonly endnotes: MetOrder<NoteContent>
  readonly comments = new MetOrder<string>(0)
  readonly bookmarks = new MetOrder<string>(0)
  readonly permissions = new MetOrder<string>(0)
  readonly moves = new MetOrder<string>(0)
  readonly headers: CollectedPart[] = []
  readonly footers: CollectedPart[] = []
  readonly drawingIds = new Set<number>()
  readonly controlIds = new Set<number>()

  /** Number of nested table cells around the text that is being written. */
  depth = 0
  /** Texts that are nested too deeply to be written in their cells. */
  readonly deepTexts: CBlockContainer[] = []

  private readonly runFormats: SharedWriting<CRunProps>
  private readonly paragraphFormats: SharedWriting<CParagraphProps>

  /** With a collector, only the parts of the document that copied text uses are written. */
  constructor(document: Document, collector?: DocyCopyCollector) {
    this.document = document
    this.collector = collector
    this.styleIds = nameStyles(document)
    this.footnotes = new MetOrder(keptNotes.firstFreeNumber(document.footnotes))
    this.endnotes = new MetOrder(keptNotes.firstFreeNumber(document.endnotes))
    if (!collector) this.numberLists()
    this.runFormats = new SharedWriting(storedRunProps, props => runPropsWithIds(props, this))
    this.paragraphFormats = new SharedWriting(storedParagraphProps, props => paragraphPropsWithIds(props, this))
  }

  /** Numbers the lists. Those of the file keep their numbers, because unread content refers to them. */
  private numberLists(): void {
    const { lists } = this.document.numbering
    for (const list of lists) {
      const number = getIdInFile(list)
      if (number !== undefined) this.lists.keep(list.id, Number(number))
    }
    for (const { id } of lists) this.lists.numberOf(id)
  }

  writeRunProps(type: number, props: Readonly<CRunProps>): void {
    if (props.hasAny()) this.writer.writeItem(type, () => this.runFormats.write(this.stream, props))
  }

  writeParagraphProps(type: number, props: Readonly<CParagraphProps>): void {
    if (props.hasAny()) this.writer.writeItem(type, () => this.paragraphFormats.write(this.stream, props))
  }

  /** Returns the id of a style in the file, and marks the style as used. */
  style(id: string): string | undefined {
    const { document, collector } = this
    for (let next: string | undefined = id; next !== undefined && collector && !collector.styles.has(next);) {
      const style = document.styles.get(next)
      if (!style) break
      collector.styles.add(next)
      const { NumPr: reference } = style.props.ParaPr
      if (reference?.NumId !== undefined) this.list(reference.NumId)
      next = style.props.BasedOn
    }
    return this.styleIds.get(id)
  }

  /** Marks the document's default style as used. Must be called for elements without a style. */
  useDefaultStyle(name: 'Paragraph' | 'Table'): void {
    const id = this.collector && this.document.styles.props[name]
    if (id !== undefined) this.style(id)
  }

  /**
   * Returns the number of a list in the file, or undefined if the document doesn't have the list. Marks the list and
   * the styles of its levels as used.
   */
  list(id: string): string | undefined {
    const list = this.document.numbering.get(id)
    if (!(list instanceof CListInstance)) return undefined
    if (!this.lists.has(id)) {
      this.lists.numberOf(id)
      const { StyleLink, NumStyleLink } = list.definition?.props ?? {}
      for (const style of [StyleLink, NumStyleLink, ...levelIndexes.map(level => list.getLevel(level).PStyle)]) {
        if (style !== undefined) this.style(style)
      }
    }
    return String(this.lists.numberOf(id))
  }
}

/**
 * Returns the ids of styles in files. A new style gets its name without spaces, and a number if that id is already
 * taken.
 */
function nameStyles({ styles }: Document): ReadonlyMap<string, string> {
  const usedIds = new Set(styles.items.flatMap(style => getIdInFile(style) ?? []))
  return new Map(
    styles.items.map(style => {
      const { id, props } = style
      const known = getIdInFile(style)
      if (known !== undefined) return [id, known]
      const name = (props.Name ?? '').replaceAll(/\s/g, '')
      let unique = name
      for (let number = 2; unique === '' || usedIds.has(unique); number++) unique = `${name}${number}`
      usedIds.add(unique)
      return [id, unique]
    }),
  )
}

/** Writes each record once and copies its bytes later, because a text has few formats and many runs. */
class SharedWriting<Record extends FieldRecord & { readonly PrChange: unknown }> {
  private readonly form: Form<Record>
  private readonly translate: (record: Readonly<Record>) => Readonly<Record>
  private readonly written = new Map<Readonly<Record>, Uint8Array>()

  constructor(form: Form<Record>, translate: (record: Readonly<Record>) => Readonly<Record>) {
    this.form = form
    this.translate = translate
  }

  write(stream: MemoryStream, record: Readonly<Record>): void {
    const known = this.written.get(record)
    if (known) return stream.writeBytes(known)
    const start = stream.pos
    this.form.write(stream, this.translate(record))
    // Each tracked change needs its own number, so its bytes can't be copied.
    if (!record.PrChange) this.written.set(record, stream.data.slice(start, stream.pos))
  }
}
