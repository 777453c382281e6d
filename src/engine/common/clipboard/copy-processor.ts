/** Copied text in its two forms: the engine's own payload, and HTML for all other programs. */
import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import type { Document } from '../../word/document/document'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { CListNumberingCalc } from '../../word/text/numbering/numbering-calc'
import { NumberingFormat } from '../../word/text/numbering/numbering-format'
import { compiledProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { DocyCopyWriter } from '../binary/word/docy-copy-writer'
import { CopyHtmlElement } from './copy-html-element'
import { paragraphCss, writeParagraphContent } from './paragraph-html'
import { PayloadPrefix } from './payloads'
import { tableHtml } from './table-html'

interface CopyOptions {
  readonly withHtml?: boolean
  readonly longestPicture?: number | undefined
}

export class CommonCopyProcessor {
  /** What stands in it is the copied HTML. */
  readonly root = new CopyHtmlElement('div')
  private readonly document: Document
  private readonly writer: DocyCopyWriter

  constructor(document: Document) {
    this.document = document
    this.writer = new DocyCopyWriter(document)
  }

  /** Of the last paragraph, the mark may be left out. `longestPicture`: in characters of the HTML. */
  copyElements({ elements }: CSelectedFragment, { withHtml = true, longestPicture }: CopyOptions = {}): void {
    // Their styles are found where they are copied from.
    for (const { element } of elements) element.parent ??= this.document
    for (const { element, isSelectedWhole } of elements) {
      if (isParagraph(element)) this.writer.writeParagraph(element, isSelectedWhole)
      else if (element instanceof Table) this.writer.writeTable(element)
    }
    const content = elements.map(({ element }) => element)
    if (withHtml) writeBlocks(this.root, content, { numbers: new CopiedNumbers(), longestPicture })
  }

  get html(): string {
    return this.root.innerHtml
  }

  /** With its prefix. */
  get payload(): string {
    return PayloadPrefix.doc + this.writer.getPayload()
  }
}

/** The same without a payload, for text that stands in no document. */
export function blocksToHtml(content: readonly BlockElement[]): string {
  const root = new CopyHtmlElement('div')
  writeBlocks(root, content, { numbers: new CopiedNumbers() })
  return root.innerHtml
}

/** What all texts of a copy share. */
interface HtmlContext extends Pick<CopyOptions, 'longestPicture'> {
  readonly numbers: CopiedNumbers
}

/** Neighbours in a list stand in one list element, deeper levels in lists inside of it. */
function writeBlocks(target: CopyHtmlElement, content: readonly BlockElement[], context: HtmlContext): void {
  let lists: OpenList[] = []
  for (const element of content) {
    if (element instanceof Table) {
      lists = []
      target.append(tableHtml(element, (cell, text) => writeBlocks(cell, text, context)))
    } else if (isParagraph(element)) {
      const place = listPlace(element)
      if (place) {
        lists = openLists(target, lists, place, context.numbers.next(element)?.[place.level])
        writeParagraph(lists.at(-1)!.element, element, 'li', context)
      } else {
        lists = []
        writeParagraph(target, element, headingName(element) ?? 'p', context)
      }
    }
  }
}

function writeParagraph(
  target: CopyHtmlElement,
  paragraph: CParagraph,
  name: string,
  { longestPicture }: HtmlContext,
): void {
  const style = paragraphCss(paragraph, name === 'li')
  writeParagraphContent(target.append(new CopyHtmlElement(name, { style })), paragraph, longestPicture)
}

function headingName(paragraph: CParagraph): string | undefined {
  const { styles } = surroundingsOf(paragraph)
  const [, level] = /^heading ([1-6])$/i.exec(styles.get(paragraph.styleId)?.props.Name ?? '') ?? []
  return level && `h${level}`
}

/** Lists begin anew where they are copied, and go on behind what stands between their items. */
class CopiedNumbers {
  private calc: CListNumberingCalc | undefined = undefined

  /** Of all levels. To be called for each paragraph of a list, in their order. */
  next(paragraph: CParagraph): readonly number[] | undefined {
    const { numbering } = surroundingsOf(paragraph)
    if (numbering) this.calc ??= new CListNumberingCalc(numbering)
    return this.calc?.processParagraph(paragraph)?.current
  }
}

interface ListPlace {
  readonly listId: string
  readonly level: number
  readonly format: NumberingFormat
}

interface OpenList extends ListPlace {
  readonly element: CopyHtmlElement
}

function listPlace(paragraph: CParagraph): ListPlace | undefined {
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  const list = surroundingsOf(paragraph).numbering?.findList(reference)
  if (!list) return undefined
  const level = reference?.Lvl ?? 0
  return { listId: list.id, level, format: list.getLevel(level).Format ?? NumberingFormat.bullet }
}

const types: ReadonlyMap<NumberingFormat, string> = new Map([
  [NumberingFormat.lowerLetter, 'a'],
  [NumberingFormat.upperLetter, 'A'],
  [NumberingFormat.lowerRoman, 'i'],
  [NumberingFormat.upperRoman, 'I'],
])

/** `number` is that of the item. */
function openLists(target: CopyHtmlElement, open: readonly OpenList[], place: ListPlace, number = 1): OpenList[] {
  const lists = open.filter(({ listId, level }) => listId === place.listId && level <= place.level)
  while ((lists.at(-1)?.level ?? -1) < place.level) {
    const last = lists.at(-1)
    const name = place.format === NumberingFormat.bullet ? 'ul' : 'ol'
    const start = name === 'ol' && number !== 1 && (last?.level ?? -1) + 1 === place.level ? String(number) : undefined
    const element = new CopyHtmlElement(name, { type: types.get(place.format), start })
    const parent = last?.element ?? target
    parent.append(element)
    lists.push({ ...place, level: (last?.level ?? -1) + 1, element })
  }
  return lists
}
