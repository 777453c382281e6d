import { ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { fillFromInterface, fillToInterface } from '../../common/drawing/control/interface-fills'
import type { zyl_CShapeFill } from '../../common/drawing/control/interface-records'
import { toInterfaceColor, type zyl_CColor } from '../../common/drawing/format/interface-colors'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { applyBackgroundToAll, setBackground, setColorScheme, setTheme } from '../model/commands/design'
import { setSlideSize } from '../model/commands/resize-slides'
import { getCurrentMaster } from '../model/current-page'
import type { PageSize } from '../model/slide-page'
import { getColorSchemes } from '../model/theme-list'
import { PresentationEditor } from './presentation-editor'

/** Colours for a theme, as lists show them. */
export interface ListedColorScheme {
  readonly name: string
  readonly accents: readonly zyl_CColor[]
}

const { accent1, accent2, accent3, accent4, accent5, accent6 } = ThemeColorSlot
const accentSlots = [accent1, accent2, accent3, accent4, accent5, accent6]

const queries = {
  /** Those for the current theme. */
  zyl_getColorSchemes(editor: PresentationEditor): readonly ListedColorScheme[] {
    return getColorSchemes(getCurrentMaster(editor.presentation)?.theme).map(({ clrScheme }) => ({
      name: clrScheme.name ?? '',
      accents: accentSlots.flatMap(slot => {
        const color = clrScheme.getColor(slot)
        return color ? [toInterfaceColor(color)] : []
      }),
    }))
  },

  /** In mm. */
  zyl_getSlideSize(editor: PresentationEditor): PageSize {
    return editor.presentation.size
  },

  /** What is seen behind the current page, whoever it has that from. */
  zyl_getSlideBackground(editor: PresentationEditor): zyl_CShapeFill | undefined {
    const { currentPage } = editor.presentation
    return currentPage && fillToInterface(currentPage.backgroundFill, currentPage.colorContext)
  },
}

const commands = {
  /** From 0 on one of this program, from -1 down one of the presentation. All slides follow it. */
  zyl_setTheme(editor: PresentationEditor, index: number): void {
    setTheme(editor.presentation, index)
  },

  zyl_setColorScheme(editor: PresentationEditor, index: number): void {
    setColorScheme(editor.presentation, index)
  },

  /** In mm. Other sides than slides can have are refused. */
  zyl_setSlideSize(editor: PresentationEditor, width: number, height: number): void {
    setSlideSize(editor.presentation, { width, height })
  },

  /** Of the selected pages. Without a fill they show that of what they follow. */
  zyl_setSlideBackground(editor: PresentationEditor, fill?: zyl_CShapeFill): void {
    setBackground(editor.presentation, fill && fillFromInterface(fill, editor.presentation.currentPage?.backgroundFill))
  },

  zyl_applyBackgroundToAll(editor: PresentationEditor): void {
    applyBackgroundToAll(editor.presentation)
  },
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
