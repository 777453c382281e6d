/** Distance in pixels below which a moving finger can still tap. */
const tapReach = 5

/**
 * Keeps browsers from reloading or leaving the page when a finger swipes where nothing can be scrolled, for example
 * beyond the start of a list. Unsaved changes would be lost. `overscroll-behavior` prevents this neither in frames nor
 * in lists.
 */
export function preventPageSwipes(page: Document): void {
  let start: { readonly x: number; readonly y: number } | undefined
  let isScrolling = false
  const touched = ({ touches: [finger, second] }: TouchEvent): void => {
    start = finger && !second ? { x: finger.clientX, y: finger.clientY } : undefined
    isScrolling = false
  }
  const moved = (event: TouchEvent): void => {
    const [finger] = event.touches
    if (!start || !finger || !event.cancelable || !(event.target instanceof Element)) return
    // Some browsers let users enlarge every page, and then a finger moves the whole page. It can also move the end of
    // selected text.
    if ((visualViewport && visualViewport.scale > 1) || page.getSelection()?.type === 'Range') return
    const [x, y] = [finger.clientX - start.x, finger.clientY - start.y]
    if (Math.max(Math.abs(x), Math.abs(y)) < tapReach) return
    isScrolling ||= followsFinger(event.target, x, y)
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

/**
 * Smallest ratio of a finger's movement along one axis to that along the other at which it scrolls along the first. A
 * thumb moves in a curve, so lists also follow a finger that moves more sideways than up.
 */
const slantRatio = 0.6

function canScroll(element: Element, x: number, y: number): boolean {
  const { overflowX, overflowY, direction } = getComputedStyle(element)
  const isScroller = (overflow: string): boolean => overflow === 'auto' || overflow === 'scroll'
  const [across, down] = [Math.abs(x), Math.abs(y)]
  if (isScroller(overflowX) && across > down * slantRatio) {
    const hidden = element.scrollWidth - element.clientWidth
    // In languages that are written from right to left, `scrollLeft` is 0 at the right end and negative elsewhere.
    if (hasRoom(element.scrollLeft + (direction === 'rtl' ? hidden : 0), hidden, x)) return true
  }
  if (!isScroller(overflowY) || down <= across * slantRatio) return false
  return hasRoom(element.scrollTop, element.scrollHeight - element.clientHeight, y)
}

/** Whether a finger that has moved by `distance` can scroll a part of which `before` of `hidden` pixels are passed. */
function hasRoom(before: number, hidden: number, distance: number): boolean {
  return distance > 0 ? before > 0 : before < hidden - 1
}
