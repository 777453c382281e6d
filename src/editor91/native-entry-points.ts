import type { AppInfo } from './app-info'

/** Value of `isQuit` if the user leaves the editor after saving. */
const QUIT_AFTER_SAVE = 1
const SAVED = 0

/**
 * Returns the functions that the native part calls on the host page. Until the editor frame is ready, they do nothing
 * and return undefined.
 */
export function createNativeEntryPoints(appInfo: AppInfo) {
  let quitRequests = 0

  return {
    JS_keyboardVisibleNotify(visible: unknown): void {
      appInfo.mirvaleExt?.onKeyboardVisible(Boolean(visible))
    },

    /** Receives the result of the last `save2App`: 0 if the app has the file. */
    JS_saveAppNotify(code: number): void {
      appInfo.mirvaleExt?.onSave2AppFinished(code)
    },

    JS_saveToQuit(isQuit: number): void {
      const extension = appInfo.mirvaleExt
      const isLeaving = isQuit === QUIT_AFTER_SAVE
      if (isLeaving) quitRequests++
      const request = quitRequests
      extension?.request2Save(code => {
        // If the app asks twice to save and quit, the editor is left only once.
        if (code === SAVED && isLeaving && request === quitRequests) extension.goBack()
      }, isLeaving)
    },

    /** Returns JSON text with the names of the sheets and the active one, or null for other documents. */
    JS_getSheetsInfo(): string | null | undefined {
      return appInfo.mirvaleExt?.getSheetsInfo()
    },

    /** Returns the beginning of the text, which can be used to name a new file. */
    JS_getDocumentHead(maxLen?: number): string | undefined {
      return appInfo.mirvaleExt?.getDocumentHead(maxLen)
    },

    /** Closes an open popup. Returns 1 if there was one, and 0 otherwise. Returns undefined if this fails. */
    JS_tryClosePopup(): number | undefined {
      try {
        return appInfo.mirvaleExt?.pop_tryClose()
      } catch (error) {
        console.error(error)
        return undefined
      }
    },

    /** Gives the text input the focus, which an external keyboard needs. */
    JS_focusInput(): void {
      appInfo.mirvaleExt?.focusInput()
    },
  }
}

export type NativeEntryPoints = ReturnType<typeof createNativeEntryPoints>
