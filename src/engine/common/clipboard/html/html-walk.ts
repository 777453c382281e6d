/** Builds paragraphs, lists, pictures and tables of a document from pasted HTML. */
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import { externalAddress } from '../../base/links'
import type { PastedText } from '../../binary/word/paste-reader'
import { Document } from '../../../word/document/document'
import { createListDefinition } from '../../../word/document/list-presets'
import type { BlockElement } from '../../../word/text/block-element'
import type { CDocTableCell } from '../../../word/tables/table-cell'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { BreakKind, type ParagraphItem } from '../../../word/text/item-contract'
import { CParagraphCommentMark } from '../../../word/text/marks/comment-mark'
import { DocComment } from '../../../word/text/marks/doc-comment'
import type { CListDefinition } from '../../../word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../../word/text/numbering/list-instance'
import { noParagraphProps } from '../../../word/text/paragraph/compiled-props'
import { CParagraph } from '../../../word/text/paragraph/paragraph'
import { CParagraphIndent } from '../../../word/text/props/indent-spacing'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { listRef } from '../../../word/text/props/list-ref'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { CRunElement } from '../../../word/text/run/run-element'
import { createTextElement } from '../../../word/text/run/run-content'
import { CRunBreak, CRunTab } from '../../../word/text/run/simple-elements'
import { CTextRun } from '../../../word/text/run/text-run'
import { runPropsOf, paragraphPropsOf } from './html-look'
import { CommentNode, type HtmlNode, TextNode } from './html-node'
import { getPictureSize, type PictureIds } from './html-pictures'
import { setListKind, takeMarkerLook } from './html-lists'
import { buildTable, cellContentWidth } from './html-tables'
import { readOfficeComments } from './office-comments'
import { definitionOfOfficeList, readMsoListLevels, readOfficeListItem } from './office-lists'
import { StyleCascade } from './style-cascade'

/** These stand in lines of their own. */
const blocks: ReadonlySet<string> = new Set([
  ...['address', 'article', 'aside', 'blockquote', 'body', 'center', 'dd', 'details', 'dir', 'div', 'dl', 'dt'],
  ...['fieldset', 'figcaption', 'figure', 'footer', 'form', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'header', 'hr'],
  ...['legend', 'li', 'main', 'menu', 'nav', 'ol', 'p', 'pre', 'section', 'summary', 'table', 'ul'],
  ...['tbody', 'thead', 'tfoot', 'tr', 'td', 'th', 'caption'],
])
const withoutText: ReadonlySet<string> = new Set([
  ...['head', 'style', 'script', 'title', 'meta', 'link', 'template', 'noscript', 'object', 'iframe', 'svg', 'math'],
  ...['select', 'input', 'button', 'audio', 'video', 'canvas', 'map', 'colgroup'],
])

export interface HtmlPasteOptions {
  readonly pictures: PictureIds
  /** The widest that a picture may be, in mm. */
  readonly width: number
  /** A picture that stands in its line; sizes are in mm. */
  createPicture(id: string, width: number, height: number): CRunElement
}

/** A temporary document with the content. Its styles are those of every new document: only their names count. */
export function blocksFromHtml(root: HtmlNode, options: HtmlPasteOptions): PastedText {
  return outsideOfDocument(() => {
    const document = objectRegistry.whileLoading(() => new Document())
    const source = new HtmlSource(root, document, options)
    const walk = new HtmlWalk(source)
    walk.walk(root.find('body') ?? root)
    const content = walk.end()
    const isLastMarkCopied = walk.endsInBlock && content.length > 1
    if (content.length > 0) {
      document.takeOut(0, document.content.length)
      document.putIn(0, content)
    }
    return { content, isLastMarkCopied, document, hasOwnLook: true, isPlain: isPlainHtml(root) }
  })
}

/** No element says what it looks like, or is a heading or a link. */
function isPlainHtml(root: HtmlNode): boolean {
  const body = root.find('body') ?? root
  for (const node of body.all()) {
    if (node !== body && (/^h[1-6]$/.test(node.name) || formatting.some(name => node.attributes.has(name))))
      return false
  }
  return true
}

const formatting = ['class', 'style', 'href']

/** Nothing of it is known to the open document, nor a change of that. */
function outsideOfDocument<Result>(build: () => Result): Result {
  return runWithoutHistory(() => objectRegistry.withoutRegistration(build))
}

