import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { PresetOption } from '../model/timing/presets/preset-parts'
import type { EffectFields, ShownEffects } from '../animation/effect-commands'
import { PresentationEditor } from './presentation-editor'

/** Loads the code for effects when it is first needed, because most people never edit an effect. */
const load = () => import('../animation/effect-commands')

const unrestricted = {
  /** Returns the properties of the selected effects, or undefined if none is selected. */
  async zyl_getAnimation(editor: PresentationEditor): Promise<ShownEffects | undefined> {
    return (await load()).getAnimation(editor)
  },

  /** Plays the selected effects on top of the slide, or all of them if none is selected. */
  async zyl_playAnimation(editor: PresentationEditor): Promise<void> {
    const { playEffects } = await import('../animation/effect-preview')
    if (editor.page) playEffects(editor.page)
  },
}

const commands = {
  /**
   * Adds an effect to the drawings of the selected effects, or to the selected drawings if no effect is selected.
   * `presetClass`, `id` and `subtype` are its numbers in files. The `id` -1 removes the selected effects instead, or
   * else all effects of the selected drawings. With `replaces`, the new effect replaces the selected ones.
   */
  async zyl_addAnimation(
    editor: PresentationEditor,
    presetClass: number,
    id: number,
    subtype = 0,
    option?: PresetOption,
    replaces = false,
    preview = false,
  ): Promise<void> {
    const { addAnimation } = await load()
    addAnimation(editor, { presetClass, id, subtype, option }, { replaces, preview })
  },

  async zyl_setAnimation(editor: PresentationEditor, fields: EffectFields): Promise<void> {
    ;(await load()).setAnimation(editor, fields)
  },

  /** Moves the selected effects one place in the order of the slide's effects. */
  async zyl_moveAnimation(editor: PresentationEditor, where: 'earlier' | 'later'): Promise<void> {
    ;(await load()).moveAnimation(editor, where)
  },
}

registerCommands(PresentationEditor, 'none', unrestricted)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands> {}
}
