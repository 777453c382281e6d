/** An element or a text of markup from outside the app. Names are in lower case, and texts have the name "#text". */
export interface MarkupNode {
  readonly name: string
  readonly text: string
  readonly attributes: ReadonlyMap<string, string>
  readonly children: readonly MarkupNode[]
  readonly innerText: string
}

/** Returns the name of an element without its namespace prefix. */
export const localName = ({ name }: MarkupNode): string => name.slice(name.indexOf(':') + 1)

export const elementsOf = ({ children }: MarkupNode): readonly MarkupNode[] =>
  children.filter(({ name }) => !name.startsWith('#'))

/** Returns the text of an element. As usual in markup, consecutive blanks and line breaks count as one blank. */
export const textOf = ({ innerText }: MarkupNode): string => innerText.replace(/[ \t\r\n]+/g, ' ').trim()
