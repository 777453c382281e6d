import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import {
  addBookmark,
  getBookmarkNames,
  goToBookmark,
  isBookmarkName,
  removeBookmark,
} from '../document/fields/bookmark-commands'
import {
  addHyperlink,
  canAddLink,
  modifyHyperlink,
  removeHyperlink,
  type HyperlinkRequest,
  type LinkTarget,
} from '../document/fields/hyperlink-commands'
import { WordEditor } from './word-editor'

const linkQueries = {
  /** In the order of the text. */
  zyl_getBookmarks(editor: WordEditor): readonly string[] {
    return getBookmarkNames(editor.document)
  },

  /** Whether a link can stand at the cursor, or in the place of what is selected. */
  zyl_canAddHyperlink(editor: WordEditor): boolean {
    return canAddLink(editor.document)
  },

  zyl_goToBookmark(editor: WordEditor, name: string): boolean {
    return goToBookmark(editor.document, name)
  },
}

const linkCommands = {
  /** Makes a link of the selection, or of a new text. False where none can stand. */
  zyl_addHyperlink(editor: WordEditor, given: LinkTarget): boolean {
    return addHyperlink(editor.document, given)
  },

  zyl_changeHyperlink(editor: WordEditor, request: HyperlinkRequest): boolean {
    return modifyHyperlink(editor.document, request)
  },

  /** Its text stays. */
  zyl_removeHyperlink(editor: WordEditor, { link }: Pick<HyperlinkRequest, 'link'>): boolean {
    return removeHyperlink(editor.document, link)
  },

  /** Names what is selected, or the place of the cursor. False for a name that fields could not read. */
  zyl_addBookmark(editor: WordEditor, name: string): boolean {
    return isBookmarkName(name) && addBookmark(editor.document, name)
  },

  zyl_removeBookmark(editor: WordEditor, name: string): boolean {
    return removeBookmark(editor.document, name)
  },
}

registerCommands(WordEditor, 'none', linkQueries)
registerCommands(WordEditor, 'edit', linkCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof linkQueries>, RestrictedCommandMethods<typeof linkCommands> {}
}
