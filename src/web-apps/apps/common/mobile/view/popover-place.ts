interface Size {
  readonly width: number
  readonly height: number
}

interface Surroundings {
  /** Position relative to the page. */
  readonly anchor: { readonly left: number; readonly top: number }
  readonly popover: Size
  readonly page: Size
  /** Space at the sides that the device's rounded corners and cameras take. */
  readonly insets: { readonly left: number; readonly right: number }
}

const MARGIN = 8
const DISTANCE = 10

/** Returns the position above the anchor and centred on it, as far as the page has room. */
export function popoverPlace({ anchor, popover, page, insets }: Surroundings): { left: number; top: number } {
  const lowest = page.height - popover.height - MARGIN
  const rightmost = page.width - popover.width - MARGIN - insets.right
  return {
    top: Math.max(MARGIN, Math.min(anchor.top - popover.height - DISTANCE, lowest)),
    left: Math.max(MARGIN, insets.left, Math.min(anchor.left - popover.width / 2, rightmost)),
  }
}
