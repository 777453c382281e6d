import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { TextSettingsStore } from '../stores/text-settings-store'

/** Starts copying the engine's fonts and the format of the selected text to the store. */
export function followTextLook(editor: DocumentEditor, store: TextSettingsStore): void {
  editor.zyl_registerCallback('zyl_onInitEditorFonts', fonts => store.initEditorFonts(fonts))
  editor.zyl_registerCallback('zyl_onFontFamily', font => store.resetFontName(font))
  editor.zyl_registerCallback('zyl_onFontSize', size => store.resetFontSize(size))
  editor.zyl_registerCallback('zyl_onBold', flag => store.resetIsBold(flag))
  editor.zyl_registerCallback('zyl_onItalic', flag => store.resetIsItalic(flag))
  editor.zyl_registerCallback('zyl_onUnderline', flag => store.resetIsUnderline(flag))
  editor.zyl_registerCallback('zyl_onStrikeout', flag => store.resetIsStrikeout(flag))
}
