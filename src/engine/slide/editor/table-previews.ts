/*
 * Gives the editor a query that draws previews of table styles, first those of the presentation
 * and then the offered default ones. The default styles are built in a temporary collection on
 * each call, and both collections are paired with the same theme and colour mapping before they
 * are listed.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { listTableStyles, type TableStylePreview } from '../../word/editor/table-style-preview'
import { pageLook } from '../../word/tables/table-look'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { CStyleCollection } from '../../word/text/styles/style-collection'
import { getCurrentMaster } from '../model/current-page'
import { findOrAddTableStyle, offeredTableStyles } from '../model/offered-table-styles'
import { PresentationEditor } from './presentation-editor'

/** Creates all default table styles in a collection of their own, so that the presentation doesn't change. */
function createDefaultStyles(): CStyleCollection {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      // A new collection starts for each call, so the default styles are found or added here and
      // not among those of the presentation.
      const styles = new CStyleCollection()
      for (const name of offeredTableStyles) findOrAddTableStyle(styles, name)
      return styles
    }),
  )
}

const queries = {
  /**
   * Returns previews of the presentation's table styles, then of the default styles, in the colours of the current
   * master.
   */
  zyl_getTableStylesPreviews(editor: PresentationEditor, _isDefault: boolean): readonly TableStylePreview[] {
    const { presentation } = editor
    const master = getCurrentMaster(presentation)
    // Without a current master, the default theme is used and the mapping stays undefined. Both
    // text surroundings get this one look, so the two groups of previews have matching colours.
    const look = { theme: master?.theme ?? createDefaultTheme(), mapping: master?.colorMap }
    return listTableStyles(
      new TextSurroundings({ styles: presentation.tableStyles, ...look }),
      new TextSurroundings({ styles: createDefaultStyles(), ...look }),
      offeredTableStyles,
      pageLook,
    )
  },
}

// This call supplies the method at run time, while the interface below only tells the type checker
// about it, so both must refer to the same object.
registerCommands(PresentationEditor, 'none', queries)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries> {}
}
