import type { PresentationEditor } from '../../../../engine/slide/editor/presentation-editor'
import type { ApplicationServices } from '../../common/mobile/services/application-services'

/** While slides are shown, the phone's back key ends the show, and the screen stays on. */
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

/** Answers how to let it go dark again. Old web views can't keep it. */
function keepScreenOn(): () => void {
  let lock: Promise<WakeLockSentinel | undefined> | undefined
  // Whoever looks at another app loses it.
  const ask = (): void => {
    if (document.visibilityState === 'visible') lock = navigator.wakeLock?.request('screen').catch(() => undefined)
  }
  ask()
  document.addEventListener('visibilitychange', ask)
  return () => {
    document.removeEventListener('visibilitychange', ask)
    void lock?.then(held => held?.release())
  }
}
