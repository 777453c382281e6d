import type { BlockElement } from '../text/block-element'
import type { Bounds } from '../text/layout/layout-records'
import type { PageFrame } from './container-owner'

/** Elements in a frame that cuts them off at its edges. Lengths are in mm on the page. */
export interface ClipGroup {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  /** Index of the first element. */
  readonly first: number
  readonly count: number
}

/** The largest area that a column of a container shows, in mm. A missing edge is that of the column's bounds. */
export interface ColumnClip {
  readonly x0?: number
  readonly y0?: number
  readonly x1?: number
  readonly y1?: number
}

/** Start of an area: the index of an element, and the index of one of its parts. */
export interface AreaStart {
  readonly index: number
  readonly part: number
}

/** Area of a frame with paragraphs beside the text, in mm on the page. Includes the distance to the text. */
export interface FrameArea extends Bounds {
  /** Whether text flows beside the frame, not only above and below it. */
  readonly isFlownAround: boolean
}

/** Column of a container, as the layout has filled it. Where a page has no columns, it counts as one. */
export class ContainerColumn implements PageFrame {
  /** Index of the first element in the column. */
  first = 0
  /** Index of the last element in the column. One less than `first` if there is none. */
  last = -1
  /** Left edge of the area to fill, in mm on the page. */
  x = 0
  /** Upper edge of the area to fill, in mm on the page. */
  y = 0
  /** Right edge of the area to fill, in mm on the page. */
  xLimit = 0
  /** Lower edge of the area to fill, in mm on the page. */
  yLimit = 0
  /** Index of the page, counted from the document's start. */
  page = 0
  /** Index among the columns that its section has on the page. */
  column = 0
  /** Area that the elements cover. */
  bounds: Bounds = { left: 0, top: 0, right: 0, bottom: 0 }
  /** Tables with their own position. They are drawn above the text, in this order. */
  floatingTables: readonly BlockElement[] = []
  clipGroups: readonly ClipGroup[] = []
  frames: readonly FrameArea[] = []

  start: AreaStart = { index: 0, part: 0 }
  /** Where the text continues, or undefined if it ends here. */
  next: AreaStart | undefined = undefined
  /**
   * Number of elements that the container had at the time of the layout. Elements after a later change have different
   * indexes. 0 if the layout can't be reused.
   */
  contentLength = 0

  isFloatingTable(element: BlockElement): boolean {
    return this.floatingTables.includes(element)
  }

  isInClipGroup(index: number): boolean {
    return this.clipGroups.some(({ first, count }) => first <= index && index < first + count)
  }
}
