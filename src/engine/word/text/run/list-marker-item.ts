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
  /** The marker that a tracked change took away. It is shown too, struck, in front of the new one. */
  previous: ListMarker | undefined = undefined
  previousWidth = 0

  get kind(): number {
    return RunElementKind.ListMarker
  }

  measure(current: ListMarker | undefined, previous?: ListMarker): void {
    this.current = current
    this.previous = previous
    const [now, before] = [current, previous].map(marker => marker && measureListMarker(marker))
    this.previousWidth = before?.width ?? 0
    this.textWidth = this.previousWidth + (now?.width ?? 0)
    this.ascent = Math.max(now?.ascent ?? 0, before?.ascent ?? 0)
    this.width = this.textWidth
    this.suffixWidth = 0
  }

  copy(): CListMarkerItem {
    return new CListMarkerItem()
  }
}
