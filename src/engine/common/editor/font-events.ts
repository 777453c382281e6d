import { getFontList, type zyl_CFont } from '../libfont/font-list'
import { retryUnansweredFiles } from '../libfont/font-file-entry'
import { loadFontRegistry } from '../libfont/font-registry'
import type { EventRegistry } from './event-registry'

declare module './event-registry' {
  interface EngineEvents {
    /** The fonts that the user can choose from. The second argument has no meaning. */
    zyl_onInitEditorFonts: [fonts: readonly zyl_CFont[], selected: undefined]
  }
}

/**
 * Tells the screens which fonts there are, as soon as it is known; never before the caller's own code has ended. Those that
 * could not come for want of a connection follow when it is back.
 */
export async function announceFonts(editor: EventRegistry): Promise<void> {
  addEventListener('online', retryUnansweredFiles)
  await loadFontRegistry()
  editor.raise('zyl_onInitEditorFonts', getFontList(), undefined)
}
