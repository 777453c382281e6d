/*
 * Supplies the parts of the common interface that differ for presentations: toolbar buttons,
 * comment controllers, the text look and the slide design. Editor callbacks fill storeSlideDesign
 * with themes, the current theme index and layouts. The toolbar takes the number of slides from a
 * store, so it follows changes without asking the editor.
 */
import { observer } from 'mobx-react-lite'
import { CommentEditorControllers } from '../../../common/mobile/comments/comment-editor-controllers'
import { useServices } from '../../../common/mobile/services/services-context'
import {
  EditButtons,
  type EditFeatureHooks,
  type ToolbarOptions,
} from '../../../common/mobile/toolbar/edit-feature-hooks'
import { followTextLook } from '../../../common/mobile/toolbar/text-look'
import { storeSlideDesign, themeEntries } from '../stores/slide-design'

export const EditorUiHooks: EditFeatureHooks = {
  getToolbarOptions: options => <SlideButtons {...options} />,

  initFonts: followTextLook,

  getEditCommentControllers: () => <CommentEditorControllers />,

  initEditorStyles(editor) {
    // The callback delivers a pair, the themes of the program and those of the document, which
    // themeEntries joins into one list for the store.
    editor.zyl_registerCallback('zyl_onInitEditorStyles', ([ofProgram, ofDocument]) =>
      storeSlideDesign.addArrayThemes(themeEntries(ofProgram, ofDocument)),
    )
    editor.zyl_registerCallback('zyl_onUpdateThemeIndex', index => storeSlideDesign.changeSlideThemeIndex(index))
    editor.zyl_registerCallback('zyl_onUpdateLayout', layouts => storeSlideDesign.addArrayLayouts(layouts))
  },
}

/** Toolbar buttons. Formatting is disabled if there are no slides. */
const SlideButtons = observer(function SlideButtons(options: ToolbarOptions) {
  // Reading the count inside an observer renders the buttons again when it changes, for example
  // when the last slide is deleted and formatting must be disabled.
  const { countPages } = useServices().stores.storeToolbarSettings
  const disabledEdit = options.disabledEdit || countPages === 0
  return (
    <EditButtons
      {...options}
      disabledEdit={disabledEdit}
      editText="ContextMenu.menuEdit"
      addText="View.Add.textInsert"
    />
  )
})
