import { CommentEditorControllers } from '../../../common/mobile/comments/comment-editor-controllers'
import { EditButtons, type EditFeatureHooks } from '../../../common/mobile/toolbar/edit-feature-hooks'

export const EditorUiHooks: EditFeatureHooks = {
  getToolbarOptions: options => <EditButtons {...options} editText="Add.textFormat" addText="Add.textInsert" />,

  getEditCommentControllers: () => <CommentEditorControllers />,

  initFonts(editor, store) {
    editor.zyl_registerCallback('zyl_onInitEditorFonts', fonts => store.initEditorFonts(fonts))
    editor.zyl_registerCallback('zyl_onFontFamily', font => store.resetFontName(font))
    editor.zyl_registerCallback('zyl_onFontSize', size => store.resetFontSize(size))
    editor.zyl_registerCallback('zyl_onBold', flag => store.resetIsBold(flag))
    editor.zyl_registerCallback('zyl_onItalic', flag => store.resetIsItalic(flag))
    editor.zyl_registerCallback('zyl_onUnderline', flag => store.resetIsUnderline(flag))
    editor.zyl_registerCallback('zyl_onStrikeout', flag => store.resetIsStrikeout(flag))
  },
}
