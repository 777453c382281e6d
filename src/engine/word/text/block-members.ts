import type { CDocElementBase } from './paragraph/doc-element-base'

/** A method written as a function. It receives the element first, then up to four arguments from its caller. */
type Member<Element> = (element: Element, a: never, b: never, c: never, d: never) => unknown
type MemberTable<Element> = Readonly<Record<string, Member<Element>>>

/** Methods that a class gets from a table of members. */
export type BlockMethods<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends (element: never, ...args: infer Args) => infer Result
    ? (...args: Args) => Result
    : never
}

/**
 * Adds methods to a class of block elements. This way, the methods that containers call can be written in several
 * files. Throws an error if the class already has a member of that name.
 *
 * ```ts
 * const lineMembers = { moveCursorToEndOfLine(table: Table, move?: CursorMove) { … } }
 * registerBlockMembers(Table, lineMembers)
 * declare module './table' { interface Table extends BlockMethods<typeof lineMembers> {} }
 * ```
 */
export function registerBlockMembers<Element extends CDocElementBase>(
  elementClass: { readonly prototype: Element },
  members: MemberTable<Element>,
): void {
  for (const [name, member] of Object.entries(members)) {
    if (name in elementClass.prototype) throw new Error(`The member ${name} is given twice`)
    Object.defineProperty(elementClass.prototype, name, {
      // Layout calls members for each element of a text. Passing on a list of arguments would take twice as long.
      value(this: Element, a?: never, b?: never, c?: never, d?: never): unknown {
        return member(this, a!, b!, c!, d!)
      },
    })
  }
}
