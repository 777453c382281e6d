import type { CommandRight, EditorBase } from './editor-base'

/** Commands by name. Each gets the command object first, followed by the arguments of the caller. */
type CommandTable<Editor> = Readonly<Record<string, (editor: Editor, ...args: never[]) => unknown>>

/** Methods that a table of unrestricted commands (right 'none') adds to its command object. */
export type CommandMethods<Table> = Methods<Table, never>

/**
 * Methods that a table of restricted commands adds to its command object. They return undefined if a restriction
 * forbids them.
 */
export type RestrictedCommandMethods<Table> = Methods<Table, undefined>

type Methods<Table, Refusal> = {
  readonly [Name in keyof Table]: Table[Name] extends (editor: never, ...args: infer Args) => infer Result
    ? (...args: Args) => Result | Refusal
    : never
}

/**
 * Adds a group of commands, defined in their own file, to a command object. `right` is the right that the user needs
 * for all of them. Without it, they are refused. With 'none', a command that changes the document has to check the
 * right itself, and to report the new state (`reportState`). Throws if a name is already taken.
 *
 * ```ts
 * const zoomCommands = { zyl_setZoom(editor: CellEditor, zoom: number) { … } }
 * registerCommands(CellEditor, 'none', zoomCommands)
 * declare module './cell-editor' { interface CellEditor extends CommandMethods<typeof zoomCommands> {} }
 * ```
 */
export function registerCommands<Editor extends EditorBase>(
  editorClass: { readonly prototype: Editor },
  right: CommandRight,
  commands: CommandTable<Editor>,
): void {
  for (const [name, command] of Object.entries(commands)) {
    if (name in editorClass.prototype) throw new Error(`The command ${name} is given twice`)
    Object.defineProperty(editorClass.prototype, name, {
      value(this: Editor, ...args: unknown[]): unknown {
        if (!this.permits(right)) return this.refuse()
        try {
          return Reflect.apply(command, undefined, [this, ...args])
        } finally {
          if (right !== 'none') this.reportState()
        }
      },
    })
  }
}
