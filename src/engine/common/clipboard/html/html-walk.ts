/** Converts pasted HTML to paragraphs, lists, pictures and tables of a document. */
import { history } from '../../base/history/history'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import type { PastedText } from '../../binary/word/paste-reader'
import { Document } from '../../../word/document/document'
import { createListDefinition } from '../../../word/document/list-presets'
import type { CDocTableCell } from '../../../word/tables/table-cell'
import type { BlockElement } from '../../../word/text/block-element'
import { BreakKind, type ParagraphItem } from '../../../word/text/item-contract'
import { CParagraphCommentMark } from '../../../word/text/marks/comment-mark'
import { noParagraphProps } from '../../../word/text/paragraph/compiled-props'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { CParagraphIndent } from '../../../word/text/props/indent-spacing'
import { clampLevel } from '../../../word/text/props/levels'
import { listRef } from '../../../word/text/props/list-ref'
import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { CRunBreak, CRunTab } from '../../../word/text/run/simple-elements'
import { styleDefaultFields, styleFields } from '../../../word/text/styles/style-changes'
import { withoutFonts } from '../merged-look'
import { isEquation, readEquation } from './html-equations'
import { linkAddress } from './html-links'
import { formatMarkers, listKindOf, setListKind } from './html-lists'
import { type HtmlNode, TextNode } from './html-node'
import { getPictureSize } from './html-pictures'
import { type HtmlPasteOptions, HtmlSource } from './html-source'
import { buildTable, cellContentWidth } from './html-tables'
import { readOfficeListItem } from './office-lists'
import { ParagraphBuilder } from './paragraph-builder'
import { isBlock, shownChildren } from './shown-content'

/**
 * Converts HTML to content in a temporary document. That document has the styles of every new document, but no default
 * fonts and sizes, so that text that states none gets the usual ones where it is pasted.
 */
export function blocksFromHtml(root: HtmlNode, options: HtmlPasteOptions): PastedText {
  return outsideOfDocument(() => {
    const document = objectRegistry.whileLoading(() => new Document())
    const { styles } = document
    styleDefaultFields.TextPr.set(styles, withoutFonts(styles.props.TextPr))
    // Headings in shapes are as large as the text there. Documents can lack their styles, which are then added.
    if (!options.isForDocument) {
      for (const style of styles.items) styleFields.TextPr.set(style, withoutFonts(style.props.TextPr))
    }
    const body = root.find('body') ?? root
    const walk = new HtmlWalk(new HtmlSource(root, document, options))
    const { content, endsInBlock } = walk.read(body)
    if (content.length > 0) {
      document.takeOut(0, document.content.length)
      document.putIn(0, content)
    }
    const isLastMarkCopied = endsInBlock && content.length > 1
    history.recalcData.dropSource(document.styles)
    return { content, isLastMarkCopied, document, hasOwnLook: true, isPlain: isPlainHtml(body) }
  })
}

/** Calls `build` so that the open document neither registers its objects nor records its changes. */
function outsideOfDocument<Result>(build: () => Result): Result {
  return runWithoutHistory(() => objectRegistry.withoutRegistration(build))
}

/** Whether the HTML contains no headings, links, classes or styles. */
function isPlainHtml(body: HtmlNode): boolean {
  for (const node of body.all()) {
    const isFormatted = /^h[1-6]$/.test(node.name) || formatting.some(name => node.attributes.has(name))
    if (isFormatted && node !== body) return false
  }
  return true
}

const formatting = ['class', 'style', 'href']

interface ListContext {
  readonly id: string
  readonly level: number
  /** Result of `listKindOf` for each level that has been used. */
  readonly kinds: (string | undefined)[]
  /** Whether the current item already contains a list. */
  hasInnerList: boolean
  /** Whether the next paragraph is the first one of its item, which gets the marker. */
  hasMarker: boolean
}

/** Indent of each list level, in mm. */
const listIndent = 12.7
/** Largest number of tabs that are read from one element. */
const mostTabs = 100

/** Converts one text: that of the whole page or that of a table cell. */
class HtmlWalk {
  private readonly source: HtmlSource
  private readonly cell: CDocTableCell | undefined
  private readonly content: BlockElement[] = []
  private readonly paragraph: ParagraphBuilder
  private list: ListContext | undefined = undefined

  /** `cell`: the table cell that will contain the text. */
  constructor(source: HtmlSource, cell?: CDocTableCell) {
    this.source = source
    this.cell = cell
    this.paragraph = new ParagraphBuilder(source)
  }

  /**
   * Converts the content of an element. `endsInBlock`: whether the last paragraph ends together with its own element.
   */
  read(block: HtmlNode): { readonly content: readonly BlockElement[]; readonly endsInBlock: boolean } {
    const { content, paragraph } = this
    // The style of the whole page doesn't apply to its paragraphs.
    if (this.cell) paragraph.block = block
    this.walk(block)
    const endsInBlock = !paragraph.hasText
    this.endParagraph()
    return { content, endsInBlock }
  }

  private walk(node: HtmlNode): void {
    for (const child of shownChildren(node, this.source.styles, 'withoutMarkers')) {
      if (child.name === TextNode) this.paragraph.appendText(child)
      else if (isEquation(child)) this.addEquation(child)
      else this.visit(child)
    }
  }

  private addEquation(node: HtmlNode): void {
    const { FontSize, Color } = this.source.lookOf(node, this.paragraph.block)
    const equation = readEquation(node, new CRunProps({ FontSize, Color }))
    if (equation) this.paragraph.addMark(equation, true)
  }

