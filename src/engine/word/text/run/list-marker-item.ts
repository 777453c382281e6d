import { RunElementKind } from '../item-contract'
import { measureListMarker, type ListMarker } from '../numbering/list-marker-drawing'
import { CRunElement } from './run-element'

/** Marker of a paragraph in a list. It belongs to the paragraph itself, not to a run. Lengths are in mm. */
export class CListMarkerItem extends CRunElement {
  ascent = 0
  /** Width of the markers, without the space between them and the text. */
  textWidth = 0
  /** Width of the space between the marker and the text, set by the layout. */
  suffixWidth = 0
  /** Marker that was measured last. */
  current: ListMarker | undefined = undefined
  /** Marker that a tracked change has replaced. It is shown struck through before the new one. */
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
