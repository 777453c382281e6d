import { type RefObject, useLayoutEffect, useRef } from 'react'

/**
 * Keeps the focus in a panel when one of its pages opens or closes. Otherwise the web view would drop it, and keys
 * would reach the document. Returns a ref for the element around the pages.
 * @param depth Number of pages over the first one.
 */
export function usePageFocus(depth: number): RefObject<HTMLDivElement | null> {
  const pages = useRef<HTMLDivElement>(null)
  /** For each page, the button that opened the next one. */
  const buttons = useRef(new WeakMap<Element, HTMLElement>())
  useLayoutEffect(() => {
    const { activeElement } = document
    const before = activeElement?.closest('.panel-page')
    if (!pages.current || before?.parentElement !== pages.current || !before.matches('[inert]')) return
    // A text field would bring up the phone's keyboard again.
    if (activeElement instanceof HTMLButtonElement) buttons.current.set(before, activeElement)
    const visible = pages.current.querySelector(':scope > :not([inert])')
    const button = visible ? buttons.current.get(visible) : undefined
    const next = button?.isConnected ? button : pages.current.closest<HTMLElement>('[role=dialog]')
    next?.focus({ preventScroll: true })
  }, [depth])
  return pages
}
