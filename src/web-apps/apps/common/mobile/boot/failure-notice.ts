/** What the user reads where no editor can open; nothing else of the page may be needed for it. */

const NOTICE_TEXT = 'This document cannot be opened here. Go back and try again.'
const OLD_WEB_VIEW_TEXT = 'This document cannot be opened here. Update the system web view and try again.'

/** Whether it is older than all that the pages run in. This method of texts came with exactly those versions. */
export const isWebViewTooOld = () => !('toWellFormed' in String.prototype)

/** Fills `place`, whatever the page around it looks like. */
export function showFailureNotice(place: HTMLElement, text = NOTICE_TEXT): void {
  const notice = document.createElement('p')
  notice.setAttribute('role', 'alert')
  notice.textContent = isWebViewTooOld() ? OLD_WEB_VIEW_TEXT : text
  Object.assign(notice.style, {
    ...{ display: 'grid', placeItems: 'center', boxSizing: 'border-box', height: '100%', minHeight: '50vh' },
    ...{ margin: '0', padding: '24px', font: '17px/1.4 system-ui, sans-serif', textAlign: 'center' },
    ...{ colorScheme: 'light dark', color: 'CanvasText', background: 'Canvas' },
  })
  // Old web views cannot replace children in one step.
  place.textContent = ''
  place.append(notice)
}
