import type { AppInfo } from './app-info'

/** `isQuit` when the editor is to be left after the save. */
const QUIT_AFTER_SAVE = 1
const SAVED = 0

/**
 * What the native part calls on the host page. Until the editor frame is ready the functions do nothing and answer
 * nothing.
 */
export function createNativeEntryPoints(appInfo: AppInfo) {
  let quitRequests = 0

  return {
    JS_keyboardVisibleNotify(visible: unknown): void {
      appInfo.mirvaleExt?.onKeyboardVisible(Boolean(visible))
    },

    /** The result of the last `save2App`: 0 when the app has the file. */
    JS_saveAppNotify(code: number): void {
      appInfo.mirvaleExt?.onSave2AppFinished(code)
    },

    JS_saveToQuit(isQuit: number): void {
      const extension = appInfo.mirvaleExt
      const isLeaving = isQuit === QUIT_AFTER_SAVE
      if (isLeaving) quitRequests++
      const request = quitRequests
      extension?.request2Save(code => {
        // An editor that is asked twice to save and quit is left once.
        if (code === SAVED && isLeaving && request === quitRequests) extension.goBack()
      }, isLeaving)
    },

    /** JSON text with the names of the sheets and the active one; null for other documents. */
    JS_getSheetsInfo(): string | null | undefined {
      return appInfo.mirvaleExt?.getSheetsInfo()
    },

    /** The beginning of the text, to name a new file by. */
    JS_getDocumentHead(maxLen?: number): string | undefined {
      return appInfo.mirvaleExt?.getDocumentHead(maxLen)
    },

    /** 1 when a popup was open and is closed now, 0 when none was. */
    JS_tryClosePopup(): number | undefined {
      try {
        return appInfo.mirvaleExt?.pop_tryClose()
      } catch (error) {
        console.error(error)
        return undefined
      }
    },

    /** For an external keyboard. */
    JS_focusInput(): void {
      appInfo.mirvaleExt?.focusInput()
    },
  }
}

export type NativeEntryPoints = ReturnType<typeof createNativeEntryPoints>
