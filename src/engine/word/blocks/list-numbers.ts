import {
  CListNumberingCalc,
  haveSameNumbers,
  type MarkerNumbers,
  type ParagraphNumbers,
} from '../text/numbering/numbering-calc'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CBlockContainer } from './block-container'
import { paragraphsOf } from './container-selection'

interface CountedParagraph {
  readonly numbers: ParagraphNumbers | undefined
  /** Review state of the paragraph's mark. A paragraph whose mark was removed isn't counted. */
  readonly reviewInfo: CParagraph['reviewInfo']
}

/**
 * Numbers the lists of a text that isn't part of a document's main text, such as a header or a note. A document numbers
 * the lists in its main text.
 */
export class ContainerListNumbers {
  /** Numbered paragraphs, in reading order. */
  private readonly counted = new Map<CParagraph, CountedParagraph>()
  private changeCount = -1
  /**
   * The only paragraph that has changed since the last count. Undefined if there are several, or if paragraphs were
   * added.
   */
  private onlyChanged: CParagraph | undefined = undefined
  private isOutdated = true

  /**
   * Called when a paragraph was added or removed, or has changed its list. Without `from`, anything may have changed.
   */
  forget(from?: CParagraph): void {
    const isOnly = !this.isOutdated || from === this.onlyChanged
    this.onlyChanged = isOnly && from && this.counted.has(from) ? from : undefined
    this.isOutdated = true
  }

  /**
   * Called when a paragraph has changed. Numbers are counted again only if the review state of its mark is different.
   */
  notice(paragraph: CParagraph): void {
    const known = this.counted.get(paragraph)
    if (known && known.reviewInfo !== paragraph.reviewInfo) this.forget(paragraph)
  }

  getNumbers(
    container: CBlockContainer,
    paragraph: CParagraph,
    which: keyof MarkerNumbers,
  ): readonly number[] | undefined {
    this.update(container)
    return this.counted.get(paragraph)?.numbers?.[which]
  }

  /** Counts again from the first change on, and requests a new layout of paragraphs whose numbers have changed. */
  update(container: CBlockContainer): void {
    const { surroundings } = container
    const numbering = surroundings?.numbering
    if (!numbering) return
    const changeCount = numbering.changeCount + surroundings.styles.changeCount
    if (!this.isOutdated && changeCount === this.changeCount) return
    const paragraphs = paragraphsOf(container)
    const start = changeCount === this.changeCount && this.onlyChanged ? paragraphs.indexOf(this.onlyChanged) : 0
    this.changeCount = changeCount
    this.isOutdated = false
    this.onlyChanged = undefined
    const calc = new CListNumberingCalc(numbering)
    const before = new Map(this.counted)
    this.counted.clear()
    paragraphs.forEach((paragraph, index) => {
      const known = before.get(paragraph)?.numbers
      const numbers = index < start ? known : calc.processParagraph(paragraph)
      if (index < start && known) calc.goOnFrom(known)
      if (!numbers) return
      this.counted.set(paragraph, { numbers, reviewInfo: paragraph.reviewInfo })
      if (before.size > 0 && !haveSameNumbers(known, numbers)) paragraph.onContentChanged()
    })
  }
}
