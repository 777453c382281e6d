/** Message for the user if no editor can be opened. It must work without the rest of the page. */

const NOTICE_TEXT = 'This document cannot be opened here. Go back and try again.'
const OLD_WEB_VIEW_TEXT = 'This document cannot be opened here. Update the system web view and try again.'

/**
 * Whether the web view is older than all versions that the pages support. The supported versions are exactly those that
 * have this text method.
 */
export const isWebViewTooOld = () => !('toWellFormed' in String.prototype)

/** Replaces the content of `element` with a message, with a style that doesn't depend on the page. */
export function showFailureNotice(element: HTMLElement, text = NOTICE_TEXT): void {
  const notice = document.createElement('p')
  notice.setAttribute('role', 'alert')
  notice.textContent = isWebViewTooOld() ? OLD_WEB_VIEW_TEXT : text
  Object.assign(notice.style, {
    display: 'grid',
    placeItems: 'center',
    boxSizing: 'border-box',
    height: '100%',
    minHeight: '50vh',
    margin: '0',
    padding: '24px',
    font: '17px/1.4 system-ui, sans-serif',
    textAlign: 'center',
    colorScheme: 'light dark',
    color: 'CanvasText',
    background: 'Canvas',
  })
  // Old web views have no function to replace all children in one step.
  element.textContent = ''
  element.append(notice)
}
