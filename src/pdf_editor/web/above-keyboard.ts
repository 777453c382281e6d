/** Fits the page into what the keyboard leaves of the window, and brings what is being typed into view there. */
export function stayAboveKeyboard(pages: HTMLElement): void {
  const { visualViewport } = window
  visualViewport?.addEventListener('resize', () => {
    document.body.style.height = `${visualViewport.height}px`
    // Some web views push the page up instead.
    window.scrollTo(0, 0)
    const { activeElement } = document
    if (activeElement !== pages && pages.contains(activeElement)) activeElement?.scrollIntoView({ block: 'nearest' })
  })
}
