/** Text of documents as HTML for all other programs. */
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { CListNumberingCalc } from '../../word/text/numbering/numbering-calc'
import { NumberingFormat } from '../../word/text/numbering/numbering-format'
import { compiledProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { CopyHtmlElement } from './copy-html-element'
import { paragraphCss, writeParagraphContent } from './paragraph-html'
import { tableHtml } from './table-html'

/** Longer pictures than `longestPicture` characters are scaled down. */
export function blocksToHtml(content: readonly BlockElement[], longestPicture?: number): string {
  const root = new CopyHtmlElement('div')
  new BlocksHtmlWriter(longestPicture).write(root, content)
  return root.innerHtml
}

interface ListPlace {
  readonly listId: string
  readonly level: number
  readonly format: NumberingFormat
}

interface OpenList extends ListPlace {
  readonly element: CopyHtmlElement
}

class BlocksHtmlWriter {
  private readonly longestPicture: number | undefined
  /** Lists begin anew where they are copied, and go on behind what stands between their items. */
  private numbers: CListNumberingCalc | undefined = undefined

  constructor(longestPicture: number | undefined) {
    this.longestPicture = longestPicture
  }

  /** Neighbours in a list stand in one list element, deeper levels in lists inside of it. */
  write(target: CopyHtmlElement, content: readonly BlockElement[]): void {
    let lists: readonly OpenList[] = []
    for (const element of content) {
      if (element instanceof Table) {
        lists = []
        target.append(tableHtml(element, (cell, text) => this.write(cell, text)))
      } else if (isParagraph(element)) {
        const place = listPlace(element)
        lists = place ? openLists(target, lists, place, this.nextNumber(element, place.level)) : []
        const list = lists.at(-1)?.element
        const name = list ? 'li' : (headingName(element) ?? 'p')
        const html = new CopyHtmlElement(name, { style: paragraphCss(element, list !== undefined) })
        writeParagraphContent((list ?? target).append(html), element, this.longestPicture)
      }
    }
  }

  private nextNumber(item: CParagraph, level: number): number | undefined {
    const { numbering } = surroundingsOf(item)
    if (numbering) this.numbers ??= new CListNumberingCalc(numbering)
    return this.numbers?.processParagraph(item)?.current?.[level]
  }
}

function headingName(paragraph: CParagraph): string | undefined {
  const { styles } = surroundingsOf(paragraph)
  const [, level] = /^heading ([1-6])$/i.exec(styles.get(paragraph.styleId)?.props.Name ?? '') ?? []
  return level && `h${level}`
}

function listPlace(paragraph: CParagraph): ListPlace | undefined {
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  const list = surroundingsOf(paragraph).numbering?.findList(reference)
  if (!list) return undefined
  const level = reference?.Lvl ?? 0
  return { listId: list.id, level, format: list.getLevel(level).Format ?? NumberingFormat.bullet }
}

const listTypes: ReadonlyMap<NumberingFormat, string> = new Map([
  [NumberingFormat.lowerLetter, 'a'],
  [NumberingFormat.upperLetter, 'A'],
  [NumberingFormat.lowerRoman, 'i'],
  [NumberingFormat.upperRoman, 'I'],
])

/** Answers the list elements around the next item, which has the number. Of those that are open, it takes what it can. */
function openLists(
  target: CopyHtmlElement,
  open: readonly OpenList[],
  place: ListPlace,
  number = 1,
): readonly OpenList[] {
  const { listId, level: depth, format } = place
  const lists = open.filter(list => list.listId === listId && list.level <= depth)
  const name = format === NumberingFormat.bullet ? 'ul' : 'ol'
  for (let level = (lists.at(-1)?.level ?? -1) + 1; level <= depth; level++) {
    const start = name === 'ol' && number !== 1 && level === depth ? String(number) : undefined
    const element = new CopyHtmlElement(name, { type: listTypes.get(format), start })
    const parent = lists.at(-1)?.element ?? target
    parent.append(element)
    lists.push({ ...place, level, element })
  }
  return lists
}
