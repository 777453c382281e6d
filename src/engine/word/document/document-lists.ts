import {
  CListNumberingCalc,
  haveSameNumbers,
  type MarkerNumbers,
  type ParagraphNumbers,
} from '../text/numbering/numbering-calc'
import type { BlockElement } from '../text/block-element'
import { paragraphsOf } from '../blocks/container-selection'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { Document } from './document'

/** A paragraph of a list with its numbers. */
interface ListedParagraph {
  readonly paragraph: CParagraph
  numbers: ParagraphNumbers | undefined
  /** Tracked change of the paragraph mark. A removed paragraph doesn't count in its list. */
  reviewInfo: CParagraph['reviewInfo']
  /** Whether the paragraph only ends a section. It doesn't count until text is typed into it. */
  isEmptySectionEnd: boolean
}

/**
 * Numbers of all lists in the main text. Only the numbers after the first change are counted again, and only if lists
 * have changed.
 */
export class DocumentLists {
  private readonly document: Document
  /** All paragraphs of lists, in the order of the text. */
  private listed: ListedParagraph[] = []
  private byParagraph = new Map<CParagraph, ListedParagraph>()
  private changeCount = -1
  /**
   * Index of the first body element whose list paragraphs can be missing or outdated in `listed`. Infinity if there is
   * none.
   */
  private firstUnknown = 0
  /** Index of the first body element whose numbers can be outdated. Infinity if there is none. */
  private firstOutdated = 0

  constructor(document: Document) {
    this.document = document
  }

  forget(): void {
    this.firstUnknown = this.firstOutdated = 0
  }

  elementsMoved(position: number, elements: readonly BlockElement[]): void {
    const { numbering } = this.document
    if (numbering.lists.length === 0) return
    const hasLists = paragraphsOf({ content: elements }).some(
      paragraph => this.byParagraph.has(paragraph) || namesList(paragraph),
    )
    // If elements after the position are outdated, their indexes have moved.
    if (!hasLists && this.firstUnknown === Infinity && this.firstOutdated === Infinity) return
    this.firstUnknown = Math.min(this.firstUnknown, position)
    this.firstOutdated = Math.min(this.firstOutdated, position)
  }

  /** Called when a paragraph has entered or left a list, or has changed its level. */
  forgetFrom(paragraph: CParagraph): void {
    const index = this.indexOf(paragraph)
    // A paragraph outside the text is found when it is inserted.
    if (index < 0) return
    this.firstUnknown = Math.min(this.firstUnknown, index)
    this.firstOutdated = Math.min(this.firstOutdated, index)
  }

  /** Called when a paragraph has changed in any way. Only some changes affect its numbers. */
  notice(paragraph: CParagraph): void {
    const known = this.byParagraph.get(paragraph)
    if (!known) return
    if (known.reviewInfo !== paragraph.reviewInfo || known.isEmptySectionEnd !== paragraph.isEmptySectionEnd) {
      this.firstOutdated = Math.min(this.firstOutdated, this.indexOf(paragraph))
    }
  }

  getNumbers(paragraph: CParagraph, which: keyof MarkerNumbers): readonly number[] | undefined {
    this.update()
    return this.byParagraph.get(paragraph)?.numbers?.[which]
  }

  /** Returns the index of the body element that contains the paragraph. */
  private indexOf(paragraph: CParagraph): number {
    let element: BlockElement = paragraph
    for (let inner = containerOf(paragraph.parent); inner && inner !== this.document; inner = inner.outerContainer) {
      const enclosedText = inner
      const holder = inner.outerContainer?.content.find(outer => outer.getContainers().includes(enclosedText))
      if (!holder) return 0
      element = holder
    }
    return element.index
  }

  /** Counts outdated numbers again. Paragraphs whose numbers have changed are marked for layout. */
  update(): void {
    const { numbering, styles } = this.document
    const changeCount = numbering.changeCount + styles.changeCount
    if (changeCount !== this.changeCount) this.forget()
    this.changeCount = changeCount
    if (this.firstOutdated === Infinity && this.firstUnknown === Infinity) return
    if (numbering.lists.length === 0) {
      this.listed = []
      this.byParagraph.clear()
      this.firstUnknown = this.firstOutdated = Infinity
      return
    }
    this.findParagraphs()
    const from = this.firstOutdated
    this.firstOutdated = Infinity
    const calc = new CListNumberingCalc(numbering)
    for (const entry of this.listed) {
      if (entry.numbers && this.indexOf(entry.paragraph) < from) {
        calc.goOnFrom(entry.numbers)
        continue
      }
      const before = entry.numbers
      entry.numbers = calc.processParagraph(entry.paragraph)
      entry.reviewInfo = entry.paragraph.reviewInfo
      entry.isEmptySectionEnd = entry.paragraph.isEmptySectionEnd
      if (before && !haveSameNumbers(before, entry.numbers)) entry.paragraph.onContentChanged()
    }
  }

  private findParagraphs(): void {
    const { content } = this.document
    const from = this.firstUnknown
    this.firstUnknown = Infinity
    if (from === Infinity) return
    const itemsBefore = this.listed.filter(
      ({ paragraph }) => paragraph.parent !== undefined && this.indexOf(paragraph) < from,
    )
    const behind = paragraphsOf({ content: content.slice(from) }).filter(namesList)
    const known = this.byParagraph
    this.listed = [
      ...itemsBefore,
      ...behind.map(
        paragraph =>
          known.get(paragraph) ?? { paragraph, numbers: undefined, reviewInfo: undefined, isEmptySectionEnd: false },
      ),
    ]
    this.byParagraph = new Map(this.listed.map(entry => [entry.paragraph, entry]))
  }
}

/** Whether the paragraph is in a list, or was before a tracked change. */
function namesList({ numPr, numPrBefore }: CParagraph): boolean {
  return numPr !== undefined || numPrBefore !== undefined
}
