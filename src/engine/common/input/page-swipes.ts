/** Distance in pixels below which a moving finger can still tap. */
const tapReach = 5

/**
 * Keeps browsers from reloading or leaving the page when a finger swipes where nothing can be scrolled, for example
 * beyond the start of a list. Unsaved changes would be lost. `overscroll-behavior` prevents this neither in frames nor
 * in lists.
 */
export function preventPageSwipes(page: Document): void {
  let start: { readonly x: number; readonly y: number } | undefined
  let isScrolling: boolean | undefined
  const touched = ({ touches: [finger, second] }: TouchEvent): void => {
    start = finger && !second ? { x: finger.clientX, y: finger.clientY } : undefined
    isScrolling = undefined
  }
  const moved = (event: TouchEvent): void => {
    const [finger] = event.touches
    if (!start || !finger || !event.cancelable || !(event.target instanceof Element)) return
    // Some browsers let users enlarge every page, and then a finger moves the whole page. It can also move the end of
    // selected text.
    if ((visualViewport && visualViewport.scale > 1) || page.getSelection()?.type === 'Range') return
    const [x, y] = [finger.clientX - start.x, finger.clientY - start.y]
    if (Math.max(Math.abs(x), Math.abs(y)) < tapReach) return
    isScrolling ??= followsFinger(event.target, x, y)
    if (!isScrolling) event.preventDefault()
  }
  page.addEventListener('touchstart', touched, { capture: true, passive: true })
  page.addEventListener('touchmove', moved, { capture: true, passive: false })
}

/** Sliders, and fields in which a finger can move the caret. */
const movableParts = 'input[type=range], :is(input, textarea, [contenteditable]):focus'

/** Whether a finger that has moved by (x, y) pixels from an element moves a part of it, or scrolls what is around it. */
function followsFinger(touched: Element, x: number, y: number): boolean {
  for (let element: Element | null = touched; element; element = element.parentElement) {
    if (element.matches(movableParts) || canScroll(element, x, y)) return true
  }
  return false
}

function canScroll(element: Element, x: number, y: number): boolean {
  const { overflowX, overflowY, direction } = getComputedStyle(element)
  const isSideways = Math.abs(x) > Math.abs(y)
  if (!['auto', 'scroll'].includes(isSideways ? overflowX : overflowY)) return false
  const { scrollWidth, clientWidth, scrollLeft, scrollHeight, clientHeight, scrollTop } = element
  const hidden = isSideways ? scrollWidth - clientWidth : scrollHeight - clientHeight
  // In languages that are written from right to left, `scrollLeft` is 0 at the right end and negative elsewhere.
  const before = isSideways ? scrollLeft + (direction === 'rtl' ? hidden : 0) : scrollTop
  return (isSideways ? x : y) > 0 ? before > 0 : before < hidden - 1
}
