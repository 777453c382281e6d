import type { CommandEffect, EditorBase } from './editor-base'

/** Each command gets the command object first, then what its caller gave. */
type CommandTable<Editor> = Readonly<Record<string, (editor: Editor, ...args: never[]) => unknown>>

/** The methods that a table of unrestricted commands (effect 'none') gives to its command object. */
export type CommandMethods<Table> = Methods<Table, never>

/** The same for commands that restrictions can forbid: a refused one answers undefined. */
export type RestrictedCommandMethods<Table> = Methods<Table, undefined>

type Methods<Table, Refusal> = {
  readonly [Name in keyof Table]: Table[Name] extends (editor: never, ...args: infer Args) => infer Result
    ? (...args: Args) => Result | Refusal
    : never
}

/**
 * Gives a command object a family of commands from the family's own file. All of the table have the same effect on the
 * document; where a restriction forbids it, they are refused. A name given twice fails.
 *
 *     const zoomCommands = { zyl_setZoom(editor: CellEditor, zoom: number) { … } }
 *     registerCommands(CellEditor, 'none', zoomCommands)
 *     declare module './cell-editor' { interface CellEditor extends CommandMethods<typeof zoomCommands> {} }
 */
export function registerCommands<Editor extends EditorBase>(
  editorClass: { readonly prototype: Editor },
  effect: CommandEffect,
  commands: CommandTable<Editor>,
): void {
  for (const [name, command] of Object.entries(commands)) {
    if (name in editorClass.prototype) throw new Error(`The command ${name} is given twice`)
    Object.defineProperty(editorClass.prototype, name, {
      value(this: Editor, ...args: unknown[]): unknown {
        if (!this.permits(effect)) return this.refuse()
        try {
          return Reflect.apply(command, undefined, [this, ...args])
        } finally {
          if (effect !== 'none') this.reportState()
        }
      },
    })
  }
}
