/*
 * Supplies the shared toolbar code with the document editor's edit buttons, its tracking of the
 * text's look and the components for editing comments.
 */
import { CommentEditorControllers } from '../../../common/mobile/comments/comment-editor-controllers'
import { EditButtons, type EditFeatureHooks } from '../../../common/mobile/toolbar/edit-feature-hooks'
import { followTextLook } from '../../../common/mobile/toolbar/text-look'

export const EditorUiHooks: EditFeatureHooks = {
  getToolbarOptions: options => <EditButtons {...options} editText="Add.textFormat" addText="Add.textInsert" />,
  initFonts: followTextLook,
  getEditCommentControllers: () => <CommentEditorControllers />,
}
