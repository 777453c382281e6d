import { DocPosType } from '../text/block-element'
import type { CParagraph } from '../text/paragraph/paragraph'

/** Place of the cursor in a container. Positions are in mm on the page. */
export class ContainerCursor {
  x = 0
  y = 0
  /** Index of the current element. */
  index = 0
  /** Horizontal position that the cursor keeps when it moves up and down. */
  keptX = 0
  /** `DrawingObjects` if a drawing in the text is selected. Commands then apply to the drawing. */
  type: DocPosType = DocPosType.Content
  /** Index of an element that is being followed. Increases when elements are inserted at or before it. */
  trackedIndex: number | undefined = undefined
}

export const SelectionFlag = {
  /** A range of elements, each with its own selection. */
  Common: 0,
  /** The markers of a list. */
  Numbering: 1,
} as const
export type SelectionFlag = (typeof SelectionFlag)[keyof typeof SelectionFlag]

/** The selected markers of a list. */
export interface SelectedMarkers {
  /** Paragraph whose marker was touched. */
  readonly current: CParagraph
  readonly paragraphs: readonly CParagraph[]
  /** Whether the selection is temporary. Saved states leave it out. */
  readonly isTransient?: boolean
}

export class ContainerSelection {
  isUsed = false
  /** Whether the selection is being made with the pointer. */
  isInProgress = false
  /** Index of the element where the selection begins. It is larger than `end` if the selection was made backwards. */
  start = 0
  /** Index of the element where the selection ends. */
  end = 0
  flag: SelectionFlag = SelectionFlag.Common
  markers: SelectedMarkers | undefined = undefined
}
