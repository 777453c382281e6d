/** Reads equations in pasted HTML, from MathML or from the comments in which office programs write them. */
import type { ParagraphItem } from '../../../word/text/item-contract'
import { textOfItem } from '../../../word/text/paragraph/paragraph-text'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import { loadEquations, readMathMarkup } from '../../binary/math/equation-forms'
import type { PastedContent } from '../clipboard-kinds'
import { removeFormulaPictures } from './formula-pictures'
import { CommentNode, HtmlNode, TextNode } from './html-node'
import { readHtml } from './read-html'

const officeEquation = /^\[if gte msEquation \d+\]>/

const isMathML = ({ name }: HtmlNode): boolean => /^(\w+:)?math$/.test(name)

export function isEquation(node: HtmlNode): boolean {
  return isMathML(node) || (node.name === CommentNode && officeEquation.test(node.text))
}

/** Converts a node for which `isEquation` is true. Returns undefined if it can't be read. */
export function readEquation(node: HtmlNode): ParagraphItem | undefined {
  if (isMathML(node)) return readMathMarkup(node, 'mathml')
  // HTML ignores "/>" and leaves such an element open, so an end tag is added.
  const xml = node.text.replace(officeEquation, '').replace(/<([\w:]+)([^<>]*)\/>/g, '<$1$2></$1>')
  const math = readHtml(xml)?.find('m:omath')
  return math && readMathMarkup(math, 'office')
}

/** Replaces MathML with text in one line, such as "a/b", for places that can't contain equations. */
export async function writeFormulasAsText(root: HtmlNode): Promise<void> {
  removeFormulaPictures(root)
  const formulas = [...root.all()].filter(isMathML)
  if (formulas.length > 0) await loadEquations()
  for (const formula of formulas) {
    const equation = runWithoutHistory(() => objectRegistry.withoutRegistration(() => readEquation(formula)))
    // Without the marks that only help to read the text as an equation again.
    const text = equation ? textOfItem(equation).replaceAll(/[〖〗]/g, '') : ''
    formula.children.splice(0, Infinity, Object.assign(new HtmlNode(TextNode), { text, parent: formula }))
  }
}

/**
 * Returns the MathML that was copied as plain text, or undefined for any other text. If the clipboard also contains
 * HTML, the text is the source code of a formula that the HTML shows. It is then read as MathML only if `isForEquation`
 * is true.
 */
export function mathOfText({ html, text = '' }: PastedContent, isForEquation: boolean): HtmlNode | undefined {
  const isMath = /^\s*(<\?xml[^>]*>\s*)?<(\w+:)?math[\s>]/i.test(text)
  return isMath && (!html || isForEquation) ? readHtml(text) : undefined
}
