/** The text of HTML as one cell has it. */
import { type HtmlNode, TextNode } from '../../../common/clipboard/html/html-node'

const blocks =
  /^(?:address|article|aside|blockquote|body|center|dd|div|dl|dt|footer|form|h[1-6]|header|hr|li|main|nav|ol|p|pre|section|ul|figure|figcaption|caption)$/
const withoutText = /^(?:head|style|script|title|meta|link|template|noscript|object|iframe|svg|select)$/

/** It stands in lines of its own. */
export function isBlock({ name }: HtmlNode): boolean {
  return blocks.test(name)
}

export function hasText({ isElement, name }: HtmlNode): boolean {
  return isElement && !withoutText.test(name)
}

export interface HtmlPiece {
  text: string
  /** The element that it stands in. */
  readonly node: HtmlNode
}

/** White space is one space, and none at both ends. */
export class HtmlText {
  readonly pieces: HtmlPiece[] = []
  /** The pictures that stand in it. */
  readonly pictures: HtmlNode[] = []

  get text(): string {
    return this.pieces.map(({ text }) => text).join('')
  }

  add(text: string, node: HtmlNode): void {
    const last = this.pieces.at(-1)
    const joined = text.replace(/[ \t\r\n\f]+/g, ' ').replaceAll('\u00a0', ' ')
    const added = !last || /\s$/.test(last.text) ? joined.trimStart() : joined
    if (added === '') return
    if (last?.node === node) last.text += added
    else this.pieces.push({ text: added, node })
  }

  trimEnd(): void {
    for (let last = this.pieces.at(-1); last; last = this.pieces.at(-1)) {
      last.text = last.text.trimEnd()
      if (last.text !== '') return
      this.pieces.pop()
    }
  }

  /** What follows begins a line. */
  endLine(): void {
    const last = this.pieces.at(-1)
    if (!last || last.text.endsWith('\n')) return
    this.trimEnd()
    this.breakLine()
  }

  breakLine(): void {
    const last = this.pieces.at(-1)
    if (last) last.text += '\n'
  }
}

/** Line breaks, paragraphs and rows of tables are lines; words part the cells of a row. */
export function readHtmlText(root: HtmlNode): HtmlText {
  const text = new HtmlText()
  const read = (parent: HtmlNode): void => {
    for (const child of parent.children) {
      if (child.name === TextNode) text.add(child.text, parent)
      else if (child.name === 'br') text.breakLine()
      else if (child.name === 'img') text.pictures.push(child)
      else if (hasText(child)) {
        const isLine = isBlock(child) || child.name === 'tr'
        if (isLine) text.endLine()
        read(child)
        if (isLine) text.endLine()
        else if (child.name === 'td' || child.name === 'th') text.add(' ', child)
      }
    }
  }
  read(root)
  text.trimEnd()
  return text
}
