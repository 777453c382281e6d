import { useSyncExternalStore } from 'react'

/** Height in layout pixels that a soft keyboard takes at least. Bars of the web view take less. */
const leastKeyboard = 150

let fullHeight = 0
let width = 0

/**
 * Whether the user is typing and the window is much lower than its greatest height since the device was last turned.
 */
function isKeyboardOpen(): boolean {
  if (window.innerWidth !== width) fullHeight = 0
  width = window.innerWidth
  const height = window.visualViewport?.height ?? window.innerHeight
  fullHeight = Math.max(fullHeight, height)
  const isTyping = document.activeElement?.matches('input, textarea, [contenteditable]') ?? false
  return isTyping && fullHeight - height > leastKeyboard
}

function follow(changed: () => void): () => void {
  const targets = [window, window.visualViewport]
  for (const target of targets) target?.addEventListener('resize', changed)
  return () => {
    for (const target of targets) target?.removeEventListener('resize', changed)
  }
}

/** Whether the soft keyboard covers the lower part of the page, or has made the page lower. */
export function useIsKeyboardOpen(): boolean {
  return useSyncExternalStore(follow, isKeyboardOpen)
}
