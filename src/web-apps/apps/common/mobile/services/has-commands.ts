import type { EditorBase } from '../../../../../engine/common/editor/editor-base'

/** Whether the command object has all of these commands. Screens whose commands are missing stay hidden. */
export function hasCommands<Commands>(
  editor: EditorBase | undefined,
  ...names: readonly (keyof Commands & string)[]
): editor is EditorBase & Commands {
  return editor !== undefined && names.every(name => name in editor)
}
