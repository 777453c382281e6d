/*
 * Assembles the spreadsheet app for the shared start code: how the engine is loaded, which
 * components surround the document, and which controller connects them. Loading yields a function
 * that later creates the editor in a given element. The search and the context menu get the editor
 * through the services when they need it. The search state lives outside the components, so it
 * outlasts them.
 */
import { useState } from 'react'
import '../../../../../engine/cell/editor/spreadsheet-editor.css'
import { CommentEditorControllers } from '../../../common/mobile/comments/comment-editor-controllers'
import type { Application } from '../../../common/mobile/main/start-application'
import { useServices } from '../../../common/mobile/services/services-context'
import { EditButtons, type EditFeatureHooks } from '../../../common/mobile/toolbar/edit-feature-hooks'
import { ContextMenu } from '../../../common/mobile/view/context-menu'
import { PasteOptions } from '../../../common/mobile/view/paste-options'
import { CellLine } from '../cell-line'
import { SheetContextMenuController } from '../context-menu'
import { DropdownList } from '../dropdown-list'
import { MoveSheetPanel } from '../move-sheet-page'
import { FilterMenu, GrowthOffer, SheetNotice } from '../screens/filter/filter-controller'
import { panels } from '../screens/panels'
import { EncodingPopup } from '../screens/settings/encoding-popup'
import { SheetSearchBar } from '../search-bar'
import { SheetSearchController, SheetSearchOptions } from '../search-controller'
import { BelowGrid } from '../sheet-tabs'
import { SpreadsheetMainController } from './main-controller'
import { spreadsheetOf } from './spreadsheet'

const hooks: EditFeatureHooks = {
  getToolbarOptions: options => (
    <EditButtons {...options} editText="View.Edit.textFormat" addText="View.Add.textInsert" />
  ),
  initFonts(editor, store) {
    editor.zyl_registerCallback('zyl_onInitEditorFonts', fonts => store.initEditorFonts(fonts))
  },
  getEditCommentControllers: () => <CommentEditorControllers />,
}

/**
 * Shared by all renderings of the search bar, like the controller below.
 */
const searchOptions = new SheetSearchOptions()

/** Controller of the search bar. It is created only once, so that the last search is kept. */
let search: SheetSearchController | undefined

function Search() {
  const services = useServices()
  // The controller gets a function instead of the editor, so it looks up the current editor
  // whenever it needs one.
  const [controller] = useState(() => (search ??= new SheetSearchController(() => spreadsheetOf(services))))
  return <SheetSearchBar controller={controller} options={searchOptions} />
}

/** Components that have no fixed place on the page. */
function Controllers() {
  const services = useServices()
  // The initializer runs once for each mounted component, so the menu keeps the same controller
  // when it is rendered again.
  const [menu] = useState(() => new SheetContextMenuController(services))
  return (
    <>
      <ContextMenu commands={menu} />
      <PasteOptions />
      <DropdownList />
      <FilterMenu />
      <SheetNotice />
      <GrowthOffer />
      <MoveSheetPanel />
      <EncodingPopup />
    </>
  )
}

export const application: Application = {
  async loadEngine() {
    // The third module is loaded only for its effects, so its exports aren't taken. If one of the
    // imports fails, the whole loading fails.
    const [{ SpreadsheetEditor }, { registerTapTiming }] = await Promise.all([
      import('../../../../../engine/cell/editor/spreadsheet-editor'),
      import('../../../../../engine/cell/view/input/tap-timing'),
      import('../../../../../engine/cell/editor/commands/commands'),
    ])
    return (element, extension) => {
      registerTapTiming(extension)
      // The state of the keyboard is passed as a function, because it changes while the editor
      // exists.
      const editor = new SpreadsheetEditor({ parent: element, isKeyboardShown: () => extension.isKeyboardVisible })
      // The other parts of the app use this global to give the document the focus.
      Object.assign(window, { ZylCommon: { g_inputContext: editor.textInput } })
      return editor
    }
  },
  content: {
    hooks,
    panels,
    SearchBar: Search,
    AboveDocument: CellLine,
    BelowDocument: BelowGrid,
    controllers: <Controllers />,
  },
  Controller: SpreadsheetMainController,
}
