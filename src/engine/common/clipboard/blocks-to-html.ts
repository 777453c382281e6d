/** Converts the text of documents to HTML for other programs. */
import { BulletType } from '../base/constants/drawing-codes'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { findBullet } from '../../word/text/layout/list-marker-layout'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { CListNumberingCalc } from '../../word/text/numbering/numbering-calc'
import { formatLevelText } from '../../word/text/numbering/level-text'
import { listMarkerText } from '../../word/text/numbering/list-marker-drawing'
import { NumberingFormat } from '../../word/text/numbering/numbering-format'
import { numberFormatOf } from '../../word/text/numbering/shape-bullets'
import { compiledProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { getListMarkerTextPr } from '../../word/text/paragraph/paragraph-text'
import { CopyHtmlElement } from './copy-html-element'
import { paragraphCss, writeParagraphContent } from './paragraph-html'
import { tableHtml } from './table-html'

interface BlocksHtmlOptions {
  /** Largest length of a picture's data, in characters. Longer pictures are scaled down. */
  readonly longestPicture?: number | undefined
  /**
   * Numbers that list items have in the document from which they were copied, for each level. Other items are counted
   * from the beginning of the copied content.
   */
  readonly numbers?: ReadonlyMap<CParagraph, readonly number[]> | undefined
}

export function blocksToHtml(content: readonly BlockElement[], options: BlocksHtmlOptions = {}): string {
  const root = new CopyHtmlElement('div')
  new BlocksHtmlWriter(options).write(root, content)
  return root.innerHtml
}

interface ListPlace {
  /** Undefined for paragraphs in shapes, which have bullets without belonging to a list. */
  readonly listId: string | undefined
  readonly level: number
  readonly format: NumberingFormat
  /** First number of a list in a shape. */
  readonly start?: number | undefined
}

interface OpenList extends ListPlace {
  readonly element: CopyHtmlElement
}

class BlocksHtmlWriter {
  private readonly options: BlocksHtmlOptions
  /** Numbering of all lists so far. A list continues after other content between its items. */
  private counted: CListNumberingCalc | undefined = undefined
  private readonly lastNumbers = new Map<CopyHtmlElement, number>()

  constructor(options: BlocksHtmlOptions) {
    this.options = options
  }

  /**
   * Writes blocks into an element. Consecutive items of a list are in one list element, and deeper levels are in lists
   * inside it.
   */
  write(target: CopyHtmlElement, content: readonly BlockElement[]): void {
    const { longestPicture } = this.options
    let lists: readonly OpenList[] = []
    for (const element of content) {
      if (element instanceof Table) {
        lists = []
        target.append(tableHtml(element, (cell, text) => this.write(cell, text)))
      } else if (isParagraph(element)) {
        const place = listPlace(element)
        const numbers = place?.listId === undefined ? undefined : this.numbersOf(element)
        lists = place ? openLists(target, lists, place, numbers?.[place.level] ?? place.start) : []
        const list = lists.at(-1)?.element
        const name = list ? 'li' : (headingName(element) ?? 'p')
        const marker = numbers && markerCss(element, numbers)
        const style = [paragraphCss(element, list !== undefined), marker].filter(Boolean).join(';')
        const value = list && place && numbers && this.ownNumber(list, numbers[place.level])
        const html = new CopyHtmlElement(name, { style, value })
        writeParagraphContent((list ?? target).append(html), element, longestPicture)
      }
    }
  }

  /** Returns the number of a list item if HTML would count to another one, otherwise undefined. */
  private ownNumber(list: CopyHtmlElement, number = 1): string | undefined {
    const last = this.lastNumbers.get(list) ?? Number(list.attributes.get('start') ?? 1) - 1
    this.lastNumbers.set(list, number)
    return list.name === 'ol' && number !== last + 1 ? String(number) : undefined
  }

  private numbersOf(item: CParagraph): readonly number[] | undefined {
    const { numbering } = surroundingsOf(item)
    if (numbering) this.counted ??= new CListNumberingCalc(numbering)
    const counted = this.counted?.processParagraph(item)?.current
    return this.options.numbers?.get(item) ?? counted
  }
}

/**
 * Returns the style that sets the marker of a list item, because HTML has no lists such as "1.1.". Returns undefined if
 * the normal marker is right.
 */
function markerCss(item: CParagraph, numbers: readonly number[]): string | undefined {
  const { NumPr: reference } = compiledProps(item).ParaPr
  const list = surroundingsOf(item).numbering?.findList(reference)
  const level = reference?.Lvl ?? 0
  const { Format: format, LvlText: items = [] } = list?.getLevel(level) ?? {}
  if (!list || format === NumberingFormat.bullet || formatLevelText(items) === `%${level + 1}.`) return undefined
  const text = listMarkerText({ list, level, numbers, props: getListMarkerTextPr(item) })
  return `list-style-type:'${text.replaceAll(/['\\]/g, '')} '`
}

function headingName(paragraph: CParagraph): string | undefined {
  const { styles } = surroundingsOf(paragraph)
  const [, level] = /^heading ([1-6])$/i.exec(styles.get(paragraph.styleId)?.props.Name ?? '') ?? []
  return level && `h${level}`
}

function listPlace(paragraph: CParagraph): ListPlace | undefined {
  const { NumPr: reference } = compiledProps(paragraph).ParaPr
  const list = surroundingsOf(paragraph).numbering?.findList(reference)
  if (!list) return paragraph.isInDocument ? undefined : bulletPlace(paragraph)
  const level = reference?.Lvl ?? 0
  return { listId: list.id, level, format: list.getLevel(level).Format ?? NumberingFormat.bullet }
}

function bulletPlace(paragraph: CParagraph): ListPlace | undefined {
  const { bullet } = findBullet(paragraph) ?? {}
  if (!bullet) return undefined
  const { type, scheme, start } = bullet
  const isNumber = type === BulletType.number && scheme !== undefined
  const format = isNumber ? numberFormatOf(scheme) : NumberingFormat.bullet
  return { listId: undefined, level: paragraph.pr.Lvl ?? 0, format, start }
}

const listTypes: ReadonlyMap<NumberingFormat, string> = new Map([
  [NumberingFormat.lowerLetter, 'a'],
  [NumberingFormat.upperLetter, 'A'],
  [NumberingFormat.lowerRoman, 'i'],
  [NumberingFormat.upperRoman, 'I'],
])

/** Returns the list elements around the next item, which has this number. Open lists are reused where possible. */
function openLists(
  target: CopyHtmlElement,
  open: readonly OpenList[],
  place: ListPlace,
  number = 1,
): readonly OpenList[] {
  const { listId, level: depth, format } = place
  const lists = open.filter(
    list => list.listId === listId && (list.level < depth || (list.level === depth && list.format === format)),
  )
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
