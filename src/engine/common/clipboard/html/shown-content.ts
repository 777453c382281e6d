/** Finds the parts of pasted HTML that are visible. */
import { isEquation } from './html-equations'
import { CommentNode, TextNode, type HtmlNode } from './html-node'
import type { StyleCascade } from './style-cascade'

const blocks: ReadonlySet<string> = new Set([
  'address',
  'article',
  'aside',
  'blockquote',
  'body',
  'center',
  'dd',
  'details',
  'dir',
  'div',
  'dl',
  'dt',
  'fieldset',
  'figcaption',
  'figure',
  'footer',
  'form',
  'h1',
  'h2',
  'h3',
  'h4',
  'h5',
  'h6',
  'header',
  'hr',
  'legend',
  'li',
  'main',
  'menu',
  'nav',
  'ol',
  'p',
  'pre',
  'section',
  'summary',
  'table',
  'ul',
  'tbody',
  'thead',
  'tfoot',
  'tr',
  'td',
  'th',
  'caption',
])
const withoutText: ReadonlySet<string> = new Set([
  'head',
  'style',
  'script',
  'title',
  'meta',
  'link',
  'template',
  'noscript',
  'object',
  'iframe',
  'svg',
  'select',
  'input',
  'button',
  'audio',
  'video',
  'canvas',
  'map',
  'colgroup',
])

/** Whether the element begins and ends a paragraph. */
export function isBlock({ name }: HtmlNode): boolean {
  return blocks.has(name)
}

/**
 * Conditional comments of office programs whose content is skipped. They repeat comments and empty paragraphs for
 * programs that don't support them. `withoutMarkers` also skips list markers that are written as text. References to
 * notes are always kept, because the notes are pasted as text.
 */
const skipped = {
  withMarkers: /^\[if !support(?:Annotations|EmptyParas)\]$/,
  withoutMarkers: /^\[if !support(?!Footnotes|Endnotes)\w+\]$/,
}

/** Conditional comment before the picture of an equation, for programs that don't support equations. */
const pictureOfEquation = '[if !msEquation]'

/**
 * Returns the visible texts and elements in an element. `markers`: "withMarkers" includes list markers that office
 * programs write as text, "withoutMarkers" includes equations that they write as comments.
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
  // Office programs write comments in a list at the end of the text, and a space into empty paragraphs.
  if (styles.get(element, 'mso-element') === 'comment-list') return false
  return element.name !== 'o:p' || element.innerText.trim() !== ''
}
