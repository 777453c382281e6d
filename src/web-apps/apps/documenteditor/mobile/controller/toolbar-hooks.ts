import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { EngineFont, TextSettingsStore } from '../../../common/mobile/stores/text-settings-store'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** The fonts that the user can choose from, once the font registry stands. */
    zyl_onInitEditorFonts: [fonts: readonly EngineFont[], selected: unknown]
    zyl_onFontFamily: [font: { get_Name(): string }]
    zyl_onFontSize: [size: number | undefined]
    zyl_onBold: [isBold: boolean]
    zyl_onItalic: [isItalic: boolean]
    zyl_onUnderline: [isUnderline: boolean]
    zyl_onStrikeout: [isStrikeout: boolean]
  }
}

/** Keeps the store of text settings with the fonts of the engine and the look of the selected text. */
export function initFonts(editor: DocumentEditor, store: TextSettingsStore): void {
  editor.zyl_registerCallback('zyl_onInitEditorFonts', fonts => store.initEditorFonts(fonts))
  editor.zyl_registerCallback('zyl_onFontFamily', font => store.resetFontName(font))
  editor.zyl_registerCallback('zyl_onFontSize', size => store.resetFontSize(size))
  editor.zyl_registerCallback('zyl_onBold', flag => store.resetIsBold(flag))
  editor.zyl_registerCallback('zyl_onItalic', flag => store.resetIsItalic(flag))
  editor.zyl_registerCallback('zyl_onUnderline', flag => store.resetIsUnderline(flag))
  editor.zyl_registerCallback('zyl_onStrikeout', flag => store.resetIsStrikeout(flag))
}
