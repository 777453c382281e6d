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

const unrestricted = {
  /** Returns the names of the bookmarks that users have created, in text order. */
  zyl_getBookmarks(editor: WordEditor): readonly string[] {
    return getBookmarkNames(editor.document)
  },

  /**
   * Whether the selection can be turned into a link, or a link can be inserted at the cursor or after several selected
   * paragraphs.
   */
  zyl_canAddHyperlink(editor: WordEditor): boolean {
    return canAddLink(editor.document)
  },

  zyl_goToBookmark(editor: WordEditor, name: string): boolean {
    return goToBookmark(editor.document, name)
  },
}

const linkCommands = {
  /**
   * Turns the selection into a link, or inserts a link with new text. Returns false if no link is possible there, or if
   * several paragraphs are selected and no link text is given.
   */
  zyl_addHyperlink(editor: WordEditor, target: LinkTarget): boolean {
    return addHyperlink(editor.document, target)
  },

  zyl_changeHyperlink(editor: WordEditor, request: HyperlinkRequest): boolean {
    return modifyHyperlink(editor.document, request)
  },

  /** Removes a link and keeps its text. */
  zyl_removeHyperlink(editor: WordEditor, { link }: Pick<HyperlinkRequest, 'link'>): boolean {
    return removeHyperlink(editor.document, link)
  },

  /**
   * Adds a bookmark around the selection or at the cursor. Returns false if fields couldn't refer to the name, or if
   * the text can't be changed.
   */
  zyl_addBookmark(editor: WordEditor, name: string): boolean {
    return isBookmarkName(name) && addBookmark(editor.document, name)
  },

  zyl_removeBookmark(editor: WordEditor, name: string): boolean {
    return removeBookmark(editor.document, name)
  },
}

registerCommands(WordEditor, 'none', unrestricted)
registerCommands(WordEditor, 'edit', linkCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof linkCommands> {}
}
