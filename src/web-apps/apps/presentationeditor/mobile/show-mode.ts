import type { PresentationEditor } from '../../../../engine/slide/editor/presentation-editor'
import type { ApplicationServices } from '../../common/mobile/services/application-services'

/** Makes the phone's back key end a running slide show, and keeps the screen on during the show. */
export function followShows(editor: PresentationEditor, { openPanels }: Pick<ApplicationServices, 'openPanels'>): void {
  let leave: (() => void) | undefined
  editor.zyl_registerCallback('zyl_onShowChanged', isShown => {
    leave?.()
    leave = undefined
    if (!isShown) return
    const removePanel = openPanels.add(() => editor.zyl_endShow())
    const releaseScreen = keepScreenOn()
    leave = () => {
      removePanel()
      releaseScreen()
    }
  })
}

/** Keeps the screen on and returns a function that ends this. Old web views don't support it. */
function keepScreenOn(): () => void {
  let lock: Promise<WakeLockSentinel | undefined> | undefined
  // The lock is lost when the user switches to another app, so it is requested again afterwards.
  const ask = (): void => {
    if (document.visibilityState === 'visible') lock = navigator.wakeLock?.request('screen').catch(() => undefined)
  }
  ask()
  document.addEventListener('visibilitychange', ask)
  return () => {
    document.removeEventListener('visibilitychange', ask)
    void lock?.then(wakeLock => wakeLock?.release())
  }
}