/** What all parts of one paste share. */
export class HtmlSource {
  readonly styles: StyleCascade
  readonly document: Document
  readonly options: HtmlPasteOptions
  /** By the names that their marks have. */
  readonly comments = new Map<string, DocComment>()
  private readonly officeLists = new Map<string, string>()
  private readonly looks = new Map<string, Readonly<CRunProps>>()
  private readonly paragraphLooks = new Map<string, Readonly<CParagraphProps>>()

  constructor(root: HtmlNode, document: Document, options: HtmlPasteOptions) {
    this.styles = new StyleCascade(root)
    this.document = document
    this.options = options
    for (const [name, data] of readOfficeComments(root, this.styles)) {
      const comment = new DocComment(data.share())
      document.comments.putIn(document.comments.items.length, [comment])
      this.comments.set(name, comment)
    }
  }

  lookOf(node: HtmlNode, block: HtmlNode | undefined): Readonly<CRunProps> {
    const { styles, looks } = this
    // The ground of a block is none of its text.
    const key = `${styles.lookOf(node)} ${block ? styles.lookOf(block) : -1} ${block?.name}`
    let known = looks.get(key)
    if (!known) {
      // Text that looks the same stands in one run, whatever elements it has.
      const props = runPropsOf(node, styles, block)
      const content = JSON.stringify(props.toObject())
      known = looks.get(content) ?? props.share()
      looks.set(content, known).set(key, known)
    }
    return known
  }

  paragraphLookOf(block: HtmlNode): Readonly<CParagraphProps> {
    const { styles, paragraphLooks, document } = this
    const key = `${styles.lookOf(block)} ${block.name}`
    let known = paragraphLooks.get(key)
    if (!known) {
      const props = paragraphPropsOf(block, styles)
      const style = styleNameOf(block, styles)
      if (style !== undefined) props.PStyle = document.styles.findIdByName(style)
      paragraphLooks.set(key, (known = props.share()))
    }
    return known
  }

  addList(definition: CListDefinition): string {
    const { numbering } = this.document
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    numbering.putIn(numbering.items.length, [definition, list])
    return list.id
  }

  listDefinition(id: string): CListDefinition | undefined {
    return this.document.numbering.findList(listRef(id, 0))?.definition
  }

  officeList(name: string): string {
    let id = this.officeLists.get(name)
    if (id === undefined) {
      id = this.addList(definitionOfOfficeList(readMsoListLevels(this.styles.atRules, '@list', name)))
      this.officeLists.set(name, id)
    }
    return id
  }
}

interface ListContext {
  readonly id: string
  readonly level: number
  /** The next paragraph is the first one of its item, and gets the marker. */
  hasMarker: boolean
}

/** One text: the whole, or that of a cell. */
class HtmlWalk {
  /** The last paragraph has ended with its element. */
  endsInBlock = false
  private readonly source: HtmlSource
  private readonly cell: CDocTableCell | undefined
  private readonly content: BlockElement[] = []
  private items: ParagraphItem[] = []
  private elements: CRunElement[] = []
  private look: Readonly<CRunProps> | undefined = undefined
  private link: CHyperlinkContainer | undefined = undefined
  /** The element whose paragraph is being filled. */
  private block: HtmlNode | undefined = undefined
  private list: ListContext | undefined = undefined
  /** A blank comes when something follows it. */
  private hasPendingBlank = false
  private pendingBreaks = 0
  private isSkipping = false

  /** `cell`: in which the text stands. */
  constructor(source: HtmlSource, cell?: CDocTableCell) {
    this.source = source
    this.cell = cell
  }

  /** What was built. */
  end(): readonly BlockElement[] {
    this.endsInBlock = !this.hasText
    this.endParagraph()
    return this.content
  }

  walk(node: HtmlNode): void {
    for (const child of node.children) this.visit(child)
  }

  private get hasText(): boolean {
    return this.items.length > 0 || this.elements.length > 0 || this.pendingBreaks > 0
  }

