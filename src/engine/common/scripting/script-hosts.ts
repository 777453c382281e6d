/** Registers the code that runs scripts in each kind of editor. That code is loaded with the first script. */
import type { ErrorId } from '../base/constants/error-ids'
import type { ScriptObject } from './script-object'

/** Connects scripts to one kind of editor. */
export interface ScriptHost<Editor> {
  /** Returns the object that scripts use as `Api`. `code` is the text of the script. */
  root(editor: Editor, code: string): ScriptObject
  /** Whether the user may change the whole document, and not only parts of it. */
  mayEdit(editor: Editor): boolean
  /**
   * Runs `step` as one undo step. If `step` returns false, all its changes are undone. Text that the user is typing is
   * recorded before it, and typing can continue afterwards.
   */
  runStep(editor: Editor, step: () => boolean): void
  /**
   * Updates everything that depends on the changes of a script, such as formulas or the layout, within the time of the
   * script. Called at the end of the step. If it fails, the changes are undone.
   */
  update?(editor: Editor): void
  /** Called when the editor has refused an action of the script, so that the host can report the reason. */
  onError?(id: ErrorId): void
}

export interface ScriptedEditor {
  readonly kind: string
  refuse(): void
  /** Called when the editor refuses an action while a script is running. */
  errorListener: ((id: ErrorId) => void) | undefined
}

type LoadHost = () => Promise<ScriptHost<never>>

const hosts = new Map<string, LoadHost>()

/** Registers the host for editors of this kind. `load` loads it with everything it needs. */
export function registerScriptHost<Editor extends ScriptedEditor>(
  kind: Editor['kind'],
  load: () => Promise<ScriptHost<Editor>>,
): void {
  hosts.set(kind, load)
}

export async function loadScriptHost<Editor extends ScriptedEditor>(
  editor: Editor,
): Promise<ScriptHost<Editor> | undefined> {
  return hosts.get(editor.kind)?.()
}
