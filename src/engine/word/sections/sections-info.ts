import { ObjectLock } from '../../common/base/co-editing/object-lock'
import { textsAround } from '../blocks/text-entry'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import { CParagraph } from '../text/paragraph/paragraph'
import { outermostParagraph } from '../text/run/drawn-texts'
import type { CHeaderFooterPart } from './header-footer-part'
import {
  CSectionProps,
  headerFooterSides,
  headerFooterSlots,
  type HeaderFooterSide,
  type HeaderFooterSlot,
} from './section-props'
import type { SectionsDocument } from './sections-document'

/** A section in its document. */
export interface SectionEntry {
  readonly section: CSectionProps
  /** Paragraph with which the section ends. Undefined for the last one, which ends with the document. */
  readonly end: CParagraph | undefined
  /** Index of the section's first page in the document. */
  readonly firstPage: number
  /** Number that the first page shows. Undefined until it is needed (see `page-numbers`). */
  firstNumber: number | undefined
}

/** The sections of a document in their order. */
export class SectionsInfo {
  /** Lock for editing, shared by the settings of all sections. */
  readonly lock = new ObjectLock()
  private readonly document: SectionsDocument
  private found: SectionEntry[] | undefined = undefined
  private indexes = new Map<CSectionProps, number>()
  private ends = new Set<CParagraph | undefined>()
  /** First page of each section in its last layout. */
  private readonly firstPages = new WeakMap<CSectionProps, number>()

  constructor(document: SectionsDocument) {
    this.document = document
  }

  /** Called when the end of a section has been added, removed or moved. Its headers and footers come or go with it. */
  forget(): void {
    this.found = undefined
    this.document.forgetOtherTexts()
  }

  /**
   * Called when an element of the body has changed. Returns true if it now ends a different section than before, or if
   * it has started or stopped ending one.
   */
  notice(element: CDocElementBase): boolean {
    if (!this.found || !(element instanceof CParagraph)) return false
    const known = element.sectPr instanceof CSectionProps ? this.indexes.get(element.sectPr) : undefined
    const isSame = known === undefined ? !element.sectPr && !this.ends.has(element) : this.found[known]!.end === element
    if (isSame) return false
    this.forget()
    return true
  }

  get entries(): readonly SectionEntry[] {
    return (this.found ??= this.collect())
  }

  get count(): number {
    return this.entries.length
  }

  private collect(): SectionEntry[] {
    const { body, lastSection, headersFooters } = this.document
    const pages = this.firstPages
    const entries: SectionEntry[] = []
    const add = (section: CSectionProps, end: CParagraph | undefined): void => {
      // Changes by other users can create sections and headers before these belong to a document.
      section.document ??= this.document
      for (const part of partsOf(section)) part.manager ??= headersFooters
      entries.push({ section, end, firstPage: pages.get(section) ?? 0, firstNumber: undefined })
    }
    for (const element of body.content) {
      const section = isParagraph(element) ? element.sectPr : undefined
      if (isParagraph(element) && section instanceof CSectionProps) add(section, element)
    }
    add(lastSection, undefined)
    this.indexes = new Map(entries.map(({ section }, index) => [section, index]))
    this.ends = new Set(entries.map(({ end }) => end))
    return entries
  }

  /** Called by the layout when it has found the first page of a section. */
  setFirstPage(index: number, page: number): void {
    const entry = this.entries[index]
    if (!entry || (entry.firstPage === page && this.firstPages.has(entry.section))) return
    this.firstPages.set(entry.section, page)
    this.found![index] = { ...entry, firstPage: page }
    this.forgetNumbers(index)
  }

  /** Forgets the page numbers from this section on, so that they are counted again. */
  forgetNumbers(from = 0): void {
    for (const entry of this.found?.slice(from) ?? []) entry.firstNumber = undefined
  }

  /** Returns the index of the section that contains an element of the body, which is given by its own index. */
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

  /**
   * Returns the index of the section that contains a paragraph of the main text, even if it is in a table or drawing.
   */
  indexAround(paragraph: CParagraph): number {
    if (this.count === 1) return 0
    const { body } = this.document
    for (const [text, index] of textsAround(outermostParagraph(paragraph)))
      if (text === body) return this.indexAt(index)
    return 0
  }

  sectionOf(element: BlockElement): CSectionProps {
    return this.entries[this.indexAt(element.index)]!.section
  }

  /** Returns the index of a section, or -1 if it doesn't belong to this document. */
  indexOf(section: CSectionProps): number {
    const { entries } = this
    const index = this.indexes.get(section) ?? -1
    return entries[index]?.section === section ? index : -1
  }

  // Headers and footers

  /**
   * Returns the header or footer that a section shows: its own, or that of the nearest previous section that has one.
   */
  findPart(index: number, side: HeaderFooterSide, slot: HeaderFooterSlot): CHeaderFooterPart | undefined {
    for (let i = index; i >= 0; i--) {
      const part = this.entries[i]?.section[side][slot]
      if (part) return part
    }
    return undefined
  }

  /** All headers and footers, in the order of the sections. */
  get parts(): readonly CHeaderFooterPart[] {
    return [...new Set(this.entries.flatMap(({ section }) => partsOf(section)))]
  }
}

function partsOf(section: CSectionProps): readonly CHeaderFooterPart[] {
  return headerFooterSides.flatMap(side => headerFooterSlots.flatMap(slot => section[side][slot] ?? []))
}
