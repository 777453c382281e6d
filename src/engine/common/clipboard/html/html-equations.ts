/** Equations in pasted HTML: MathML, and the comments in which office programs write theirs. */
import type { ParagraphItem } from '../../../word/text/item-contract'
import { readMathMarkup } from '../../binary/math/equation-forms'
import type { PastedContent } from '../clipboard-kinds'
import { CommentNode, type HtmlNode } from './html-node'
import { readHtml } from './read-html'

const officeEquation = /^\[if gte msEquation \d+\]>/

const isMathML = ({ name }: HtmlNode): boolean => /^(\w+:)?math$/.test(name)

export function isEquation(node: HtmlNode): boolean {
  return isMathML(node) || (node.name === CommentNode && officeEquation.test(node.text))
}

/** Undefined when nothing in it can be read. */
export function readEquation(node: HtmlNode): ParagraphItem | undefined {
  if (isMathML(node)) return readMathMarkup(node, 'mathml')
  // In HTML, an element that ends in "/>" stays open.
  const xml = node.text.replace(officeEquation, '').replace(/<([\w:]+)([^<>]*)\/>/g, '<$1$2></$1>')
  const math = readHtml(xml)?.find('m:omath')
  return math && readMathMarkup(math, 'office')
}

/**
 * MathML that was copied as text. Where the clipboard has HTML too, that shows the source of a formula: only an equation takes it
 * as one then. Undefined for any other text.
 */
export function mathOfText({ html, text = '' }: PastedContent, isForEquation: boolean): HtmlNode | undefined {
  const isMath = /^\s*(<\?xml[^>]*>\s*)?<(\w+:)?math[\s>]/i.test(text)
  return isMath && (!html || isForEquation) ? readHtml(text) : undefined
}
