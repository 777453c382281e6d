import type { HistoryTarget } from '../../../common/base/history/change'
import { ObjectLock } from '../../../common/base/co-editing/object-lock'
import { objectRegistry } from '../../../common/base/object-registry'
import type { CBlockContentControl } from '../../controls/block-control'
import type { BlockElement } from '../block-element'
import type { ParagraphContainer } from '../item-contract'

/** Where an element stands on a page, in mm. Whoever holds it sets this before it is laid out. */
export interface ElementPlacement {
  readonly x: number
  readonly y: number
  readonly xLimit: number
  readonly yLimit: number
  /** Counted from the document's start. */
  readonly page: number
  readonly column: number
  /** Of the whole text where it has several columns: the widths of tables in per cent are parts of it. */
  readonly textWidth?: number
}

const noControls: readonly CBlockContentControl[] = []

/** The base class of all block elements, which says where they stand. `BlockElement` has what containers ask of them. */
export abstract class CDocElementBase implements HistoryTarget {
  readonly id: string
  /** Undefined while the element stands nowhere. The container keeps it and the neighbours right. */
  parent: ParagraphContainer | undefined
  previous: BlockElement | undefined = undefined
  next: BlockElement | undefined = undefined
  /** In the container. */
  index = -1
  private around = noControls
  readonly lock = new ObjectLock()
  placement: ElementPlacement = { x: 0, y: 0, xLimit: 0, yLimit: 0, page: 0, column: 0 }

  constructor(parent?: ParagraphContainer, id = objectRegistry.newId()) {
    this.id = id
    this.parent = parent
    objectRegistry.register(this)
  }

  /** Those around the element as a whole, the outermost first. */
  get controls(): readonly CBlockContentControl[] {
    return this.around
  }

  set controls(controls: readonly CBlockContentControl[]) {
    for (const control of this.around) control.elements.delete(this)
    for (const control of controls) control.elements.add(this)
    this.around = controls
  }
}
