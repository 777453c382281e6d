interface Size {
  readonly width: number
  readonly height: number
}

interface Surroundings {
  /** Upper end of the selection, horizontally in its middle, and the height of the selection. */
  readonly anchor: { readonly left: number; readonly top: number; readonly height: number }
  readonly popover: Size
  /** Vertical part of the page that the popover may cover. */
  readonly room: { readonly top: number; readonly bottom: number }
  readonly pageWidth: number
  /** Space at the sides that the device's rounded corners and cameras take. */
  readonly insets: { readonly left: number; readonly right: number }
}

const MARGIN = 8
const DISTANCE = 10

/**
 * Returns the position above the selection and centred on it, as far as there is room. Otherwise, the popover is below
 * the selection, or on the upper part of a selection that leaves no room at all.
 */
export function popoverPlace({ anchor, popover, room, pageWidth, insets }: Surroundings): {
  left: number
  top: number
} {
  const highest = room.top + MARGIN
  const lowest = room.bottom - popover.height - MARGIN
  const above = Math.min(anchor.top - popover.height - DISTANCE, lowest)
  const below = Math.max(anchor.top + anchor.height + DISTANCE, highest)
  const rightmost = pageWidth - popover.width - MARGIN - insets.right
  return {
    top: above >= highest ? above : below <= lowest ? below : highest,
    left: Math.max(MARGIN, insets.left, Math.min(anchor.left - popover.width / 2, rightmost)),
  }
}
