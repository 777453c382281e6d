import type { HistoryTarget } from '../../../common/base/history/change'
import { objectRegistry } from '../../../common/base/object-registry'
import type { ItemParent } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { LineRangeArray } from './line-range-array'

/** What text runs, the containers inside a paragraph and equations have in common: their place in the text and its lines. */
export abstract class CParagraphItemBase implements HistoryTarget {
  readonly id: string
  /** Undefined while the item is being built. */
  paragraph: CParagraph | undefined = undefined
  /** The paragraph itself, or the container in it that holds the item. */
  parent: ItemParent | undefined = undefined
  /** Where the item begins: a line of the paragraph and a range in that line; -1 before the first layout. */
  startLine = -1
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
