/*
 * Checks that each row offered by the slide context menu is one that the editor permits. It runs
 * through every combination of mode, permissions and kind of selection, clicks all offered rows
 * and watches whether the editor's refuse method is called. One editor serves all rounds, so each
 * round has to put back its changes, selection and focus.
 */
import { expect, test, vi } from 'vitest'
import { selectDrawing } from '../../../../engine/common/drawing/control/selection/selection'
import { startTextEditOfSelection } from '../../../../engine/common/drawing/control/text/text-editing'
import '../../../../engine/slide/editor/registrations'
import { editorWithSlides } from '../../../../engine/slide/editor/slides.test-model'
import type { PresentationEditor } from '../../../../engine/slide/editor/presentation-editor'
import { restrictEditor } from '../../common/mobile/main/document-opening'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import { AppOptionsStore } from '../../common/mobile/stores/app-options-store'
import { SlideContextMenuController } from './context-menu'

const permissions = ['edit', 'comment', 'fillForms', 'copy'] as const

/** All combinations of a mode and permissions that a host can set. */
const allRights = ['edit', 'view'].flatMap(mode =>
  Array.from({ length: 2 ** permissions.length }, (_, bits) => {
    // Each bit of the number stands for one permission. With bits = 5, binary 0101, edit and
    // fillForms are given, while comment and copy aren't. Four permissions make 16 combinations,
    // and the two modes make 32.
    const isGiven = permissions.map((name, index) => [name, (bits & (1 << index)) !== 0] as const)
    return { mode, documentPermissions: Object.fromEntries(isGiven) }
  }),
)

/**
 * Each function brings the editor from its reset state into the named selection. The empty slide
 * needs nothing, because a round ends without a selection and with the focus on the slide.
 */
const selections: Readonly<Record<string, (editor: PresentationEditor) => void>> = {
  'the empty slide': () => {},
  'a drawing': ({ drawings, presentation }) => selectDrawing(drawings!, presentation.currentPage!.drawings[0]!, 0),
  // Text editing starts from a selected drawing, so the drawing has to be selected first.
  text(editor) {
    selections['a drawing']!(editor)
    startTextEditOfSelection(editor.drawings!)
    editor.zyl_selectAll()
  },
  'a small slide': ({ presentation }) => (presentation.focus = 'thumbnails'),
}

test('the context menu offers nothing that the editor refuses, whatever the user may do', async () => {
  const editor = await editorWithSlides(['One', 'Text'], ['Two'])
  // The spy still calls the real method and only records the calls. It is never cleared, so the
  // first refusal fails the test in the round where it happens.
  const refuse = vi.spyOn(editor, 'refuse')
  for (const { mode, documentPermissions } of allRights) {
    for (const [selectionName, select] of Object.entries(selections)) {
      // A new store for each round keeps the rights of one combination from affecting the next.
      const storeAppOptions = new AppOptionsStore()
      storeAppOptions.setConfigOptions({ mode })
      storeAppOptions.setDocumentPermissions(documentPermissions)
      restrictEditor(editor, storeAppOptions)
      // The buttons for formatting and inserting, and the presentation settings, depend on this value.
      expect(storeAppOptions.canEditText).toBe(editor.permits('edit'))
      // Holds only the services that this test supplies to the menu; the cast stands in for the
      // others. Translation returns the key itself.
      const services = {
        editorApi: { get: () => editor },
        stores: { storeAppOptions },
        translation: { t: (key: string) => key },
        mainPanels: { openOptions() {} },
      } as unknown as ApplicationServices
      const menu = new SlideContextMenuController(services)
      select(editor)
      // Clicks every offered row in turn on the same editor, so later rows also run on what
      // earlier ones left behind.
      for (const { event } of menu.initMenuItems(() => true)) menu.onMenuItemClick(event)
      expect(refuse, `${selectionName}, ${mode}, ${JSON.stringify(documentPermissions)}`).not.toHaveBeenCalled()
      // Undoes the edits of this round, so that the next one finds the slides and drawings it
      // selects. Without the right to edit, the loop is skipped.
      while (editor.permits('edit') && editor.history.canUndo()) editor.undoNow()
      editor.presentation.removeSelection()
      editor.presentation.focus = 'slide'
    }
  }
})
