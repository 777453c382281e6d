import type { ViewerApp } from './viewer-app'

/** Time that inputs need to apply typed text. */
const COMMIT_MS = 300

/**
 * Returns the functions that the app calls on the PDF page. Some of them do nothing, because the page does the same by
 * itself.
 */
export function createPageFunctions({ eventBus }: Pick<ViewerApp, 'eventBus'>) {
  return {
    /** Closes the page without asking, because the app knows whether there are unsaved changes. */
    js_closeEditor(): void {
      const focused = document.activeElement
      if (focused && focused !== document.body) {
        const okButton = document.getElementById('editorOK')
        okButton?.focus()
        focused.dispatchEvent(new FocusEvent('blur', { bubbles: true, relatedTarget: okButton }))
      }
      setTimeout(() => eventBus.dispatch('editor_exit', { source: window }), COMMIT_MS)
    },

    /** Saves the changes. If there are none, the unchanged file is downloaded. */
    js_startDownload(): void {
      eventBus.dispatch('download', { source: window })
    },

    Mirvale_language(): string {
      return navigator.language || 'en-US'
    },

    Mirvale_closePop(): string {
      return ''
    },

    Mirvale_raiseEditor(_keyboardHeight: number): void {},
    Mirvale_resumeEditor(): void {},
    js_switchEdit(_isEditable: boolean): void {},
    js_inputHide(): void {},
  }
}