  private visit(node: HtmlNode): void {
    const comment = this.source.commentOn(node)
    const mark = (isStart: boolean): void => {
      if (comment) this.paragraph.addMark(new CParagraphCommentMark({ commentId: comment.id, isStart }), isStart)
    }
    mark(true)
    this.visitElement(node)
    mark(false)
  }

  private visitElement(node: HtmlNode): void {
    const { paragraph } = this
    const ownStyle = this.source.styles.ownOf(node)
    switch (node.name) {
      case 'br':
        if (ownStyle.get('page-break-before') === 'always') paragraph.addElements([new CRunBreak(BreakKind.Page)])
        else paragraph.addBreak()
        return
      case 'img':
        return this.addPicture(node)
      case 'table':
        return this.addTable(node)
      case 'ul':
      case 'ol':
      case 'menu':
      case 'dir':
        return this.walkList(node)
      case 'li':
        return this.walkItem(node)
      case 'a':
        return this.walkLink(node)
    }
    const tabs = Math.min(mostTabs, Number(ownStyle.get('mso-tab-count') ?? 0))
    if (tabs > 0) {
      paragraph.addElements(
        Array.from({ length: tabs }, () => new CRunTab()),
        node,
      )
    } else if (isBlock(node)) {
      this.walkBlock(node)
    } else {
      this.walk(node)
    }
  }

  private walkLink(node: HtmlNode): void {
    const href = node.attribute('href')?.trim() ?? ''
    const address = linkAddress(node)
    const anchor = href.startsWith('#') && href.length > 1 ? href.slice(1) : undefined
    if (address === undefined && anchor === undefined) this.walk(node)
    else this.paragraph.whileInLink({ address, anchor, tooltip: node.attribute('title') }, () => this.walk(node))
  }

  /** Width that is available for the text, in mm. */
  private get room(): number {
    return this.cell ? cellContentWidth(this.cell) : this.source.options.width
  }

  private addPicture(node: HtmlNode): void {
    const { options, styles } = this.source
    const id = options.pictures.get(node.attribute('src') ?? '')
    if (id === undefined) return
    const { width, height } = getPictureSize(node, styles, id)
    const factor = Math.min(1, this.room / width)
    this.paragraph.addAlone(options.createPicture(id, width * factor, height * factor))
  }

  private walkBlock(node: HtmlNode): void {
    const { content, paragraph } = this
    this.endParagraph()
    const { block: outer } = paragraph
    paragraph.block = node
    const count = content.length
    this.walk(node)
    // An empty `p` element becomes an empty paragraph.
    this.endParagraph(node.name === 'p' && content.length === count)
    paragraph.block = outer
  }

  private walkList(node: HtmlNode): void {
    this.endParagraph()
    const { list: outer, source } = this
    const level = outer ? clampLevel(outer.level + 1) : 0
    const kind = listKindOf(node, source.styles)
    // An inner list continues the one around it if its markers are of the kind already used on that level. A second
    // list in the same item is always a new one.
    const isSame = outer && !outer.hasInnerList && (outer.kinds[level] ?? kind) === kind
    const { id, kinds } = isSame ? outer : { id: source.addList(createListDefinition('•')), kinds: [] }
    const definition = source.listDefinition(id)
    if (definition && kinds[level] === undefined) setListKind(definition, level, node, source.styles)
    kinds[level] = kind
    if (outer) outer.hasInnerList = true
    this.list = { id, level, kinds, hasInnerList: false, hasMarker: false }
    this.walk(node)
    this.endParagraph()
    this.list = outer
  }

  private walkItem(node: HtmlNode): void {
    const { content, list, paragraph, source } = this
    this.endParagraph()
    const { block: outer } = paragraph
    paragraph.block = node
    if (list) {
      list.hasMarker = true
      list.hasInnerList = false
      const definition = source.listDefinition(list.id)
      if (definition) formatMarkers(definition, list.level, node, source)
    }
    const count = content.length
    this.walk(node)
    this.endParagraph(list !== undefined && content.length === count)
    paragraph.block = outer
  }

  private addTable(node: HtmlNode): void {
    this.endParagraph()
    const { source, room } = this
    for (const child of shownChildren(node, source.styles)) if (child.name === 'caption') this.walkBlock(child)
    const table = buildTable(node, source, room, (cell, built) => new HtmlWalk(source, built).read(cell).content)
    if (table) this.content.push(table)
  }

  /** Ends the current paragraph and adds it to the content. `isOwn`: whether it is added even if it is empty. */
  private endParagraph(isOwn = false): void {
    const items: readonly ParagraphItem[] | undefined = this.paragraph.end() ?? (isOwn ? [] : undefined)
    if (!items) return
    const paragraph = new CParagraph()
    paragraph.pr = this.paragraphProps()
    paragraph.fill(items)
    this.content.push(paragraph)
  }

  private paragraphProps(): Readonly<CParagraphProps> {
    const { list, source } = this
    const { block } = this.paragraph
    const look = block ? source.paragraphLookOf(block) : noParagraphProps
    const officeItem = readOfficeListItem(block && source.styles.get(block, 'mso-list'))
    if (!officeItem && !list) return look
    const props = look.copy()
    if (officeItem) {
      props.NumPr = listRef(source.officeList(officeItem), officeItem.level)
      props.Ind = new CParagraphIndent()
    } else if (list?.hasMarker) {
      props.NumPr = listRef(list.id, list.level)
      props.Ind = new CParagraphIndent()
      list.hasMarker = false
    } else if (list) {
      // Further paragraphs of an item are indented like its text.
      props.Ind = new CParagraphIndent({ Left: listIndent * (list.level + 1) })
    }
    return props.share()
  }
}
