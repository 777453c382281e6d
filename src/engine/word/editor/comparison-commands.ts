import { registerCommands, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { ComparisonOptions, MergeOptions } from '../comparison/comparison-options'
import { WordEditor } from './word-editor'

const loadComparison = () => import('../comparison/compare-documents')

const comparisonCommands = {
  /**
   * Marks the differences between the open document and another one as tracked changes. If the other document refers to
   * pictures by file name, they are looked up in the folder of the open one.
   */
  async zyl_compareDocument(
    editor: WordEditor,
    bytes: Uint8Array,
    options?: Partial<ComparisonOptions>,
  ): Promise<void> {
    const { compareDocuments } = await loadComparison()
    await compareDocuments(editor, bytes, options)
  },

  /** Merges the changes that others have made in a copy, including their tracked changes. */
  async zyl_mergeDocument(editor: WordEditor, bytes: Uint8Array, options?: Partial<MergeOptions>): Promise<void> {
    const { mergeDocuments } = await loadComparison()
    await mergeDocuments(editor, bytes, options)
  },
}

registerCommands(WordEditor, 'edit', comparisonCommands)

declare module './word-editor' {
  interface WordEditor extends RestrictedCommandMethods<typeof comparisonCommands> {}
}
