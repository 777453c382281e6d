import type { CDocElementBase } from './paragraph/doc-element-base'

/** A member gets the element first, then what its caller gave: at most four arguments. */
type Member<Element> = (element: Element, a: never, b: never, c: never, d: never) => unknown
type MemberTable<Element> = Readonly<Record<string, Member<Element>>>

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
      // Layout calls members for each element of a text: passing on a list of arguments would take twice as long.
      value(this: Element, a?: never, b?: never, c?: never, d?: never): unknown {
        return member(this, a!, b!, c!, d!)
      },
    })
  }
}
