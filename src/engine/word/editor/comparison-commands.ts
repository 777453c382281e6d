import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { ComparisonOptions, MergeOptions } from '../comparison/comparison-options'
import { WordEditor } from './word-editor'

const loadComparison = () => import('../comparison/compare-documents')

const comparisonCommands = {
  /**
   * Writes what another document has otherwise into the open one, as tracked changes. Pictures that it names by a file are looked for
   * in the folder of the open one.
   */
  async zyl_compareDocument(
    editor: WordEditor,
    bytes: Uint8Array,
    options?: Partial<ComparisonOptions>,
  ): Promise<void> {
    const { compareDocuments } = await loadComparison()
    await compareDocuments(editor, bytes, options)
  },

  /** Brings in what others have changed in a copy, with their tracked changes. */
  async zyl_mergeDocument(editor: WordEditor, bytes: Uint8Array, options?: Partial<MergeOptions>): Promise<void> {
    const { mergeDocuments } = await loadComparison()
    await mergeDocuments(editor, bytes, options)
  },
}

registerCommands(WordEditor, 'edit', comparisonCommands)

declare module './word-editor' {
  interface WordEditor extends RestrictedCommandMethods<typeof comparisonCommands> {}
}
