/** Equations in pasted HTML: MathML, and the comments in which office programs write theirs. */
import type { ParagraphItem } from '../../../word/text/item-contract'
import { readMathMarkup } from '../../binary/math/equation-forms'
import { CommentNode, type HtmlNode } from './html-node'
import { readHtml } from './read-html'

const officeEquation = /^\[if gte msEquation \d+\]>/

export function isEquation(node: HtmlNode): boolean {
  return node.name === 'math' || (node.name === CommentNode && officeEquation.test(node.text))
}

/** Undefined when nothing in it can be read. */
export function readEquation(node: HtmlNode): ParagraphItem | undefined {
  if (node.name === 'math') return readMathMarkup(node, 'mathml')
  // In HTML, an element that ends in "/>" stays open.
  const xml = node.text.replace(officeEquation, '').replace(/<([\w:]+)([^<>]*)\/>/g, '<$1$2></$1>')
  const math = readHtml(xml)?.find('m:omath')
  return math && readMathMarkup(math, 'office')
}

/** Text that was copied as MathML; undefined for any other. */
export function mathOfText(text: string): HtmlNode | undefined {
  return /^\s*<math[\s>]/i.test(text) ? readHtml(text) : undefined
}
