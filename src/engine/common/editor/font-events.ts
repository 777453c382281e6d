import { loadSpareFont } from '../libfont/font-loader'
import { getFontList, type zyl_CFont } from '../libfont/font-list'
import { retryUnansweredFiles } from '../libfont/font-file-entry'
import { loadFontRegistry } from '../libfont/font-registry'
import type { EventRegistry } from './event-registry'

declare module './event-registry' {
  interface EngineEvents {
    /** Raised with the fonts that the user can choose from. The second argument is unused. */
    zyl_onInitEditorFonts: [fonts: readonly zyl_CFont[], selected: undefined]
  }
}

/**
 * Tells the interface which fonts are available as soon as they are known, but never before the caller's own code has
 * ended. Font files that couldn't be loaded without a connection are requested again when it is back.
 */
export async function announceFonts(editor: EventRegistry): Promise<void> {
  addEventListener('online', () => {
    retryUnansweredFiles()
    void loadSpareFont()
  })
  editor.zyl_registerCallback('zyl_onDocumentContentReady', loadSpareFont)
  await loadFontRegistry()
  editor.raise('zyl_onInitEditorFonts', getFontList(), undefined)
}
