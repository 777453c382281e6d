/** Collects the text of pasted HTML, one paragraph after the other. */
import type { HyperlinkTarget } from '../../../word/text/containers/hyperlink-container'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { BreakKind, type ParagraphItem } from '../../../word/text/item-contract'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { CRunElement } from '../../../word/text/run/run-element'
import { textElements } from '../../../word/text/run/run-content'
import { CRunBreak } from '../../../word/text/run/simple-elements'
import { CTextRun } from '../../../word/text/run/text-run'
import type { HtmlNode } from './html-node'
import type { HtmlSource } from './html-source'

/** White space that HTML combines into a single space. */
const blanks = /[ \t\r\n\f]+/g

export class ParagraphBuilder {
  /** The element that becomes the current paragraph. */
  block: HtmlNode | undefined = undefined
  private readonly source: HtmlSource
  private items: ParagraphItem[] = []
  private elements: CRunElement[] = []
  private look: Readonly<CRunProps> | undefined = undefined
  private link: HyperlinkTarget | undefined = undefined
  /** The link that further runs are added to, or undefined if the next run needs a new one. */
  private linkHolder: CHyperlinkContainer | undefined = undefined
  /**
   * Element with a space that is added before the next content, or undefined if there is none. At the end of a
   * paragraph it is dropped.
   */
  private pendingBlank: HtmlNode | undefined = undefined
  /**
   * Number of line breaks that are added before the next content. The last one in a paragraph is dropped, because
   * browsers don't show it.
   */
  private pendingBreaks = 0

  constructor(source: HtmlSource) {
    this.source = source
  }

  get hasText(): boolean {
    return this.items.length > 0 || this.elements.length > 0 || this.pendingBreaks > 0
  }

  /** Ends the paragraph and returns its content. Returns undefined if there was no content, not even a line break. */
  end(): readonly ParagraphItem[] | undefined {
    const hadBreak = this.pendingBreaks > 0
    this.pendingBlank = undefined
    if (hadBreak) {
      this.pendingBreaks--
      this.addPending()
    }
    this.endRun()
    const { items } = this
    this.items = []
    this.look = this.linkHolder = undefined
    return items.length > 0 || hadBreak ? items : undefined
  }

  appendText({ text, parent }: HtmlNode): void {
    const { styles } = this.source
    if (!parent) return
    if (styles.get(parent, 'white-space')?.startsWith('pre')) return this.addKeptText(text, parent)
    // Office programs mark spaces that must be kept.
    const isSpaceRun = styles.get(parent, 'mso-spacerun') === 'yes'
    const joined = isSpaceRun ? text.replace(/[\s\u00a0]/g, '\u00a0') : text.replace(blanks, ' ')
    if (joined.startsWith(' ') && this.hasText) this.pendingBlank ??= parent
    const words = joined.replace(/^ | $/g, '')
    if (words === '') return
    this.addPending()
    this.setLook(parent)
    this.addSigns(isSpaceRun ? words.replaceAll('\u00a0', ' ') : words)
    if (joined.endsWith(' ')) this.pendingBlank = parent
  }

  private addKeptText(text: string, parent: HtmlNode): void {
    this.addPending()
    this.setLook(parent)
    text.split(/\r\n?|\n/).forEach((line, i) => {
      if (i > 0) this.pendingBreaks++
      if (line === '') return
      this.addPending()
      this.addSigns(line)
    })
  }

  private addSigns(text: string): void {
    for (const element of textElements(text)) this.elements.push(element)
  }

  addBreak(): void {
    this.addPending()
    this.pendingBreaks++
  }

  /** Adds elements with the formatting of the text in `node`. */
  addElements(elements: readonly CRunElement[], node?: HtmlNode): void {
    this.addPending()
    if (node) this.setLook(node)
    this.elements.push(...elements)
  }

  /** Adds an element in a run of its own. */
  addAlone(element: CRunElement): void {
    this.addPending()
    this.endRun()
    this.elements.push(element)
    this.endRun()
  }

  /**
   * Adds a mark. `isInFront`: whether it belongs to the following text, so that pending spaces and line breaks are
   * added before it.
   */
  addMark(mark: ParagraphItem, isInFront: boolean): void {
    if (isInFront) this.addPending()
    this.endRun()
    this.items.push(mark)
  }

  /** Puts everything that `add` adds into the link, except marks. */
  whileInLink(link: HyperlinkTarget, add: () => void): void {
    this.addPending()
    this.endRun()
    const outer = this.link
    this.link = link
    this.linkHolder = undefined
    add()
    this.endRun()
    this.link = outer
    this.linkHolder = undefined
  }

  /** Adds the pending spaces and line breaks, because further content follows. */
  private addPending(): void {
    if (this.pendingBreaks > 0) {
      for (; this.pendingBreaks > 0; this.pendingBreaks--) this.elements.push(new CRunBreak(BreakKind.Line))
    } else if (this.pendingBlank && this.hasText) {
      this.setLook(this.pendingBlank)
      this.addSigns(' ')
    }
    this.pendingBlank = undefined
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
    // Links within the page look like the surrounding text.
    if (link.address !== undefined && style) run.pr = Object.assign(run.pr.copy(), { RStyle: style }).share()
    if (!this.linkHolder || items.at(-1) !== this.linkHolder) {
      this.linkHolder = new CHyperlinkContainer(link)
      items.push(this.linkHolder)
    }
    this.linkHolder.putIn(this.linkHolder.content.length, [run])
  }
}
