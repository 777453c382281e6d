import type { HistoryTarget } from '../../../common/base/history/change'
import { objectRegistry } from '../../../common/base/object-registry'
import type { ItemParent } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { LineRangeArray } from './line-range-array'

/**
 * Base class of everything inside a paragraph: text runs, containers, equations and marks. Stores the item's place in
 * the text and in the lines.
 */
export abstract class CParagraphItemBase implements HistoryTarget {
  readonly id: string
  /** Paragraph that contains the item, or undefined while the item is being built. */
  paragraph: CParagraph | undefined = undefined
  /** The paragraph itself, or the container in it that holds the item. */
  parent: ItemParent | undefined = undefined
  /** Line of the paragraph in which the item begins, or -1 before the first layout. */
  startLine = -1
  /** Range within the line in which the item begins, or -1 before the first layout. */
  startRange = -1
  readonly lineRanges = new LineRangeArray()

  constructor(id = objectRegistry.newId()) {
    this.id = id
    objectRegistry.register(this)
  }

  setParagraph(paragraph: CParagraph | undefined): void {
    this.paragraph = paragraph
  }

  setParent(parent: ItemParent | undefined): void {
    this.parent = parent
  }
}
