/** An element or a text of markup that was read from outside. Names are in small letters, texts have the name "#text". */
export interface MarkupNode {
  readonly name: string
  readonly text: string
  readonly attributes: ReadonlyMap<string, string>
  readonly children: readonly MarkupNode[]
  readonly innerText: string
}

/** Without the prefix of its namespace. */
export const localName = ({ name }: MarkupNode): string => name.slice(name.indexOf(':') + 1)

export const elementsOf = ({ children }: MarkupNode): readonly MarkupNode[] =>
  children.filter(({ name }) => !name.startsWith('#'))

/** As markup means it: blanks and ends of lines in a row are one blank. */
export const textOf = ({ innerText }: MarkupNode): string => innerText.replace(/[ \t\r\n]+/g, ' ').trim()
