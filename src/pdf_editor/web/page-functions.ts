import type { ViewerApp } from './viewer-app'

/** Inputs need as long to take over what was typed. */
const COMMIT_MS = 300

/** What the app calls on the PDF page. Several exist for its sake alone: the page does these things by itself. */
export function createPageFunctions({ eventBus }: Pick<ViewerApp, 'eventBus'>) {
  return {
    /** Leaves without asking: the app knows whether there are changes. */
    js_closeEditor(): void {
      const focused = document.activeElement
      if (focused && focused !== document.body) {
        const okButton = document.getElementById('editorOK')
        okButton?.focus()
        focused.dispatchEvent(new FocusEvent('blur', { bubbles: true, relatedTarget: okButton }))
      }
      setTimeout(() => eventBus.dispatch('editor_exit', { source: window }), COMMIT_MS)
    },

    /** Saves the changes; without any, the unchanged file is downloaded. */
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
