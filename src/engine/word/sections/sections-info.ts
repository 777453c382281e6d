import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import { CParagraph } from '../text/paragraph/paragraph'
import { CSectionProps } from './section-props'
import type { SectionsDocument } from './sections-document'

/** A section with the paragraph that it ends with; the last one ends with the document. */
export interface SectionEntry {
  readonly section: CSectionProps
  readonly end: CParagraph | undefined
  /** Counted from the document's start; layout notes it. */
  firstPage: number
}

/** The sections of a document in their order. */
export class SectionsInfo {
  private readonly document: SectionsDocument
  private found: readonly SectionEntry[] | undefined = undefined

  constructor(document: SectionsDocument) {
    this.document = document
  }

  /** The end of a section has come, gone or moved. */
  forget(): void {
    this.found = undefined
  }

  /** An element of the body has changed. True when it ends a section now, or no longer, or another one. */
  notice(element: CDocElementBase): boolean {
    if (!this.found || !(element instanceof CParagraph)) return false
    const known = this.found.find(({ end }) => end === element)?.section
    if (known === element.sectPr) return false
    this.forget()
    return true
  }

  get entries(): readonly SectionEntry[] {
    return (this.found ??= this.collect())
  }

  get count(): number {
    return this.entries.length
  }

  private collect(): readonly SectionEntry[] {
    const { body, lastSection } = this.document
    const entries: SectionEntry[] = []
    for (const element of body.content) {
      const section = isParagraph(element) ? element.sectPr : undefined
      if (isParagraph(element) && section instanceof CSectionProps)
        entries.push({ section, end: element, firstPage: 0 })
    }
    return [...entries, { section: lastSection, end: undefined, firstPage: 0 }]
  }

  /** The index of the section that holds an element of the body, by its index there. */
  indexAt(element: number): number {
    const { entries } = this
    let [low, high] = [0, entries.length - 1]
    while (low < high) {
      const middle = (low + high) >> 1
      if ((entries[middle]!.end?.index ?? Infinity) >= element) high = middle
      else low = middle + 1
    }
    return low
  }

  sectionOf(element: BlockElement): CSectionProps {
    return this.entries[this.indexAt(element.index)]!.section
  }

  /** -1 when it belongs to another document, or to none. */
  indexOf(section: CSectionProps): number {
    return this.entries.findIndex(entry => entry.section === section)
  }
}
