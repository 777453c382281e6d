import { DocPosType } from '../text/block-element'
import type { CParagraph } from '../text/paragraph/paragraph'

/** Where the cursor stands. Positions are in mm on the page. */
export class ContainerCursor {
  x = 0
  y = 0
  /** Of the current element. */
  index = 0
  /** What moves up and down aim at. */
  realX = 0
  realY = 0
  /** `DrawingObjects` while a drawing in the text is selected: commands are then about that. */
  type: DocPosType = DocPosType.Content
  /** An element that somebody follows: insertions at or before it push it on. */
  trackedIndex: number | undefined = undefined
}

export const SelectionFlag = {
  /** A range of elements, each with its own selection. */
  Common: 0,
  /** The markers of a list. */
  Numbering: 1,
} as const
export type SelectionFlag = (typeof SelectionFlag)[keyof typeof SelectionFlag]

/** The list whose markers are selected. */
export interface SelectedMarkers {
  /** Whose marker was touched. */
  readonly current: CParagraph
  readonly paragraphs: readonly CParagraph[]
  /** Only for now: saved states leave it out. */
  readonly isTransient?: boolean
}

export class ContainerSelection {
  isUsed = false
  /** It is being made with the pointer. */
  isInProgress = false
  /** The elements that hold its ends; `start` is the larger one when it was made backwards. */
  start = 0
  end = 0
  flag: SelectionFlag = SelectionFlag.Common
  markers: SelectedMarkers | undefined = undefined
}
