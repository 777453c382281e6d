import type { ViewerApp } from './viewer-app'

type TextControl = HTMLInputElement | HTMLTextAreaElement

/**
 * Lets the user go on typing in a form field after its page was drawn again, for example because the phone was turned.
 * The library hides the fields in the meantime, which takes the focus from them.
 */
export function keepFieldFocus({ viewer, eventBus }: ViewerApp): void {
  let typedIn: TextControl | undefined
  const isHidden = (field: Element): boolean => field.closest('.annotationLayer[hidden]') !== null

  viewer.container.addEventListener('focusin', ({ target }) => {
    const isText = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
    typedIn = isText && target.closest('.annotationLayer') ? target : undefined
  })
  viewer.container.addEventListener('focusout', () => {
    if (typedIn && !isHidden(typedIn)) typedIn = undefined
  })
  eventBus.on('annotationlayerrendered', () => {
    const field = typedIn
    if (!field?.isConnected || isHidden(field) || document.activeElement !== document.body) return
    const { selectionStart, selectionEnd } = field
    field.focus({ preventScroll: true })
    field.setSelectionRange(selectionStart, selectionEnd)
  })
}
