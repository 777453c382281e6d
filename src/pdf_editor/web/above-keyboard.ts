/** Fits the page into the part of the window above the keyboard, and scrolls the focused element into view there. */
export function stayAboveKeyboard(pages: HTMLElement): void {
  const { visualViewport } = window
  visualViewport?.addEventListener('resize', () => {
    document.body.style.height = `${visualViewport.height}px`
    // Some web views move the page up instead.
    window.scrollTo(0, 0)
    const { activeElement } = document
    if (activeElement !== pages && pages.contains(activeElement)) activeElement?.scrollIntoView({ block: 'nearest' })
  })
}
