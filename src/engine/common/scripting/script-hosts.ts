/** Who runs scripts in an editor. All that a start loads of scripting: the rest comes with the first script. */
import type { ErrorId } from '../base/constants/error-ids'
import type { ScriptObject } from './script-object'

/** What a script can call in an editor, and how a run becomes one undo step. */
export interface ScriptHost<Editor> {
  /** Stands in the script as `Api`. `code` is the text of that script. */
  root(editor: Editor, code: string): ScriptObject
  /** The user may change the whole document, and not only parts of it. */
  mayEdit(editor: Editor): boolean
  /**
   * One undo step, which stays when `step` answers true: otherwise all that it has done is taken back. What the user is typing counts
   * before it, and he can type on.
   */
  runStep(editor: Editor, step: () => boolean): void
  /** The editor has refused something that a call wanted: here the host can say why. */
  onError?(id: ErrorId): void
}

export interface ScriptedEditor {
  readonly kind: string
  refuse(): void
  /** Who hears of refusals while a script runs. */
  errorListener: ((id: ErrorId) => void) | undefined
}

type LoadHost = () => Promise<ScriptHost<never>>

const hosts = new Map<string, LoadHost>()

/** `load` brings the host of the editors of this kind, with all that it needs. */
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
