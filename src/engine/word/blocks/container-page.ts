import type { BlockElement } from '../text/block-element'
import type { Bounds } from '../text/layout/layout-records'
import type { PageFrame } from './container-owner'

/** Elements that stand in a frame of their own, cut at its edges. In mm on the page. */
export interface ClipGroup {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  /** Index of the first element. */
  readonly first: number
  readonly count: number
}

/** What a page of a container shows at most, in mm. An edge that is missing is that of the page's bounds. */
export interface PageClip {
  readonly x0?: number
  readonly y0?: number
  readonly x1?: number
  readonly y1?: number
}

/** Where an area begins: with an element, and with which of the element's pages. */
export interface AreaStart {
  readonly index: number
  readonly page: number
}

/** A box with paragraphs beside the text, in mm on the page; its distance to the text is part of it. */
export interface FrameArea extends Bounds {
  /** Text stands beside it, and not only above and below. */
  readonly isFlownAround: boolean
}

/** A page of a container, or a column of one, as layout has filled it. */
export class ContainerPage implements PageFrame {
  /** Indexes of the elements that stand on it; `last` is one less than `first` when there is none. */
  first = 0
  last = -1
  /** The box that was to be filled, in mm on the page. */
  x = 0
  y = 0
  xLimit = 0
  yLimit = 0
  /** Counted from the document's start. */
  page = 0
  column = 0
  /** What the elements take of it. */
  bounds: Bounds = { left: 0, top: 0, right: 0, bottom: 0 }
  /** Tables that stand at a place of their own. They are drawn above the text, in this order. */
  floatingTables: readonly BlockElement[] = []
  clipGroups: readonly ClipGroup[] = []
  frames: readonly FrameArea[] = []

  start: AreaStart = { index: 0, page: 0 }
  /** Where the text goes on; undefined when it ends here. */
  next: AreaStart | undefined = undefined
  /** How many elements the container had at that time: those behind a change have moved since. */
  contentLength = 0

  isFloatingTable(element: BlockElement): boolean {
    return this.floatingTables.includes(element)
  }

  isInClipGroup(index: number): boolean {
    return this.clipGroups.some(({ first, count }) => first <= index && index < first + count)
  }
}
