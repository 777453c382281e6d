import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import { listTableStyles, type TableStylePreview } from '../../word/editor/table-style-preview'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { addDefaultTableStyle, defaultTableStyleNames } from '../../word/text/styles/default-table-styles'
import { CStyleCollection } from '../../word/text/styles/style-collection'
import { getCurrentMaster } from '../model/current-page'
import { addOwnTableStyle, defaultTableName } from '../model/default-table-style'
import { PresentationEditor } from './presentation-editor'

const names = [defaultTableName, ...defaultTableStyleNames]

/** Creates all default table styles in a collection of their own, so that the presentation doesn't change. */
function createDefaultStyles(): CStyleCollection {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const styles = new CStyleCollection()
      addOwnTableStyle(styles)
      for (const name of defaultTableStyleNames) addDefaultTableStyle(styles, name)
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
    const look = { theme: master?.theme ?? createDefaultTheme(), mapping: master?.colorMap }
    return listTableStyles(
      new TextSurroundings({ styles: presentation.tableStyles, ...look }),
      new TextSurroundings({ styles: createDefaultStyles(), ...look }),
      names,
    )
  },
}

registerCommands(PresentationEditor, 'none', queries)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries> {}
}
