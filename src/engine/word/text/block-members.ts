import type { CDocElementBase } from './paragraph/doc-element-base'

/** Each member gets the element first, then what its caller gave. */
type MemberTable<Element> = Readonly<Record<string, (element: Element, ...args: never[]) => unknown>>

/** The methods that a table of members gives to its class. */
export type BlockMethods<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends (element: never, ...args: infer Args) => infer Result
    ? (...args: Args) => Result
    : never
}

/**
 * Gives a class of block elements the methods that containers call, from the files where the work is done. A name given
 * twice fails.
 *
 *     const lineMembers = { moveCursorToEndOfLine(table: Table, move?: CursorMove) { … } }
 *     registerBlockMembers(Table, lineMembers)
 *     declare module './table' { interface Table extends BlockMethods<typeof lineMembers> {} }
 */
export function registerBlockMembers<Element extends CDocElementBase>(
  elementClass: { readonly prototype: Element },
  members: MemberTable<Element>,
): void {
  for (const [name, member] of Object.entries(members)) {
    if (name in elementClass.prototype) throw new Error(`The member ${name} is given twice`)
    Object.defineProperty(elementClass.prototype, name, {
      value(this: Element, ...args: unknown[]): unknown {
        return Reflect.apply(member, undefined, [this, ...args])
      },
    })
  }
}