  private visit(node: HtmlNode): void {
    const { styles } = this.source
    if (node.name === CommentNode) {
      if (/^\[if !support(?:Lists|Annotations|EmptyParas)\]$/.test(node.text)) this.isSkipping = true
      else if (node.text === '[endif]') this.isSkipping = false
      return
    }
    if (this.isSkipping || withoutText.has(node.name)) return
    if (node.name === TextNode) return this.addText(node)
    if (styles.get(node, 'display') === 'none' || styles.get(node, 'mso-element') === 'comment-list') return
    // Office programs put a blank into empty paragraphs.
    if (node.name === 'o:p' && node.innerText.trim() === '') return
    switch (node.name) {
      case 'br':
        this.flushPending()
        if (styles.ownOf(node).get('page-break-before') === 'always') this.elements.push(new CRunBreak(BreakKind.Page))
        else this.pendingBreaks++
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
    const tabs = Math.min(100, Number(styles.ownOf(node).get('mso-tab-count') ?? 0))
    if (tabs > 0) {
      this.flushPending()
      this.setLook(node)
      for (let i = 0; i < tabs; i++) this.elements.push(new CRunTab())
      return
    }
    const comment = this.source.comments.get(styles.ownOf(node).get('mso-comment-reference') ?? '')
    if (comment) this.addMark(comment, true)
    if (blocks.has(node.name)) this.walkBlock(node)
    else this.walk(node)
    if (comment) this.addMark(comment, false)
  }

  private walkBlock(node: HtmlNode): void {
    const outer = this.block
    this.endParagraph()
    this.block = node
    const count = this.content.length
    this.walk(node)
    const isEmpty = !this.hasText && this.content.length === count
    if (this.hasText || (isEmpty && node.name === 'p')) this.endParagraph(true)
    this.block = outer
  }

  // Text

  private addText(node: HtmlNode): void {
    const { styles } = this.source
    const { parent = node } = node
    const isKept = styles.get(parent, 'white-space')?.startsWith('pre') === true
    const isSpaceRun = styles.get(parent, 'mso-spacerun') === 'yes'
    const text = isSpaceRun ? node.text.replace(/[\s\u00a0]/g, '\u00a0') : node.text
    if (!isKept && text.trim() === '' && !text.includes('\u00a0')) {
      this.hasPendingBlank ||= this.hasText && text !== ''
      return
    }
    if (isKept) {
      this.flushPending()
      this.setLook(parent)
      for (const sign of text.replace(/\r\n?/g, '\n')) {
        if (this.pendingBreaks > 0) this.flushPending()
        if (sign === '\n') this.pendingBreaks++
        else this.addSign(sign)
      }
      return
    }
    const startsBlank = /^[ \t\r\n\f]/.test(text)
    if (startsBlank) this.hasPendingBlank ||= this.hasText
    const words = text.replace(/[ \t\r\n\f]+/g, ' ').replace(/^ | $/g, '')
    this.flushPending(parent)
    this.setLook(parent)
    for (const sign of words) this.addSign(isSpaceRun && sign === '\u00a0' ? ' ' : sign)
    this.hasPendingBlank = /[ \t\r\n\f]$/.test(text)
  }

  private addSign(sign: string): void {
    const element = createTextElement(sign.codePointAt(0) ?? 0)
    if (element) this.elements.push(element)
  }

  /** Something follows: what was waiting for it comes first. */
  private flushPending(blankOf?: HtmlNode): void {
    if (this.pendingBreaks > 0) {
      for (; this.pendingBreaks > 0; this.pendingBreaks--) this.elements.push(new CRunBreak(BreakKind.Line))
    } else if (this.hasPendingBlank && this.hasText) {
      if (blankOf && !this.look) this.setLook(blankOf)
      this.addSign(' ')
    }
    this.hasPendingBlank = false
  }

  private setLook(node: HtmlNode): void {
    const look = this.source.lookOf(node, this.block)
    if (look === this.look) return
    this.endRun()
    this.look = look
  }

  private endRun(): void {
    const { elements, look, link, items } = this
    if (elements.length === 0) return
    this.elements = []
    const run = new CTextRun()
    if (look) run.pr = look
    run.fill(elements)
    if (!link) {
      items.push(run)
      return
    }
    const style = this.source.document.styles.props.Hyperlink
    // Links within the page look like the text around.
    if (link.address !== undefined && style) run.pr = Object.assign(run.pr.copy(), { RStyle: style }).share()
    link.putIn(link.content.length, [run])
    if (items.at(-1) !== link) items.push(link)
  }

  private walkLink(node: HtmlNode): void {
    const href = node.attribute('href')?.trim() ?? ''
    const address = externalAddress(href)
    const name = href.startsWith('#') ? href.slice(1) : undefined
    const comment = this.source.comments.get(this.source.styles.ownOf(node).get('mso-comment-reference') ?? '')
    if (comment) this.addMark(comment, true)
    if (address === undefined && !name) {
      this.walk(node)
    } else {
      this.flushPending()
      this.endRun()
      const outer = this.link
      this.link = new CHyperlinkContainer({ address, anchor: name, tooltip: node.attribute('title') })
      this.walk(node)
      this.endRun()
      this.link = outer
    }
    if (comment) this.addMark(comment, false)
  }

  private addMark({ id }: DocComment, isStart: boolean): void {
    if (isStart) this.flushPending()
    this.endRun()
    this.items.push(new CParagraphCommentMark({ commentId: id, isStart }))
  }

  private addPicture(node: HtmlNode): void {
    const { options, styles } = this.source
    const id = options.pictures.get(node.attribute('src') ?? '')
    if (id === undefined) return
    const size = getPictureSize(node, styles, id)
    const factor = Math.min(1, (this.cell ? cellContentWidth(this.cell) : options.width) / size.width)
    this.flushPending()
    this.endRun()
    this.elements.push(options.createPicture(id, size.width * factor, size.height * factor))
    this.endRun()
  }

  // Blocks

  /** `isOwn`: an empty paragraph is meant too. */
  private endParagraph(isOwn = false): void {
    // The last line break of a block shows nothing.
    const hadBreak = this.pendingBreaks > 0
    if (hadBreak) {
      this.pendingBreaks--
      this.flushPending()
    }
    this.hasPendingBlank = false
    this.endRun()
    const { items } = this
    this.items = []
    this.look = undefined
    if (items.length === 0 && !isOwn && !hadBreak) return
    const paragraph = new CParagraph()
    paragraph.pr = this.paragraphProps()
    paragraph.fill(items)
    this.content.push(paragraph)
  }

  private paragraphProps(): CParagraph['pr'] {
    const { block, list, source } = this
    const look = block ? source.paragraphLookOf(block) : noParagraphProps
    const officeItem = readOfficeListItem(block && source.styles.get(block, 'mso-list'))
    if (!officeItem && !list) return look
    const props = look.copy()
    if (officeItem) {
      props.NumPr = listRef(source.officeList(officeItem.listId), officeItem.level)
      props.Ind = new CParagraphIndent()
    } else if (list?.hasMarker) {
      props.NumPr = listRef(list.id, list.level)
      props.Ind = new CParagraphIndent()
      list.hasMarker = false
    } else if (list) {
      // What else stands in an item begins where its text does.
      props.Ind = new CParagraphIndent({ Left: listIndent * (list.level + 1) })
    }
    return props.share()
  }

  private walkList(node: HtmlNode): void {
    this.endParagraph()
    const { list: outer, block, source } = this
    const level = outer ? Math.min(8, outer.level + 1) : 0
    const id = outer?.id ?? source.addList(createListDefinition('•'))
    const definition = source.listDefinition(id)
    if (definition) setListKind(definition, level, node, source.styles)
    this.list = { id, level, hasMarker: false }
    this.walk(node)
    this.endParagraph()
    this.list = outer
    this.block = block
  }

  private walkItem(node: HtmlNode): void {
    this.endParagraph()
    const { block, list } = this
    this.block = node
    if (list) {
      list.hasMarker = true
      const definition = this.source.listDefinition(list.id)
      if (definition) takeMarkerLook(definition, list.level, node, this.source)
    }
    this.walk(node)
    this.endParagraph(list?.hasMarker === true)
    this.block = block
  }

  private addTable(node: HtmlNode): void {
    this.endParagraph()
    for (const child of node.children) if (child.name === 'caption') this.visit(child)
    const table = buildTable(node, this.source, (cell, built) => {
      const walk = new HtmlWalk(this.source, built)
      walk.block = cell
      walk.walk(cell)
      return walk.end()
    })
    if (table) this.content.push(table)
  }
}

/** In mm, as lists have it. */
const listIndent = 12.7

/** Headings by their level, and the styles that office programs name. */
function styleNameOf(block: HtmlNode, styles: StyleCascade): string | undefined {
  const [, level] = /^h([1-6])$/.exec(block.name) ?? []
  if (level !== undefined) return `heading ${level}`
  const named = styles.get(block, 'mso-style-name')
  return named?.replace(/^["']|["']$/g, '').split(/\\?,/)[0]
}
