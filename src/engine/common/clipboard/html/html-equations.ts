/**
 * Reads equations in pasted HTML: from text in the linear format, from MathML, or from the comments in which office
 * programs write them.
 */
import type { ParagraphItem } from '../../../word/text/item-contract'
import { textOfItem } from '../../../word/text/paragraph/paragraph-text'
import { noRunProps } from '../../../word/text/run/recorded-run-props'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import { equationCode, loadEquations } from '../../binary/math/equation-forms'
import type { PastedContent } from '../clipboard-kinds'
import { equationAttribute } from '../copy-html-element'
import { removeFormulaPictures } from './formula-pictures'
import { CommentNode, HtmlNode, TextNode } from './html-node'
import { readHtml } from './read-html'

const officeEquation = /^\[if gte msEquation \d+\]>/

const isMathML = ({ name }: HtmlNode): boolean => /^(\w+:)?math$/.test(name)

export function isEquation(node: HtmlNode): boolean {
  if (node.name === CommentNode) return officeEquation.test(node.text)
  return isMathML(node) || node.attribute(equationAttribute) !== undefined
}

/**
 * Converts a node for which `isEquation` is true. Returns undefined if it can't be read. `look` is the formatting of an
 * equation in the linear format.
 */
export function readEquation(node: HtmlNode, look = noRunProps): ParagraphItem | undefined {
  const text = node.attribute(equationAttribute)
  if (text !== undefined) return equationCode()?.readText(text, look)
  if (isMathML(node)) return equationCode()?.readMarkup(node, 'mathml')
  // HTML ignores "/>" and leaves such an element open, so an end tag is added.
  const xml = node.text.replace(officeEquation, '').replace(/<([\w:]+)([^<>]*)\/>/g, '<$1$2></$1>')
  const math = readHtml(xml)?.find('m:omath')
  return math && equationCode()?.readMarkup(math, 'office')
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
