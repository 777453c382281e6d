import { RunElementKind } from '../item-contract'
import { measureListMarker, type ListMarker } from '../numbering/list-marker-drawing'
import { CRunElement } from './run-element'

/** The marker of a paragraph in a list, which holds it itself. Lengths are in mm. */
export class CListMarkerItem extends CRunElement {
  ascent = 0
  /** Of the marker without what parts it from the text. */
  textWidth = 0
  /** Layout sets it. */
  suffixWidth = 0
  /** What was measured last. */
  current: ListMarker | undefined = undefined
  /** The marker before a tracked change of the list, which is shown too. */
  previous: ListMarker | undefined = undefined

  get kind(): number {
    return RunElementKind.ListMarker
  }

  measure(current: ListMarker | undefined, previous?: ListMarker): void {
    this.current = current
    this.previous = previous
    const parts = [current, previous].filter(marker => marker !== undefined).map(measureListMarker)
    this.textWidth = parts.reduce((sum, { width }) => sum + width, 0)
    this.ascent = Math.max(0, ...parts.map(({ ascent }) => ascent))
    this.width = this.textWidth
    this.suffixWidth = 0
  }

  copy(): CListMarkerItem {
    return new CListMarkerItem()
  }
}
