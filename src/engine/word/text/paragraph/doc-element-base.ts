import type { HistoryTarget } from '../../../common/base/history/change'
import { ObjectLock } from '../../../common/base/co-editing/object-lock'
import { objectRegistry } from '../../../common/base/object-registry'
import type { CBlockContentControl } from '../../controls/block-control'
import type { BlockElement } from '../block-element'
import type { ParagraphContainer } from '../item-contract'

/** Position of an element on a page, in mm. The container sets it before the element is laid out. */
export interface ElementPlacement {
  readonly x: number
  readonly y: number
  readonly xLimit: number
  readonly yLimit: number
  /** Page index from the document's start. */
  readonly page: number
  readonly column: number
}

const noControls: readonly CBlockContentControl[] = []

/**
 * Base class of all block elements, with their position in the document. See `BlockElement` for the members that
 * containers use.
 */
export abstract class CDocElementBase implements HistoryTarget {
  readonly id: string
  /** Container of the element, or undefined if it is in none. The container updates this field and the neighbours. */
  parent: ParagraphContainer | undefined
  previous: BlockElement | undefined = undefined
  next: BlockElement | undefined = undefined
  /** Index of the element in its container. */
  index = -1
  private around = noControls
  readonly lock = new ObjectLock()
  placement: ElementPlacement = { x: 0, y: 0, xLimit: 0, yLimit: 0, page: 0, column: 0 }

  constructor(parent?: ParagraphContainer, id = objectRegistry.newId()) {
    this.id = id
    this.parent = parent
    objectRegistry.register(this)
  }

  /** Content controls around the element as a whole, the outermost first. */
  get controls(): readonly CBlockContentControl[] {
    return this.around
  }

  set controls(controls: readonly CBlockContentControl[]) {
    for (const control of this.around) control.elements.delete(this)
    for (const control of controls) control.elements.add(this)
    this.around = controls
  }
}
