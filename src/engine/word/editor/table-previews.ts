import { objectRegistry } from '../../common/base/object-registry'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { Document } from '../document/document'
import { defaultLook } from '../tables/table-look'
import { TextSurroundings } from '../text/paragraph/text-surroundings'
import { compileStyleProps } from '../text/styles/compile-style-props'
import { CStyleDefaults, StyleType } from '../text/styles/style-props'
import { addDefaultStyles } from '../text/styles/default-styles'
import { addDefaultTableStyle, defaultTableStyleNames } from '../text/styles/default-table-styles'
import { CStyleCollection } from '../text/styles/style-collection'
import { listTableStyles, type TableStylePreview } from './table-style-preview'
import { WordEditor } from './word-editor'

/**
 * Creates surroundings with all default table styles, because the document doesn't have them yet. Their text has the
 * font of the document's usual text, so that no other one is loaded for the previews.
 */
function surroundingsOfDefaults({ theme, surroundings }: Document): TextSurroundings {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const defaults = new CStyleDefaults().setDefaults()
      defaults.TextPr = compileStyleProps(surroundings.styles, undefined, StyleType.Paragraph).TextPr
      const styles = new CStyleCollection(defaults)
      addDefaultStyles(styles)
      for (const name of defaultTableStyleNames) addDefaultTableStyle(styles, name)
      return new TextSurroundings({ styles, theme })
    }),
  )
}

const previewCommands = {
  /**
   * Returns previews of the document's visible table styles, sorted by priority, and then of the default styles that it
   * doesn't have. `_isDefault` has no effect.
   */
  zyl_getTableStylesPreviews(editor: WordEditor, _isDefault: boolean): readonly TableStylePreview[] {
    const { document } = editor
    return listTableStyles(document.surroundings, surroundingsOfDefaults(document), defaultTableStyleNames, defaultLook)
  },
}

registerCommands(WordEditor, 'none', previewCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof previewCommands> {}
}
