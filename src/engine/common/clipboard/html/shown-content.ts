/** What of pasted HTML its reader would see. */
import { isEquation } from './html-equations'
import { CommentNode, TextNode, type HtmlNode } from './html-node'
import type { StyleCascade } from './style-cascade'

const blocks: ReadonlySet<string> = new Set([
  ...['address', 'article', 'aside', 'blockquote', 'body', 'center', 'dd', 'details', 'dir', 'div', 'dl', 'dt'],
  ...['fieldset', 'figcaption', 'figure', 'footer', 'form', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'header', 'hr'],
  ...['legend', 'li', 'main', 'menu', 'nav', 'ol', 'p', 'pre', 'section', 'summary', 'table', 'ul'],
  ...['tbody', 'thead', 'tfoot', 'tr', 'td', 'th', 'caption'],
])
const withoutText: ReadonlySet<string> = new Set([
  ...['head', 'style', 'script', 'title', 'meta', 'link', 'template', 'noscript', 'object', 'iframe', 'svg'],
  ...['select', 'input', 'button', 'audio', 'video', 'canvas', 'map', 'colgroup'],
])

/** It stands in lines of its own. */
export function isBlock({ name }: HtmlNode): boolean {
  return blocks.has(name)
}

/** Office programs write for programs that know no comments what would stand there twice; for others they type the markers of lists. */
const skipped = { withMarkers: /^\[if !support(?:Annotations|EmptyParas)\]$/, withoutMarkers: /^\[if !support\w+\]$/ }

/** For programs that know no equations, a picture of each follows. */
const pictureOfEquation = '[if !msEquation]'

/**
 * Texts, elements and equations in their order. `markers`: those of lists that office programs have typed are text.
 */
export function shownChildren(
  { children }: HtmlNode,
  styles: StyleCascade,
  markers: keyof typeof skipped = 'withMarkers',
): readonly HtmlNode[] {
  let isSkipping = false
  let hasEquation = false
  return children.filter(child => {
    if (child.name === CommentNode) {
      if (skipped[markers].test(child.text) || (child.text === pictureOfEquation && hasEquation)) isSkipping = true
      else if (child.text === '[endif]') isSkipping = false
      if (isEquation(child)) hasEquation = true
      return markers === 'withoutMarkers' && !isSkipping && isEquation(child)
    }
    if (child.isElement && !isSkipping) hasEquation = child.children.some(isEquation)
    return !isSkipping && (child.name === TextNode || isShown(child, styles))
  })
}

function isShown(element: HtmlNode, styles: StyleCascade): boolean {
  if (withoutText.has(element.name) || styles.get(element, 'display') === 'none') return false
  // Comments stand at the end, and a blank in empty paragraphs.
  if (styles.get(element, 'mso-element') === 'comment-list') return false
  return element.name !== 'o:p' || element.innerText.trim() !== ''
}
