import { ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { fillFromInterface, fillToInterface } from '../../common/drawing/control/commands/interface-fills'
import type { zyl_CShapeFill } from '../../common/drawing/control/commands/interface-records'
import { toInterfaceColor, type zyl_CColor } from '../../common/drawing/format/interface-colors'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { applyBackgroundToAll, setBackground, setColorScheme, setTheme } from '../model/commands/design'
import { setSlideSize } from '../model/commands/resize-slides'
import { getCurrentMaster } from '../model/current-page'
import type { PageSize } from '../model/slide-page'
import { getColorSchemes } from '../model/theme-list'
import { PresentationEditor } from './presentation-editor'

/** A colour scheme as shown in lists. */
export interface ListedColorScheme {
  readonly name: string
  readonly accents: readonly zyl_CColor[]
}

const { accent1, accent2, accent3, accent4, accent5, accent6 } = ThemeColorSlot
const accentSlots = [accent1, accent2, accent3, accent4, accent5, accent6]

const queries = {
  /** Returns the colour schemes that are offered for the current theme. */
  zyl_getColorSchemes(editor: PresentationEditor): readonly ListedColorScheme[] {
    return getColorSchemes(getCurrentMaster(editor.presentation)?.theme).map(({ clrScheme }) => ({
      name: clrScheme.name ?? '',
      accents: accentSlots.flatMap(slot => {
        const color = clrScheme.getColor(slot)
        return color ? [toInterfaceColor(color)] : []
      }),
    }))
  },

  /** Returns the size of the slides in mm. */
  zyl_getSlideSize(editor: PresentationEditor): PageSize {
    return editor.presentation.size
  },

  /**
   * Returns the visible background of the current page, which can come from its layout or master. Returns undefined if
   * there is no page.
   */
  zyl_getSlideBackground(editor: PresentationEditor): zyl_CShapeFill | undefined {
    const { currentPage } = editor.presentation
    return currentPage && fillToInterface(currentPage.backgroundFill, currentPage.colorContext)
  },
}

const commands = {
  /**
   * Applies a theme to all slides. `index` is 0 or more for a built-in theme, and -1 or less for a theme in the
   * presentation.
   */
  zyl_setTheme(editor: PresentationEditor, index: number): void {
    setTheme(editor.presentation, index)
  },

  zyl_setColorScheme(editor: PresentationEditor, index: number): void {
    setColorScheme(editor.presentation, index)
  },

  /** Sets the size of all slides, in mm. Nothing happens if slides cannot have this size. */
  zyl_setSlideSize(editor: PresentationEditor, width: number, height: number): void {
    setSlideSize(editor.presentation, { width, height })
  },

  /** Sets the background of the selected pages. Without a fill, they show the background of their layout or master. */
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
