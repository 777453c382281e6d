/** Converts HTML to the text of a single cell. */
import { type HtmlNode, TextNode } from '../../../common/clipboard/html/html-node'
import { isBlock, shownChildren } from '../../../common/clipboard/html/shown-content'
import type { StyleCascade } from '../../../common/clipboard/html/style-cascade'

export interface HtmlPiece {
  text: string
  /** Element that contains the text. */
  readonly node: HtmlNode
}

/** Text in which white space is reduced to single spaces, and removed at both ends. */
export class HtmlText {
  readonly pieces: HtmlPiece[] = []
  /** Pictures within the text. */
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

  /** Makes the following text begin on a new line. */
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

/**
 * Reads the text of an element. Line breaks, paragraphs and table rows result in lines; the cells of a row are
 * separated by spaces.
 */
export function readHtmlText(root: HtmlNode, styles: StyleCascade): HtmlText {
  const text = new HtmlText()
  const read = (parent: HtmlNode): void => {
    for (const child of shownChildren(parent, styles)) {
      const { name } = child
      if (name === TextNode) text.add(child.text, parent)
      else if (name === 'br') text.breakLine()
      else if (name === 'img') text.pictures.push(child)
      else if (name === 'td' || name === 'th') {
        read(child)
        text.add(' ', child)
      } else {
        if (isBlock(child)) text.endLine()
        read(child)
        if (isBlock(child)) text.endLine()
      }
    }
  }
  read(root)
  text.trimEnd()
  return text
}
