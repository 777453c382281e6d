import type { TreeNode } from '../../common/base/trees/tree-matcher'
import type { CBlockContainer } from '../blocks/block-container'
import { Table } from '../tables/table'
import type { CDocTableRow } from '../tables/table-row'
import { updateStructure } from '../tables/table-structure'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { digestWords, type PieceReader } from './text-pieces'

/** Part of a document that a node represents. A field that covers several elements of a text is one node. */
type ComparedElement =
  | { readonly kind: 'text' | 'cell'; readonly text: CBlockContainer }
  | { readonly kind: 'paragraph'; readonly paragraph: CParagraph }
  | { readonly kind: 'field'; readonly elements: readonly BlockElement[] }
  | { readonly kind: 'table'; readonly table: Table }
  | { readonly kind: 'row'; readonly row: CDocTableRow }

/** Part of one of the two documents, with the parts inside it. */
export class CCompareNode implements TreeNode<CCompareNode> {
  readonly element: ComparedElement
  readonly children: CCompareNode[]
  /** Number of the text. Nodes with the same text have the same number. */
  readonly text: number
  /**
   * Whether the paragraph is known to consist only of characters, without any marks. Always false if the case of
   * letters is ignored.
   */
  readonly isPlain: boolean
  /** Only nodes with the same number can be partners. For tables and rows it depends on the columns. */
  readonly shape: number

  private readonly findWords: () => readonly number[]
  private foundWords: readonly number[] | undefined = undefined

  constructor(
    element: ComparedElement,
    details: {
      readonly children?: CCompareNode[]
      readonly text?: number
      readonly words?: () => readonly number[]
      readonly shape?: number
      readonly isPlain?: boolean
    },
  ) {
    this.element = element
    this.children = details.children ?? []
    this.text = details.text ?? -1
    this.findWords = details.words ?? (() => noWords)
    this.shape = details.shape ?? 0
    this.isPlain = details.isPlain ?? false
  }

  /** Sorted numbers of all words in a paragraph or row. They are only collected when they are needed. */
  get words(): readonly number[] {
    return (this.foundWords ??= this.findWords().toSorted((a, b) => a - b))
  }

  /** Elements of the surrounding text that the node represents. Empty for rows and cells. */
  get blocks(): readonly BlockElement[] {
    const { element } = this
    if (element.kind === 'paragraph') return [element.paragraph]
    if (element.kind === 'table') return [element.table]
    return element.kind === 'field' ? element.elements : []
  }
}

const noWords: readonly number[] = []

export const paragraphOf = (node: CCompareNode | undefined): CParagraph | undefined =>
  node?.element.kind === 'paragraph' ? node.element.paragraph : undefined

/** Returns the tree of nodes for a text. */
export function readText(text: CBlockContainer, reader: PieceReader, kind: 'text' | 'cell' = 'text'): CCompareNode {
  const children: CCompareNode[] = []
  const { content } = text
  for (let i = 0; i < content.length; i++) {
    const element = content[i]!
    if (element instanceof Table) {
      if (reader.options.tables) children.push(readTable(element, reader))
      continue
    }
    if (!isParagraph(element)) continue
    const said = reader.readText(element)
    const { openField } = said
    if (openField) {
      const from = i
      for (let open = openField.count; open > 0 && i + 1 < content.length;) {
        const next = content[++i]!
        if (isParagraph(next)) open += reader.readText(next).fieldBalance
      }
      const elements = content.slice(from, i + 1)
      const text = reader.numberOfAll('field', [reader.numberOf(openField.instruction)])
      children.push(new CCompareNode({ kind: 'field', elements }, { text }))
      continue
    }
    children.push(readParagraph(element, reader, said))
  }
  const all = reader.numberOfAll(
    'text',
    children.map(child => child.text),
  )
  return new CCompareNode({ kind, text }, { children, text: all })
}

export function readParagraph(
  paragraph: CParagraph,
  reader: PieceReader,
  { number: text, isPlain } = reader.readText(paragraph),
): CCompareNode {
  const words = (): readonly number[] => digestWords(paragraph)
  return new CCompareNode({ kind: 'paragraph', paragraph }, { text, words, isPlain })
}

function readTable(table: Table, reader: PieceReader): CCompareNode {
  updateStructure(table)
  const children = table.rows.map(row => readRow(row, reader))
  const text = reader.numberOfAll(
    'table',
    children.map(row => row.text),
  )
  return new CCompareNode({ kind: 'table', table }, { children, text, shape: table.layout.columnCount })
}

function readRow(row: CDocTableRow, reader: PieceReader): CCompareNode {
  const children = row.cells.map(({ content }) => readText(content, reader, 'cell'))
  const shape = reader.numberOfAll(
    'cells',
    row.cells.flatMap(({ column, span, start }) => [column, span, Number(start !== undefined)]),
  )
  const text = reader.numberOfAll('row', [shape, ...children.map(cell => cell.text)])
  const words = (): readonly number[] => children.flatMap(wordsIn)
  return new CCompareNode({ kind: 'row', row }, { children, text, words, shape })
}

function wordsIn({ words, children }: CCompareNode): readonly number[] {
  return children.length > 0 ? children.flatMap(wordsIn) : words
}

/** Returns how many words are in both lists, which have to be sorted. */
export function commonWords(a: readonly number[], b: readonly number[]): number {
  let common = 0
  for (let i = 0, j = 0; i < a.length && j < b.length;) {
    const difference = a[i]! - b[j]!
    if (difference === 0) common++
    if (difference <= 0) i++
    if (difference >= 0) j++
  }
  return common
}
