import type { TreeNode } from '../../common/base/trees/tree-matcher'
import type { CBlockContainer } from '../blocks/block-container'
import { Table } from '../tables/table'
import type { CDocTableRow } from '../tables/table-row'
import { updateStructure } from '../tables/table-structure'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { digestWords, type PieceReader } from './text-pieces'

/** What a node stands for. A field that reaches over several elements of a text is one. */
type ComparedElement =
  | { readonly kind: 'text' | 'cell'; readonly text: CBlockContainer }
  | { readonly kind: 'paragraph'; readonly paragraph: CParagraph }
  | { readonly kind: 'field'; readonly elements: readonly BlockElement[] }
  | { readonly kind: 'table'; readonly table: Table }
  | { readonly kind: 'row'; readonly row: CDocTableRow }

/** A block of one of the two documents, with what it holds. */
export class CCompareNode implements TreeNode<CCompareNode> {
  readonly element: ComparedElement
  readonly children: CCompareNode[]
  /** Blocks with the same one say the same. */
  readonly text: number
  /** There is nothing but letters in it. */
  readonly isPlain: boolean
  /** Only those with the same one can be partners: of tables and rows, the columns. */
  readonly shape: number

  private readonly findWords: () => readonly number[]
  private foundWords: readonly number[] | undefined = undefined

  constructor(
    element: ComparedElement,
    given: {
      readonly children?: CCompareNode[]
      readonly text?: number
      readonly words?: () => readonly number[]
      readonly shape?: number
      readonly isPlain?: boolean
    },
  ) {
    this.element = element
    this.children = given.children ?? []
    this.text = given.text ?? -1
    this.findWords = given.words ?? (() => noWords)
    this.shape = given.shape ?? 0
    this.isPlain = given.isPlain ?? false
  }

  /** The numbers of all words in a paragraph or a row, sorted. Most blocks are never asked. */
  get words(): readonly number[] {
    return (this.foundWords ??= this.findWords().toSorted((a, b) => a - b))
  }

  /** What it takes of the text that holds it; nothing for rows and cells. */
  get blocks(): readonly BlockElement[] {
    const { element } = this
    if (element.kind === 'paragraph') return [element.paragraph]
    if (element.kind === 'table') return [element.table]
    return element.kind === 'field' ? element.elements : []
  }
}

const noWords: readonly number[] = []

/** The blocks of a text, as a tree. */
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

/** How many words stand in both lists. */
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
