import { CommentNode, TextNode, type HtmlNode } from './html-node'

const isBlank = ({ name, text }: HtmlNode): boolean => name === CommentNode || (name === TextNode && text.trim() === '')

/** Elements whose neighbours have texts of their own. */
const texts: ReadonlySet<string> = new Set(['p', 'li', 'td', 'th', 'tr', 'body'])

/** Whether an element is only there to be seen, because screen readers read something else instead. */
const isOnlySeen = (node: HtmlNode): boolean => node.attribute('aria-hidden') === 'true'

/**
 * Removes what web pages show instead of their MathML: a picture of the formula, or its letters in places of their own.
 * The MathML itself, which such pages make invisible, remains.
 */
export function removeFormulaPictures(root: HtmlNode): void {
  const formulas = [...root.all()].filter(({ name }) => name === 'math')
  for (const formula of formulas) {
    let inner = formula
    for (let { parent } = formula; parent && !texts.has(inner.name); inner = parent, parent = parent.parent) {
      const others = parent.children.filter(child => child !== inner && !isBlank(child))
      if (others.length === 0) continue
      if (others.every(isOnlySeen)) {
        parent.children.splice(0, Infinity, formula)
        formula.parent = parent
      }
      break
    }
  }
}
